/** A status that is set for all selected orders by the condition that finds them. */
import { orderStatuses } from '@/api/order-rules';
import { hasPermission } from '@/utils/permissions';
import { apiPost, type ResponseEnvelope } from '@/utils/request';
import type { OrderTarget } from '../context';

export const statusChanges = {
  order: {
    title: '批量修改订单状态',
    permission: 'order:conditionUpdateOrderStatus',
    hint: '将按 PC 端规则校验可修改状态；选中查询全部时会先拉取订单明细检查已返款订单。',
  },
  channel: { title: '批量修改渠道状态', permission: 'order:conditionUpdateChannelStatus', hint: '' },
} as const;

export type StatusKind = keyof typeof statusChanges;

/** The server knows, also of those that were refunded since the list was loaded. */
async function hasRefunded({ ids }: OrderTarget): Promise<boolean> {
  let reply;
  try {
    reply = await apiPost<number>('/order/condition/countRefundedOrders', { idList: ids });
  } catch {
    throw new Error('校验订单状态失败，请稍后重试');
  }
  if (!reply.success) throw new Error(reply.message || '校验订单状态失败');
  return Number(reply.result) > 0;
}

/** What keeps the orders from this status; "warn" when refunded ones would leave theirs. */
export async function checkStatus(target: OrderTarget, status: string): Promise<{ refusal: string } | 'warn' | undefined> {
  if (Number(status) === orderStatuses.refunded) {
    return hasPermission('order:confirmRefund') ? undefined : { refusal: '没有权限将订单改为已返款' };
  }
  try {
    return (await hasRefunded(target)) ? 'warn' : undefined;
  } catch (error) {
    return { refusal: (error as Error).message };
  }
}

export function submitStatusByCondition({ ids }: OrderTarget, kind: StatusKind, status: number): Promise<ResponseEnvelope> {
  const condition = { totalRecordCount: ids.length, queryParams: { idList: ids } };
  return kind === 'order'
    ? apiPost('/order/condition/updateOrderStatus', { orderStatus: status, ...condition })
    : apiPost('/order/condition/updateUpperChannelStatus', { upperChannelStatus: status, ...condition });
}
