/** Finding orders, and changing all that a condition finds. */
import { idList, needs, newArea, ok, refuse, text, type Params } from './area.ts';
import { hasDictValue, withTexts } from './dictionaries.ts';
import { number, takes, type Form } from './forms.ts';
import { pageOf, selectFrom, type Rules } from './list.ts';
import { orders, type Order } from './orders.ts';
import type { DataSet } from './store.ts';

/**
 * These parameters are not named like a field of the order, so selectFrom needs a rule for them.
 * The status is turned into text because the values of the list are text: 6 would not be found
 * among '6' and '9'.
 */
const rules: Rules<Order> = {
  idList: (order, value) => idList(value).includes(order.id),
  productIds: (order, value) => idList(value).includes(order.productId),
  orderStatuses: (order, value) => idList(value).includes(String(order.orderStatus)),
};

/**
 * The test for null is needed because typeof null is 'object' as well.
 */
const record: Form = { name: '对象', fits: (value) => typeof value === 'object' && value !== null };

/** The orders that the condition finds, unless there are others by now than those that the user was told of. */
function conditioned(data: DataSet, { queryParams, totalRecordCount }: Params): Order[] | undefined {
  // Uses the same filter and rules as the list below, so a condition finds the same orders that
  // the user saw there, without the cut into pages.
  const found = selectFrom(orders(data), queryParams as Params, rules);
  // If the user was told of 12 orders and 13 match now, the result is undefined and the callers
  // change nothing. An empty array is a valid find, so callers test for undefined and not for
  // length.
  return found.length === totalRecordCount ? found : undefined;
}

/**
 * A function, since the body of a Response can be read only once and each refusal needs a new one.
 */
const countChanged = (): Response => refuse('匹配的订单数量已变化，请重新查询后再修改');

export const orderListArea = newArea()
  .post('/quenta/qntOrder/list', (c) => {
    const page = pageOf(orders(c.var.data), c.var.params, rules);
    const records = page.records.map((order) =>
      withTexts(c.var.data, order, { orderStatus: 'query_order_status', upperChannelStatus: 'upper_channel_status' }),
    );
    return ok({ ...page, records });
  })
  .post(
    '/order/condition/updateOrderStatus',
    needs('order:conditionUpdateOrderStatus'),
    takes({ queryParams: record, totalRecordCount: number }),
    (c) => {
      const { orderStatus, refundRefuseReason } = c.var.params;
      if (!hasDictValue(c.var.data, 'query_can_update_order_status', orderStatus)) return refuse('订单状态不存在');
      // Status 10 asks for a second permission on top of the one that opens this route.
      if (Number(orderStatus) === 10 && !c.var.user.permissions.has('order:confirmRefund')) return refuse('没有权限将订单改为已返款');
      // The orders are collected before the loop starts, so changing the status cannot drop any
      // from the find, even where the condition itself filters by status.
      const found = conditioned(c.var.data, c.var.params);
      if (!found) return countChanged();
      for (const order of found) {
        order.orderStatus = Number(orderStatus);
        // Any status but 21 clears the reason, so that an earlier refusal does not stay on the
        // order.
        order.auditFailReason = Number(orderStatus) === 21 ? text(refundRefuseReason) : undefined;
      }
      return ok(null, `已修改 ${found.length} 条订单`);
    },
  )
  .post(
    '/order/condition/updateUpperChannelStatus',
    needs('ordercolumn:upperChannelStatus_dictText'),
    takes({ queryParams: record, totalRecordCount: number }),
    (c) => {
      const { upperChannelStatus } = c.var.params;
      if (!hasDictValue(c.var.data, 'upper_channel_status', upperChannelStatus)) return refuse('渠道状态不存在');
      const found = conditioned(c.var.data, c.var.params);
      if (!found) return countChanged();
      // The found orders are the stored objects themselves, so assigning here is all the saving
      // there is.
      for (const order of found) order.upperChannelStatus = Number(upperChannelStatus);
      return ok(null, `已修改 ${found.length} 条订单`);
    },
  );
