/** Who takes parcels in: the users of the signed-in one's department. */
import type { SelectOption } from '@/utils/dict';
import { recordsOf } from '@/utils/records';
import { apiGet, succeeded, type PageResult } from '@/utils/request';
import type { Id } from './values';

interface OwnDepartments {
  list?: { id: Id; orgCode?: string }[];
  orgCode?: string;
}

interface DepartmentUser {
  id: Id;
  realname?: string;
  username?: string;
}

/** Without a department it fails, so that the next opening of a picker asks again. */
export async function loadCreatorOptions(): Promise<SelectOption[]> {
  const own = succeeded(await apiGet<OwnDepartments | null>('/sys/user/getCurrentUserDeparts'));
  const departments = own?.list ?? [];
  const department = departments.find(({ orgCode }) => orgCode === own?.orgCode) ?? departments[0];
  if (!department) throw new Error('没有所属部门');
  const users = await apiGet<PageResult<DepartmentUser>>('/sys/user/queryUserComponentData', { departId: department.id, pageNo: 1, pageSize: 1000 });
  return recordsOf(succeeded(users)).map(({ id, realname, username }) => ({
    value: String(id),
    label: realname || username || '-',
    sub: username,
  }));
}
