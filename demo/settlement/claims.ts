/** Who claims which parcel: the customer that the money for its goods goes to. */
import type { LogisticsClaim } from '../../src/api/settlement.ts';
import { idList, needs, newArea, ok, refuse, text } from '../area.ts';
import { closedCustomer, customers, openCustomers, type Customer } from '../customers/customers.ts';
import { id, idNumber, string, takes } from '../forms.ts';
import { groupBy, pageOf } from '../list.ts';
import { paidCard, payeeOf } from '../orders/cards.ts';
import { firstOrders, type Order } from '../orders/orders.ts';
import { moment, newId, seeded, type DataSet } from '../store.ts';
import { firstParcels, parcels, parentNumber } from '../warehouse/parcels.ts';
import { bills } from './bills.ts';
import { confirms, sumOf } from './confirms.ts';

interface StoredClaim {
  id: string;
  trafficNo: string;
  trafficNoRaw: string;
  claimStatus: 0 | 1 | 2;
  claimSource: 1 | 2;
  orderLinked: 0 | 1;
  claimUserId: string;
  createTime: string;
  updateTime: string;
  remark: string;
}

const newClaim = (values: Pick<StoredClaim, 'trafficNo' | 'claimUserId' | 'createTime'> & Partial<StoredClaim>): StoredClaim => ({
  id: newId(),
  trafficNoRaw: values.trafficNo,
  claimStatus: 0,
  claimSource: 1,
  orderLinked: 0,
  updateTime: values.createTime,
  remark: '',
  ...values,
});

/** Newest first. */
export const claims = seeded((data): StoredClaim[] => {
  const people = customers(data);
  const come = firstParcels(data);
  const known = new Set(come.map(({ barcode }) => barcode));
  const byHand = (trafficNo: string, index: number): StoredClaim =>
    newClaim({
      trafficNo,
      trafficNoRaw: index % 6 === 2 ? `${trafficNo}-1-1-` : trafficNo,
      claimStatus: known.has(trafficNo) ? 1 : 0,
      claimSource: index % 5 === 3 ? 2 : 1,
      claimUserId: people[(index * 5) % 60]!.id,
      createTime: moment(-1 - Math.floor(index / 12), '10:30:00'),
    });

  const reported = new Map<string, StoredClaim>();
  for (const { trafficOrderNo, userId, gmtCreate } of firstOrders(data)) {
    for (const trafficNo of idList(trafficOrderNo)) {
      const claimStatus = known.has(trafficNo) ? 1 : 0;
      if (!reported.has(trafficNo)) reported.set(trafficNo, newClaim({ trafficNo, claimStatus, claimUserId: userId, createTime: gmtCreate, orderLinked: 1 }));
    }
  }
  const expected = Array.from({ length: 24 }, (_, index) => byHand(`YT${88_400_000_000 + index * 7919}`, index));
  // What comes without an order is claimed by whoever misses it, and some by nobody.
  const found = come.flatMap(({ barcode }, index) => (index >= 400 || reported.has(barcode) || index % 9 === 2 ? [] : [byHand(barcode, index)]));
  return [...expected, ...reported.values(), ...found].sort((a, b) => (a.createTime < b.createTime ? 1 : a.createTime > b.createTime ? -1 : 0));
});

/** An order claims its parcels from its report on, unless somebody has done so. */
export function claimParcels(data: DataSet, { trafficOrderNo, userId }: Pick<Order, 'trafficOrderNo' | 'userId'>): void {
  const list = claims(data);
  for (const trafficNo of idList(trafficOrderNo)) {
    if (list.some((claim) => claim.trafficNo === trafficNo)) continue;
    list.unshift(newClaim({ trafficNo, claimUserId: userId, createTime: moment(), orderLinked: 1 }));
    bindClaim(data, trafficNo);
  }
}

/** A claim that waits for its parcel finds it, if it has come. */
export function bindClaim(data: DataSet, trafficNo: string): boolean {
  const claim = claims(data).find((one) => one.trafficNo === trafficNo && one.claimStatus === 0);
  if (!claim || !parcels(data).some(({ barcode }) => parentNumber(barcode) === trafficNo)) return false;
  Object.assign(claim, { claimStatus: 1, updateTime: moment() });
  return true;
}

/** Whose parcel it is: whoever claims its number. */
export function claimantOf(data: DataSet, trafficNo: string): Customer | undefined {
  const number = parentNumber(trafficNo);
  const claim = claims(data).find((one) => one.trafficNo === number);
  return claim && customers(data).find((customer) => customer.id === claim.claimUserId);
}

const nameOf = ({ realname, wechatName }: Customer): string => realname || wechatName;

/** As the lists show a customer. */
export const namedClaimant = (customer: Customer | undefined) => ({
  claimUserId: customer?.id ?? null,
  claimUserName: customer ? nameOf(customer) : '',
});

function toRecords(data: DataSet, list: readonly StoredClaim[]): LogisticsClaim[] {
  const people = new Map(customers(data).map((customer) => [customer.id, customer]));
  const come = groupBy(parcels(data), ({ barcode }) => parentNumber(barcode));
  const paid = bills(data).filter(({ status }) => status === 2).flatMap(({ lines }) => lines);
  return list.map((claim) => {
    const customer = people.get(claim.claimUserId);
    const card = paidCard(payeeOf(data, claim.claimUserId));
    return {
      ...claim,
      ...namedClaimant(customer),
      claimUserWechatName: customer?.wechatName,
      claimUserWechatNickName: customer?.wechatNickName,
      payeeName: card?.realName,
      payeeBankName: card?.bankName,
      payeeBankBranch: card?.bankBranchName,
      payeeBankCard: card?.bankCardNumber,
      inboundBarcodeCount: claim.claimStatus === 1 ? (come.get(claim.trafficNo)?.length ?? 0) : 0,
      settledAmount: sumOf(paid.filter(({ trafficNo }) => parentNumber(trafficNo) === claim.trafficNo)),
    };
  });
}

const root = '/quenta/logisticsClaim';
const unknown = () => refuse('认领记录不存在');

export const claimArea = newArea()
  .post(`${root}/page`, (c) => {
    const { data, params } = c.var;
    const page = pageOf(claims(data), params, { trafficNoLike: ({ trafficNo }, part) => trafficNo.includes(part.toUpperCase()) });
    return ok({ ...page, records: toRecords(data, page.records) });
  })
  .post(`${root}/detail`, takes({ id }), (c) => {
    const claim = claims(c.var.data).find((one) => one.id === text(c.var.params.id));
    return claim ? ok(toRecords(c.var.data, [claim])[0]) : unknown();
  })
  .post(`${root}/changeOwner`, needs('quenta:trafficClaim:changeOwner'), takes({ id, claimUserId: idNumber, remark: string }), (c) => {
    const { data, params } = c.var;
    const claim = claims(data).find((one) => one.id === text(params.id));
    if (!claim) return unknown();
    if (claim.orderLinked) return refuse('订单报单生成的认领不能改归属');
    if (confirms(data).some(({ trafficNo, billId }) => billId && parentNumber(trafficNo) === claim.trafficNo)) return refuse('该物流单已生成结算单，不能改归属');
    if (!openCustomers(data).some((customer) => customer.id === text(params.claimUserId))) return refuse(closedCustomer);
    Object.assign(claim, { claimUserId: text(params.claimUserId), claimSource: 2, remark: text(params.remark), updateTime: moment() });
    return ok(null, '改归属成功');
  })
  .post(`${root}/retry`, needs('quenta:trafficClaim:retry'), (c) => {
    const { body, data } = c.var;
    if (!Array.isArray(body) || body.length === 0) return refuse('参数错误');
    const asked = new Set(body.map(String));
    return ok(claims(data).filter(({ id: one, trafficNo }) => asked.has(one) && bindClaim(data, trafficNo)).length);
  });
