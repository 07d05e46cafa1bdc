/** The copy of an order that its upstream channel keeps. */
import { orderApi, type Order } from '@/api/order';
import type { Figure, Id } from '@/api/values';
import { recordsOf } from '@/utils/records';
import { apiGet, apiPost, type CallOptions, type ListReply, type ResponseEnvelope } from '@/utils/request';

export interface UpperOrderDetail extends Order {
  /** The account with the channel. */
  upperConfigName?: string;
  finalOrderStatus?: Figure;
  finalOrderStatus_dictText?: string;
  auditFailReason?: string;
  deleteReason?: string;
  canDeleteUpperOrder?: boolean;
}

/** Refused also where the upstream knows no such order. */
export async function getUpperOrder(id: Id, options: CallOptions): Promise<ResponseEnvelope<UpperOrderDetail>> {
  const reply: ListReply<UpperOrderDetail> = await apiGet(`${orderApi}/getUpperOrder`, { id }, options);
  const [result] = recordsOf(reply.result);
  return { ...reply, success: reply.success && result !== undefined, message: reply.message || '获取上级订单失败', result };
}

const changeCopy = (action: string, loadingTitle: string) => (id: Id): Promise<ResponseEnvelope> =>
  apiPost(`${orderApi}/${action}?id=${id}`, undefined, { loadingTitle });

/** Takes over here how the order stands there. */
export const syncUpperOrder = changeCopy('syncUpperOrderInfo', '同步中');
/** The order can be reported anew then. */
export const deleteUpperOrder = changeCopy('deleteUpperOrder', '删除中');

export const syncTexts = { done: '同步成功', refused: '同步失败' };
