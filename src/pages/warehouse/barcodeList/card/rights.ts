import { computed } from 'vue';
import { hasPermission, isColumnVisible } from '@/utils/permissions';

const columns = [
  'matchStatus',
  'matchTime',
  'userName',
  'allocationStatus',
  'schemeStatusText',
  'aiCheckStatus',
  'orderNo',
  'relatedOrderType',
  'relatedOrderCount',
] as const;

export type CardRights = Readonly<Record<(typeof columns)[number] | 'move', boolean>>;

/** What the user may see of every record. Asked once, not for each of a thousand cards. */
export const cardRights = computed(
  () =>
    ({
      ...Object.fromEntries(columns.map((column) => [column, isColumnVisible(`warehouseBarcodeColumn:${column}`)])),
      move: hasPermission('warehouseBarcode:create'),
    }) as CardRights,
);
