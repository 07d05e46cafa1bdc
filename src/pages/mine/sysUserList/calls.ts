/** The back office's own users, as opposed to the customers who report orders. */
import type { Figure, Id } from '@/api/values';
import { findListed } from '@/utils/current-record';
import { apiDelete, apiGet, apiPost, apiPut, type ListReply, type PageQuery, type ResponseEnvelope } from '@/utils/request';

export interface SysUser {
  id: Id;
  username?: string;
  realname?: string;
  workNo?: string | null;
  /** 1 male, 2 female. */
  sex?: Figure;
  sex_dictText?: string;
  birthday?: string | null;
  phone?: string | null;
  email?: string | null;
  telephone?: string | null;
  /** 1 ordinary, 2 responsible for departments. */
  userIdentity?: Figure;
  /** Those that a superior is responsible for, joined by ",". */
  departIds?: string | null;
  departIds_dictText?: string;
  accountType?: Figure;
  accountType_dictText?: string;
  /** "1": known to the workflow engine. */
  activitiSync?: Figure;
  domain?: string | null;
  cosCdnBaseUrl?: string | null;
  avatar?: string | null;
  /** 1 normal, 2 frozen. */
  status?: Figure;
  status_dictText?: string;
  orgCode?: string | null;
  /** Names of the departments and roles. */
  orgCodeTxt?: string;
  roleNames?: string;
}

export const nameOf = ({ realname, username }: SysUser): string => realname || username || '-';

/** What an account may do and where it belongs; ids joined by ",". */
export interface SysUserPlaces {
  selectedroles: string;
  selecteddeparts: string;
}

interface SysRole {
  id: Id;
  roleName?: string;
  roleCode?: string;
}

export const sysUserApi = '/sys/user';

export const listSysUsers = (query: PageQuery): Promise<ListReply<SysUser>> => apiGet(`${sysUserApi}/list`, query);
export const listSysRoles = () => apiGet<SysRole[]>('/sys/role/queryall', {});

export const addSysUser = (record: object) => apiPost(`${sysUserApi}/add`, record);
export const editSysUser = (record: object) => apiPut(`${sysUserApi}/edit`, record);

/** The server also refuses where there is nothing: that counts as nothing only for a user who has none on the list. */
export async function loadSysUserPlaces({ id, roleNames, orgCodeTxt }: SysUser): Promise<ResponseEnvelope<SysUserPlaces>> {
  const [roles, departs] = await Promise.all([
    apiGet<Id[]>(`${sysUserApi}/queryUserRole`, { userid: id }),
    apiGet<{ key: Id }[]>(`${sysUserApi}/userDepartList`, { userId: id }),
  ]);
  const roleIds = (roles.success && roles.result) || undefined;
  const departIds = (departs.success && departs.result?.map(({ key }) => key)) || undefined;
  return {
    success: Boolean((roleIds || !roleNames) && (departIds || !orgCodeTxt)),
    result: { selectedroles: (roleIds ?? []).join(','), selecteddeparts: (departIds ?? []).join(',') },
  };
}

/** A user as he stands now, with all that an edit writes. His account's name never changes. */
export async function getSysUser({ id, username }: SysUser): Promise<ResponseEnvelope<SysUser & SysUserPlaces>> {
  const { result: user, ...reply } = await findListed(listSysUsers, id, { username: `*${username}*` });
  if (!user) return reply;
  const { result: places, ...found } = await loadSysUserPlaces(user);
  return { ...found, result: { ...user, ...places! } };
}

/** Whether nobody else has the value; without an answer, or without the right to ask, the save itself will tell. */
export const checkSysUserUnique = (column: string, value: string, ownId: Id): Promise<boolean> =>
  apiGet('/sys/duplicate/check', { tableName: 'sys_user', fieldName: column, fieldVal: value, dataId: ownId }, { silentError: true }).then(
    ({ success, code }) => success || Number(code) === 510,
    () => true,
  );

export const setSysUsersStatus = (ids: readonly Id[], status: 1 | 2) =>
  apiPut(`${sysUserApi}/frozenBatch`, { ids: ids.join(','), status: String(status) });
export const deleteSysUser = (id: Id) => apiDelete(`${sysUserApi}/delete`, { id });
export const deleteSysUsers = (ids: readonly Id[]) => apiDelete(`${sysUserApi}/deleteBatch`, { ids: ids.join(',') });
export const changeSysUserPassword = (username: string, password: string) => apiPut(`${sysUserApi}/changePassword`, { username, password });

export const listDeletedSysUsers = () => apiGet<SysUser[]>(`${sysUserApi}/recycleBin`, {});
export const restoreSysUsers = (ids: readonly Id[]) => apiPut(`${sysUserApi}/putRecycleBin`, { userIds: ids.join(',') });
export const purgeSysUsers = (ids: readonly Id[]) => apiDelete(`${sysUserApi}/deleteRecycleBin`, { userIds: ids.join(',') });
