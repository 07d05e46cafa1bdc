/** What the parts of the customer list share. */
import { ref } from 'vue';
import { listCustomerUsers, type CustomerUser } from '@/api/customer-user';
import { createCustomerOptions } from '@/components/customer/options';
import { useFilter } from '@/components/filter/useFilter';
import { useDialogs } from '@/composables/useDialogs';
import { usePagedList } from '@/composables/usePagedList';
import { useSelection } from '@/composables/useSelection';
import { filterFields } from './filter';

export function createCustomerList() {
  const options = createCustomerOptions();
  /** One account, or several joined by ",". */
  const keyword = ref('');
  const filter = useFilter(filterFields(options));

  function query(): object {
    const account = keyword.value.trim();
    return { column: 'createTime', order: 'desc', ...filter.query(), ...(account && { account }) };
  }
  const list = usePagedList<CustomerUser, object>({
    fetch: listCustomerUsers,
    query,
    emptyOn: 'refusal',
    refused: '加载失败',
    failed: '请求失败',
  });
  const selection = useSelection(list.rows);
  return {
    options,
    keyword,
    filter,
    list,
    selection,
    dialogs: useDialogs(),
    noun: ['个', '用户'] as const,
    /** What the list shows, whatever has been typed since. */
    currentQuery: (): object => list.query.value ?? query(),
    async search(): Promise<void> {
      selection.clear();
      await list.reload();
    },
  };
}

export type CustomerList = ReturnType<typeof createCustomerList>;
