/** What stands under the search line of the order tab. */
import type { ListTool } from '@/components/ListPage.vue';
import { writeStorage } from '@/platform/storage';
import { navigateTo } from '@/platform/pages';
import { requirePermission } from '@/utils/permissions';
import type { OrderTab } from './context';
import { mostOrderNumbers, tooManyNumbers } from './search';

async function searchNumbers(tab: OrderTab): Promise<void> {
  const found = await tab.dialogs.open(() => import('@/components/NumbersDialog.vue'), {
    title: '多个订单号',
    noun: '订单号',
    numbers: tab.line.keyword,
    limit: { most: mostOrderNumbers, refusal: tooManyNumbers },
  });
  if (!found) return;
  void tab.search(() => (tab.line.keyword = found.numbers));
}

/** Pending orders one after another, of the selected ones or of what the list was asked for; opens on the completion pictures. */
function openImmersiveAudit(tab: OrderTab): void {
  if (!requirePermission(['order:immerseAudit', '沉浸审单'])) return;
  const target = tab.requireTarget();
  if (!target) return;
  writeStorage('immerse_audit_payload', JSON.stringify({ params: target.query, ids: target.ids, tab: '2' }));
  navigateTo('/pages/order/immersiveAudit?from=list');
}

async function openExportMenu(tab: OrderTab): Promise<void> {
  const tool = await tab.dialogs.open(() => import('./export/ExportMenu.vue'), {});
  void tool?.run(tab);
}

export const toolbar: readonly ListTool<OrderTab>[] = [
  { label: '新增', permission: 'order:edit', run: () => navigateTo('/pages/order/form') },
  { label: '导出 ▾', run: openExportMenu },
  { label: '多单号', run: searchNumbers },
  { label: '沉浸审单', permission: 'order:immerseAudit', run: openImmersiveAudit },
];
