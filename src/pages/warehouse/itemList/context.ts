/** What the parts of the list of goods lines share. */
import { ref, shallowRef } from 'vue';
import { exportItems, findItemIds, listItems, type InboundItem } from '@/api/inbound-reports';
import type { Figure } from '@/api/values';
import { useFilter } from '@/components/filter/useFilter';
import { useSearchField } from '@/components/filter/useSearchField';
import { useDialogs } from '@/composables/useDialogs';
import { belowTotal, usePagedList } from '@/composables/usePagedList';
import { useQueuedExport } from '@/composables/useQueuedExport';
import { useSelection } from '@/composables/useSelection';
import { toast } from '@/platform/notices';
import { itemFilterFields, type ItemFilterValues } from './filter';

/** More lines at once would keep the server too busy. */
export const itemBatchLimit = 5000;

interface ItemSums {
  readonly orderCount?: Figure;
  readonly itemCount?: Figure;
}

export function createItemList({ toTop }: { toTop: () => void }) {
  const filter = useFilter<ItemFilterValues>(itemFilterFields(), { draft: true, onReset: () => (searchText.text.value = filter.values.barcodes) });
  const searchText = useSearchField(filter, 'barcodes');

  /** None before the first reply. */
  const sums = shallowRef<ItemSums>();
  const list = usePagedList<InboundItem, object>({
    fetch: listItems,
    query: filter.query,
    hasMore: belowTotal,
    refused: '查询失败',
    failed: '查询失败',
    onPage: ({ result }) => (sums.value = result as ItemSums),
  });

  const selecting = ref(false);
  const selection = useSelection(list.rows, {
    pageJoins: true,
    async wholeIds() {
      if (!list.isCurrent()) return undefined;
      if (list.total.value > itemBatchLimit) return void toast(`单次全选最多 ${itemBatchLimit} 条，请先缩小查询范围`);
      const reply = await findItemIds(filter.query()).catch(() => undefined);
      if (!reply?.success) return void toast(reply?.message || '查询结果加载失败');
      return (reply.result ?? []).map(String);
    },
  });

  const { run: sendExport, busy: exporting } = useQueuedExport({
    permission: 'warehouseBarcode:export',
    call: () => exportItems(filter.query()),
  });

  return {
    dialogs: useDialogs(),
    filter,
    searchText: searchText.text,
    /** What the chips say. */
    buildItemQuery: filter.query,
    list,
    sums,
    /** Cards have boxes, and a tap on one ticks it. */
    selecting,
    setSelecting(on: boolean): void {
      selecting.value = on;
      if (!on) selection.clear();
    },
    selection,
    sendExport,
    exporting,
    /** Page 1 of what is asked for now, from its start, with nothing selected. */
    async search(): Promise<void> {
      searchText.apply();
      selection.clear();
      if (await list.reload()) toTop();
    },
    /** Page 1 again; what is selected stays so. */
    refresh: list.reload,
  };
}

export type ItemList = ReturnType<typeof createItemList>;
