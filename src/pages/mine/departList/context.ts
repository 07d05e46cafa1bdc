/** What the parts of the department list share. */
import { listDeparts, type SysDepart } from '@/api/departments';
import type { FilterLayout } from '@/components/filter/FilterDrawer.vue';
import { useFilter, type FilterField } from '@/components/filter/useFilter';
import { useListPage } from '@/components/useListPage';

/**
 * Builds the state that the parts of the department list work on: the fields here feed useFilter,
 * and its result goes into useListPage together with the fetch function. The layout of the filter
 * drawer names the same fields by key, so a key has to change in both places. DepartList is
 * derived from what createDepartList returns.
 */
const filterFields: readonly FilterField[] = [
  { key: 'departName', label: '部门名称', placeholder: '部门名称关键词', send: (name) => ({ departName: `*${name.trim()}*` }) },
  { key: 'domain', label: '域名', placeholder: '域名关键词（模糊）', trimmed: true },
  { key: 'miniShortCodes', label: '小程序短码', placeholder: '小程序短码', trimmed: true },
];

export const filterLayout: FilterLayout = {
  title: '筛选部门',
  subtitle: '按名称、域名、短码定位',
  cards: [{ title: '关键词检索', description: '按部门名称、域名、小程序短码模糊匹配', fields: ['departName', 'domain', 'miniShortCodes'] }],
};

export function createDepartList() {
  const page = useListPage<SysDepart>({
    fetch: listDeparts,
    filter: useFilter(filterFields),
    searchField: 'departName',
    // The latest expiry comes first unless filtered brings its own column or order: it is spread
    // last and wins.
    query: (_, filtered) => ({ column: 'expireTime', order: 'desc', ...filtered }),
    emptyOn: 'refusal',
    refused: '加载失败',
    failed: '请求失败',
    selection: { onDemand: true },
  });
  return { ...page, noun: ['个', '部门'] as const, noneSelected: '请先选择部门' };
}

export type DepartList = ReturnType<typeof createDepartList>;
