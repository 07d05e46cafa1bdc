/** Paying refunds: which of the selected orders can be paid, and the payment itself. */
import { batchUpdateOrderField, type Order } from '@/api/order';
import { hasStatus } from '@/api/order-rules';
import type { Id } from '@/api/values';
import { filledIn } from '@/components/form/rows';
import type { Payment } from '@/components/order/refund-payment';
import { apiPost, type ResponseEnvelope } from '@/utils/request';

export const noneToPay = '所选订单中没有可确认返款的订单';

/** Those that the server names and whose audit has passed. That there are none is a refusal with a result. */
export async function findPayable(ids: readonly Id[]): Promise<ResponseEnvelope<Order[]>> {
  const reply = await apiPost<Order[]>('/order/condition/queryBatchRefundCandidates', { idList: ids });
  if (!reply.success) return { ...reply, result: undefined };
  const result = (reply.result ?? []).filter((order) => hasStatus(order, 'refundAudited', 'financeAudited'));
  return result.length > 0 ? { success: true, result } : { success: false, message: noneToPay, result };
}

export const refundTotal = (orders: readonly Order[]): number =>
  orders.reduce((sum, { publicRefundMoney, refundMoney }) => sum + (Number(publicRefundMoney) || Number(refundMoney) || 0), 0);

export interface RefundConfirmation extends Payment {
  financialTag: string;
}

/** The tag first: an order that is paid without it would be paid for the wrong reason. */
export async function confirmRefund(ids: readonly Id[], { financialTag, payWay, refundNote, actionDate }: RefundConfirmation): Promise<ResponseEnvelope> {
  if (financialTag) {
    const tagged = await batchUpdateOrderField({ ids, fieldName: 'financial_tag', fieldValue: financialTag });
    if (!tagged.success) return { ...tagged, message: tagged.message || '财务标签更新失败，未确认返款' };
  }
  const payment = {
    orderIds: ids.join(','),
    totalRecordCount: ids.length,
    status: '10',
    refundPayWay: payWay,
    ...filledIn({ refundNote }),
    actionDate,
    hasNeedInvoice: 0,
    businessPayType: 1,
    invoiceAddTaxRate: 1,
    queryParams: { idList: ids },
    userBankInfos: [],
  };
  // Thousands of payments take the server its time; who is told of a failure too soon pays twice.
  return apiPost('/quenta/qntRefundOrder/batchConfirmRefund', payment, { timeout: 180_000 });
}
