/** Values of one order that are changed on its card. */
import { batchUpdateOrderField, orderApi, type Order } from '@/api/order';
import type { Id } from '@/api/values';
import { apiPost, type ResponseEnvelope } from '@/utils/request';

export interface QuickEdit {
  readonly field: 'price' | 'discount' | 'inDiscount' | 'trafficOrderNo';
  readonly label: string;
  readonly isNumber?: boolean;
  /** Stays as it is once the refund has been paid. */
  readonly guarded?: boolean;
  readonly send: (id: Id, value: string) => Promise<ResponseEnvelope>;
}

const column = (fieldName: string) => (id: Id, fieldValue: string) => batchUpdateOrderField({ ids: [id], fieldName, fieldValue });
const discount = (path: string) => (id: Id, discount: string) => apiPost(`${orderApi}/${path}`, { orderIds: String(id), discount });

export const quickEdits = {
  price: { field: 'price', label: '订单金额', isNumber: true, guarded: true, send: column('price') },
  discount: { field: 'discount', label: '折扣', isNumber: true, guarded: true, send: discount('batchUpdateDiscount') },
  inDiscount: { field: 'inDiscount', label: '成本折扣', isNumber: true, guarded: true, send: discount('batchUpdateInDiscount') },
  trafficOrderNo: { field: 'trafficOrderNo', label: '物流单号', send: column('traffic_order_no') },
} satisfies Record<QuickEdit['field'], QuickEdit>;

/** What the card shows until the server's new record has come. */
export type CardChange = Partial<Order>;
