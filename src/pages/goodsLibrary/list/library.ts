/** What the parts of the list share. */
import { reactive } from 'vue';
import { listGoodsLibrary, type GoodsLibraryFilter, type GoodsLibraryItem } from '@/api/goods-library';
import { useDialogs } from '@/composables/useDialogs';
import { usePagedList } from '@/composables/usePagedList';
import { useSelection } from '@/composables/useSelection';

const noFilter = { goodsName: '', barcode: '', goodsType: '' };

export function createGoodsLibrary(page: { toTop: () => void }) {
  const goodsLibraryFilter = reactive({ ...noFilter });

  const list = usePagedList<GoodsLibraryItem, GoodsLibraryFilter>({
    fetch: listGoodsLibrary,
    query: () => {
      const values = Object.entries(goodsLibraryFilter).map(([name, value]) => [name, value.trim()]);
      return Object.fromEntries(values.filter(([, value]) => value));
    },
    refused: '加载失败',
    failed: '加载失败',
  });
  const selection = useSelection(list.rows, { pageJoins: true });
  /** Cards whose detail text is shown in full. */
  const expanded = useSelection(list.rows);

  async function reload(): Promise<void> {
    if (await list.reload()) page.toTop();
  }

  function search(): Promise<void> {
    selection.clear();
    expanded.clear();
    return reload();
  }

  return {
    goodsLibraryFilter,
    list,
    selection,
    expanded,
    dialogs: useDialogs(),
    noun: ['个', '商品'] as const,
    search,
    reload,
    reset(): void {
      Object.assign(goodsLibraryFilter, noFilter);
      void search();
    },
    /** A changed item stays where the user left it, as long as it still belongs there. */
    async showSaved({ id, barcode }: { id: string; barcode: string }): Promise<void> {
      if (!id || !(await list.refreshRow(id, { barcode }))) await reload();
    },
  };
}

export type GoodsLibrary = ReturnType<typeof createGoodsLibrary>;
