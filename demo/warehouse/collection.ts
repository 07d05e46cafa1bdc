/** Parcels that somebody has collected. They are those of orders. */
import { accounts } from '../accounts/accounts.ts';
import { needs, newArea, ok, refuse, text } from '../area.ts';
import { id, maybe, number, string, takes } from '../forms.ts';
import { pageOf } from '../list.ts';
import { firstOrders, ordersIn } from '../orders/orders.ts';
import { waybillsOf } from '../orders/waybills.ts';
import { picture } from '../pictures.ts';
import { moment, newId, seeded, type DataSet } from '../store.ts';

/**
 * The record holds no status: withStatus works one out from the orders for each answer. Id and
 * name of the collector are both written when the record is made.
 */
interface CollectedParcel {
  id: string;
  trafficOrderNo: string;
  collectTime: string;
  collectUserId: string;
  collectUserName: string;
  collectSnapshot: string;
  remark: string;
}

/**
 * Eight entries, taken by index % 8: parcels 2, 10, 18 and so on get the first note, 4, 12, 20 the
 * second, the others none.
 */
const remarks = ['', '', '外箱压痕，已拍照', '', '两件合并一箱', '', '', ''];

/** Newest first. */
const collectedParcels = seeded((data): CollectedParcel[] => {
  // All three accounts must exist: the `!` only silences the type check, and a missing one would
  // fail below at collector.id. Their order sets the turns: parcel 0 is the packer's, 1 the
  // owner's, 2 zhaoym's, 3 the packer's again.
  const collectors = ['packer', 'owner', 'zhaoym'].map((name) => accounts(data).find(({ username }) => username === name)!);
  // One order may name several numbers, divided by commas, and two orders may name the same one.
  // The Set keeps each number once, in the order first met.
  const numbers = new Set(firstOrders(data).flatMap((order) => (order.trafficOrderNo ? order.trafficOrderNo.split(',') : [])));
  return [...numbers].slice(0, 130).map((trafficOrderNo, index) => {
    const collector = collectors[index % collectors.length]!;
    // Minutes run backwards and the day offset drops by one after 60 parcels, so the list is
    // newest first from the start: index 0 is at 17:59:21, index 59 at 17:00:21, index 60 at
    // 17:59:21 one day earlier.
    const minute = String(59 - (index % 60)).padStart(2, '0');
    return {
      id: newId(),
      trafficOrderNo,
      collectTime: moment(-1 - Math.floor(index / 60), `17:${minute}:21`),
      collectUserId: collector.id,
      collectUserName: collector.realname,
      collectSnapshot: index % 4 === 1 ? picture('parcel', trafficOrderNo) : '',
      remark: remarks[index % remarks.length]!,
    };
  });
});

/** 9 signed for, 2 on its way, 0 of no order. */
function statusOf(data: DataSet, trafficOrderNo: string): number {
  // Only the first order found is asked. If it has no waybill with exactly this number, the result
  // is 0, as if there were no order.
  const [order] = ordersIn(data, trafficOrderNo);
  const waybill = order && waybillsOf(data, order).find((one) => one.trafficOrderNo === trafficOrderNo);
  return waybill ? (waybill.trafficStatus === '9' ? 9 : 2) : 0;
}

/**
 * The spread makes a copy, so the status gets into the answer but not into the stored record,
 * where it would go stale once the order changes.
 */
const withStatus = (data: DataSet, parcel: CollectedParcel) => ({ ...parcel, trafficStatus: statusOf(data, parcel.trafficOrderNo) });
const gone = (): Response => refuse('揽件记录不存在');

const root = '/quenta/trafficCollect';

export const parcelCollectionArea = newArea()
  .post(
    `${root}/scan`,
    needs('quenta:trafficCollect:scan'),
    takes({ trafficOrderNo: string, collectSnapshot: string, remark: string }),
    (c) => {
      const { data, params, user } = c.var;
      // Capitals come first: the pattern below knows no small letters, and the search for a known
      // parcel compares exactly.
      const trafficOrderNo = text(params.trafficOrderNo).toUpperCase();
      // One capital or digit, then 5 to 39 more characters, hyphens allowed: "SF1234" passes with
      // six, "SF123" is refused.
      if (!/^[A-Z\d][A-Z\d-]{5,39}$/.test(trafficOrderNo)) return refuse(`${trafficOrderNo} 不是物流单号`);
      const parcels = collectedParcels(data);
      const known = parcels.find((parcel) => parcel.trafficOrderNo === trafficOrderNo);
      // A number scanned again gives back the record of the first scan. The new picture and remark
      // are dropped, and collector and time stay those of the first.
      const parcel = known ?? {
        id: newId(),
        trafficOrderNo,
        collectTime: moment(),
        collectUserId: user.id,
        collectUserName: user.realname,
        collectSnapshot: text(params.collectSnapshot),
        remark: text(params.remark),
      };
      // Put in front, because page and recentNos read the list as it stands and expect the newest
      // first.
      if (!known) parcels.unshift(parcel);
      const record = withStatus(data, parcel);
      return ok({ ...record, signed: record.trafficStatus === 9, alreadyCollected: Boolean(known) });
    },
  )
  .post(`${root}/page`, needs('quenta:trafficCollect:list'), takes({ pageNo: number, pageSize: number, collectUserId: maybe(id) }), (c) => {
    const { pageNo, pageSize, collectUserId } = c.var.params;
    const page = pageOf(collectedParcels(c.var.data), { pageNo, pageSize, collectUserId });
    // The status is looked up for the records of this page only, not for the whole list.
    return ok({ ...page, records: page.records.map((parcel) => withStatus(c.var.data, parcel)) });
  })
  .get(`${root}/recentNos`, needs('quenta:trafficCollect:list'), (c) => {
    const { limit, collectUserId } = c.var.params;
    const page = pageOf(collectedParcels(c.var.data), { pageSize: limit, collectUserId });
    return ok(page.records.map((parcel) => parcel.trafficOrderNo));
  })
  .post(`${root}/updateRemark`, needs('quenta:trafficCollect:edit'), takes({ id, remark: string }), (c) => {
    const parcel = collectedParcels(c.var.data).find((one) => one.id === text(c.var.params.id));
    if (!parcel) return gone();
    // Written straight into the stored record. Text beyond 500 characters is cut without a
    // refusal.
    parcel.remark = text(c.var.params.remark).slice(0, 500);
    return ok(null, '修改成功');
  })
  .post(`${root}/delete`, needs('quenta:trafficCollect:delete'), takes({ id }), (c) => {
    const parcels = collectedParcels(c.var.data);
    const index = parcels.findIndex((one) => one.id === text(c.var.params.id));
    // This must come before splice: an index of -1 would make it remove the last parcel of the
    // list.
    if (index < 0) return gone();
    parcels.splice(index, 1);
    return ok(null, '删除成功');
  });
