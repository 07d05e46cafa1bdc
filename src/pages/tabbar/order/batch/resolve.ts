/** The records behind a target: some actions must look at every order before they touch any. */
import { listOrdersQuietly, type Order, type OrderQuery } from '@/api/order';
import type { Id } from '@/api/values';
import { showOverlay, toast } from '@/platform/notices';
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

/** Every order of a query. Rejects with a message. */
export const fetchAllQueryOrders = (query: OrderQuery): Promise<Order[]> => fetchEvery(listOrdersQuietly, query, '获取订单失败');

/**
 * The record of every order of the target as it stands now: a card may show as payable what somebody has paid since.
 * Nothing, after telling why, when one is missing: an order that has left the query meanwhile may have changed so that
 * the action must not touch it.
 */
export async function resolveOrders({ ids, whole, query }: OrderTarget): Promise<readonly Order[] | undefined> {
  const hide = showOverlay('校验订单中');
  try {
    const wanted = new Set(ids.map(String));
    const found = (await fetchAllQueryOrders(whole ? query : { ids: ids.join(',') })).filter(({ id }) => wanted.has(String(id)));
    if (found.length === wanted.size) return found;
    toast('部分订单已有变化，请重新查询后再选择');
  } catch (error) {
    toast((error as { message?: string }).message || '校验订单状态失败，请重试');
  } finally {
    hide();
  }
  return undefined;
}
