/** What can be done with goods lines. */
import { exportItems, type InboundItem } from '@/api/inbound-reports';
import type { Id } from '@/api/values';
import { forRow, showOutcome, withWholeResult } from '@/components/batch/actions';
import type { BatchEntry } from '@/components/batch/SelectionBar.vue';
import type { ListTool } from '@/components/ListPage.vue';
import type { RecordAction } from '@/components/record/actions';
import { useQueuedExport } from '@/composables/useQueuedExport';
import { toast } from '@/platform/notices';
import { isFlagOn } from '@/utils/format';
import { hasAnyPermission } from '@/utils/permissions';
import { itemBatchLimit, type ItemList } from './context';

export const openProblem = ({ dialogs }: ItemList, item: InboundItem): Promise<unknown> => dialogs.open(() => import('./ProblemDialog.vue'), { item });

const maySettle = 'warehouseBarcode:settlePrice';

/** Lines of a whole result are named, too: what is scanned while the dialog is open gets no price unseen. */
async function openPrices(page: ItemList, ids: readonly Id[]): Promise<void> {
  const scope = { selectAll: false, itemIds: ids.map(String) };
  showOutcome(page, await page.dialogs.open(() => import('./SettlePriceDialog.vue'), { scope }));
}

function settleSelected(page: ItemList): void {
  const ids = page.selection.ids.value;
  if (ids.length === 0) toast('请先选择需要确认结算价的明细');
  else if (ids.length > itemBatchLimit) toast(`单次最多修改 ${itemBatchLimit} 条，请减少选择`);
  else void openPrices(page, ids);
}

const exportLines = useQueuedExport({ permission: 'warehouseBarcode:export', call: exportItems });

/** With the selected lines. Lines can be selected by those who may do any of it. */
export const batchActions: readonly BatchEntry<ItemList>[] = [{ label: '确认结算价', permissions: [maySettle], run: settleSelected }];

/** With one line, from its card. */
export const itemActions: readonly RecordAction<ItemList, InboundItem>[] = [
  { label: '修改单价', permission: maySettle, run: (page, { id }) => openPrices(forRow(page, id), [id]) },
  { label: '问题详情', shown: ({ isProblem }) => isFlagOn(isProblem), run: openProblem },
];

const maySelect = (): boolean => batchActions.some(({ permissions }) => !permissions || hasAnyPermission(permissions));

export const tools: readonly ListTool<ItemList>[] = [
  { label: '批量确认结算价', shown: ({ selecting }) => !selecting.value && maySelect(), run: ({ setSelecting }) => setSelecting(true) },
  { label: '退出批量', shown: ({ selecting }) => selecting.value, run: ({ setSelecting }) => setSelecting(false) },
  { label: '导出', permission: 'warehouseBarcode:export', busy: () => exportLines.busy.value, busyText: '导出中…', run: withWholeResult(exportLines.run) },
];
