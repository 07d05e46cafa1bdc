/** What the parts of the employee list share. */
import { ref } from 'vue';
import { useListPage } from '@/components/useListPage';
import { useOptions } from '@/composables/useOptions';
import { untilTotal } from '@/composables/usePagedList';
import type { SelectOption } from '@/utils/dict';
import { apiGet, succeeded } from '@/utils/request';
import { listEmployees, type Employee, type EmployeeQuery } from './employees';

/**
 * The name may come in either of two fields; the option takes roleName, then name, then the id as
 * text.
 */
interface EmployeeRole {
  id: string | number;
  roleName?: string;
  name?: string;
}

/**
 * Joins the paged list with what the employee page needs besides. `deleted` is made first because
 * the query reads it whenever it is built, so one list page serves both lists.
 */
export function createEmployeeList() {
  const deleted = ref(false);
  const page = useListPage<Employee, EmployeeQuery, { keyword: string; account: string; status: string }>({
    fetch: listEmployees,
    line: { keyword: '', account: '', status: '' },
    // An empty field spreads to nothing and its parameter is left out. The keyword 张 is sent as
    // realname '*张*', the status '2' as the number 2; among the deleted the status is not sent at
    // all.
    query: ({ keyword, account, status }) => ({
      deleted: deleted.value,
      column: 'createTime',
      order: 'desc',
      ...(keyword && { realname: `*${keyword}*` }),
      ...(account && { account: `*${account}*` }),
      ...(status && !deleted.value && { status: Number(status) }),
    }),
    hasMore: untilTotal,
    refused: '查询失败',
    failed: '查询失败',
  });

  return {
    ...page,
    deleted,
    /** Those that the department made for its employees. */
    roles: useOptions(
      async () =>
        (succeeded(await apiGet<EmployeeRole[]>('/quenta/qntEmployee/queryRoles')) ?? []).map(
          ({ id, roleName, name }): SelectOption => ({ value: String(id), label: roleName || name || String(id) }),
        ),
      { untilFilled: true },
    ),
    /** The two lists have nothing in common: the rows of one never stand under the other's name. */
    switchList(): void {
      // Flag, status and rows change in one callback without a pause, so no row of the old list is
      // left once the flag has turned. The status is emptied because it would come back as a
      // filter on return.
      void page.search(() => {
        deleted.value = !deleted.value;
        page.line.status = '';
        page.list.clear();
      });
    },
  };
}

export type EmployeeList = ReturnType<typeof createEmployeeList>;
