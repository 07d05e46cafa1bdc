/** The order in which the goods show, as the user last chose it. */
import { readStorage, writeStorage } from '@/platform/storage';

/**
 * The first entry doubles as the default, because `findSort` returns it for a value it doesn't
 * know.
 */
export const goodsPickerSortOptions = [
  { value: 'lastInbound_desc', label: '最近入库', sort: { sortField: 'lastInboundTime', sortOrder: 'desc' } },
  { value: 'createTime_desc', label: '创建日期 ↓', sort: { sortField: 'createTime', sortOrder: 'desc' } },
  { value: 'createTime_asc', label: '创建日期 ↑', sort: { sortField: 'createTime', sortOrder: 'asc' } },
] as const;

type GoodsPickerSort = (typeof goodsPickerSortOptions)[number];

/**
 * Shared with picker.ts; both have to keep the same key and values to understand each other's
 * stored choice.
 */
const sortKey = 'warehouseGoodsPickerSort';
const findSort = (value: string): GoodsPickerSort => goodsPickerSortOptions.find((option) => option.value === value) ?? goodsPickerSortOptions[0];

export const readGoodsPickerSort = (): GoodsPickerSort => findSort(readStorage(sortKey));

/**
 * Answers with the whole option, so the caller gets `sort` for its query without reading the
 * storage again.
 */
export function chooseGoodsPickerSort(value: string): GoodsPickerSort {
  writeStorage(sortKey, value);
  return findSort(value);
}
