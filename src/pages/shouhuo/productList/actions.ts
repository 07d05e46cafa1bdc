/** What the catalogue offers: above its cards, on a card, for the selected ones. */
import { batchShelfForwardingProducts, deleteForwardingProduct, forwardingProductApi, getForwardingProduct, type ForwardingProduct } from '@/api/forwarding';
import { withWholeResult } from '@/components/batch/actions';
import type { ListTool } from '@/components/ListPage.vue';
import type { RecordAction } from '@/components/record/actions';
import { useAction } from '@/composables/useAction';
import { downloadAndOpen } from '@/utils/files/download';
import type { ForwardingCatalogue } from './context';

async function openForm({ dialogs, refresh }: ForwardingCatalogue, product?: ForwardingProduct): Promise<void> {
  if (await dialogs.open(() => import('./ProductDialog.vue'), { product })) void refresh();
}

/** The form begins with the product as it stands now, or it would undo what somebody has changed since the list came, like a quota. */
const edit = useAction({
  call: (_: ForwardingCatalogue, product: ForwardingProduct) => getForwardingProduct(product),
  refused: '加载失败',
  // Over another dialog that was opened meanwhile it would catch what is typed there.
  after: ({ result }, catalogue) => void (catalogue.dialogs.opened.length === 0 && openForm(catalogue, result)),
});

export const tools: readonly ListTool<ForwardingCatalogue>[] = [
  { label: '＋ 新增', kind: 'primary', run: (catalogue) => openForm(catalogue) },
  {
    label: '导出',
    run: withWholeResult((query: object) =>
      downloadAndOpen(
        { path: `${forwardingProductApi}/export`, query, name: '收货产品.xlsx' },
        { busy: '导出中...', failed: '导出失败', unopened: '打开导出文件失败' },
      ),
    ),
  },
  {
    label: '导入',
    run: async ({ dialogs, refresh }) => {
      if (await dialogs.open(() => import('./ProductImportDialog.vue'), {})) void refresh();
    },
  },
  { label: '总链接', run: (catalogue) => catalogue.copyReportLink() },
];

const remove = useAction({
  subject: (_, { goodsName, barcode }) => goodsName || barcode,
  question: (_, { goodsName, barcode }) => ({ title: '确认删除', content: `确定删除商品「${goodsName || barcode}」吗？`, danger: true }),
  call: (_: ForwardingCatalogue, { id }: ForwardingProduct) => deleteForwardingProduct(id),
  done: '删除成功',
  refused: '删除失败',
  after: (_, { selection }, { id }) => selection.drop(id),
  refresh: ({ settle }, { id }) => settle(id),
});

export const cardActions: readonly RecordAction<ForwardingCatalogue, ForwardingProduct>[] = [
  { label: '复制报单链接', run: (catalogue, product) => catalogue.copyReportLink(product) },
  { label: '编辑档案', run: edit.run },
  { label: '删除', danger: true, run: remove.run },
];

/** The card shows at once what the server has taken. */
export const shelveOne = useAction({
  call: (_: ForwardingCatalogue, { id }: ForwardingProduct, hasShelf: 0 | 1) => batchShelfForwardingProducts([id], hasShelf),
  lost: ({ refresh }) => void refresh(),
  after: (_, { list }, { id }, hasShelf) => list.patch(id, { hasShelf }),
});

export const shelveSelected = useAction({
  call: ({ selection }: ForwardingCatalogue, hasShelf: 0 | 1) => batchShelfForwardingProducts(selection.ids.value, hasShelf),
  done: '操作成功',
  lost: ({ refresh }) => void refresh(),
  after: (_, { reload }) => void reload(),
});
