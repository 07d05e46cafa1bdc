/** The list of claims: shown, given to others, tried again. */
import type { LogisticsClaim } from '../../src/api/settlement.ts';
import { needs, newArea, ok, refuse, text } from '../area.ts';
import { closedCustomer, customers, openCustomers } from '../customers/customers.ts';
import { id, idNumber, string, takes } from '../forms.ts';
import { groupBy, pageOf } from '../list.ts';
import { paidCard, payeeOf } from '../orders/cards.ts';
import { moment, type DataSet } from '../store.ts';
import { comeUnder, numbersOf, parcels } from '../warehouse/parcels.ts';
import { bindClaim, claims, namedClaimant, type StoredClaim } from './claims.ts';
import { bills, confirms, sumOf } from './settlements.ts';

/**
 * The lookups are built once for the whole list, so each claim costs a few map reads plus one pass
 * over the paid lines. Callers cut the list to a page or to one claim first.
 */
function toRecords(data: DataSet, list: readonly StoredClaim[]): LogisticsClaim[] {
  const people = new Map(customers(data).map((customer) => [customer.id, customer]));
  // A barcode can yield several numbers, and its parcel then counts under each of them. The length
  // of a group is how many times the number has come in.
  const come = groupBy(parcels(data).flatMap(({ barcode }) => numbersOf(barcode)), String);
  // These lines are the copies that newBill made, so the amounts paid stay fixed whatever happens
  // to the confirmations later.
  const paid = bills(data).filter(({ status }) => status === 2).flatMap(({ lines }) => lines);
  return list.map((claim) => {
    const customer = people.get(claim.claimUserId);
    const card = paidCard(payeeOf(data, claim.claimUserId));
    // The spread of namedClaimant must follow that of the claim: it overwrites claimUserId, which
    // becomes null when the customer is not in the list.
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
      settledAmount: sumOf(paid.filter(({ trafficNo }) => numbersOf(trafficNo).includes(claim.trafficNo))),
    };
  });
}

const root = '/quenta/logisticsClaim';
const unknown = () => refuse('认领记录不存在');

export const claimArea = newArea()
  .post(`${root}/page`, (c) => {
    const { data, params } = c.var;
    // The part typed in is upper-cased, the stored number is not, so the match relies on numbers
    // being stored in capitals.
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
    // Only a confirmation that is in a bill blocks the change. Once release has emptied billId,
    // the claim can move again.
    if (confirms(data).some(({ trafficNo, billId }) => billId && numbersOf(trafficNo).includes(claim.trafficNo))) return refuse('该物流单已生成结算单，不能改归属');
    if (!openCustomers(data).some((customer) => customer.id === text(params.claimUserId))) return refuse(closedCustomer);
    // This writes to the stored claim itself, so it stands after all the refusals.
    Object.assign(claim, { claimUserId: text(params.claimUserId), claimSource: 2, remark: text(params.remark), updateTime: moment() });
    // The parcels go along, whoever was named with them.
    for (const parcel of comeUnder(data, claim.trafficNo)) parcel.ownerId = undefined;
    return ok(null, '改归属成功');
  })
  .post(`${root}/retry`, needs('quenta:trafficClaim:retry'), (c) => {
    const { body, data } = c.var;
    if (!Array.isArray(body) || body.length === 0) return refuse('参数错误');
    // Ids become strings, since stored ids are strings and would not match numbers in the set.
    const asked = new Set(body.map(String));
    // The filter also does the work: bindClaim runs for the claims asked for and is true only
    // where a waiting claim has just found its parcel. Of three ids with one such claim the answer
    // is 1.
    return ok(claims(data).filter(({ id: one, trafficNo }) => asked.has(one) && bindClaim(data, trafficNo)).length);
  });
