/**
 * What a user has changed in a stored parcel, laid over what that holds by now: goods by goods, and of each goods only
 * the fields that he has changed.
 */
import { layChanges, layRowChanges } from '@/utils/current-record';
import { asText } from '@/utils/records';
import { contentOf, goodsKeyOf, linesOf } from './goods-lines';
import { contentText } from './record-lines';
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

const setsOf = (items: SchemeSnapshot['items'] = []): number => completeGroups(items.map(({ requiredQty, actualQty }) => ({ requiredQty, count: actualQty })));

function layScheme(scheme: SchemeSnapshot, before: SchemeSnapshot, now: SchemeSnapshot): SchemeSnapshot {
  const items = layRowChanges(scheme.items ?? [], before.items ?? [], now.items ?? [], ({ componentBarcode }) => asText(componentBarcode), layFields);
  // Sets that came under the scheme's own code count beside those of its components.
  return { ...now, items, schemeQty: setsOf(items) + Number(scheme.schemeQty) - setsOf(scheme.items) };
}

/** `opened` is the parcel as it would have been written without a change; the same object at each try. */
export function layParcelChanges(mine: WrittenParcel, opened: WrittenParcel, record: WarehouseRecord): WrittenParcel {
  const { barcode, userId } = mine;
  const whole = layChanges({ barcode, userId }, { barcode: opened.barcode, userId: opened.userId }, { barcode: asText(record.barcode), userId: asText(record.userId) }, opened);
  if (!mine.schemeSnapshots && contentText(record.items, false) === contentText(opened.details, false)) return { ...mine, ...whole };
  const now = contentOf(linesOf(record));
  // A number of sets that nobody touches stays, also where its pieces make up more.
  const schemes = now.schemeSnapshots.map((scheme, index) => ({ ...scheme, schemeQty: record.schemeSnapshots![index]!.schemeQty }));
  return {
    ...whole,
    details: layRowChanges(mine.details, opened.details, now.details, goodsKeyOf, layFields),
    schemeSnapshots: mine.schemeSnapshots && layRowChanges(mine.schemeSnapshots, opened.schemeSnapshots ?? [], schemes, ({ goodsId }) => asText(goodsId), layScheme),
  };
}
