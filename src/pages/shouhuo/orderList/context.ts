/** What the parts of the ledger of forwarding orders share. */
import { computed, ref, shallowRef } from 'vue';
import {
  forwardingOrderApi,
  forwardingStatusOptions,
  listForwardingOrders,
  type ForwardingOrder,
  type ForwardingStatistics,
  type ForwardingTotals,
} from '@/api/forwarding';
import type { Id } from '@/api/values';
import { useFilter } from '@/components/filter/useFilter';
import { useDialogs } from '@/composables/useDialogs';
import { useLatest } from '@/composables/useLatest';
import { usePagedList } from '@/composables/usePagedList';
import { useSelection } from '@/composables/useSelection';
import { toast } from '@/platform/notices';
import { apiGet, inBackground } from '@/utils/request';
import { filterFields } from './filter';

export function createLedger(goodsType: string) {
  /** Waybill numbers; they come before those of the filter. */
  const searchText = ref('');
  const filter = useFilter(filterFields, { draft: true, onReset: () => (searchText.value = '') });
  filter.values.goodsType = goodsType;

  const list = usePagedList<ForwardingOrder, object>({
    fetch: listForwardingOrders,
    query: () => {
      const trafficOrderNos = searchText.value.trim();
      return { ...filter.query(), ...(trafficOrderNos && { trafficOrderNos }) };
    },
    failed: '加载失败',
  });
  /** The query of the cards on the screen: for sums, exports and payouts. */
  const currentQuery = (): object => ({ ...list.query.value });

  const selection = useSelection(list.rows, {
    onlyShown: true,
    afterWhole: 'only',
    async wholeIds() {
      if (!list.isCurrent()) return undefined;
      const reply = await apiGet<Id[]>(`${forwardingOrderApi}/queryAllIds`, currentQuery());
      if (!reply.success) return void toast(reply.message || '获取订单ID失败');
      const ids = reply.result ?? [];
      toast(`已选择全部 ${ids.length} 条`);
      return ids;
    },
  });

  const statuses = shallowRef<ForwardingStatistics['status']>();
  /** Of the cards on the screen; absent until they have come. */
  const totals = shallowRef<ForwardingTotals>();
  const latestSums = useLatest();
  async function loadStatistics(): Promise<void> {
    const isLatest = latestSums.begin();
    totals.value = undefined;
    const ask = () => apiGet<ForwardingStatistics>(`${forwardingOrderApi}/stats`, currentQuery());
    const reply = await inBackground(ask).catch(() => undefined);
    if (!isLatest() || !reply?.success || !reply.result) return;
    statuses.value = reply.result.status;
    totals.value = reply.result.total ?? {};
  }

  let reloaded: Promise<boolean> = Promise.resolve(true);
  /** After a change of orders, too: nothing stays selected. */
  function reload(): Promise<boolean> {
    selection.clear();
    reloaded = list.reload();
    void reloaded.then((loaded) => (loaded ? loadStatistics() : undefined));
    return reloaded;
  }

  const countOf = (status: string): number =>
    (statuses.value ?? []).reduce((sum, entry) => (!status || String(entry.status) === status ? sum + Number(entry.count || 0) : sum), 0);

  return {
    searchText,
    filter,
    list,
    currentQuery,
    selection,
    dialogs: useDialogs(),
    noun: ['单', '订单'] as const,
    totals,
    statusTabs: computed(() => [{ label: '全部', value: '' }, ...forwardingStatusOptions].map((tab) => ({ ...tab, count: countOf(tab.value) }))),
    showStatus(status: string): void {
      filter.values.orderStatus = status;
      void reload();
    },
    reload,
    search: reload,
    /**
     * The order as it stands after the last change: a form that began with an older state would undo it. Nothing when
     * the order has left the list, or the list could not be loaded.
     */
    async current({ id }: ForwardingOrder): Promise<ForwardingOrder | undefined> {
      if (!(await reloaded) && !(await reload())) return undefined;
      return list.rows.value.find((order) => String(order.id) === String(id));
    },
  };
}

export type Ledger = ReturnType<typeof createLedger>;
