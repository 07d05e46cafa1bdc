/** Changes what is in many parcels at once: added to what they hold, or in its place. */
import type { WarehouseBarcodeItem } from '../../src/api/warehouse.ts';
import { idList, needs, newArea, ok, refuse, text } from '../area.ts';
import { idsArray, listOf, number, oneOf, string, takes } from '../forms.ts';
import { billedRefusal, changeGoods } from './changes.ts';
import { itemFrom, snapshotFrom } from './intake.ts';
import { countArrivals } from './matching.ts';
import { allNumbersOf, findParcel, type Parcel, type ParcelItem, type Snapshot } from './parcels.ts';

const most = 1000;

/** What came for a scheme stays apart from single pieces of the same goods. */
export function addItem(items: ParcelItem[], more: ParcelItem): void {
  // Lines join when they belong to the same scheme, or both to none, and have the same product.
  // The product id decides if the new line has one, otherwise a barcode that isn't empty. A line
  // with neither matches nothing and stays by itself.
  const same = items.find(
    ({ barcode, productId, schemeGoodsId }) =>
      text(schemeGoodsId) === text(more.schemeGoodsId) && (more.productId ? productId === more.productId : more.barcode !== '' && barcode === more.barcode),
  );
  // Counts in place: 2 pieces and 3 more become one line of 5. The caller must therefore pass
  // lines it may change.
  if (same) same.count += more.count;
  else items.push(more);
}

/**
 * Sets of one scheme are kept as one snapshot: both the number of sets and the pieces of each
 * component are summed. Ids are compared as strings, since they can come as numbers.
 */
function addSets(snapshots: Snapshot[], more: Snapshot): void {
  const same = snapshots.find(({ goodsId }) => String(goodsId) === String(more.goodsId));
  if (!same) return void snapshots.push(more);
  same.schemeQty += more.schemeQty;
  for (const part of more.items) {
    const own = same.items.find(({ componentBarcode }) => componentBarcode === part.componentBarcode);
    if (own) own.actualQty += part.actualQty;
    else same.items.push(part);
  }
}

export const parcelContentArea = newArea().post(
  '/quenta/warehouse/barcode/batchSaveItems',
  needs('warehouseBarcode:itemEdit'),
  takes({ ids: idsArray, mode: oneOf('APPEND', 'REPLACE'), details: listOf({ barcode: string, count: number }) }),
  (c) => {
    const { data, params } = c.var;
    // Without the Set, an id sent twice would get the goods appended twice.
    const wanted = [...new Set(idList(params.ids))];
    if (wanted.length > most) return refuse(`单次最多修改 ${most} 条物流单`);
    const found = wanted.map((one) => findParcel(data, one)).filter((parcel): parcel is Parcel => parcel !== undefined && !parcel.deleteTime);
    // All or nothing: a single parcel that is missing or deleted stops the call, and so does a
    // billed one below, before any parcel has been changed.
    if (found.length < wanted.length) return refuse('部分物流单不存在，请刷新后重试');
    const refusal = billedRefusal(found, '修改');
    if (refusal) return refusal;
    for (const parcel of found) {
      const isNew = params.mode === 'REPLACE';
      // New goods also settle old complaints: problem mark, remark and shortage are cleared.
      // APPEND leaves them alone.
      if (isNew) Object.assign(parcel, { isProblem: 0, remark: '', shortageCount: 0, shortageEvidence: '' });
      // APPEND works on a deep copy, because addItem and addSets change lines in place. The parcel
      // thus still holds its old goods when changeGoods is called with the new ones.
      const { items, schemeSnapshots } = isNew ? { items: [], schemeSnapshots: [] } : structuredClone({ items: parcel.items, schemeSnapshots: parcel.schemeSnapshots });
      for (const line of params.details as WarehouseBarcodeItem[]) addItem(items, itemFrom(data, line));
      for (const snapshot of (params.schemeSnapshots ?? []) as object[]) addSets(schemeSnapshots, snapshotFrom(snapshot));
      changeGoods(c.var, parcel, { items, schemeSnapshots }, 'UPDATE', '批量修改商品明细');
    }
    // Once, after all parcels are changed: clearing a problem mark can change what their orders
    // have received.
    countArrivals(c.var, allNumbersOf(data, found));
    return ok(null, `已修改 ${found.length} 条物流单`);
  },
);
