/** What a waybill brings when the whole selection lies in its parcel. */
import { isScheme } from '@/api/goods-library';
import type { PreselectedGoods } from '@/api/preselected-goods';
import { contentOfSets } from '@/api/scheme-lines';
import { compactCode } from '@/utils/waybill';

const noProblem = { isProblem: 0, shortageCount: 0, shortageEvidence: '', remark: '' };

/** Goods that are selected twice stay two lines. */
export function preselectedContent(selection: readonly PreselectedGoods[]) {
  const contents = selection.map((goods) => {
    if (isScheme(goods)) return contentOfSets(goods, goods.quickQty);
    return { details: [{ barcode: goods.barcode, goodsName: goods.goodsName, count: goods.quickQty }], snapshot: undefined };
  });
  const details = contents.flatMap((content) => content.details).map((line) => ({ ...line, ...noProblem }));
  return {
    details,
    schemeSnapshots: contents.flatMap(({ snapshot }) => (snapshot?.items.length ? [snapshot] : [])),
    count: details.reduce((sum, { count }) => sum + count, 0),
  };
}

/** With the filter on, a waybill is told from other barcodes by its form. */
export function isShipmentCode(text: string, filterEnabled: boolean): boolean {
  const code = compactCode(text);
  return filterEnabled ? /^(?=.*\d)[A-Z\d-]{8,40}$/.test(code) : code !== '';
}
