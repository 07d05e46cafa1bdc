/** The settle prices that were confirmed for the goods of parcels: what bills are made of. */
import type { SettleConfirm, SettleConfirmSum } from '../../src/api/settlement.ts';
import { newArea, ok, refuse, text, type Params } from '../area.ts';
import { goods } from '../goods/goods.ts';
import { pageOf, selectFrom, type Rules } from '../list.ts';
import { moment, newId, seeded, type DataSet } from '../store.ts';
import { findParcel, firstParcels, parcels, parentNumber, type Parcel, type ParcelItem } from '../warehouse/parcels.ts';
import { claimantOf, claims, namedClaimant } from './claims.ts';

export interface StoredConfirm {
  id: string;
  trafficNo: string;
  barcodeId: string;
  goodsId: string;
  goodsName: string;
  goodsBarcode: string;
  goodsType: 1 | 2;
  qty: number;
  unitPrice: number;
  amount: number;
  billId: string | null;
  billNo: string;
  auditStatus: number;
  ledgerStatus: number;
  syncStatus: number;
  confirmBy: string;
  confirmTime: string;
}

/** What is settled as one: sets of a scheme, or pieces of single goods. */
function subjectsOf({ items, schemeSnapshots }: Parcel) {
  return [
    ...schemeSnapshots.map(({ goodsId, schemeBarcode, schemeGoodsName, schemeQty }) => ({
      values: { goodsBarcode: schemeBarcode, goodsName: schemeGoodsName, goodsType: 2 as const, qty: schemeQty },
      items: items.filter(({ schemeGoodsId }) => schemeGoodsId === goodsId),
    })),
    ...items
      .filter(({ schemeGoodsId }) => !schemeGoodsId)
      .map((item) => ({ values: { goodsBarcode: item.barcode, goodsName: item.goodsName || item.productName, goodsType: 1 as const, qty: item.count }, items: [item] })),
  ];
}

const rounded = (amount: number): number => Math.round(amount * 100) / 100;
export const sumOf = (list: readonly { amount: number }[]): number => rounded(list.reduce((sum, { amount }) => sum + amount, 0));
/** None until all of them have a price. */
const amountOf = (items: readonly ParcelItem[]): number | undefined =>
  items.every(({ settled }) => settled) ? rounded(items.reduce((sum, { settled, count }) => sum + settled!.price * count, 0)) : undefined;
const newConfirm = (data: DataSet, parcel: Parcel, values: Pick<StoredConfirm, 'goodsBarcode' | 'goodsName' | 'goodsType' | 'qty' | 'amount'> & Partial<StoredConfirm>): StoredConfirm => ({
  id: newId(),
  trafficNo: parcel.barcode,
  barcodeId: parcel.id,
  goodsId: String(goods(data).find(({ barcode }) => barcode === values.goodsBarcode)?.id ?? ''),
  unitPrice: rounded(values.amount / values.qty),
  billId: null,
  billNo: '',
  auditStatus: 0,
  ledgerStatus: 0,
  syncStatus: 0,
  confirmBy: '周岚',
  confirmTime: moment(),
  ...values,
});

/** Of the newest parcels; older ones were settled before there were bills. */
export const confirms = seeded((data): StoredConfirm[] => {
  const subjects = firstParcels(data)
    .slice(0, 300)
    .flatMap((parcel) => subjectsOf(parcel).map(({ values, items }) => ({ parcel, values, amount: amountOf(items) })));
  return subjects.flatMap(({ parcel, values, amount }, index) => {
    if (amount === undefined) return [];
    // Some are left over from former ways of settling, some parcels have changed since.
    const isOdd = (place: number, of: number) => !parcel.settleLocked && index % of === place;
    return newConfirm(data, parcel, {
      ...values,
      amount,
      auditStatus: isOdd(17, 40) ? 2 : isOdd(18, 40) ? 1 : 0,
      ledgerStatus: isOdd(19, 40) ? 1 : 0,
      syncStatus: isOdd(6, 20) ? 3 : 0,
      confirmTime: parcel.firstScanTime,
    });
  });
});

/** Its goods as they are priced now, in place of what was confirmed before and is in no bill. */
export function confirmParcel(data: DataSet, parcel: Parcel): void {
  const list = confirms(data);
  const kept = list.filter(({ barcodeId, billId }) => barcodeId !== parcel.id || billId);
  const made = subjectsOf(parcel).flatMap(({ values, items }) => {
    const amount = amountOf(items);
    if (amount === undefined || kept.some(({ barcodeId, goodsBarcode }) => barcodeId === parcel.id && goodsBarcode === values.goodsBarcode)) return [];
    return [newConfirm(data, parcel, { ...values, amount, confirmBy: items[0]!.settled!.by })];
  });
  list.splice(0, list.length, ...made, ...kept);
}

export const isFree = ({ billId, auditStatus, ledgerStatus, syncStatus }: StoredConfirm): boolean =>
  !billId && auditStatus === 0 && ledgerStatus === 0 && syncStatus !== 3;

function toRecords(data: DataSet, list: readonly StoredConfirm[]): SettleConfirm[] {
  return list.map((confirm) => ({ ...confirm, ...namedClaimant(claimantOf(data, confirm.trafficNo)) }));
}

function rulesFor(data: DataSet): Rules<StoredConfirm> {
  const claimed = new Set(claims(data).map(({ trafficNo }) => trafficNo));
  return {
    trafficNo: ({ trafficNo }, start) => trafficNo.startsWith(start.toUpperCase()),
    billed: ({ billId }, wanted) => Number(Boolean(billId)) === Number(wanted),
    claimed: ({ trafficNo }, wanted) => Number(claimed.has(parentNumber(trafficNo))) === Number(wanted),
    startTime: ({ confirmTime }, start) => confirmTime.slice(0, start.length) >= start,
    endTime: ({ confirmTime }, end) => confirmTime.slice(0, end.length) <= end,
  };
}
const find = (data: DataSet, query: Params): StoredConfirm[] => selectFrom(confirms(data), query, rulesFor(data));

function sumsOf(list: readonly StoredConfirm[]): SettleConfirmSum {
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
    const snapshot = parcels(c.var.data)
      .find(({ id }) => id === confirm?.barcodeId)
      ?.schemeSnapshots.find(({ schemeBarcode }) => schemeBarcode === confirm?.goodsBarcode);
    if (!snapshot) return refuse('该确认记录没有方案组成');
    return ok(snapshot.items.map(({ componentGoodsName, componentBarcode, requiredQty, actualQty }) => ({ componentName: componentGoodsName, componentBarcode, requiredQty, actualQty })));
  });

/** Confirmations go into a bill, or out of one that was refused or cancelled. What is billed of a parcel locks it. */
export function setBill(data: DataSet, list: readonly StoredConfirm[], bill?: { id: string; billNo: string }): void {
  for (const confirm of list) Object.assign(confirm, { billId: bill?.id ?? null, billNo: bill?.billNo ?? '' });
  for (const id of new Set(list.map(({ barcodeId }) => barcodeId))) {
    const parcel = findParcel(data, id);
    if (parcel) parcel.settleLocked = bill !== undefined || confirms(data).some(({ barcodeId, billId }) => barcodeId === id && billId);
  }
}

/** Its goods are others now: prices that are in no bill yet must be confirmed anew. */
export function outdateConfirms(data: DataSet, parcel: Parcel): void {
  for (const confirm of confirms(data)) if (confirm.barcodeId === parcel.id && !confirm.billId) confirm.syncStatus = 3;
}
