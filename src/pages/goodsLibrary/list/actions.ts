/** What the list offers: above the rows, on a card, for the selected ones. */
import { deleteGoodsLibraryBatch, deleteGoodsLibraryItem, exportGoodsLibrary, type GoodsLibraryFilter, type GoodsLibraryItem } from '@/api/goods-library';
import { askedChange, withTarget } from '@/components/batch/actions';
import type { ListTool } from '@/components/ListPage.vue';
import type { RecordAction } from '@/components/record/actions';
import type { ListTarget } from '@/components/useListPage';
import { useAction } from '@/composables/useAction';
import { useQueuedExport } from '@/composables/useQueuedExport';
import { pageAddress } from '@/platform/address';
import { navigateTo } from '@/platform/pages';
import { requirePermission, type NamedPermission } from '@/utils/permissions';
import type { GoodsLibrary } from './library';

const form = '/pages/goodsLibrary/edit';
const mayAdd: NamedPermission = ['goodsLibrary:add', '新增'];
const mayDelete: NamedPermission = ['goodsLibrary:delete', '删除'];

/** The selected goods, or else what the list was filtered by. */
const exportGoods = useQueuedExport({
  permission: 'goodsLibrary:export',
  // A query is passed on as it is. Without one the ids are joined, so 3 and 8 become "3,8".
  call: ({ ids, query }: ListTarget<GoodsLibraryItem, GoodsLibraryFilter>) =>
    exportGoodsLibrary(query ?? { selections: ids.join(',') }),
});

export const tools: readonly ListTool<GoodsLibrary>[] = [
  {
    label: '新增',
    permission: 'goodsLibrary:add',
    kind: 'primary',
    // The check at the click decides whether the form opens: if it returns false, the `&&` stops
    // the navigation.
    run: () => requirePermission(mayAdd) && navigateTo(form),
  },
  {
    label: '扫码新增',
    permission: 'goodsLibrary:add',
    // Opens the same form as 新增; only the scan parameter in the address tells the two apart.
    run: () => requirePermission(mayAdd) && navigateTo(pageAddress(form, { scan: 1 })),
  },
  { label: '导出', permission: 'goodsLibrary:export', run: withTarget(exportGoods.run) },
  {
    label: '导入',
    permission: 'goodsLibrary:import',
    // The dialog's code is loaded when it is first opened. The list reloads only if the dialog
    // closes with a truthy result, so closing it without one leaves the rows and their expanded
    // texts alone.
    run: async ({ dialogs, reload }) => {
      if (!requirePermission(['goodsLibrary:import', '导入'])) return;
      if (await dialogs.open(() => import('./GoodsImportDialog.vue'), {})) void reload();
    },
  },
];

/**
 * Deletes one card's item after a question. The handlers receive the shared list first and the
 * item second; `after` also gets the reply in front.
 */
const deleteItem = useAction({
  subject: (_, { goodsName, barcode }) => goodsName || barcode,
  permission: mayDelete,
  // Goods without a name are asked about by barcode, and without either by id, so the question
  // still names something.
  question: (_, { goodsName, barcode, id }) => ({
    title: '删除商品',
    content: `确定删除商品「${goodsName || barcode || id}」吗？`,
    confirmText: '删除',
    danger: true,
  }),
  call: (_: GoodsLibrary, { id }: GoodsLibraryItem) => deleteGoodsLibraryItem(id),
  done: '删除成功',
  doneByServer: true,
  refused: '删除失败',
  // Takes only the deleted id out of the selection. Other ticks stay, and a later batch delete
  // does not send an id that is gone.
  after: (_, { selection }, { id }) => selection.drop(id),
  refresh: ({ settle }, { id }) => settle(id),
});

export const cardActions: readonly RecordAction<GoodsLibrary, GoodsLibraryItem>[] = [
  {
    label: '编辑',
    permission: 'goodsLibrary:edit',
    run: (_, { id }) => requirePermission(['goodsLibrary:edit', '编辑']) && navigateTo(pageAddress(form, { id })),
  },
  { label: '删除', permission: 'goodsLibrary:delete', danger: true, run: deleteItem.run },
];

/**
 * The question knows only the ids, so it tells their count instead of names. All of them go to the
 * server in one call.
 */
export const deleteSelected = askedChange({
  permission: mayDelete,
  question: (ids) => ({
    title: '批量删除',
    content: `确定删除选中的 ${ids.length} 个商品吗？`,
    confirmText: '删除',
    danger: true,
  }),
  call: deleteGoodsLibraryBatch,
  done: '批量删除成功',
  refused: '批量删除失败',
});
