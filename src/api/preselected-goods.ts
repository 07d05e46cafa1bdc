/** The goods that the parcels of a file are going to bring, chosen before they are scanned. */
import { readStorage, removeStorage, writeStorage } from '@/platform/storage';
import { asText, listFrom } from '@/utils/records';
import { getTenantId, getUserInfo } from '@/utils/session';
import { isScheme, type GoodsLibraryItem, type SchemeItem } from './goods-library';
import type { Id } from './values';

export interface PreselectedComponent {
  readonly id?: Id;
  readonly componentGoodsId?: Id | null;
  readonly componentBarcode: string;
  readonly componentGoodsName: string;
  /** Pieces in one set, at least 1. */
  readonly requiredQty: number;
}

export interface PreselectedGoods {
  readonly id: Id;
  readonly goodsId: Id;
  /** 2: a scheme; anything else: a single goods. */
  readonly goodsType: number;
  readonly goodsName: string;
  readonly barcode: string;
  readonly img: string;
  /** Pieces of a single goods, sets of a scheme; at least 1. */
  readonly quickQty: number;
  /** Empty for a single goods, and for a scheme whose composition has not come yet. */
  readonly schemeItems: readonly PreselectedComponent[];
}

const atLeastOne = (count: unknown): number => Math.max(1, Number(count) || 1);

export const preselectedComponents = (items: readonly SchemeItem[] | null | undefined): PreselectedComponent[] =>
  (items ?? []).map(({ id, componentGoodsId, componentBarcode, componentGoodsName, requiredQty }) => ({
    id,
    componentGoodsId,
    componentBarcode: asText(componentBarcode),
    componentGoodsName: asText(componentGoodsName),
    requiredQty: atLeastOne(requiredQty),
  }));

export const preselect = (goods: GoodsLibraryItem): PreselectedGoods => ({
  id: goods.id,
  goodsId: goods.id,
  goodsType: Number(goods.goodsType) || 1,
  goodsName: goods.goodsName || asText(goods.name),
  barcode: asText(goods.barcode),
  img: asText(goods.img),
  quickQty: atLeastOne(goods.quickQty),
  schemeItems: isScheme(goods) ? preselectedComponents(goods.schemeItems) : [],
});

/** Of this user, for one file. */
function goodsSelectionStorageKey(groupId: Id): string {
  const { id, username, userCode } = getUserInfo() ?? {};
  return `warehouseRule2GoodsSelection:${getTenantId()}:${id || username || userCode || 'anonymous'}:${groupId}`;
}

export const readGoodsSelection = (groupId: Id): PreselectedGoods[] =>
  listFrom<PreselectedGoods>(readStorage(goodsSelectionStorageKey(groupId))) ?? [];

export const persistGoodsSelection = (groupId: Id, goods: readonly PreselectedGoods[]): void =>
  writeStorage(goodsSelectionStorageKey(groupId), JSON.stringify(goods));

export const removeGoodsSelection = (groupId: Id): void => removeStorage(goodsSelectionStorageKey(groupId));
