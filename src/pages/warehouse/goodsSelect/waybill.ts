/** What a waybill brings when the whole selection lies in its parcel. */
import { isScheme } from '@/api/goods-library';
import type { PreselectedGoods } from '@/api/preselected-goods';
import { numberIfExact, type Id } from '@/api/values';
import { compactCode } from '@/utils/waybill';

const noProblem = { isProblem: 0, shortageCount: 0, shortageEvidence: '', remark: '' };
const idOrNull = (id: Id | null | undefined): Id | null => (id ? numberIfExact(id) : null);

function linesOf(goods: PreselectedGoods) {
  if (!isScheme(goods)) return [{ barcode: goods.barcode, goodsName: goods.goodsName, count: goods.quickQty, ...noProblem }];
  return goods.schemeItems.map((item) => ({
    barcode: item.componentBarcode,
    goodsName: item.componentGoodsName,
    schemeGoodsId: idOrNull(goods.goodsId),
    componentGoodsId: idOrNull(item.componentGoodsId),
    count: item.requiredQty * goods.quickQty,
    ...noProblem,
  }));
}

const snapshotOf = (scheme: PreselectedGoods) => ({
  goodsId: scheme.goodsId,
  schemeBarcode: scheme.barcode,
  schemeGoodsName: scheme.goodsName,
  schemeQty: scheme.quickQty,
  items: scheme.schemeItems.map(({ componentGoodsId, componentBarcode, componentGoodsName, requiredQty }) => ({
    componentGoodsId,
    componentBarcode,
    componentGoodsName,
    requiredQty,
    actualQty: requiredQty * scheme.quickQty,
    manualAdjusted: 0,
  })),
});

/** Goods that are selected twice stay two lines. */
export function preselectedContent(selection: readonly PreselectedGoods[]) {
  const details = selection.flatMap(linesOf);
  return {
    details,
    schemeSnapshots: selection.filter((goods) => isScheme(goods) && goods.schemeItems.length > 0).map(snapshotOf),
    count: details.reduce((sum, { count }) => sum + count, 0),
  };
}

/** With the filter on, a waybill is told from other barcodes by its form. */
export function isShipmentCode(text: string, filterEnabled: boolean): boolean {
  const code = compactCode(text);
  return filterEnabled ? /^(?=.*\d)[A-Z\d-]{8,40}$/.test(code) : code !== '';
}
