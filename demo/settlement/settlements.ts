/** Confirmed prices of parcels, and the bills that are made of them. A bill holds its confirmations and locks their parcels. */
import type { SettleBill } from '../../src/api/settlement.ts';
import { roundDecimal } from '../../src/utils/decimal.ts';
import { customers, type Customer } from '../customers/customers.ts';
import { goods } from '../goods/goods.ts';
import { groupBy } from '../list.ts';
import { alipayOf, paidCard, payeeOf } from '../orders/cards.ts';
import { moment, newId, seeded, type DataSet } from '../store.ts';
import { findParcel, firstParcels, numbersOf, parcels, type Parcel, type ParcelItem } from '../warehouse/parcels.ts';
import { claimParcels, namedClaimant, ownersOf } from './claims.ts';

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

export interface StoredBill extends SettleBill {
  id: string;
  billNo: string;
  status: number;
  claimUserId: string;
  totalAmount: number;
  payChannel: 1 | 2;
  createTime: string;
  /** What it was made of; stays known when they are free again. */
  lines: StoredConfirm[];
}

/** What is settled as one: sets of a scheme, or pieces of single goods. */
function subjectsOf({ items, schemeSnapshots }: Parcel) {
  return [
    // A parcel may hold one scheme twice.
    ...[...groupBy(schemeSnapshots, ({ goodsId }) => goodsId)].map(([goodsId, same]) => ({
      values: { goodsBarcode: same[0]!.schemeBarcode, goodsName: same[0]!.schemeGoodsName, goodsType: 2 as const, qty: same.reduce((sum, { schemeQty }) => sum + schemeQty, 0) },
      items: items.filter(({ schemeGoodsId }) => schemeGoodsId === goodsId),
    })),
    ...items
      .filter(({ schemeGoodsId }) => !schemeGoodsId)
      .map((item) => ({ values: { goodsBarcode: item.barcode, goodsName: item.goodsName || item.productName, goodsType: 1 as const, qty: item.count }, items: [item] })),
  ];
}

export const sumOf = (list: readonly { amount: number }[]): number => roundDecimal(list.reduce((sum, { amount }) => sum + amount, 0));
/** None until all of them have a price. */
const amountOf = (items: readonly ParcelItem[]): number | undefined =>
  items.every(({ settled }) => settled) ? roundDecimal(items.reduce((sum, { settled, count }) => sum + settled!.price * count, 0)) : undefined;
const newConfirm = (data: DataSet, parcel: Parcel, values: Pick<StoredConfirm, 'goodsBarcode' | 'goodsName' | 'goodsType' | 'qty' | 'amount'> & Partial<StoredConfirm>): StoredConfirm => ({
  id: newId(),
  // A parcel that gets another number takes its prices along.
  get trafficNo() {
    return parcel.barcode;
  },
  barcodeId: parcel.id,
  goodsId: String(goods(data).find(({ barcode }) => barcode === values.goodsBarcode)?.id ?? ''),
  unitPrice: roundDecimal(values.amount / values.qty),
  billId: null,
  billNo: '',
  auditStatus: 0,
  ledgerStatus: 0,
  syncStatus: 0,
  confirmBy: '周岚',
  confirmTime: moment(),
  ...values,
});

export const isFree = ({ billId, auditStatus, ledgerStatus, syncStatus }: StoredConfirm): boolean =>
  !billId && auditStatus === 0 && ledgerStatus === 0 && syncStatus !== 3;

/** Of the newest parcels; older ones were settled before there were bills. */
function firstConfirms(data: DataSet): StoredConfirm[] {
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
}

const parcelsOf = (data: DataSet, lines: readonly StoredConfirm[]): Parcel[] =>
  [...new Set(lines.map(({ barcodeId }) => barcodeId))].flatMap((id) => findParcel(data, id) ?? []);

export function newBill(data: DataSet, claimUserId: string, lines: StoredConfirm[], place: number, values: Partial<StoredBill> = {}): StoredBill {
  const createTime = values.createTime ?? moment();
  const customer = customers(data).find((one) => one.id === claimUserId)!;
  const card = paidCard(payeeOf(data, claimUserId));
  const alipay = alipayOf(customer);
  const bill: StoredBill = {
    id: newId(),
    billNo: `JS${createTime.slice(0, 10).replaceAll('-', '')}${String(place).padStart(4, '0')}`,
    status: 0,
    ...namedClaimant(customer),
    claimUserId,
    totalAmount: sumOf(lines),
    payeeName: card?.realName || alipay.name,
    payChannel: card ? 1 : 2,
    payeeBankName: card?.bankName ?? '',
    payeeBankBranch: card?.bankBranchName ?? '',
    payeeBankCard: card?.bankCardNumber ?? alipay.account,
    createTime,
    remark: '',
    lines: lines.map((line) => ({ ...line })),
    ...values,
  };
  if (bill.status < 3) {
    for (const confirm of lines) Object.assign(confirm, { billId: bill.id, billNo: bill.billNo });
    for (const parcel of parcelsOf(data, lines)) parcel.settleLocked = true;
  }
  return bill;
}

/** Who gets the money: whoever owns the parcel. */
export function claimantsOf(data: DataSet): (confirm: StoredConfirm) => Customer | undefined {
  const ownerOf = ownersOf(data);
  return ({ barcodeId }) => ownerOf(findParcel(data, barcodeId)!);
}

/** What may go into one bill: a customer's confirmations, or those of one of their parcels. */
export function groupsOf(data: DataSet, list: readonly StoredConfirm[], merge: boolean): Map<string, StoredConfirm[]> {
  const claimantOf = claimantsOf(data);
  return groupBy(list, (confirm) => `${claimantOf(confirm)!.id} ${merge ? '' : confirm.trafficNo}`);
}

function firstBills(data: DataSet, confirms: readonly StoredConfirm[]): StoredBill[] {
  const locked = new Set(firstParcels(data).flatMap(({ id, settleLocked }) => (settleLocked ? [id] : [])));
  const claimantOf = claimantsOf(data);
  const free = confirms.filter((confirm) => isFree(confirm) && claimantOf(confirm));
  // A bill that has come to nothing leaves its parcels free.
  const groups = [...groupsOf(data, free, false)].filter(([, [line]], index) => locked.has(line!.barcodeId) || index % 8 === 3);
  return groups.map(([key, lines], index) => {
    const status = locked.has(lines[0]!.barcodeId) ? [0, 1, 2, 1, 2][index % 5]! : 3 + (index % 2);
    const time = moment(-1 - Math.floor(index / 10), '15:20:00');
    const audited = status > 0 && status < 4 ? { auditBy: '陈思远', auditTime: time } : {};
    const paid = status === 2 ? { payBy: '陈思远', payTime: time } : {};
    return newBill(data, key.split(' ')[0]!, lines, groups.length - index, { status, createTime: time, ...audited, ...paid });
  });
}

const settlements = seeded((data) => {
  const confirms = firstConfirms(data);
  return { confirms, bills: firstBills(data, confirms) };
});

/** A price counts as long as its parcel stands. */
export function confirms(data: DataSet): StoredConfirm[] {
  const standing = new Set(parcels(data).map(({ id }) => id));
  return settlements(data).confirms.filter(({ barcodeId }) => standing.has(barcodeId));
}
export const bills = (data: DataSet): StoredBill[] => settlements(data).bills;

/** The bill that a parcel stands in. */
export const billOf = (data: DataSet, parcel: Parcel): StoredBill | undefined =>
  bills(data).find(({ status, lines }) => status < 3 && lines.some(({ barcodeId }) => barcodeId === parcel.id));

/** A bill that was refused or cancelled lets go of what it held. */
export function release(data: DataSet, bill: StoredBill): void {
  const lines = confirms(data).filter(({ billId }) => billId === bill.id);
  for (const confirm of lines) Object.assign(confirm, { billId: null, billNo: '' });
  for (const parcel of parcelsOf(data, lines)) {
    parcel.settleLocked = confirms(data).some(({ barcodeId, billId }) => barcodeId === parcel.id && billId);
    claimParcels(data, numbersOf(parcel.barcode));
  }
}

/**
 * These of its goods as they are priced now, in place of what was confirmed of them before and has not been settled. Nobody
 * has looked at the others: what was confirmed of them stays as it is, unless the parcel no longer holds them.
 */
export function confirmGoods(data: DataSet, parcel: Parcel, priced: readonly ParcelItem[]): void {
  const list = settlements(data).confirms;
  const subjects = subjectsOf(parcel);
  const codes = (some: typeof subjects) => new Set(some.map(({ values }) => values.goodsBarcode));
  const renewed = codes(subjects.filter(({ items }) => items.some((item) => priced.includes(item))));
  const others = codes(subjects.filter(({ values }) => !renewed.has(values.goodsBarcode)));
  const kept = list.filter(
    ({ barcodeId, goodsBarcode, billId, auditStatus, ledgerStatus }) =>
      barcodeId !== parcel.id || others.has(goodsBarcode) || billId || auditStatus === 1 || ledgerStatus === 1,
  );
  const made = subjects.flatMap(({ values, items }) => {
    const amount = renewed.has(values.goodsBarcode) ? amountOf(items) : undefined;
    if (amount === undefined || kept.some(({ barcodeId, goodsBarcode }) => barcodeId === parcel.id && goodsBarcode === values.goodsBarcode)) return [];
    return [newConfirm(data, parcel, { ...values, amount, confirmBy: items[0]!.settled!.by })];
  });
  list.splice(0, list.length, ...made, ...kept);
}

/** Its goods are others now: prices that are in no bill yet must be confirmed anew. */
export function outdateConfirms(data: DataSet, parcel: Parcel): void {
  for (const confirm of confirms(data)) if (confirm.barcodeId === parcel.id && !confirm.billId) confirm.syncStatus = 3;
}
