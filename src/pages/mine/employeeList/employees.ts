/** Sub-accounts of the department: an employee signs in with the main account's name, the own name and a password. */
import type { Id } from '@/api/values';
import { findListed } from '@/utils/current-record';
import { hasStrictPermission } from '@/utils/permissions';
import { apiDelete, apiGet, apiPost, apiPut, type ListReply, type ResponseEnvelope } from '@/utils/request';
import { getUserInfo } from '@/utils/session';

export interface Employee {
  id: Id;
  realname?: string;
  account?: string;
  /** 1 normal, 2 frozen. */
  status?: number | string;
  /** Joined by commas, as are their names. */
  roleIds?: string;
  roleNames?: string;
  createTime?: string;
}

const root = '/quenta/qntEmployee';

export type EmployeeQuery = { deleted: boolean; [field: string]: unknown };

export const listEmployees = ({ deleted, ...query }: EmployeeQuery): Promise<ListReply<Employee>> =>
  apiGet(`${root}/${deleted ? 'deletedList' : 'list'}`, query, { loading: false });

export const getEmployee = ({ id }: Employee): Promise<ResponseEnvelope<Employee>> => findListed((query) => listEmployees({ ...query, deleted: false }), id);

export const saveEmployee = (employee: Partial<Employee> & { password?: string }): Promise<ResponseEnvelope> =>
  apiPost(`${root}/${employee.id === undefined ? 'add' : 'edit'}`, employee);

export const deleteEmployee = (id: Id): Promise<ResponseEnvelope> => apiDelete(`${root}/delete`, { id });
export const restoreEmployee = (id: Id): Promise<ResponseEnvelope> => apiPut(`${root}/restore`, { id });
export const resetEmployeePassword = (id: Id, password: string): Promise<ResponseEnvelope> => apiPost(`${root}/resetPassword`, { id, password });

export const mayManageEmployees = (): boolean => hasStrictPermission('/quenta/employeeManage');

/** The main account always may. */
export const canResetEmployeePassword = (): boolean =>
  Number(getUserInfo()?.accountType) === 1 || hasStrictPermission('employee:resetPassword');

export const refusal = (): string | undefined => (mayManageEmployees() ? undefined : '暂无员工管理权限');

/** What is wrong with the password of an employee, as the user is told. */
export function employeePasswordFault(password: string, missing: string): string | undefined {
  if (!password) return missing;
  if (password.length < 6 || password.length > 20) return '密码长度需为 6-20 位';
  return /\s/.test(password) ? '密码不能包含空格' : undefined;
}
