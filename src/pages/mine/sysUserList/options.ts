/** What filter and form of the back-office users offer, each asked for when it is first needed. */
import { loadDepartTreeOptions } from '@/api/departments';
import { useOptions } from '@/composables/useOptions';
import { loadDictOptions, type SelectOption } from '@/utils/dict';
import { succeeded } from '@/utils/request';
import { listSysRoles } from './calls';

/**
 * Fixed, so these need no request. The values are text because filter and form hold text.
 */
export const sysUserStatusOptions: readonly SelectOption[] = [
  { label: '正常', value: '1' },
  { label: '冻结', value: '2' },
];

/**
 * '2' is the value on which the form shows departIds and sysUserBody sends them; change it in all
 * three places or in none.
 */
export const sysUserIdentityOptions: readonly SelectOption[] = [
  { label: '普通用户', value: '1' },
  { label: '上级', value: '2' },
];

/** Whether the workflow engine knows the account. */
export const activitiSyncOptions: readonly SelectOption[] = [
  { label: '同步', value: '1' },
  { label: '不同步', value: '0' },
];

/**
 * Offered when the dictionary has no entries or can't be loaded.
 */
const usualSexes: readonly SelectOption[] = [
  { label: '男', value: '1' },
  { label: '女', value: '2' },
];

/**
 * Each call makes sources of its own, so parts that are to share loaded options must share one
 * result.
 */
export function createSysUserOptions() {
  return {
    sexes: useOptions(async () => {
      // A failed request becomes an empty list and so ends in the usual two. The account types
      // have no such fallback.
      const listed = await loadDictOptions('sex', { cached: true }).catch(() => []);
      return listed.length > 0 ? listed : usualSexes;
    }),
    accountTypes: useOptions(() => loadDictOptions('sys_account_type', { cached: true })),
    roles: useOptions(async () =>
      (succeeded(await listSysRoles()) ?? []).map(({ id, roleName = '', roleCode }) => ({ label: roleName, value: String(id), sub: roleCode })),
    ),
    departs: useOptions(async () =>
      (await loadDepartTreeOptions()).map(({ id, departName, orgCode, depth }) => ({ label: departName, value: id, sub: orgCode, depth })),
    ),
  };
}

export type SysUserOptions = ReturnType<typeof createSysUserOptions>;
