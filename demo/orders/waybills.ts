/** Parcels of orders: their state on the way, signed by scanning or by hand. */
import { idList, needs, newArea, ok, refuse, text } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { withTexts } from '../dictionaries.ts';
import { id, idsArray, maybe, number, oneOf, takes } from '../forms.ts';
import { pageOf } from '../list.ts';
import { findProduct } from '../products/products.ts';
import { claimParcels } from '../settlement/claims.ts';
import { moment, newId, seeded, type DataSet } from '../store.ts';
import { comeUnder, numbersOf } from '../warehouse/parcels.ts';
import { change } from './log.ts';
import { isInFinance, isRefundSettled, type Order } from './order.ts';
import { findOrder, noOrder, orders, ordersIn } from './orders.ts';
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

const newWaybill = (order: Order, trafficOrderNo: string, arrival?: Partial<Waybill>): Waybill => ({
  id: newId(),
  orderId: order.id,
  trafficOrderNo,
  trafficStatus: arrival ? signed : onTheWay,
  signTime: '',
  manualSigned: 0,
  manualSignedCount: 0,
  signedChildCount: 0,
  hasProblem: false,
  ...arrival,
});

/** As the order itself began. */
function firstWaybills(order: Order): Waybill[] {
  const { combinedTrafficStatus: combined, mcount } = order;
  const arrival: Partial<Waybill> = {
    signTime: order.receiptTime || moment(-1, '16:20:00'),
    hasProblem: combined === 5,
    ...(order.orderNo === sampleOrders.signedByHand ? { manualSigned: 1, manualSignedCount: mcount } : { signedChildCount: mcount }),
  };
  return idList(order.trafficOrderNo).map((number, index) =>
    newWaybill(order, number, combined === 3 || combined === 5 || (combined === 2 && index === 0) ? arrival : undefined),
  );
}

/** What the warehouse has matched under a number has come, whenever the order gets it. */
function laterWaybill(data: DataSet, order: Order, number: string): Waybill {
  const come = comeUnder(data, number).filter(({ matchTime }) => matchTime);
  const arrival = come[0] && { signTime: come[0].matchTime, signedChildCount: come.length, hasProblem: come.some(({ isProblem }) => isProblem) };
  return newWaybill(order, number, arrival);
}

export function waybillsOf(data: DataSet, order: Order): Waybill[] {
  const known = waybills(data).get(order.id) ?? firstWaybills(order);
  const rows = idList(order.trafficOrderNo).map(
    (number) => known.find(({ trafficOrderNo }) => trafficOrderNo === number) ?? laterWaybill(data, order, number),
  );
  // No parcel tells of what somebody has vouched for: it waits for its number to come back.
  const vouched = known.filter((waybill) => waybill.trafficStatus === signed && waybill.signedChildCount === 0 && !rows.includes(waybill));
  waybills(data).set(order.id, [...rows, ...vouched]);
  return rows;
}

/** 0 no waybill though the product asks for one, 1 none has come, 2 some, 3 all, 5 not as they should. */
function combinedStatus(data: DataSet, order: Order): number | null {
  const rows = waybillsOf(data, order);
  const come = rows.filter((waybill) => waybill.trafficStatus === signed).length;
  if (rows.length === 0) return findProduct(data, order.productId)?.hasCollectTrafficNo ? 0 : null;
  if (rows.some(({ hasProblem }) => hasProblem)) return 5;
  return come === 0 ? 1 : come < rows.length ? 2 : 3;
}

const shareOf = (asker: Asker, order: Order, where: string): void =>
  change(asker, [order], { combinedTrafficStatus: combinedStatus(asker.data, order) }, where);

/** As they are stored. */
const numbersIn = (typed: unknown): string => idList(text(typed).replaceAll('，', ',')).join();

/** What a new order says of its parcels. */
export function newNumbers(data: DataSet, order: Order, typed: unknown): Pick<Order, 'trafficOrderNo' | 'combinedTrafficStatus'> {
  const trafficOrderNo = numbersIn(typed);
  // None is known from before: what has come the warehouse tells.
  waybills(data).set(order.id, []);
  return { trafficOrderNo, combinedTrafficStatus: combinedStatus(data, { ...order, trafficOrderNo }) };
}

/** Gives an order other waybill numbers. */
export function setNumbers(asker: Asker, order: Order, typed: string, where: string): void {
  // What has come under the old numbers has come.
  waybillsOf(asker.data, order);
  const former = order.trafficOrderNo;
  change(asker, [order], { trafficOrderNo: numbersIn(typed) }, where);
  shareOf(asker, order, where);
  claimParcels(asker.data, idList(`${former},${order.trafficOrderNo}`));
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

/** One parcel of an order, or all that it has. */
const waybillsIn = (data: DataSet, order: Order, number?: string): Waybill[] =>
  waybillsOf(data, order).filter(({ trafficOrderNo }) => number === undefined || trafficOrderNo === number);

/** As somebody says. What has that state already keeps what the warehouse has told of it. */
export function setState(asker: Asker, order: Order, trafficStatus: string, where: string, trafficOrderNo?: string): void {
  const rows = waybillsIn(asker.data, order, trafficOrderNo).filter((waybill) => waybill.trafficStatus !== trafficStatus);
  for (const waybill of rows) mark(waybill, trafficStatus);
  if (rows.length > 0) shareOf(asker, order, where);
}

/** Nobody takes back by hand what has really come. */
export function stateFault(data: DataSet, orders: readonly Order[], trafficStatus: string, trafficOrderNo?: string): string | undefined {
  if (trafficStatus === signed) return undefined;
  const come = orders
    .flatMap((order) => waybillsIn(data, order, trafficOrderNo))
    .find((waybill) => waybill.trafficStatus === signed && waybill.signedChildCount > 0);
  return come && `物流单 ${come.trafficOrderNo} 已有真实到货子单，不能撤销签收`;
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

/** All orders that a parcel comes for, under the first of its numbers that orders name. */
export const ordersFor = (data: DataSet, barcode: string): Order[] =>
  numbersOf(barcode).map((number) => ordersIn(data, number)).find((found) => found.length > 0) ?? [];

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
    if (!order || !waybillsOf(data, order).includes(waybill)) return refuse('物流单不存在');
    const fault = stateFault(data, [order], text(params.trafficStatus), waybill.trafficOrderNo);
    if (fault) return refuse(fault);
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
