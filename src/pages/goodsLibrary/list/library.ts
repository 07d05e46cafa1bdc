/** What the parts of the list share. */
import { listGoodsLibrary, type GoodsLibraryFilter, type GoodsLibraryItem } from '@/api/goods-library';
import { useListPage } from '@/components/useListPage';
import { useSelection } from '@/composables/useSelection';

export function createGoodsLibrary() {
  const page = useListPage<GoodsLibraryItem, GoodsLibraryFilter, { keyword: string; barcode: string; goodsType: string }>({
    fetch: listGoodsLibrary,
    line: { keyword: '', barcode: '', goodsType: '' },
    query: ({ keyword, barcode, goodsType }) => ({ ...(keyword && { goodsName: keyword }), ...(barcode && { barcode }), ...(goodsType && { goodsType }) }),
    refused: '加载失败',
    failed: '加载失败',
    selection: { pageJoins: true },
  });
  /** Cards whose detail text is shown in full. */
  const expanded = useSelection(page.list.rows);

  return {
    ...page,
    expanded,
    noun: ['个', '商品'] as const,
    search(change?: () => unknown): Promise<void> {
      expanded.clear();
      return page.search(change);
    },
    reload(): Promise<boolean> {
      expanded.clear();
      return page.reload();
    },
    /** A changed item stays where the user left it, as long as it still belongs there. */
    async showSaved({ id, barcode }: { id: string; barcode: string }): Promise<void> {
      if (id && (await page.list.refreshRow(id, { barcode }))) return;
      if (await page.refresh()) page.toTop();
    },
  };
}

export type GoodsLibrary = ReturnType<typeof createGoodsLibrary>;
