/** Where the match of waybills to orders begins. */
import { isMatched } from '@/api/record-relations';
import type { ListTool } from '@/components/ListPage.vue';
import { matchRight } from '@/components/warehouse/match-task';
import { toast } from '@/platform/notices';
import { hasPermission, requirePermission } from '@/utils/permissions';
import type { BatchAction } from '../batch';
import type { CardAction } from '../card/actions';
import type { BarcodeList } from '../context';

/** What the server looks at without a selection: of the list's query only these. */
const queried = ['folderName', 'fileName', 'barcodes'] as const;

/** First how many it would be, then the task; one that runs is shown instead. */
async function matchMany({ match, dialogs, selection, requireTarget }: BarcodeList): Promise<void> {
  if (!requirePermission([matchRight, '匹配'])) return;
  // Comes before the target is asked for, so a running task can be looked at with nothing
  // selected.
  if (match.running.value) return match.show();
  const target = requireTarget();
  if (!target) return;
  const ids = target.ids.map(String);
  const { query = {} } = target;
  // matchStatus is 0 whatever the query says, and absent keys are not added: { barcodes: 'a',
  // creatorId: 5, matchStatus: 1 } becomes { barcodes: 'a', matchStatus: 0 }.
  const scopeOfQuery: Record<string, unknown> = { ...Object.fromEntries(queried.filter((key) => key in query).map((key) => [key, query[key]])), matchStatus: 0 };
  // Compared as text, "0" and 0 are the same. In the example above creatorId and matchStatus both
  // differ from the scope, so wider is true. With ids it is always false, since the query then
  // plays no part.
  const scope = await dialogs.open(() => import('./PreviewDialog.vue'), {
    scope: ids.length > 0 ? { ids } : scopeOfQuery,
    selected: ids.length,
    wider: ids.length === 0 && Object.entries(query).some(([key, value]) => String(value) !== String(scopeOfQuery[key])),
    mayRematch: hasPermission(`${matchRight}:rematch`),
  });
  // A dialog closed without a scope, or a start that did not succeed, leaves the selection for
  // another try.
  if (scope && (await match.start(scope))) selection.clear();
}

export const matchTools: readonly ListTool<BarcodeList>[] = [
  { label: '匹配', permission: matchRight, shown: ({ isGoodsLibraryMode, match }) => isGoodsLibraryMode.value && !match.running.value, run: matchMany },
  { label: '匹配中…', permission: matchRight, shown: ({ match }) => match.running.value, run: ({ match }) => match.show() },
];

export const matchSelected: readonly BatchAction[] = [
  {
    label: '批量匹配',
    permission: matchRight,
    shown: ({ isGoodsLibraryMode }) => isGoodsLibraryMode.value,
    // Stops here because matchMany takes an empty list of ids for a match by query, which is far
    // more than a batch action should touch.
    run: (page) => (page.selection.ids.value.length > 0 ? matchMany(page) : toast(page.noneSelected)),
  },
];

export const matchOne: readonly CardAction[] = [
  {
    label: '匹配',
    permission: matchRight,
    shown: (record) => !isMatched(record),
    run(page, record) {
      // While parcels are being selected, a tap on this button ticks the card instead of starting
      // a task.
      if (page.selecting.value) return page.toggle(record);
      if (page.match.running.value) return toast('匹配任务处理中');
      const content = `是否匹配 ${record.barcode}？\n\n匹配会按条码精确查找母单，再识别快递子单号，关联订单会更新为已签收。`;
      return page.match.start({ ids: [record.id] }, { title: '匹配物流单', content });
    },
  },
];
