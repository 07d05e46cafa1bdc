/** What the goods are narrowed to, and the order in which they show. */
import { readStorage, writeStorage } from '@/platform/storage';

export const goodsTypeFilterOptions = [
  { label: '全部', value: 0 },
  { label: '单品', value: 1 },
  { label: '方案', value: 2 },
];

/**
 * The first entry is also the fallback of `findSort`, so moving it changes the default order.
 */
export const goodsPickerSortOptions = [
  { value: 'lastInbound_desc', label: '最近入库', sort: { sortField: 'lastInboundTime', sortOrder: 'desc' } },
  { value: 'createTime_desc', label: '创建日期 ↓', sort: { sortField: 'createTime', sortOrder: 'desc' } },
  { value: 'createTime_asc', label: '创建日期 ↑', sort: { sortField: 'createTime', sortOrder: 'asc' } },
] as const;

export type GoodsPickerSort = (typeof goodsPickerSortOptions)[number];

/**
 * The sort.ts beside this uses the same key, so a choice stored through either is read by both.
 */
const sortKey = 'warehouseGoodsPickerSort';
const findSort = (value: string): GoodsPickerSort => goodsPickerSortOptions.find((option) => option.value === value) ?? goodsPickerSortOptions[0];

export const readGoodsPickerSort = (): GoodsPickerSort => findSort(readStorage(sortKey));

/**
 * Stores the value unchecked; one that no option has gives the first option, now and when it is
 * read again.
 */
export function chooseGoodsPickerSort(value: string): GoodsPickerSort {
  writeStorage(sortKey, value);
  return findSort(value);
}
