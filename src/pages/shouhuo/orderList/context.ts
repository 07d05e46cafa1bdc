/** What the parts of the ledger of forwarding orders share. */
import { computed, ref, shallowRef } from 'vue';
import {
  forwardingOrderApi,
  forwardingStatusOptions,
  getForwardingOrder,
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
    pageGrows: false,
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

  /** After a change of orders, too: nothing stays selected. */
  async function reload(): Promise<void> {
    selection.clear();
    if (await list.reload()) void loadStatistics();
  }
  const latestForm = useLatest();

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
     * The order as the server has it now: a form that began with an older state would undo what somebody has changed
     * since, like a deduction. Nothing when it can't be had, or another form has been asked for meanwhile.
     */
    async current(order: ForwardingOrder): Promise<ForwardingOrder | undefined> {
      const isLatest = latestForm.begin();
      const reply = await getForwardingOrder(order).catch(() => undefined);
      if (!reply || !isLatest()) return undefined;
      if (reply.result) list.patch(order.id, reply.result);
      else toast(reply.success ? '订单已有变化，请刷新列表' : reply.message || '加载失败');
      return reply.result;
    },
  };
}

export type Ledger = ReturnType<typeof createLedger>;
