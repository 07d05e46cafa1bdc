/** What can be done with goods lines. */
import type { InboundItem } from '@/api/inbound-reports';
import type { BatchEntry } from '@/components/batch/SelectionBar.vue';
import type { ListTool } from '@/components/ListPage.vue';
import type { RecordAction } from '@/components/record/actions';
import { toast } from '@/platform/notices';
import { isFlagOn } from '@/utils/format';
import { hasAnyPermission } from '@/utils/permissions';
import { itemBatchLimit, type ItemList } from './context';

export const openProblem = ({ dialogs }: ItemList, item: InboundItem): Promise<unknown> => dialogs.open(() => import('./ProblemDialog.vue'), { item });

const maySettle = 'warehouseBarcode:settlePrice';

/** The lines are those of now, whatever is selected or searched for later. */
async function openPrices(page: ItemList, scope: object): Promise<void> {
  if (!(await page.dialogs.open(() => import('./SettlePriceDialog.vue'), { scope }))) return;
  page.selection.clear();
  void page.refresh();
}

function settleSelected(page: ItemList): void {
  const { ids, mode } = page.selection;
  if (ids.value.length === 0) return toast('请先选择需要确认结算价的明细');
  if (ids.value.length > itemBatchLimit) return toast(`单次最多修改 ${itemBatchLimit} 条，请减少选择`);
  const chosen = mode.value === 'whole' ? { selectAll: true } : { selectAll: false, itemIds: ids.value.map(String) };
  void openPrices(page, { ...page.buildItemQuery(), ...chosen });
}

function settleOne(page: ItemList, { id }: InboundItem): void {
  page.selection.clear();
  void openPrices(page, { ...page.buildItemQuery(), selectAll: false, itemIds: [String(id)] });
}

/** With the selected lines. Lines can be selected by those who may do any of it. */
export const batchActions: readonly BatchEntry<ItemList>[] = [{ label: '确认结算价', permissions: [maySettle], run: settleSelected }];

/** With one line, from its card. */
export const itemActions: readonly RecordAction<ItemList, InboundItem>[] = [
  { label: '修改单价', permission: maySettle, run: settleOne },
  { label: '问题详情', shown: ({ isProblem }) => isFlagOn(isProblem), run: openProblem },
];

const maySelect = (): boolean => batchActions.some(({ permissions }) => !permissions || hasAnyPermission(permissions));

export const tools: readonly ListTool<ItemList>[] = [
  { label: '批量确认结算价', shown: ({ selecting }) => !selecting.value && maySelect(), run: ({ setSelecting }) => setSelecting(true) },
  { label: '退出批量', shown: ({ selecting }) => selecting.value, run: ({ setSelecting }) => setSelecting(false) },
  { label: '导出', permission: 'warehouseBarcode:export', busy: ({ exporting }) => exporting.value, busyText: '导出中…', run: ({ sendExport }) => sendExport() },
];
