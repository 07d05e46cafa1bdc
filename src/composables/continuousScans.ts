/**
 * Parcels of continuous scans: on the phone until the page that scans them has written them, or the user has given
 * them up. Their file shows them meanwhile.
 */
import { isScheme } from '@/api/goods-library';
import type { PreselectedGoods } from '@/api/preselected-goods';
import { contentOfSets } from '@/api/scheme-lines';
import type { Id } from '@/api/values';
import { unsentEntries } from '@/utils/unsent';

export interface ScannedParcel {
  readonly barcode: string;
  /** What it brings. */
  readonly goods: readonly PreselectedGoods[];
  /** Address of the label's picture, once it is known. */
  readonly photo: string;
  /** The record that the file holds under its number, with other goods: the user decides. Without an id it stands in a bill, and stays. */
  readonly stored?: { readonly id: string; readonly text: string };
  /** The user wants it in place of that record. */
  readonly replaces?: boolean;
  /** On its way out, and not because it was written. */
  readonly givenUp?: boolean;
}

export function scannedParcels(fileId: Id) {
  const parcels = unsentEntries<ScannedParcel>('continuousScan', String(fileId));
  const former = unsentEntries<PreselectedGoods>('continuousGoods', String(fileId));
  const goods = former.entries.value;
  if (goods.length > 0 && parcels.putAll(parcels.entries.value.map((parcel) => ({ ...parcel, goods: parcel.goods ?? goods })))) former.drop(...goods);
  return parcels;
}

const noProblem = { isProblem: 0, shortageCount: 0, shortageEvidence: '', remark: '' };

/** What is written of a parcel in which the whole selection lies. Goods that are selected twice stay two lines. */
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
