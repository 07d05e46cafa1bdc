/** The settle prices that were confirmed for the goods of parcels: what bills are made of. */
import type { SettleConfirm, SettleConfirmSum } from '../../src/api/settlement.ts';
import { newArea, ok, refuse, text, type Params } from '../area.ts';
import { pageOf, selectFrom, type Rules } from '../list.ts';
import type { DataSet } from '../store.ts';
import { parcels } from '../warehouse/parcels.ts';
import { namedClaimant } from './claims.ts';
import { claimantsOf, confirms, isFree, sumOf, type StoredConfirm } from './settlements.ts';

function toRecords(data: DataSet, list: readonly StoredConfirm[]): SettleConfirm[] {
  // Building this goes through all customers and claims, so it is done once and not for each
  // confirmation.
  const claimantOf = claimantsOf(data);
  return list.map((confirm) => ({ ...confirm, ...namedClaimant(claimantOf(confirm)) }));
}

function rulesFor(data: DataSet): Rules<StoredConfirm> {
  const claimantOf = claimantsOf(data);
  return {
    trafficNo: ({ trafficNo }, start) => trafficNo.startsWith(start.toUpperCase()),
    // Both sides become numbers, so a wanted 1 or '1' selects what is in a bill and 0 or '0' the
    // rest.
    billed: ({ billId }, wanted) => Number(Boolean(billId)) === Number(wanted),
    claimed: (confirm, wanted) => Number(Boolean(claimantOf(confirm))) === Number(wanted),
    startTime: ({ confirmTime }, start) => confirmTime.slice(0, start.length) >= start,
    // The time is cut to the length of the limit, which makes the limit inclusive. Against a day
    // of ten characters, a time later on that day is cut to the same ten and passes; uncut, it
    // would sort after the day and drop out.
    endTime: ({ confirmTime }, end) => confirmTime.slice(0, end.length) <= end,
  };
}
/**
 * Sums and ids use the same rules as the page but cover the whole selection.
 */
const find = (data: DataSet, query: Params): StoredConfirm[] => selectFrom(confirms(data), query, rulesFor(data));

function sumsOf(list: readonly StoredConfirm[]): SettleConfirmSum {
  // Billed and unbilled split the list between them, while free is a part of unbilled. Of five
  // with two billed and one outdated, unbilled counts 3 and free 2, so free must not be added to
  // the others.
  const [unbilled, billed, free] = [list.filter(({ billId }) => !billId), list.filter(({ billId }) => billId), list.filter(isFree)];
  return {
    totalCount: list.length,
    totalQty: list.reduce((sum, { qty }) => sum + qty, 0),
    totalAmount: sumOf(list),
    unbilledCount: unbilled.length,
    unbilledAmount: sumOf(unbilled),
    creatableUnbilledCount: free.length,
    creatableUnbilledAmount: sumOf(free),
    billedCount: billed.length,
    billedAmount: sumOf(billed),
  };
}

const root = '/quenta/warehouse/settleConfirm';

export const confirmArea = newArea()
  .post(`${root}/page`, (c) => {
    const page = pageOf(confirms(c.var.data), c.var.params, rulesFor(c.var.data));
    return ok({ ...page, records: toRecords(c.var.data, page.records) });
  })
  .post(`${root}/sum`, (c) => ok(sumsOf(find(c.var.data, c.var.params))))
  .post(`${root}/ids`, (c) =>
    ok(
      find(c.var.data, c.var.params)
        .filter(isFree)
        .map(({ id }) => id),
    ),
  )
  .get(`${root}/components`, (c) => {
    const confirm = confirms(c.var.data).find(({ id }) => id === text(c.var.params.confirmId));
    // An unknown id leaves confirm undefined, no parcel matches, and the request ends in the
    // refusal below. So does a confirmation of single goods whose barcode is not that of a scheme
    // in the parcel.
    const snapshot = parcels(c.var.data)
      .find(({ id }) => id === confirm?.barcodeId)
      ?.schemeSnapshots.find(({ schemeBarcode }) => schemeBarcode === confirm?.goodsBarcode);
    if (!snapshot) return refuse('该确认记录没有方案组成');
    return ok(snapshot.items.map(({ componentGoodsName, componentBarcode, requiredQty, actualQty }) => ({ componentName: componentGoodsName, componentBarcode, requiredQty, actualQty })));
  });
