/** What the parts of the customer list share. */
import { listCustomerUsers, type CustomerUser } from '@/api/customer-user';
import { createCustomerOptions } from '@/components/customer/options';
import { useFilter } from '@/components/filter/useFilter';
import { useListPage } from '@/components/useListPage';
import { sourcesIn } from '@/composables/useOptions';
import { filterFields } from './filter';

/**
 * The options come first, as both the filter and the sources are made from them. They are returned
 * as well, so that the batch forms choose from the same ones.
 */
export function createCustomerList() {
  const options = createCustomerOptions();
  const page = useListPage<CustomerUser>({
    fetch: listCustomerUsers,
    filter: useFilter(filterFields(options)),
    // One account, or several joined by ",".
    searchField: 'account',
    // What was filtered is spread last: a column or order in it wins over newest first.
    query: (_, filtered) => ({ column: 'createTime', order: 'desc', ...filtered }),
    emptyOn: 'refusal',
    refused: '加载失败',
    failed: '请求失败',
    sources: sourcesIn(options),
  });
  return { ...page, options, noun: ['个', '用户'] as const };
}

export type CustomerList = ReturnType<typeof createCustomerList>;
