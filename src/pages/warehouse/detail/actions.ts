/** What can be done with one record, with the selected ones, or with the file. */
import { isMatched, isSettleLocked, settleLockedText } from '@/api/record-relations';
import { deleteBarcodes, exportBarcodes } from '@/api/warehouse';
import { numberIfExact, type Id } from '@/api/values';
import { courierName } from '@/api/waybill-codes';
import type { DockEntry } from '@/components/batch/ListDock.vue';
import { batchMatchHint, useMatchTask } from '@/components/warehouse/match-task';
import type { SheetAction } from '@/components/ActionSheet.vue';
import { useAction } from '@/composables/useAction';
import type { ListTarget } from '@/components/useListPage';
import { useQueuedExport } from '@/composables/useQueuedExport';
import { pageAddress } from '@/platform/address';
import { ask, toast } from '@/platform/notices';
import { navigateTo } from '@/platform/pages';
import { copyText } from '@/utils/copy';
import { formatShortTime } from '@/utils/format';
import { handOver } from '@/utils/handover';
import { nonNegative } from '@/utils/numbers';
import { hasPermission, requirePermission, switchToTab } from '@/utils/permissions';
import { compactCode } from '@/utils/waybill';
import { inboundPath, noFileText, selectPath, type FileRecords } from './context';
import type { FileRow } from './pending';

/**
 * One right guards three places: the removal itself, its entry in the long-press sheet and its
 * button in the dock.
 */
const deleteRight = 'warehouseBarcode:delete';
const exportRight = 'warehouseBarcode:export';
/**
 * Takes the verb of the blocked action, so syncFirst('导出') reads 请先完成扫码同步后再导出.
 */
const syncFirst = (doing: string): string => `请先完成扫码同步后再${doing}`;

/**
 * An empty last scan time falls back to the first one too, as `||` is used and not `??`.
 */
export const scanTimeOf = ({ lastScanTime, firstScanTime }: FileRow): string => formatShortTime(lastScanTime || firstScanTime);

export function createRecordActions(page: FileRecords, openWaybill: (no: string, mode: 'modify') => unknown) {
  const { file, selection, list } = page;

  // The cases are tried in order: a number of a continuous scan that was left goes back to
  // choosing goods, and one that still waits to be sent must wait. A refused entry passes, so that
  // the user can correct it.
  function modify(row: FileRow): void {
    if (page.isScanned(compactCode(row.barcode))) return navigateTo(selectPath(file));
    if (row.pendingScan && !row.refused) return toast(syncFirst('修改'));
    // Undefined means that the goods mode is not known and ends here; false is a real answer, so
    // the two must be told apart before `!library` is tested.
    const library = page.mode.require();
    if (library === undefined) return;
    const no = compactCode(row.barcode);
    if (!library) return void openWaybill(no, 'modify');
    if (isSettleLocked(row)) return toast(settleLockedText);
    // A parcel that the server has refused has no record there.
    const isNew = row.refused && !page.pendingOf(no)?.id;
    // A record on the server is opened by its id. A refused parcel whose pending entry has no id
    // can only be named by its number, and so opens like one entered by hand.
    const parcel = isNew ? { source: 'manual', barcode: no, preselect: 0, autoFill: 0 } : { source: 'modify', recordId: row.id };
    navigateTo(pageAddress(inboundPath, { groupId: file.id, groupName: file.name, ...parcel }));
  }

  const copy = (row: FileRow): unknown => (row.barcode ? copyText(row.barcode, '条码已复制') : toast('条码为空'));
  function copyMany(): unknown {
    // With nothing selected this takes the rows loaded so far, not the whole file. Rows without a
    // barcode fall out through the empty array: 'A', '' and 'B' are copied as two lines.
    const numbers = (selection.ids.value.length > 0 ? selection.loaded.value : list.rows.value).flatMap(({ barcode }) => barcode || []);
    return numbers.length > 0 ? copyText(numbers.join('\n'), '条码已复制') : toast('暂无可复制的条码');
  }

  // The steps share one set of arguments: the ids go to the server, the rows serve the checks and
  // the wording, and `one` tells a single parcel from a selection.
  const removal = useAction<[ids: readonly Id[], rows: readonly FileRow[], one: boolean]>({
    permission: [deleteRight, '删除'],
    check(...[ids, rows]) {
      if (ids.length === 0) return '请先选择条码';
      // Any unsent entry of the file blocks removal, even if it belongs to another parcel. The
      // rows are tested as well, because isUnsynced leaves refused entries out.
      return page.isUnsynced.value || rows.some(({ pendingScan }) => pendingScan) ? syncFirst('删除') : undefined;
    },
    question: (ids, [row], one) => ({
      title: '确认删除',
      content: [
        one ? `确认删除物流单 ${row?.barcode ?? ''}？` : `确认删除选中的 ${ids.length} 条物流单？`,
        `${one ? '该物流单的' : '对应'}入库明细会一并删除，已匹配的到货记录会被清除并重算订单签收状态。`,
        '删除后可在「入库管理」的「已删除」里恢复。',
      ].join('\n'),
      danger: true,
    }),
    call: (ids) => deleteBarcodes(ids),
    done: '删除成功',
    refused: '删除失败',
    // Removing one parcel takes just its id out of the selection and keeps the rest; removing many
    // ends selecting, which also clears it.
    after: (_, ids, __, one) => (one ? selection.drop(ids[0]!) : page.setSelecting(false)),
    // Goes through changed() and not a plain refresh, so that the remembered lookups no longer
    // report a deleted number as held by the file.
    refresh: () => page.changed(),
  });

  /** What the server has refused stands on this phone only. */
  async function dropRefused(row: FileRow): Promise<void> {
    const content = `物流单 ${row.barcode} 未能同步：${row.refused}\n放弃后，本机录入的内容不再提交。`;
    // Pending entries are compared by file and compact number, so the barcode as shown has to be
    // compacted first. No deletion is requested from the server here.
    if (await ask({ title: '放弃录入', content, confirmText: '放弃', danger: true })) page.queue.drop({ groupId: file.id, barcode: compactCode(row.barcode) });
  }
  const remove = (row: FileRow): unknown => (row.refused ? dropRefused(row) : removal.run([row.id], [row], true));
  // Outside selecting the list is empty on purpose: the check above then answers with the hint to
  // select something.
  const removeSelected = (): unknown => removal.run(page.selecting.value ? selection.ids.value : [], selection.loaded.value, false);

  const match = useMatchTask({
    dialogs: page.dialogs,
    noun: '条码',
    whileHidden: true,
    ended: page.changed,
  });
  // Without ids the whole file is matched. An empty array would still count as ids, so callers
  // must stop before passing one.
  const startMatch = (ids: readonly Id[] | undefined, title: string, what: string): Promise<boolean> =>
    match.start(ids ? { ids } : { groupId: numberIfExact(file.id) }, { title, content: `${what}\n\n${batchMatchHint}` });

  // While selecting, a tap only toggles the row. Otherwise an unmatched row is matched, and a
  // matched one leads to its order.
  async function matchOrJump(row: FileRow): Promise<unknown> {
    if (page.selecting.value) return selection.toggle(row.id);
    if (!isMatched(row)) return row.pendingScan ? toast(syncFirst('匹配')) : startMatch([row.id], '匹配条码', '是否匹配当前条码？');
    if (!(await ask({ title: '跳转订单', content: '是否跳转到订单列表，并按当前物流单号自动查询？', confirmText: '跳转' }))) return;
    // The filter is left before the switch, since the tab's path carries no query that could hold
    // the number.
    handOver('warehouseOrderFilter', { trafficOrderNo: row.barcode ?? '' });
    switchToTab('/pages/tabbar/order');
  }

  async function matchMany(): Promise<unknown> {
    if (match.running.value) return toast('匹配任务处理中');
    if (!file.id) return toast(noFileText);
    if (page.isUnsynced.value) return toast(syncFirst('匹配'));
    if (selection.ids.value.length === 0) return startMatch(undefined, '批量匹配', '将匹配当前分组全部未匹配条码。');
    const rows = selection.loaded.value;
    if (rows.some(({ pendingScan }) => pendingScan)) return toast(syncFirst('匹配'));
    // Ids are compared as text, so 12 and "12" count as the same record.
    const open = new Set(rows.filter((row) => !isMatched(row)).map(({ id }) => String(id)));
    // Keeps the order of the selection and drops matched records, and also ids that have no loaded
    // row. With three selected and one of them matched, two are sent and the question says 2.
    const ids = selection.ids.value.filter((id) => open.has(String(id)));
    if (ids.length === 0) return toast('选中条码已全部匹配');
    // Selecting ends only if the task was started; after a cancelled question the selection is
    // still there.
    if (await startMatch(ids, '批量匹配', `将匹配选中的 ${ids.length} 条未匹配条码。`)) page.setSelecting(false);
  }

  const exporting = useQueuedExport({
    // A target with a query covers the file's records under the current filter, so the file's id
    // is added; otherwise the chosen ids alone name the records.
    call: ({ ids, query }: ListTarget<FileRow, object>) => exportBarcodes(query ? { groupId: numberIfExact(file.id), ...query } : { ids }),
    failed: '请求失败',
    delay: 1500,
  });
  function exportRecords(): unknown {
    if (!requirePermission([exportRight, '导出'])) return;
    if (!file.id) return toast(noFileText);
    if (page.isUnsynced.value) return toast(syncFirst('导出'));
    // The count is undefined until the server has told its total. That is not 0, so an unknown
    // count doesn't stop the export.
    if (list.rows.value.length === 0 && page.waybillCount.value === 0) return toast('暂无可导出的条码');
    const target = page.requireTarget();
    return target && exporting.run(target);
  }

  return {
    modify,
    copy,
    matchOrJump,

    // The match state is read once, before the sheet opens, so that the label, the facts and the
    // order of entries agree with each other.
    async openSheet(row: FileRow): Promise<void> {
      const matched = isMatched(row);
      const actions: SheetAction[] = [
        { label: '修改', desc: '编辑入库明细', run: () => modify(row) },
        { label: '复制条码', desc: '复制到剪贴板', run: () => copy(row) },
      ];
      if (page.canMatch.value) {
        const [label, desc] = matched ? ['跳转订单', '按单号查订单'] : ['匹配', '识别母单并签收'];
        actions.push({ label: label!, desc: desc!, run: () => matchOrJump(row) });
      }
      // A refused entry can be given up without the right to delete, as remove() then only drops
      // it from the phone's queue.
      if (row.refused || hasPermission(deleteRight)) {
        actions.push({ label: '删除', desc: row.refused ? '放弃本机未同步的录入' : '删除该物流单', danger: true, run: () => remove(row) });
      }
      const facts = [
        courierName(row.barcode),
        page.sees.match ? (matched ? '已匹配' : '未匹配') : '',
        row.pendingScan ? '待同步' : '',
        `签收 ${nonNegative(row.count)}`,
        scanTimeOf(row),
      ];
      const chosen = await page.dialogs.open(() => import('@/components/ActionSheet.vue'), {
        eyebrow: '物流单 · 长按操作',
        title: row.barcode || '-',
        facts,
        actions,
      });
      // Runs after the sheet has given its answer, because the action may open a question or
      // another page itself. Without a choice nothing runs.
      chosen?.run();
    },

    // A function and not a fixed list: counts, labels and busy states are read anew at each call.
    dock(): DockEntry[] {
      const selected = selection.ids.value.length;
      return [
        { label: '选择', count: selected, run: () => page.setSelecting(!page.selecting.value) },
        { label: '删除', permission: deleteRight, faint: selected === 0, danger: selected > 0, busy: removal.busy.value, run: removeSelected },
        { label: '复制', run: copyMany },
        { label: '导出', permission: exportRight, busy: exporting.busy.value, busyText: '导出中', run: exportRecords },
        ...(page.canMatch.value ? [{ label: match.running.value ? '匹配中' : '匹配', run: matchMany }] : []),
      ];
    },
  };
}

export type RecordActions = ReturnType<typeof createRecordActions>;
