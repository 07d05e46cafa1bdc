/**
 * What a user has changed in a stored parcel, laid over what that holds by now: goods by goods, and of each goods only
 * the fields that he has changed.
 */
import { layChanges, layRowChanges } from '@/utils/current-record';
import { isFlagOn } from '@/utils/format';
import { asText } from '@/utils/records';
import { autoRemark, contentOf, goodsKeyOf, linesOf } from './goods-lines';
import { completeGroups } from './scheme-lines';
import type { SchemeSnapshot, WarehouseBarcodeItem, WarehouseRecord } from './warehouse';

/** A parcel as it is written. */
export interface WrittenParcel {
  readonly barcode: string;
  readonly userId: string;
  readonly details: readonly WarehouseBarcodeItem[];
  /** Present where parcels hold goods of the library. */
  readonly schemeSnapshots?: readonly SchemeSnapshot[];
}

const layFields = <Row extends object>(row: Row, before: Row, now: Row): Row => layChanges(row, before, now, before);

function layGoods(goods: WarehouseBarcodeItem, before: WarehouseBarcodeItem, now: WarehouseBarcodeItem): WarehouseBarcodeItem {
  const laid = layFields(goods, before, now);
  return { ...laid, autoRemark: autoRemark(laid.count, isFlagOn(laid.isProblem)) };
}

const setsOf = (items: SchemeSnapshot['items'] = []): number => completeGroups(items.map(({ requiredQty, actualQty }) => ({ requiredQty, count: actualQty })));

function layScheme(scheme: SchemeSnapshot, before: SchemeSnapshot, now: SchemeSnapshot): SchemeSnapshot {
  const items = layRowChanges(scheme.items ?? [], before.items ?? [], now.items ?? [], ({ componentBarcode }) => asText(componentBarcode), layFields);
  // Sets that came under the scheme's own code count beside those of its components.
  return { ...now, items, schemeQty: setsOf(items) + Number(scheme.schemeQty) - setsOf(scheme.items) };
}

/** What nobody has touched is written as it is stored, also where the same goods stand there twice. */
const orStored = <Row>(laid: readonly Row[], now: readonly Row[], stored: readonly Row[]): readonly Row[] =>
  laid.length === now.length && laid.every((row, index) => row === now[index]) ? stored : laid;

/** `opened` is the parcel as it would have been written without a change; the same object at each try. */
export function layParcelChanges(mine: WrittenParcel, opened: WrittenParcel, record: WarehouseRecord): WrittenParcel {
  const { barcode, userId } = mine;
  const whole = layChanges({ barcode, userId }, { barcode: opened.barcode, userId: opened.userId }, { barcode: asText(record.barcode), userId: asText(record.userId) }, opened);
  const now = contentOf(linesOf(record));
  const [items, snapshots] = [record.items ?? [], record.schemeSnapshots ?? []];
  // A number of sets that nobody touches stays, also where its pieces make up more.
  const schemes = now.schemeSnapshots.map((scheme, index) => ({ ...scheme, schemeQty: snapshots[index]!.schemeQty }));
  const laySchemes = (mine: readonly SchemeSnapshot[]) => layRowChanges(mine, opened.schemeSnapshots ?? [], schemes, ({ goodsId }) => asText(goodsId), layScheme);
  return {
    ...whole,
    details: orStored(layRowChanges(mine.details, opened.details, now.details, goodsKeyOf, layGoods), now.details, items),
    schemeSnapshots: mine.schemeSnapshots && orStored(laySchemes(mine.schemeSnapshots), schemes, snapshots),
  };
}
