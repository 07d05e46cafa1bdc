/** Where orders stand, and what may follow from where. */
import { namesNone, needs, newArea, noRight, ok, refuse, text, type DemoEnv, type Params } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { dictText, hasDictValue } from '../dictionaries.ts';
import { idsArray, idsText, number, takes, type Form } from '../forms.ts';
import { giveNotice } from '../notices.ts';
import { moment } from '../store.ts';
import { selectOrders, unknownFilter } from './filters.ts';
import { change } from './log.ts';
import type { Order } from './order.ts';
import { findOrders, noOrder } from './orders.ts';

/** What an order's fields say once it stands there; times of steps that are taken back are emptied. */
export function fieldsOf(status: number, { actionDate, reason, payWay }: StatusDetails = {}): Partial<Order> {
  // `||` and not `??`, so that an empty date text falls back to the present moment just as a
  // missing one does. The one value serves whichever time fields the status fills.
  const time = actionDate || moment();
  return {
    orderStatus: status,
    auditFailReason: status === 21 ? (reason ?? '') : '',
    lostOrderReason: status === 3 ? (reason ?? '') : '',
    confirmRefundTime: status === 10 ? time : '',
    refundPayWay: status === 10 ? (payWay ?? 1) : null,
    ...(status === 2 && { followTime: time }),
    ...(status === 6 && { refundSubmitTime: time, hasRefundUpper: 'Y' }),
    ...([9, 21].includes(status) && { refundAuditTime: time }),
    ...(status === 24 && { financialAuditTime: time }),
    ...(status < 6 && { refundSubmitTime: '', refundAuditTime: '', financialAuditTime: '' }),
  };
}

/**
 * fieldsOf reads these by status: the reason counts for 3 and 21, the pay way for 10, the date for
 * 2, 6, 9, 10, 21 and 24. With other statuses they are passed over, so a caller may hand them
 * along regardless.
 */
interface StatusDetails {
  actionDate?: string;
  reason?: string;
  payWay?: number;
}

/**
 * The fields that belong to the status come first and `more` is laid over them, so a caller can
 * add its own, such as the price of 0 for a lost order. Nothing here asks whether the step is
 * allowed: callers settle that beforehand.
 */
export function moveTo(asker: Asker, orders: readonly Order[], status: number, where: string, details?: StatusDetails, more: Partial<Order> = {}): void {
  // Picked before the change, while the status read here is still the old one. An order that
  // already stands at the target is written again with the rest but gives no notice.
  const moved = orders.filter(({ orderStatus }) => orderStatus !== status);
  change(asker, orders, { ...fieldsOf(status, details), ...more }, where);
  giveNotice(asker.data, moved);
}

/** Refuses all when one of them may not go there, and names it. */
export function refusalOf({ data }: Pick<Asker, 'data'>, orders: readonly Order[], allowed: readonly number[], status: number): Response | undefined {
  // The first in list order is the one named; an empty list has none and passes.
  const wrong = orders.find((order) => !allowed.includes(order.orderStatus));
  if (!wrong) return undefined;
  const [from, to] = [wrong.orderStatus, status].map((code) => dictText(data, 'query_order_status', code));
  return refuse(`订单${wrong.orderNo}为“${from}”，不能改为“${to}”`);
}

/**
 * typeof null is 'object' too, hence the second test.
 */
const record: Form = { name: '对象', fits: (value) => typeof value === 'object' && value !== null };

/** The orders that the condition finds, unless there are others by now than those that the user was told of. */
export function conditioned({ data, params }: Pick<DemoEnv['Variables'], 'data' | 'params'>): Order[] | Response {
  // The form has made sure of an object and no more; which keys are known is for selectOrders to
  // tell.
  const condition = params.queryParams as Params;
  if (namesNone(condition)) return refuse('没有可操作的订单');
  const found = selectOrders(data, condition);
  if ('unknown' in found) return unknownFilter(found);
  // If the user was told of 12 orders and a 13th fits by now, nothing is changed and the user has
  // to search again. The comparison is strict: a text "12" doesn't match 12 orders.
  return found.length === params.totalRecordCount ? found : refuse('匹配的订单数量已变化，请重新查询后再修改');
}

/**
 * Both routes that change orders by condition take this form, and conditioned reads exactly these
 * two keys.
 */
export const conditionForm = { queryParams: record, totalRecordCount: number };

/** By the target: from where, with what right, and what it is called in the log. */
const moves: Readonly<Record<string, { allowed: readonly number[]; rights: readonly string[]; where: string }>> = {
  2: { allowed: [1, 2, 3, 4], rights: ['order:recordOrder'], where: '批量跟单' },
  3: { allowed: [1, 2, 3, 4, 21], rights: ['order:recordOrder'], where: '批量丢单' },
  4: { allowed: [1, 2, 3, 4], rights: ['order:batchSetHasSubmit'], where: '置为已提交' },
  24: { allowed: [9], rights: ['order:batchFinancialConfirm'], where: '财务确认' },
};

const channelRights = ['order:conditionUpdateChannelStatus', 'ordercolumn:upperChannelStatus_dictText'];
/**
 * Checks the kind of value alone; whether it exists is asked of the dictionary in the handler,
 * which then stores it as a number.
 */
const channelForm: Form = { name: '渠道状态', fits: (value) => ['string', 'number'].includes(typeof value) };

/**
 * Handlers that write do so last: once moveTo or change runs, the whole request has been accepted,
 * so a refusal leaves the orders as they were.
 */
export const orderStatusArea = newArea()
  .post(
    '/order/condition/updateOrderStatus',
    needs('order:conditionUpdateOrderStatus'),
    takes({ ...conditionForm }),
    (c) => {
      const { orderStatus, refundRefuseReason } = c.var.params;
      if (!hasDictValue(c.var.data, 'query_can_update_order_status', orderStatus)) return refuse('订单状态不存在');
      // fieldsOf compares with ===, so a text "10" would miss its refund fields, and the test for
      // the extra right below would miss it too.
      const status = Number(orderStatus);
      if (status === 10 && !c.var.user.permissions.has('order:confirmRefund')) return refuse('没有权限将订单改为已返款');
      const found = conditioned(c.var);
      if (found instanceof Response) return found;
      moveTo(c.var, found, status, '修改订单状态', { reason: text(refundRefuseReason) });
      return ok(null, `已修改 ${found.length} 条订单`);
    },
  )
  .post('/order/condition/updateUpperChannelStatus', needs(...channelRights), takes({ ...conditionForm }), (c) => {
    const { upperChannelStatus } = c.var.params;
    if (!hasDictValue(c.var.data, 'upper_channel_status', upperChannelStatus)) return refuse('渠道状态不存在');
    const found = conditioned(c.var);
    if (found instanceof Response) return found;
    change(c.var, found, { upperChannelStatus: Number(upperChannelStatus) }, '修改渠道状态');
    return ok(null, `已修改 ${found.length} 条订单`);
  })
  .post('/order/updateChannelStatus', needs(...channelRights), takes({ ids: idsArray, upperChannelStatus: channelForm }), (c) => {
    const { ids, upperChannelStatus } = c.var.params;
    if (!hasDictValue(c.var.data, 'upper_channel_status', upperChannelStatus)) return refuse('渠道状态不存在');
    const found = findOrders(c.var.data, ids);
    if (!found) return noOrder();
    change(c.var, found, { upperChannelStatus: Number(upperChannelStatus) }, '修改渠道状态');
    return ok(null, '修改成功');
  })
  .post('/order/condition/countRefundedOrders', takes({ idList: idsArray }), (c) => {
    const found = selectOrders(c.var.data, { idList: c.var.params.idList, orderStatuses: '10' });
    return 'unknown' in found ? unknownFilter(found) : ok(found.length);
  })
  .post('/quenta/qntOrder/batchUpdateOrderStatus', takes({ orderIds: idsText }), (c) => {
    const { orderIds, status, actionDate, lostOrderReason, hasResetPrice } = c.var.params;
    // Object.hasOwn keeps inherited names out: a status "toString" would otherwise find a function
    // and pass for a move.
    const move = Object.hasOwn(moves, text(status)) ? moves[text(status)]! : undefined;
    // The finance's confirmation travels as a number, all others as texts.
    if (!move || typeof status !== (text(status) === '24' ? 'number' : 'string')) return refuse(`参数 status 不能是 ${JSON.stringify(status)}`);
    // One of the listed rights is enough.
    if (!move.rights.some((right) => c.var.user.permissions.has(right))) return noRight();
    const found = findOrders(c.var.data, orderIds);
    if (!found) return noOrder();
    // With orders at 1, 4 and 10 and the target 2, the one at 10 is named and the other two stay
    // where they are.
    const refusal = refusalOf(c.var, found, move.allowed, Number(status));
    if (refusal) return refusal;
    // Comparing with the text is enough, as a 3 sent as a number has been refused above.
    const isLost = status === '3';
    if (isLost && !text(lostOrderReason)) return refuse('请填写丢单原因');
    if (isLost && !['0', '1'].includes(String(hasResetPrice))) return refuse('参数 hasResetPrice 应为 "0" 或 "1"');
    const more = isLost && hasResetPrice === '1' ? { price: 0 } : {};
    moveTo(c.var, found, Number(status), move.where, { actionDate: text(actionDate), reason: text(lostOrderReason) }, more);
    return ok(null, '操作成功');
  })
  .post('/quenta/qntOrder/batchApplyRefund', needs('order:applyRefund'), takes({ orderIds: idsText }), (c) => {
    const found = findOrders(c.var.data, c.var.params.orderIds);
    if (!found) return noOrder();
    // 6 itself is allowed, so a repeated request goes through: the submit time is written anew,
    // but no order counts as moved.
    const refusal = refusalOf(c.var, found, [2, 4, 6, 9, 21], 6);
    if (refusal) return refusal;
    moveTo(c.var, found, 6, '置为返款中');
    return ok(null, `已将 ${found.length} 条订单置为返款中`);
  });
