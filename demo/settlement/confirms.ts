/** The settle prices that were confirmed for the goods of parcels: what bills are made of. */
import type { SettleConfirm, SettleConfirmSum } from '../../src/api/settlement.ts';
import { newArea, ok, refuse, text, type Params } from '../area.ts';
import { goods } from '../goods.ts';
import { pageOf, selectFrom, type Rules } from '../list.ts';
import { moment, newId, seeded, type DataSet } from '../store.ts';
import { parcels } from '../warehouse/parcels.ts';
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

export const confirms = seeded((data): StoredConfirm[] => {
  const library = new Map(goods(data).map((item) => [item.barcode, item]));
  const list: StoredConfirm[] = [];
  for (const { id, barcode, items, schemeSnapshots, firstScanTime } of parcels(data).slice(0, 300)) {
    const singles = items.filter(({ schemeGoodsId }) => !schemeGoodsId);
    const subjects = [
      ...schemeSnapshots.map(({ schemeBarcode, schemeGoodsName, schemeQty }) => ({ goodsBarcode: schemeBarcode, goodsName: schemeGoodsName, goodsType: 2 as const, qty: schemeQty })),
      ...singles.map((item) => ({ goodsBarcode: item.barcode, goodsName: item.goodsName || item.productName, goodsType: 1 as const, qty: item.count })),
    ];
    for (const subject of subjects) {
      const item = library.get(subject.goodsBarcode);
      const index = list.length;
      const unitPrice = item?.unitPrice ?? 20 + (index % 50);
      list.push({
        id: newId(),
        trafficNo: barcode,
        barcodeId: id,
        goodsId: item ? String(item.id) : '',
        ...subject,
        unitPrice,
        amount: Math.round(unitPrice * subject.qty * 100) / 100,
        billId: null,
        billNo: '',
        // Some are left over from former ways of settling, some parcels have changed since.
        auditStatus: index % 40 === 17 ? 2 : index % 40 === 18 ? 1 : 0,
        ledgerStatus: index % 40 === 19 ? 1 : 0,
        syncStatus: index % 20 === 6 ? 3 : 0,
        confirmBy: '周岚',
        confirmTime: firstScanTime,
      });
    }
  }
  return list;
});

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
    claimed: ({ trafficNo }, wanted) => Number(claimed.has(trafficNo)) === Number(wanted),
    startTime: ({ confirmTime }, start) => confirmTime.slice(0, start.length) >= start,
    endTime: ({ confirmTime }, end) => confirmTime.slice(0, end.length) <= end,
  };
}
const find = (data: DataSet, query: Params): StoredConfirm[] => selectFrom(confirms(data), query, rulesFor(data));

function sumsOf(list: readonly StoredConfirm[]): SettleConfirmSum {
  const amountOf = (some: readonly StoredConfirm[]) => Math.round(some.reduce((sum, { amount }) => sum + amount, 0) * 100) / 100;
  const [unbilled, billed, free] = [list.filter(({ billId }) => !billId), list.filter(({ billId }) => billId), list.filter(isFree)];
  return {
    totalCount: list.length,
    totalQty: list.reduce((sum, { qty }) => sum + qty, 0),
    totalAmount: amountOf(list),
    unbilledCount: unbilled.length,
    unbilledAmount: amountOf(unbilled),
    creatableUnbilledCount: free.length,
    creatableUnbilledAmount: amountOf(free),
    billedCount: billed.length,
    billedAmount: amountOf(billed),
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

/** Confirmations go into a bill, or out of one that was refused or cancelled. */
export function setBill(list: readonly StoredConfirm[], bill?: { id: string; billNo: string }): void {
  for (const confirm of list) Object.assign(confirm, { billId: bill?.id ?? null, billNo: bill?.billNo ?? '' });
}

export const billDay = (): string => moment().slice(0, 10).replaceAll('-', '');
