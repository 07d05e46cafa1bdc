/** What can be done with one collected parcel. */
import type { SheetAction } from '@/components/ActionSheet.vue';
import { useAction } from '@/composables/useAction';
import type { Dialogs, SavedRecord } from '@/composables/useDialogs';
import { ask, toast } from '@/platform/notices';
import { previewImages } from '@/platform/preview';
import { staticFileUrl } from '@/utils/files/static-file';
import { formatDateTime } from '@/utils/format';
import { hasPermission, hasStrictPermission } from '@/utils/permissions';
import { collectStatus, deleteCollected, type TrafficCollectRecord } from './calls';
import type { Collection, CollectRow } from './collection';

export const editRight = 'quenta:trafficCollect:edit';
/**
 * The empty text is for a saved row, which has nothing to report in the sheet.
 */
const syncTexts = { synced: '', pending: '待同步', failed: '同步失败' };

export const remarkLabel = ({ record }: CollectRow): string => (record.remark ? '改备注' : '加备注');

/**
 * The functions share one queue and one collection. A row they are given is a picture of the
 * moment it was tapped, so whatever waits for an answer may have to look the row up again.
 */
export function createCollectActions(collection: Collection, dialogs: Dialogs) {
  const { queue } = collection;

  async function editRemark({ record, sync }: CollectRow): Promise<void> {
    const { id, trafficOrderNo, remark } = record;
    // Without an id the server has no record to put the remark on. A failed row needs a tap first,
    // while a pending one only needs time.
    if (id === undefined) return toast(sync === 'failed' ? '该记录同步失败，请先点击重试' : '记录正在保存，请稍后再改备注');
    const props = { id, subtitle: trafficOrderNo || '-', remark: remark ?? '' };
    const saved = (await dialogs.open(() => import('./RemarkDialog.vue'), props)) as SavedRecord<TrafficCollectRecord>;
    // 'lost' means that the outcome is unknown, so the list is fetched again. A saved record
    // changes just its own row, with null shown as an empty remark; a closed dialog changes
    // nothing.
    if (saved === 'lost') void collection.refresh();
    else if (saved) collection.setRemark(id, saved.remark ?? '');
  }

  // Also tells the user when it is true, so a caller only has to stop.
  const isSaving = ({ id }: CollectRow): boolean => {
    const saving = queue.isSaving(id);
    if (saving) toast('记录正在同步，请稍后再删除');
    return saving;
  };

  const { run: removeSaved } = useAction({
    // The id is asserted here, so this may be run only for rows that have one; remove sees to
    // that.
    call: ({ record }: CollectRow) => deleteCollected(record.id!),
    done: '已删除',
    doneIcon: 'none',
    refused: '删除失败',
    failed: '删除失败',
    lost: collection.doubt,
    after: (_, row) => collection.forget(row),
    refresh: () => collection.reload(),
  });

  async function remove(row: CollectRow): Promise<void> {
    if (isSaving(row)) return;
    const content =
      row.record.id === undefined
        ? '该记录还未同步完成，删除后不会再提交。'
        : '删除揽件记录后不可恢复；仅删除揽件记录，不会改动物流状态。';
    if (!(await ask({ title: '确认删除', content, confirmText: '删除', danger: true }))) return;
    // It may have reached the server while the question was open.
    const current = collection.find(row.id);
    // The row may be gone by now, or on its way to the server; in both cases nothing is deleted.
    if (!current || isSaving(current)) return;
    // A row that had no id when the question was asked may have got one since. Just forgetting it
    // would then leave its record on the server, so the id decides again here.
    if (current.record.id !== undefined) return void removeSaved(current);
    collection.forget(current);
    toast('已删除');
  }

  async function openSheet(row: CollectRow): Promise<void> {
    const { record, sync, snapshot } = row;
    // What is shown is settled when the sheet opens. A row can be synced while it is open, which
    // is why remove tests its state anew.
    const actions: (SheetAction & { shown: boolean })[] = [
      {
        label: '查看快照',
        desc: '预览揽件照片',
        shown: Boolean(snapshot),
        run: () => previewImages([staticFileUrl(snapshot)]),
      },
      {
        label: remarkLabel(row),
        desc: '修改揽件备注',
        shown: record.id !== undefined && hasPermission(editRight),
        run: () => editRemark(row),
      },
      { label: '重新同步', desc: '再次提交后台保存', shown: sync === 'failed', run: () => queue.retry(row.id) },
      {
        label: '删除',
        desc: '删除揽件记录',
        danger: true,
        shown: hasStrictPermission('quenta:trafficCollect:delete'),
        run: () => remove(row),
      },
    ];
    const shown = actions.filter((action) => action.shown);
    if (shown.length === 0) return toast('暂无可操作项');
    const chosen = await dialogs.open(() => import('@/components/ActionSheet.vue'), {
      eyebrow: '揽件单 · 长按操作',
      title: row.id,
      facts: [formatDateTime(record.collectTime), record.collectUserName ?? '', collectStatus(record)[0], syncTexts[sync]],
      actions: shown,
    });
    // The chosen action runs after the sheet has given its answer; a sheet closed without a choice
    // runs nothing.
    chosen?.run();
  }

  return { editRemark, openSheet };
}
