/** What can be done with goods lines. */
import type { InboundItem } from '@/api/inbound-reports';
import type { BatchEntry } from '@/components/batch/SelectionBar.vue';
import type { ListTool } from '@/components/ListPage.vue';
import type { RecordAction } from '@/components/record/actions';
import { isFlagOn } from '@/utils/format';
import { hasAnyPermission } from '@/utils/permissions';
import type { ItemList } from './context';

export const openProblem = ({ dialogs }: ItemList, item: InboundItem): Promise<unknown> => dialogs.open(() => import('./ProblemDialog.vue'), { item });

/** With the selected lines. Lines can be selected by those who may do any of it. */
export const batchActions: BatchEntry<ItemList>[] = [];

/** With one line, from its card. */
export const itemActions: RecordAction<ItemList, InboundItem>[] = [
  { label: '问题详情', shown: ({ isProblem }) => isFlagOn(isProblem), run: openProblem },
];

const maySelect = (): boolean => batchActions.some(({ permissions }) => !permissions || hasAnyPermission(permissions));

export const tools: readonly ListTool<ItemList>[] = [
  { label: '选择', shown: ({ selecting }) => !selecting.value && maySelect(), run: ({ setSelecting }) => setSelecting(true) },
  { label: '退出批量', shown: ({ selecting }) => selecting.value, run: ({ setSelecting }) => setSelecting(false) },
  { label: '导出', permission: 'warehouseBarcode:export', busy: ({ exporting }) => exporting.value, busyText: '导出中…', run: ({ sendExport }) => sendExport() },
];
