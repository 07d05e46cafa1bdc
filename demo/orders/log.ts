/** What happened to orders. */
import { needs, newArea, ok } from '../area.ts';
import { logEntry, newChangeLog, type LogEntry } from '../change-log.ts';
import { id, number, string, takes } from '../forms.ts';
import { pageOf } from '../list.ts';
import type { DataSet } from '../store.ts';
import { labelOf, readField } from './fields.ts';
import { reckon, type Order } from './order.ts';
import { deletedOrders, findOrder, noOrder } from './orders.ts';
import { sampleOrders } from './samples.ts';

/** The steps that an order had gone before anybody looked, as its times tell. */
const steps: readonly (readonly [time: keyof Order, where: string, status: number])[] = [
  ['followTime', '跟单', 2],
  ['refundSubmitTime', '申请返款', 6],
  ['refundAuditTime', '返款审核', 9],
  ['financialAuditTime', '财务确认', 24],
  ['confirmRefundTime', '确认返款', 10],
];

/**
 * Rebuilds a log from the times stored on the order. Entries go in at the front, so the newest
 * stands first, and status carries the state reached so far from step to step.
 */
function pastOf(data: DataSet, order: Order): LogEntry[] {
  const entries = [logEntry('CREATE', '客户报单', {}, { time: order.gmtCreate, by: order.orderSource === 2 ? '陈思远' : '客户' })];
  let status = 1;
  const moved = (next: number, where: string, time: string) => {
    // A step into the state already reached would be an entry without a change.
    if (next === status) return;
    const [before_text, after_text] = [readField(data, 'orderStatus', status), readField(data, 'orderStatus', next)];
    const change = { field_label: labelOf('orderStatus'), before: status, after: next, before_text, after_text };
    entries.unshift(logEntry('UPDATE', where, { orderStatus: change }, { time, by: next === 24 || next === 10 ? '卫青岚' : '陈思远' }));
    status = next;
  };
  for (const [time, where, next] of steps) {
    if (!order[time]) continue;
    // A refused order has an audit time too, so its audit leads to 21 instead of 9. With the first
    // three times set it goes 1, 2, 6, 21, and the closing check below adds nothing.
    moved(next === 9 && order.orderStatus === 21 ? 21 : next, where, String(order[time]));
    // notes gives the oldest first and unshift keeps the order of its arguments, so they are
    // reversed to stay newest first.
    if (next === 2 && order.orderNo === sampleOrders.longHistory) entries.unshift(...notes(order).reverse());
  }
  // Covers states that no step leads to: a lost order with just a follow-up time goes 1, 2, 3, the
  // last entry repeating the follow-up time.
  if (order.orderStatus !== status) moved(order.orderStatus, '修改订单状态', order.followTime || order.gmtCreate);
  if ('deleteTime' in order) entries.unshift(logEntry('DELETE', '删除订单', {}, { time: String(order.deleteTime) }));
  return entries;
}

/**
 * All 45 carry the same time, so their place in the list alone tells their order. The first has an
 * empty text before it.
 */
const notes = (order: Order): LogEntry[] =>
  Array.from({ length: 45 }, (_, index) =>
    logEntry(
      'UPDATE',
      '修改备注',
      { note: { field_label: labelOf('note'), before: index ? `第 ${index} 次核对` : '', after: `第 ${index + 1} 次核对` } },
      { time: order.followTime, by: index % 2 ? '孙若曦' : '周岚' },
    ),
  );

const log = newChangeLog<Order>({ labelOf, read: readField, pastOf, withCodes: true, changed: reckon });
export const { change, writeDown } = log;

export const orderLog = newArea().post(
  '/quenta/workbench/orderAuditLogs',
  needs('order:changeAuditLog'),
  takes({ orderId: id, orderNo: string, pageNo: number, pageSize: number }),
  (c) => {
    const { data, params } = c.var;
    // Deleted orders are searched second, so their log can still be read. Ids are kept as text,
    // hence the conversion.
    const order = findOrder(data, params.orderId) ?? deletedOrders(data).find((one) => one.id === String(params.orderId));
    const { pageNo, pageSize } = params;
    return order ? ok(pageOf(log.logOf(data, order), { pageNo, pageSize })) : noOrder();
  },
);
