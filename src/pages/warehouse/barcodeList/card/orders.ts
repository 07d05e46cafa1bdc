/** The numbers of the orders that a parcel belongs to. */
import type { WarehouseRecord } from '@/api/warehouse';

export function relatedOrderNumbers({ relatedOrderNos, orderNos, orderNo }: WarehouseRecord): string[] {
  const listed: unknown = relatedOrderNos ?? orderNos;
  const numbers = (Array.isArray(listed) ? listed : []).map((number) => String(number ?? '').trim()).filter(Boolean);
  return numbers.length > 0 ? numbers : [orderNo?.trim() ?? ''].filter(Boolean);
}
