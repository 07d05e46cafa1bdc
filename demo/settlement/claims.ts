/** Who claims which parcel: the customer that the money for its goods goes to. */
import type { LogisticsClaim } from '../../src/api/settlement.ts';
import { idList, needs, newArea, ok, refuse, text } from '../area.ts';
import { closedCustomer, customers, openCustomers, type Customer } from '../customers/customers.ts';
import { id, idNumber, string, takes } from '../forms.ts';
import { pageOf } from '../list.ts';
import { paidCard, payeeOf } from '../orders/cards.ts';
import { orders } from '../orders/orders.ts';
import { ordersIn } from '../orders/waybills.ts';
import { moment, newId, seeded, type DataSet } from '../store.ts';
import { parcels } from '../warehouse/parcels.ts';
import { confirms } from './confirms.ts';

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

export const claims = seeded((data): StoredClaim[] => {
  const people = customers(data);
  const come = parcels(data).slice(0, 400);
  const claim = (trafficNo: string, index: number, values: Partial<StoredClaim>): StoredClaim => ({
    id: newId(),
    trafficNo,
    trafficNoRaw: index % 6 === 2 ? `${trafficNo}-1-1-` : trafficNo,
    claimStatus: 1,
    claimSource: index % 5 === 3 ? 2 : 1,
    orderLinked: 0,
    claimUserId: people[(index * 5) % 60]!.id,
    createTime: moment(-Math.floor(index / 12), '10:30:00'),
    updateTime: moment(-Math.floor(index / 12), '10:30:00'),
    remark: '',
    ...values,
  });
  const expected = Array.from({ length: 24 }, (_, index) => claim(`YT${88_400_000_000 + index * 7919}`, index, { claimStatus: 0 }));
  // An order claims its parcels from its report on.
  const known = new Set(parcels(data).map(({ barcode }) => barcode));
  const awaited = orders(data).flatMap(({ trafficOrderNo, userId }) => idList(trafficOrderNo).map((number) => ({ number, userId })));
  const reported = awaited
    .filter(({ number }) => !known.has(number))
    .slice(0, 12)
    .map(({ number, userId }, index) => claim(number, index, { claimStatus: 0, claimUserId: userId, orderLinked: 1 }));
  const bound = come.flatMap(({ barcode }, index) => {
    const owner = ordersIn(data, barcode)[0]?.userId;
    // Some are claimed by nobody.
    return index % 9 === 4 ? [] : [claim(barcode, index, owner ? { claimUserId: owner, orderLinked: 1 } : {})];
  });
  return [...expected, ...reported, ...bound];
});

export function claimantOf(data: DataSet, trafficNo: string): Customer | undefined {
  const claim = claims(data).find((one) => one.trafficNo === trafficNo);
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
  return list.map((claim) => {
    const customer = people.get(claim.claimUserId);
    const card = paidCard(payeeOf(data, claim.claimUserId));
    const paid = confirms(data).filter(({ trafficNo, billId }) => trafficNo === claim.trafficNo && billId);
    return {
      ...claim,
      ...namedClaimant(customer),
      claimUserWechatName: customer?.wechatName,
      claimUserWechatNickName: customer?.wechatNickName,
      payeeName: card?.realName,
      payeeBankName: card?.bankName,
      payeeBankBranch: card?.bankBranchName,
      payeeBankCard: card?.bankCardNumber,
      inboundBarcodeCount: claim.claimStatus === 1 ? 1 : 0,
      settledAmount: paid.reduce((sum, { amount }) => sum + amount, 0),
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
    if (confirms(data).some(({ trafficNo, billId }) => trafficNo === claim.trafficNo && billId)) return refuse('该物流单已生成结算单，不能改归属');
    if (!openCustomers(data).some((customer) => customer.id === text(params.claimUserId))) return refuse(closedCustomer);
    Object.assign(claim, { claimUserId: text(params.claimUserId), claimSource: 2, remark: text(params.remark), updateTime: moment() });
    return ok(null, '改归属成功');
  })
  .post(`${root}/retry`, needs('quenta:trafficClaim:retry'), (c) => {
    const { body, data } = c.var;
    if (!Array.isArray(body) || body.length === 0) return refuse('参数错误');
    const known = new Set(parcels(data).map(({ barcode }) => barcode));
    const bound = claims(data).filter((claim) => body.map(String).includes(claim.id) && known.has(claim.trafficNo));
    for (const claim of bound) claim.claimStatus = 1;
    return ok(bound.length);
  });
