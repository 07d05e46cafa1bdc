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

/**
 * The record of every selected order as it stands now: a card may show as payable what somebody has paid since.
 * Nothing, after telling why, when one is missing.
 */
export async function resolveOrders({ ids }: Pick<OrderTarget, 'ids'>): Promise<readonly Order[] | undefined> {
  const hide = showOverlay('校验订单中');
  try {
    const wanted = new Set(ids.map(String));
    const found = (await fetchEvery(listOrdersQuietly, { ids: ids.join(',') }, '获取订单失败')).filter(({ id }) => wanted.has(String(id)));
    if (found.length === wanted.size) return found;
    toast('部分订单已有变化，请重新查询后再选择');
  } catch (error) {
    toast((error as { message?: string }).message || '校验订单状态失败，请重试');
  } finally {
    hide();
  }
  return undefined;
}
