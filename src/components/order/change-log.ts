import type { Order } from '@/api/order';
import type ChangeLogDialog from '@/components/ChangeLogDialog.vue';
import type { DialogProps } from '@/composables/useDialogs';
import { apiPost } from '@/utils/request';

/** What happened to an order, also to a deleted one: for `ChangeLogDialog`. */
export const orderChangeLog = ({ id, orderNo }: Order): DialogProps<typeof ChangeLogDialog> => ({
  title: '订单变更轨迹',
  events: { CREATE: '新增', UPDATE: '修改', DELETE: '删除', RESTORE: '恢复' },
  fetch: (page) => apiPost('/quenta/workbench/orderAuditLogs', { orderId: id, orderNo, ...page }),
});
