import { computed } from 'vue';
import { isColumnVisible } from '@/utils/permissions';

const columns = ['schemeGoodsName', 'unitPrice', 'amount', 'matchStatus', 'relatedOrderType', 'orderNo', 'relatedOrderCount'] as const;

/** What the user may see of every line. Asked once, not for each of a thousand cards. */
export const cardRights = computed(
  () =>
    ({
      ...Object.fromEntries(columns.map((column) => [column, isColumnVisible(`warehouseBarcodeItemColumn:${column}`)])),
      userName: isColumnVisible('warehouseBarcodeColumn:userName'),
    }) as Readonly<Record<(typeof columns)[number] | 'userName', boolean>>,
);
