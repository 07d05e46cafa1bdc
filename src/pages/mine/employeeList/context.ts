/** What the parts of the employee list share. */
import { reactive, ref } from 'vue';
import { useDialogs } from '@/composables/useDialogs';
import { useOptions } from '@/composables/useOptions';
import { untilTotal, usePagedList } from '@/composables/usePagedList';
import type { SelectOption } from '@/utils/dict';
import { apiGet, succeeded } from '@/utils/request';
import { listEmployees, type Employee, type EmployeeQuery } from './employees';

interface EmployeeRole {
  id: string | number;
  roleName?: string;
  name?: string;
}

export function createEmployeeList() {
  const filter = reactive({ realname: '', account: '', status: '' });
  const deleted = ref(false);
  const list = usePagedList<Employee, EmployeeQuery>({
    fetch: listEmployees,
    query() {
      const [realname, account] = [filter.realname.trim(), filter.account.trim()];
      return {
        deleted: deleted.value,
        column: 'createTime',
        order: 'desc',
        ...(realname && { realname: `*${realname}*` }),
        ...(account && { account: `*${account}*` }),
        ...(filter.status && !deleted.value && { status: Number(filter.status) }),
      };
    },
    hasMore: untilTotal,
    refused: '查询失败',
    failed: '查询失败',
  });

  return {
    filter,
    deleted,
    list,
    dialogs: useDialogs(),
    /** Those that the department made for its employees. */
    roles: useOptions(
      async () =>
        (succeeded(await apiGet<EmployeeRole[]>('/quenta/qntEmployee/queryRoles')) ?? []).map(
          ({ id, roleName, name }): SelectOption => ({ value: String(id), label: roleName || name || String(id) }),
        ),
      { untilFilled: true },
    ),
    reset(): void {
      Object.assign(filter, { realname: '', account: '', status: '' });
      void list.reload();
    },
    /** The two lists have nothing in common: the rows of one never stand under the other's name. */
    switchList(): void {
      deleted.value = !deleted.value;
      filter.status = '';
      list.clear();
      void list.reload();
    },
  };
}

export type EmployeeList = ReturnType<typeof createEmployeeList>;
