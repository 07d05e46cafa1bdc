/** Schemes are sets made of single goods: how many sets the pieces make up, and what a set is made of. */
import { nonNegative } from '@/utils/numbers';
import { getGoodsLibraryDetail, isScheme, type SchemeItem } from './goods-library';
import { preselectedComponents, type PreselectedGoods } from './preselected-goods';
import { idOrNull, type Id } from './values';

/** Pieces of a component in one set. */
export const piecesPerSet = (requiredQty: unknown): number => nonNegative(requiredQty) || 1;

export function completeGroups(components: readonly { requiredQty: unknown; count: unknown }[]): number {
  if (components.length === 0) return 0;
  return Math.min(...components.map(({ requiredQty, count }) => Math.floor(nonNegative(count) / piecesPerSet(requiredQty))));
}

export const noComponentsText = '存在未配置组成的方案商品';

/** Fetches the composition that a scheme lacks. Rejects when it has none: the scheme would be stored without goods. */
export async function completeScheme(goods: PreselectedGoods): Promise<PreselectedGoods> {
  if (!isScheme(goods) || goods.schemeItems.length > 0) return goods;
  const reply = await getGoodsLibraryDetail(goods.goodsId);
  const schemeItems = reply.success ? preselectedComponents(reply.result?.schemeItems) : [];
  if (schemeItems.length === 0) throw new Error(noComponentsText);
  return { ...goods, schemeItems };
}

interface Scheme {
  readonly goodsId: Id;
  readonly barcode: string;
  readonly goodsName: string;
  readonly schemeItems: readonly SchemeItem[];
}

/** Whole sets as they are written: the pieces of their components, and the snapshot that tells the sets. */
export function contentOfSets({ goodsId, barcode, goodsName, schemeItems }: Scheme, sets: number) {
  const items = schemeItems.map(({ componentGoodsId, componentBarcode = '', componentGoodsName = '', requiredQty }) => ({
    componentGoodsId,
    componentBarcode,
    componentGoodsName,
    requiredQty: piecesPerSet(requiredQty),
    actualQty: piecesPerSet(requiredQty) * sets,
    manualAdjusted: 0 as const,
  }));
  return {
    details: items.map((item) => ({
      barcode: item.componentBarcode.trim(),
      goodsName: item.componentGoodsName.trim(),
      schemeGoodsId: idOrNull(goodsId),
      componentGoodsId: idOrNull(item.componentGoodsId),
      count: item.actualQty,
    })),
    snapshot: { goodsId, schemeBarcode: barcode, schemeGoodsName: goodsName, schemeQty: sets, items },
  };
}
