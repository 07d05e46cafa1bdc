/** Who claims which parcel: the customer that the money for its goods goes to. */
import { idList } from '../area.ts';
import { customers, type Customer } from '../customers/customers.ts';
import { deletedOrders, firstOrders, orders, ordersByNumber } from '../orders/orders.ts';
import { moment, newId, seeded, type DataSet } from '../store.ts';
import { comeUnder, firstParcels, numbersOf, type Parcel } from '../warehouse/parcels.ts';

export interface StoredClaim {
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

/**
 * Orders claim their parcels for their customers, unless somebody has done so. Until a bill holds the parcel such a claim follows
 * them: to another customer, and away once no order has the number.
 */
export function claimParcels(data: DataSet, trafficNos: readonly string[]): void {
  const list = claims(data);
  const expecting = ordersByNumber(orders(data));
  const deleted = ordersByNumber(deletedOrders(data));
  for (const trafficNo of new Set(trafficNos)) {
    const claim = list.find((one) => one.trafficNo === trafficNo);
    const owners = (expecting.get(trafficNo) ?? []).map(({ userId }) => userId);
    const first = owners.at(-1);
    if (!claim) {
      if (!first) continue;
      list.unshift(newClaim({ trafficNo, claimUserId: first, createTime: moment(), orderLinked: 1 }));
      bindClaim(data, trafficNo);
      continue;
    }
    const stays = !claim.orderLinked || owners.includes(claim.claimUserId) || (!first && deleted.has(trafficNo));
    if (stays || comeUnder(data, trafficNo).some(({ settleLocked }) => settleLocked)) continue;
    if (first) claim.claimUserId = first;
    else list.splice(list.indexOf(claim), 1);
  }
}

/** A claim that waits for its parcel finds it, if it has come, and waits again once it has gone. Tells whether it was found. */
export function bindClaim(data: DataSet, trafficNo: string): boolean {
  const claim = claims(data).find((one) => one.trafficNo === trafficNo && one.claimStatus !== 2);
  if (!claim) return false;
  const claimStatus = comeUnder(data, trafficNo).length > 0 ? 1 : 0;
  if (claim.claimStatus === claimStatus) return false;
  Object.assign(claim, { claimStatus, updateTime: moment() });
  return claimStatus === 1;
}

/** Whose parcels they are: the customer's who was named with one, else whoever claims its number. */
export function ownersOf(data: DataSet): (parcel: Parcel) => Customer | undefined {
  const people = new Map(customers(data).map((customer) => [customer.id, customer]));
  const claimed = new Map(claims(data).map(({ trafficNo, claimUserId }) => [trafficNo, claimUserId]));
  return ({ barcode, ownerId }) => people.get(ownerId ?? numbersOf(barcode).map((number) => claimed.get(number)).find(Boolean) ?? '');
}

const nameOf = ({ realname, wechatName }: Customer): string => realname || wechatName;

/** As the lists show a customer. */
export const namedClaimant = (customer: Customer | undefined) => ({
  claimUserId: customer?.id ?? null,
  claimUserName: customer ? nameOf(customer) : '',
});
