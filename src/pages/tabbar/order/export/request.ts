/** Which orders an export covers, and how it is sent. */
import { useQueuedExport } from '@/composables/useQueuedExport';
import { apiPost } from '@/utils/request';
import type { OrderTarget } from '../context';

/** All but the lost ones. */
const defaultExportStatuses = '1,2,4,6,9,24,10,13,21';

/** Lost orders stay out, unless the user wants them or has asked for nothing else. */
export function normalizeExportStatuses(asked = '', containLostOrder = false): string | undefined {
  if (containLostOrder) return asked || undefined;
  const statuses = asked.split(',').map((status) => status.trim()).filter(Boolean);
  if (statuses.length === 0) return defaultExportStatuses;
  return statuses.filter((status) => status !== '3').join(',') || asked;
}

interface ExportOptions {
  readonly inclusions: string;
  /** 1: pictures, 2: their addresses. */
  readonly imgType: 1 | 2;
  readonly containLostOrder?: boolean;
  readonly [option: string]: unknown;
}

/** The selected orders, also lost ones, or else those that the list was asked for. */
export function exportBody({ ids, query }: OrderTarget, { containLostOrder, ...options }: ExportOptions): object {
  if (!query) return { selections: ids.join(','), ...options };
  return {
    ...query,
    ...options,
    ...(containLostOrder && { containLostOrder }),
    orderStatuses: normalizeExportStatuses(String(query.orderStatuses ?? ''), containLostOrder),
  };
}

export const exportOrdersPath = '/order/exportXlsByEasy';
export const recordsDelay = 1500;

const queued = (payout: boolean) =>
  useQueuedExport({ call: (body: object, path: string = exportOrdersPath) => apiPost(path, body), failed: '请求失败', payout, delay: recordsDelay });

/** One at a time, also for a dialog that was opened while the export of another is on its way. */
export const orderExport = queued(false);
export const payoutExport = queued(true);

export const targetText = ({ ids, whole }: OrderTarget): string =>
  ids.length === 0 ? '当前查询的全部订单' : `${whole ? '当前查询的全部' : '已选'} ${ids.length} 条订单`;
