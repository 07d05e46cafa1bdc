/** Parcels of orders: their state on the way, signed by scanning or by hand. */
import { idList, needs, newArea, ok, refuse, text } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { withTexts } from '../dictionaries.ts';
import { id, idsArray, maybe, number, oneOf, takes } from '../forms.ts';
import { pageOf } from '../list.ts';
import { claimParcels } from '../settlement/claims.ts';
import { moment, seeded, type DataSet } from '../store.ts';
import { numbersOf } from '../warehouse/parcels.ts';
import { change } from './log.ts';
import { isInFinance, isRefundSettled, type Order } from './order.ts';
import { findOrder, noOrder, orders } from './orders.ts';
import { sampleOrders } from './samples.ts';

interface Waybill {
  id: string;
  orderId: string;
  trafficOrderNo: string;
  trafficStatus: string;
  signTime: string;
  manualSigned: 0 | 1;
  /** Pieces that nobody has seen, but somebody has vouched for. */
  manualSignedCount: number;
  /** Scans that show that it has really come. */
  signedChildCount: number;
  /** Something was wrong with what came. */
  hasProblem: boolean;
}

export const signed = '9';
const onTheWay = '2';

/** By order id, from the first time that somebody asks. */
const waybills = seeded(() => new Map<string, Waybill[]>());

function newWaybill(order: Order, trafficOrderNo: string, index: number, isSigned: boolean): Waybill {
  const byHand = isSigned && order.orderNo === sampleOrders.signedByHand;
  return {
    id: `${order.id}${index + 1}`,
    orderId: order.id,
    trafficOrderNo,
    trafficStatus: isSigned ? signed : onTheWay,
    signTime: isSigned ? order.receiptTime || moment(-1, '16:20:00') : '',
    manualSigned: byHand ? 1 : 0,
    manualSignedCount: byHand ? order.mcount : 0,
    signedChildCount: isSigned && !byHand ? order.mcount : 0,
    hasProblem: isSigned && order.combinedTrafficStatus === 5,
  };
}

/** Parcels whose numbers are new are on their way; the others stay as they are. */
export function waybillsOf(data: DataSet, order: Order): Waybill[] {
  const known = waybills(data).get(order.id);
  const numbers = idList(order.trafficOrderNo);
  if (known && known.map((waybill) => waybill.trafficOrderNo).join() === numbers.join()) return known;
  const { combinedTrafficStatus: combined } = order;
  const rows = numbers.map((trafficOrderNo, index) => {
    const isSigned = !known && (combined === 3 || combined === 5 || (combined === 2 && index === 0));
    return known?.find((waybill) => waybill.trafficOrderNo === trafficOrderNo) ?? newWaybill(order, trafficOrderNo, index, isSigned);
  });
  waybills(data).set(order.id, rows);
  return rows;
}

/** 0 no waybill, 1 none has come, 2 some, 3 all, 5 not as they should. */
function combinedStatus(rows: readonly Waybill[]): number {
  const come = rows.filter((waybill) => waybill.trafficStatus === signed).length;
  if (rows.some(({ hasProblem }) => hasProblem)) return 5;
  return rows.length === 0 ? 0 : come === 0 ? 1 : come < rows.length ? 2 : 3;
}

const shareOf = (asker: Asker, order: Order, where: string): void =>
  change(asker, [order], { combinedTrafficStatus: combinedStatus(waybillsOf(asker.data, order)) }, where);

/** As they are stored. */
const numbersIn = (typed: unknown): string => idList(text(typed).replaceAll('，', ',')).join();

/** What a new order says of its parcels. */
export function newNumbers(typed: unknown, isAskedFor: boolean): Pick<Order, 'trafficOrderNo' | 'combinedTrafficStatus'> {
  const trafficOrderNo = numbersIn(typed);
  return { trafficOrderNo, combinedTrafficStatus: trafficOrderNo ? 1 : isAskedFor ? 0 : null };
}

/** Gives an order other waybill numbers. */
export function setNumbers(asker: Asker, order: Order, typed: string, where: string): void {
  // What has come under the old numbers has come.
  waybillsOf(asker.data, order);
  change(asker, [order], { trafficOrderNo: numbersIn(typed) }, where);
  shareOf(asker, order, where);
  claimParcels(asker.data, order);
}

function mark(waybill: Waybill, trafficStatus: string, { byHand = 0, hasProblem = false } = {}): void {
  const isSigned = trafficStatus === signed;
  Object.assign(waybill, {
    trafficStatus,
    signTime: isSigned ? waybill.signTime || moment() : '',
    manualSigned: isSigned && byHand > 0 ? 1 : 0,
    manualSignedCount: isSigned ? byHand : 0,
    hasProblem,
  });
}

/** Of one parcel, or of all that the order has. */
export function setState(asker: Asker, order: Order, trafficStatus: string, where: string, trafficOrderNo?: string, hasProblem = false): void {
  const rows = waybillsOf(asker.data, order);
  for (const waybill of rows) if (trafficOrderNo === undefined || waybill.trafficOrderNo === trafficOrderNo) mark(waybill, trafficStatus, { hasProblem });
  shareOf(asker, order, where);
}

/** Vouches for all that has not come yet; tells whether there was anything. */
function signByHand(asker: Asker, order: Order): boolean {
  const rows = waybillsOf(asker.data, order);
  const open = rows.filter((waybill) => waybill.trafficStatus !== signed);
  if (open.length === 0 && order.combinedTrafficStatus !== 5) return false;
  for (const waybill of open) mark(waybill, signed, { byHand: order.mcount });
  for (const waybill of rows) waybill.hasProblem = false;
  shareOf(asker, order, '人工签收');
  return rows.length > 0;
}

export const restriction = 'restrict:refund_update_forbidden';
const locked = ({ user }: Asker, order: Order): boolean => user.permissions.has(restriction) && (isRefundSettled(order) || isInFinance(order));

/** All orders whose goods come under this number. */
export const ordersIn = (data: DataSet, trafficOrderNo: string): Order[] =>
  orders(data).filter((order) => order.trafficOrderNo.includes(trafficOrderNo) && idList(order.trafficOrderNo).includes(trafficOrderNo));

/** The number under which orders expect a parcel. */
export const orderedNumber = (data: DataSet, barcode: string): string | undefined => numbersOf(barcode).find((number) => ordersIn(data, number).length > 0);
/** All orders that a parcel comes for. */
export const ordersFor = (data: DataSet, barcode: string): Order[] => ordersIn(data, orderedNumber(data, barcode) ?? '');

/** So many parcels have come under one of its numbers. What somebody has vouched for stands without them. */
export function setArrivals(asker: Asker, order: Order, trafficOrderNo: string, count: number, hasProblem: boolean): void {
  const waybill = waybillsOf(asker.data, order).find((one) => one.trafficOrderNo === trafficOrderNo)!;
  if (count === 0 && waybill.signedChildCount === 0) return;
  waybill.signedChildCount = count;
  mark(waybill, count > 0 || waybill.manualSigned ? signed : onTheWay, { byHand: waybill.manualSignedCount, hasProblem });
  shareOf(asker, order, '入库匹配');
}

const root = '/quenta/qntOrderTrafficNo';
const mostOrders = 3000;

export const waybillArea = newArea()
  .post(`${root}/list`, takes({ orderId: id, pageNo: maybe(number), pageSize: maybe(number) }), (c) => {
    const { data, params } = c.var;
    const order = findOrder(data, params.orderId);
    if (!order) return noOrder();
    const { pageNo, pageSize } = params;
    const records = waybillsOf(data, order).map((waybill) => {
      const sharing = ordersIn(data, waybill.trafficOrderNo);
      return {
        ...withTexts(data, waybill, { trafficStatus: 'traffic_status' }),
        relatedOrderCount: sharing.length,
        relatedOrderTotalCount: sharing.reduce((sum, { mcount }) => sum + mcount, 0),
      };
    });
    return ok(pageOf(records, { pageNo, pageSize }));
  })
  .post(`${root}/updateStatus`, takes({ id, trafficStatus: oneOf('0', '1', '2', '5', '9', '14') }), (c) => {
    const { data, params } = c.var;
    const waybill = [...waybills(data).values()].flat().find((one) => one.id === text(params.id));
    const order = waybill && findOrder(data, waybill.orderId);
    if (!order) return refuse('物流单不存在');
    if (params.trafficStatus !== signed && waybill.trafficStatus === signed && waybill.signedChildCount > 0) {
      return refuse('该物流单已有真实到货子单，不能撤销签收');
    }
    setState(c.var, order, text(params.trafficStatus), '修改物流状态', waybill.trafficOrderNo);
    return ok(null, '修改成功');
  })
  .post(`${root}/batchManualSign`, needs('order:manualSign'), takes({ orderId: id }), (c) => {
    const order = findOrder(c.var.data, c.var.params.orderId);
    if (!order) return noOrder();
    if (locked(c.var, order)) return refuse('该订单处于财务流程中，仅支持查看');
    return signByHand(c.var, order) ? ok(null, '人工确认全部签收成功') : refuse('没有需要签收的物流单');
  })
  .post(`${root}/batchManualSignOrders`, needs('order:manualSign'), (c) => {
    const { data, body } = c.var;
    if (!idsArray.fits(body)) return refuse(`请求体应为${idsArray.name}`);
    const wanted = new Set(idList(body));
    if (wanted.size > mostOrders) return refuse(`一次最多人工签收 ${mostOrders} 个订单`);
    const found = orders(data).filter((order) => wanted.has(order.id));
    if (found.some((order) => locked(c.var, order))) return refuse('所选订单处于财务流程中，禁止操作');
    const count = found.filter((order) => signByHand(c.var, order)).length;
    return ok(null, `已签收 ${count} 个订单，跳过 ${wanted.size - count} 个`);
  });
