/** What opens the AI's work on pictures, and what follows from it in the list. */
import type { AuditedImages } from '@/api/ai-audit';
import type { Order } from '@/api/order';
import type { Id } from '@/api/values';
import type { OrderTab } from '../context';

export function openAiResult(tab: OrderTab, order: Order, images: AuditedImages): void {
  void tab.dialogs.open(() => import('./ResultDialog.vue'), {
    start: order,
    list: tab.walkedList(),
    images,
    changed: (id) => void tab.refreshOrderRow(id),
  });
}

/** Leads to the orders that failed, if the user wants to see them. */
export async function openBatchAudit(tab: OrderTab, images: AuditedImages, ids: readonly Id[]): Promise<void> {
  const failed = await tab.dialogs.open(() => import('./BatchDialog.vue'), { images, ids, ended: () => void tab.reload() });
  if (!failed) return;
  tab.resetAllFilters();
  tab.filter.values.receiveMode = '';
  tab.line.keyword = failed.join(',');
  void tab.search();
}
