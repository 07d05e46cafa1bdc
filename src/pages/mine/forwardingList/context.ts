/** What the parts of the address list share. */
import { listForwardingAddresses, type ForwardingAddress } from '@/api/forwarding-address';
import type { FilterLayout } from '@/components/filter/FilterDrawer.vue';
import { useFilter, type FilterField } from '@/components/filter/useFilter';
import { useListPage } from '@/components/useListPage';

/**
 * The keys tie three things together: filterLayout lists them in its card, searchField names
 * bossName, and the filtered values are spread into the query. Renaming one means changing it in
 * each place.
 */
const filterFields: readonly FilterField[] = [
  { key: 'bossName', label: 'BOSS名', placeholder: '名称关键词', trimmed: true },
  { key: 'bossPhone', label: 'BOSS电话', placeholder: '电话关键词', trimmed: true },
  {
    key: 'clientVisible',
    label: '客户可见',
    kind: 'choice',
    options: [
      { label: '可见', value: '1' },
      { label: '不可见', value: '0' },
    ],
    asNumber: true,
  },
];

/**
 * `fields` repeats the keys of filterFields, here in the same order.
 */
export const filterLayout: FilterLayout = {
  title: '筛选地址',
  subtitle: '按名称、电话、可见性定位',
  cards: [{ title: '关键词检索', description: '按名称、电话、可见性过滤', fields: ['bossName', 'bossPhone', 'clientVisible'] }],
};

/**
 * Builds the list page with its filter and adds the noun, a measure word and a name for what is
 * listed.
 */
export function createAddressList() {
  const page = useListPage<ForwardingAddress>({
    fetch: listForwardingAddresses,
    filter: useFilter(filterFields, { draft: true }),
    searchField: 'bossName',
    // The filter's values come last, so they would win over the fixed order if a key were the
    // same.
    query: (_, filtered) => ({ column: 'createTime', order: 'desc', ...filtered }),
    emptyOn: 'refusal',
    refused: '加载失败',
    failed: '请求失败',
  });
  return { ...page, noun: ['个', '地址'] as const };
}

export type AddressList = ReturnType<typeof createAddressList>;
