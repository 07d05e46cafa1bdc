/** Where a parcel belongs: its file, its orders, and a bill. */
import { isFlagOn } from '@/utils/format';
import type { WarehouseRecord } from './warehouse';

export const pathOf = ({ folderName, fileName }: Pick<WarehouseRecord, 'folderName' | 'fileName'>): string =>
  [folderName, fileName].filter(Boolean).join(' / ') || '-';

const orderTypes: Readonly<Record<string, string>> = { 1: '官网直寄', 2: '方案转寄', 3: '单品转寄' };
/** How its orders came to it; nothing for what no server sends. */
export const orderTypeOf = ({ relatedOrderType }: Pick<WarehouseRecord, 'relatedOrderType'>): string => orderTypes[String(relatedOrderType)] ?? '';

export const isMatched = ({ matchStatus }: Pick<WarehouseRecord, 'matchStatus'>): boolean => Number(matchStatus) === 1;

export const isSettleLocked = ({ settleLocked }: Pick<WarehouseRecord, 'settleLocked'>): boolean => isFlagOn(settleLocked);
/** Said wherever one would be opened for a change. */
export const settleLockedText = '该物流单已生成结算单，不能修改入库内容';

type RelatedOrders = Pick<WarehouseRecord, 'relatedOrderNos' | 'orderNos' | 'orderNo'>;

/** The numbers of the orders that a parcel belongs to. */
export function relatedOrderNumbers({ relatedOrderNos, orderNos, orderNo }: RelatedOrders): string[] {
  const listed: unknown = relatedOrderNos ?? orderNos;
  const numbers = (Array.isArray(listed) ? listed : []).map((number) => String(number ?? '').trim()).filter(Boolean);
  return numbers.length > 0 ? numbers : [orderNo?.trim() ?? ''].filter(Boolean);
}
