/** The records behind a target: some actions must look at every order before they touch any. */
import { listOrdersQuietly, type Order, type OrderQuery } from '@/api/order';
import type { Id } from '@/api/values';
import { currentOrders } from '@/components/batch/actions';
import { toast } from '@/platform/notices';
import { fetchEvery } from '@/utils/records';
import { apiPost } from '@/utils/request';
import type { OrderTarget } from '../context';

/** The ids of the whole result; nothing, after telling why, when they don't come. */
export async function findOrderIds(query: OrderQuery): Promise<readonly Id[] | undefined> {
  const reply = await apiPost<Id[]>('/order/condition/queryOrderIds', query).catch(() => undefined);
  if (reply?.success) return reply.result ?? [];
  toast(reply ? reply.message || '获取订单ID失败' : '请求失败，请重试');
  return undefined;
}

/** The selected orders as they stand now: a card may show as payable what somebody has paid since. */
export const resolveOrders = ({ ids }: Pick<OrderTarget, 'ids'>): Promise<readonly Order[] | undefined> =>
  currentOrders(ids, () => fetchEvery(listOrdersQuietly, { ids: ids.join(',') }, '获取订单失败'), '校验订单状态失败，请重试', '校验订单中');
