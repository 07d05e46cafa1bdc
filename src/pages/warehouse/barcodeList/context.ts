/** What the parts of the barcode list share. Parts read it, never each other's files. */
import { computed, inject, ref, watch, type InjectionKey } from 'vue';
import { isSettleLocked } from '@/api/record-relations';
import type { Id } from '@/api/values';
import { barcodeApi, listBarcodes, type WarehouseRecord } from '@/api/warehouse';
import { useFilter, type FilterQuery } from '@/components/filter/useFilter';
import { useListPage } from '@/components/useListPage';
import { useMatchTask } from '@/components/warehouse/match-task';
import { useDialogs } from '@/composables/useDialogs';
import { useGoodsMode } from '@/composables/useGoodsMode';
import { belowTotal } from '@/composables/usePagedList';
import { toast } from '@/platform/notices';
import { apiPost } from '@/utils/request';
import { barcodeFilterFields } from './filter';
import { useWaybillImport } from './import/task';

/**
 * Serves the selection of everything the query finds, beyond the loaded pages. Undefined means
 * failure, already reported by a toast; an empty array means that nothing was found.
 */
async function findIds(query: object): Promise<readonly Id[] | undefined> {
  const reply = await apiPost<Id[]>(`${barcodeApi}/ids`, query).catch(() => undefined);
  if (!reply?.success) return void toast(reply?.message || '查询结果加载失败');
  // As strings, so that ids compare alike whichever way the server writes them.
  return (reply.result ?? []).map(String);
}

/**
 * Create it once per list page, during setup, and provide it under barcodeListKey. The filter, the
 * paged list, the selection and the two background tasks are tied together here.
 */
export function createBarcodeList() {
  const dialogs = useDialogs();
  const mode = useGoodsMode();
  // The goods field depends on the mode, so the mode has to exist before the filter.
  const filter = useFilter(barcodeFilterFields({ dialogs, mode }), { draft: true });
  /** Goods in all parcels that the query finds. */
  const totalCount = ref<number>();

  const page = useListPage<WarehouseRecord, FilterQuery>({
    fetch: listBarcodes,
    filter,
    searchField: 'barcodes',
    hasMore: belowTotal,
    refused: '查询失败',
    failed: '查询失败',
    // Each page of replies brings the total anew. A missing or unreadable one becomes 0, while
    // undefined means that no page has arrived yet.
    onPage: (reply) => (totalCount.value = Number((reply as { totalCount?: unknown }).totalCount) || 0),
    selection: {
      // Settled records are locked and cannot be ticked; toggle holds to the same rule for taps on
      // a card.
      selectable: (record) => !isSettleLocked(record),
      excluded: (count) => toast(`已排除 ${count} 条已结算锁定的物流单`),
      pageJoins: true,
      wholeIds: findIds,
    },
    dialogs,
  });
  const { reload, selection } = page;

  // Goods are picked from another source once the library mode changes, so a choice made before
  // would filter by something that no longer fits.
  watch(mode.library, () => {
    // Without chosen goods the query is the same as before, and a reload would be wasted.
    if (!filter.values.goods) return;
    // It was chosen among the others.
    filter.remove('goods');
    void reload();
  });

  const match = useMatchTask({
    dialogs,
    noun: '物流单',
    // Whoever has gone on meanwhile keeps what he has ticked.
    ended: page.refresh,
    limit: 240,
    limitText: '匹配任务耗时较长，稍后刷新列表查看结果',
    closedText: '匹配仍在后台执行，稍后下拉刷新查看结果',
  });

  const selecting = ref(false);
  return {
    ...page,
    mode,
    isGoodsLibraryMode: computed(() => mode.library.value === true),
    totalCount,
    /** Cards have boxes, and a tap on one ticks it. */
    selecting,
    // Leaving the mode also empties the selection, as ticks without visible boxes would still
    // count for the actions at the foot.
    setSelecting(on: boolean): void {
      selecting.value = on;
      if (!on) selection.clear();
    },
    toggle(record: WarehouseRecord): void {
      // Outside the selecting mode a tap does nothing here, and a locked record cannot be ticked
      // at all.
      if (selecting.value && !isSettleLocked(record)) selection.toggle(record.id);
    },
    match,
    waybillImport: useWaybillImport({ ended: page.refresh }),
    noun: ['条', '物流单'] as const,
    noneSelected: '请先选择物流单',
  };
}

/**
 * Taken from the function itself, so a member added to its result reaches all parts without a
 * second declaration.
 */
export type BarcodeList = ReturnType<typeof createBarcodeList>;
export const barcodeListKey: InjectionKey<BarcodeList> = Symbol('barcode list');
/**
 * Works only below the component that provides the list; elsewhere it returns undefined despite
 * its type.
 */
export const useBarcodeList = (): BarcodeList => inject(barcodeListKey)!;
