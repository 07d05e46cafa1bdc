/** What the parts of the barcode list share. Parts read it, never each other's files. */
import { inject, ref, type InjectionKey } from 'vue';
import { goodsLibraryMode } from '@/api/depart-feature';
import type { Id } from '@/api/values';
import { barcodeApi, listBarcodes, type WarehouseRecord } from '@/api/warehouse';
import { useFilter } from '@/components/filter/useFilter';
import { useSearchField } from '@/components/filter/useSearchField';
import { useMatchTask } from '@/components/warehouse/match-task';
import { useDialogs } from '@/composables/useDialogs';
import { belowTotal, usePagedList } from '@/composables/usePagedList';
import { useSelection } from '@/composables/useSelection';
import { toast } from '@/platform/notices';
import { isFlagOn } from '@/utils/format';
import { apiPost } from '@/utils/request';
import { barcodeFilterFields, type BarcodeFilterValues } from './filter';
import { useWaybillImport } from './import/task';

export const isSettleLocked = ({ settleLocked }: WarehouseRecord): boolean => isFlagOn(settleLocked);

export function createBarcodeList({ toTop }: { toTop: () => void }) {
  const dialogs = useDialogs();
  const isGoodsLibraryMode = ref(false);
  const askLibrary = goodsLibraryMode();

  const filter = useFilter<BarcodeFilterValues>(
    barcodeFilterFields({ dialogs, isLibrary: () => isGoodsLibraryMode.value, askLibrary }),
    { draft: true, onReset: () => (searchText.text.value = filter.values.barcodes) },
  );
  const searchText = useSearchField(filter, 'barcodes');

  /** Goods in all parcels that the query finds; none before the first reply. */
  const totalCount = ref<number>();
  const list = usePagedList<WarehouseRecord, object>({
    fetch: listBarcodes,
    query: filter.query,
    hasMore: belowTotal,
    refused: '查询失败',
    failed: '查询失败',
    onPage: (reply) => (totalCount.value = Number((reply as { totalCount?: unknown }).totalCount) || 0),
  });

  const selecting = ref(false);
  const selection = useSelection(list.rows, {
    selectable: (record) => !isSettleLocked(record),
    excluded: (count) => toast(`已排除 ${count} 条已结算锁定的物流单`),
    pageJoins: true,
    async wholeIds() {
      const reply = await apiPost<Id[]>(`${barcodeApi}/ids`, filter.query()).catch(() => undefined);
      if (!reply?.success) return void toast(reply?.message || '查询结果加载失败');
      return (reply.result ?? []).map(String);
    },
  });

  /** Page 1 of what is asked for now, from its start, with nothing selected. */
  async function search(): Promise<void> {
    searchText.apply();
    selection.clear();
    if (await list.reload()) toTop();
  }

  const match = useMatchTask({
    dialogs,
    noun: '物流单',
    ended: search,
    limit: 240,
    limitText: '匹配任务耗时较长，稍后刷新列表查看结果',
    closedText: '匹配仍在后台执行，稍后下拉刷新查看结果',
  });

  const waybillImport = useWaybillImport({ ended: search });

  /** Parcels hold goods of the library, or products; a failure is asked again when the page next shows. */
  async function loadGoodsMode(): Promise<void> {
    const library = await askLibrary();
    if (library === isGoodsLibraryMode.value) return;
    isGoodsLibraryMode.value = library;
    if (!filter.values.goods) return;
    // It was chosen among the others.
    filter.remove('goods');
    await search();
  }

  return {
    dialogs,
    isGoodsLibraryMode,
    loadGoodsMode,
    filter,
    searchText: searchText.text,
    /** What the chips say: for exports, statistics and the server's tasks. */
    buildBarcodeQuery: filter.query,
    list,
    totalCount,
    /** Cards have boxes, and a tap on one ticks it. */
    selecting,
    setSelecting(on: boolean): void {
      selecting.value = on;
      if (!on) selection.clear();
    },
    selection,
    toggle(record: WarehouseRecord): void {
      if (selecting.value && !isSettleLocked(record)) selection.toggle(record.id);
    },
    match,
    waybillImport,
    noun: ['条', '物流单'] as const,
    noneSelected: '请先选择物流单',
    search,
    /** Page 1 again; what is selected stays so. */
    refresh: list.reload,
  };
}

export type BarcodeList = ReturnType<typeof createBarcodeList>;
export const barcodeListKey: InjectionKey<BarcodeList> = Symbol('barcode list');
export const useBarcodeList = (): BarcodeList => inject(barcodeListKey)!;
