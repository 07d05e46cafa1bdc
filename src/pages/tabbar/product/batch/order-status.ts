/** Changing the status of all orders of some products at once: what may be changed, and to what. */
import type { Id } from '@/api/values';
import { hasPermission } from '@/utils/permissions';
import { recordsOf } from '@/utils/records';
import { apiPost, type PageResult, type ResponseEnvelope } from '@/utils/request';

export type StatusKind = 'order' | 'channel';

interface Order {
  orderNo?: string;
  orderStatus?: string | number;
}

const submitted = '4';
const refunded = '10';
export const refused = '21';
/** Only from these may an order go to "submitted". */
const submittable = new Set([1, 2, 3, 4]);

export interface OrderCheck {
  total: number;
  refundedCount: number;
  /** The newest order that may not take the wanted status. */
  invalid?: Order;
}

/** Looks at the products' orders before anything is changed; rejects when it can't. */
export async function precheckProductOrders(ids: readonly Id[], kind: StatusKind, status: string): Promise<OrderCheck> {
  const query = { productIds: ids.join(','), pageNo: 1, column: 'gmtCreate', order: 'desc' };
  const list = (more: object): Promise<ResponseEnvelope<PageResult<Order>>> =>
    apiPost('/quenta/qntOrder/list', { ...query, ...more });
  const [all, refundedOnes] = await Promise.all([
    list({ pageSize: 1000 }),
    list({ pageSize: 1, orderStatuses: refunded }),
  ]);
  if (!all.success || !refundedOnes.success) throw new Error(all.message || refundedOnes.message);
  return {
    total: Number(all.result?.total) || 0,
    refundedCount: Number(refundedOnes.result?.total) || 0,
    invalid:
      kind === 'order' && status === submitted
        ? recordsOf(all.result).find((order) => !submittable.has(Number(order.orderStatus)))
        : undefined,
  };
}

/** Sends the change, refuses it with a text, or has the user confirm it once more. */
export function decide(kind: StatusKind, status: string, check: OrderCheck): 'send' | 'confirm' | { refuse: string } {
  if (check.total <= 0) return { refuse: '没有匹配的订单' };
  if (kind === 'channel') return 'send';
  if (status === refunded && !hasPermission('order:confirmRefund')) return { refuse: '没有权限将订单改为已返款' };
  if (check.invalid) return { refuse: `订单${check.invalid.orderNo ?? ''}的状态不支持修改` };
  return status !== refunded && check.refundedCount > 0 ? 'confirm' : 'send';
}

export function updateOrders(
  ids: readonly Id[],
  kind: StatusKind,
  values: { status: string; reason: string; totalRecordCount: number },
): Promise<ResponseEnvelope> {
  const condition = { queryParams: { productIds: ids.join(',') }, totalRecordCount: values.totalRecordCount };
  return kind === 'channel'
    ? apiPost('/order/condition/updateUpperChannelStatus', { ...condition, upperChannelStatus: values.status })
    : apiPost('/order/condition/updateOrderStatus', {
        ...condition,
        orderStatus: values.status,
        ...(values.reason && { refundRefuseReason: values.reason }),
      });
}
