/** What the parts of the list of goods lines share. */
import { ref, shallowRef } from 'vue';
import { findItemIds, listItems, type InboundItem } from '@/api/inbound-reports';
import type { Figure, Id } from '@/api/values';
import { useFilter } from '@/components/filter/useFilter';
import { useListPage } from '@/components/useListPage';
import { belowTotal } from '@/composables/usePagedList';
import { toast } from '@/platform/notices';
import { itemFilterFields } from './filter';

/** More lines at once would keep the server too busy. */
export const itemBatchLimit = 5000;

interface ItemSums {
  readonly orderCount?: Figure;
  readonly itemCount?: Figure;
}

export function createItemList() {
  /** They come with each page. */
  const sums = shallowRef<ItemSums>();

  async function wholeIds(query: object): Promise<readonly Id[] | undefined> {
    if (page.list.total.value! > itemBatchLimit) return void toast(`单次全选最多 ${itemBatchLimit} 条，请先缩小查询范围`);
    const reply = await findItemIds(query).catch(() => undefined);
    if (!reply?.success) return void toast(reply?.message || '查询结果加载失败');
    return (reply.result ?? []).map(String);
  }

  const page = useListPage<InboundItem>({
    fetch: listItems,
    filter: useFilter(itemFilterFields(), { draft: true }),
    searchField: 'barcodes',
    hasMore: belowTotal,
    refused: '查询失败',
    failed: '查询失败',
    onPage: ({ result }) => (sums.value = result as ItemSums),
    selection: { pageJoins: true, wholeIds },
  });

  const selecting = ref(false);
  return {
    ...page,
    sums,
    /** Cards have boxes, and a tap on one ticks it. */
    selecting,
    setSelecting(on: boolean): void {
      selecting.value = on;
      if (!on) page.selection.clear();
    },
  };
}

export type ItemList = ReturnType<typeof createItemList>;
