/** What can be done with nodes: from the sheet of one, or from the dock with those that are selected. */
import { numberIfExact } from '@/api/values';
import { exportBarcodes } from '@/api/warehouse';
import { deleteWarehouseGroups, type WarehouseNode } from '@/api/warehouse-nodes';
import type { SheetAction } from '@/components/ActionSheet.vue';
import { showOutcome } from '@/components/batch/actions';
import { useAction } from '@/composables/useAction';
import { useQueuedExport } from '@/composables/useQueuedExport';
import { toast } from '@/platform/notices';
import { formatShortTime } from '@/utils/format';
import { hasPermission, requirePermission } from '@/utils/permissions';
import type { Catalogue } from './catalogue';
import { countUnit, deletionText, nodeCount, noun } from './nodes';

export const createRight = 'warehouseBarcode:create';
export const deleteRight = 'warehouseNode:delete';
export const exportRight = 'warehouseBarcode:export';

/**
 * Ties the catalogue's state to the dialogs and server calls. What changes nodes ends in refresh
 * or endSelecting, so the list shown is loaded again rather than patched by hand.
 */
export function createNodeActions(catalogue: Catalogue) {
  const { dialogs, list, selection, selecting, setSelecting, requireTarget, refresh } = catalogue;
  const idsOf = (nodes: readonly WarehouseNode[]) => nodes.map(({ id }) => id);

  // Shared by the deletion of one node and that of the selected ones, which differ only in the
  // check before and the clean-up after.
  const deletion = {
    permission: [deleteRight, '删除'] as const,
    question: (nodes: readonly WarehouseNode[]) => ({ title: '确认删除', content: deletionText(nodes), danger: true }),
    call: (nodes: readonly WarehouseNode[]) => deleteWarehouseGroups(idsOf(nodes)),
    done: '删除成功',
    refused: '删除失败',
    // Without a reply the nodes may be gone or not, so the list is asked for again.
    lost: () => void refresh(),
  };
  const { run: removeOne } = useAction({
    ...deletion,
    after(_, nodes) {
      // Drops only the deleted ids, so ticks on other nodes survive.
      selection.drop(...idsOf(nodes));
      void refresh();
    },
  });
  // endSelecting is declared further down and works here only because function declarations are
  // hoisted; as a const it would throw at this point.
  const { run: removeSelected } = useAction({
    ...deletion,
    // A text stops the deletion and is its reason; undefined lets it go on.
    check: (nodes) => (selecting.value && nodes.length > 0 ? undefined : '请先选择节点'),
    failed: '',
    after: endSelecting,
  });

  const { run: sendExport, busy: exporting } = useQueuedExport({
    permission: exportRight,
    // Ids that a number holds exactly go out as numbers, longer ones as texts, so no digits are
    // lost.
    call: (nodes: readonly WarehouseNode[]) => exportBarcodes({ groupIds: idsOf(nodes).map(numberIfExact) }),
    failed: '请求失败',
    delay: 1500,
  });
  function exportNodes(nodes: readonly WarehouseNode[]): void {
    if (!requirePermission([exportRight, '导出'])) return;
    if (nodes.length === 0) toast('暂无可导出的条码');
    else void sendExport(nodes);
  }

  // Turning selecting off also clears the ticks, so none is left on nodes that were moved or
  // deleted.
  function endSelecting(): void {
    setSelecting(false);
    void refresh();
  }

  async function create(): Promise<void> {
    if (!requirePermission([createRight, '新建'])) return;
    const { folder, title } = catalogue;
    // At the top there is no folder, so parentId is undefined.
    const props = { parentId: folder.value?.id, place: title.value };
    if (await dialogs.open(() => import('./CreateDialog.vue'), props)) void refresh();
  }

  async function rename(node: WarehouseNode): Promise<void> {
    if (!requirePermission([createRight, '修改'])) return;
    if (await dialogs.open(() => import('./RenameDialog.vue'), { node, place: catalogue.title.value })) void refresh();
  }

  async function move(nodes: readonly WarehouseNode[]): Promise<void> {
    if (!requirePermission([createRight, '修改'])) return;
    if (nodes.length === 0) toast('请先选择节点');
    else showOutcome({ reload: endSelecting, refresh }, await dialogs.open(() => import('./MoveDialog.vue'), { nodes }));
  }

  async function openSheet(node: WarehouseNode): Promise<void> {
    const folder = noun(node) === '文件夹';
    // Export names no permission here, as exportNodes checks that right itself.
    const actions: (SheetAction & { permission?: string })[] = [
      { label: '重命名', desc: '修改节点名称', permission: createRight, run: () => rename(node) },
      { label: '修改所属文件夹', desc: '只改归属，条码数据不受影响', permission: createRight, run: () => move([node]) },
      { label: '导出', desc: '导出该节点条码', run: () => exportNodes([node]) },
      {
        label: '删除',
        desc: folder ? '文件夹内数据一并删除' : '删除该文件',
        danger: true,
        permission: deleteRight,
        run: () => removeOne([node]),
      },
    ];
    const chosen = await dialogs.open(() => import('@/components/ActionSheet.vue'), {
      eyebrow: `${noun(node)} · 长按操作`,
      title: node.name || '-',
      facts: [`${countUnit(node)} ${nodeCount(node)}`, formatShortTime(node.createTime)],
      actions: actions.filter(({ permission }) => hasPermission(permission)),
    });
    // Runs only after the sheet has given its answer, so an action can open its own dialog; a
    // dismissed sheet gives none.
    chosen?.run();
  }

  return {
    create,
    openSheet,
    exporting,
    moveSelected: () => move(selection.loaded.value),
    removeSelected: () => removeSelected(selection.loaded.value),
    /** All that is listed while nothing is selected. */
    exportListed(): void {
      // Without a target nothing happens. With one but no ids, the listed rows are taken.
      const target = requireTarget();
      if (target) exportNodes(target.ids.length > 0 ? target.loaded : list.rows.value);
    },
  };
}
