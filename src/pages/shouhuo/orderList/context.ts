/** What the parts of the ledger of forwarding orders share. */
import { computed } from 'vue';
import {
  forwardingOrderApi,
  forwardingStatusOptions,
  getForwardingOrder,
  listForwardingOrders,
  type ForwardingOrder,
  type ForwardingStatistics,
} from '@/api/forwarding';
import type { Id } from '@/api/values';
import { useFilter } from '@/components/filter/useFilter';
import { useListPage } from '@/components/useListPage';
import { useLatest } from '@/composables/useLatest';
import { useSums } from '@/composables/useSums';
import { toast } from '@/platform/notices';
import { apiGet } from '@/utils/request';
import { filterFields } from './filter';

async function findIds(query: object): Promise<readonly Id[] | undefined> {
  const reply = await apiGet<Id[]>(`${forwardingOrderApi}/queryAllIds`, query);
  return reply.success ? (reply.result ?? []) : void toast(reply.message || '获取订单ID失败');
}

export function createLedger(goodsType: string) {
  const filter = useFilter(filterFields, { draft: true });
  filter.values.goodsType = goodsType;
  const statistics = useSums((query: object) => apiGet<ForwardingStatistics>(`${forwardingOrderApi}/stats`, query));

  const page = useListPage<ForwardingOrder>({
    fetch: listForwardingOrders,
    filter,
    searchField: 'trafficOrderNos',
    failed: '加载失败',
    beside: statistics.load,
    selection: {
      pageGrows: false,
      wholeIds: findIds,
      wholeSelected: (count) => toast(`已选择全部 ${count} 条`),
    },
  });

  /** None while nobody knows. */
  function countOf(wanted: string): number | undefined {
    const counts = statistics.sums.value?.status?.filter(({ status }) => !wanted || String(status) === wanted);
    return counts?.reduce((sum, { count }) => sum + Number(count || 0), 0);
  }
  const latestForm = useLatest();

  return {
    ...page,
    noun: ['单', '订单'] as const,
    statistics,
    statusTabs: computed(() => [{ label: '全部', value: '' }, ...forwardingStatusOptions].map((tab) => ({ ...tab, count: countOf(tab.value) }))),
    showStatus: (status: string): Promise<void> => page.search(() => (filter.values.orderStatus = status)),
    /**
     * The order as the server has it now: a form that began with an older state would undo what somebody has changed
     * since, like a deduction. Nothing when it can't be had, or another form or dialog has been asked for meanwhile.
     */
    async current(order: ForwardingOrder): Promise<ForwardingOrder | undefined> {
      const isLatest = latestForm.begin();
      const reply = await getForwardingOrder(order).catch(() => undefined);
      if (!reply || !isLatest() || page.dialogs.opened.length > 0) return undefined;
      if (reply.result) page.list.patch(order.id, reply.result);
      else toast(reply.message || '加载失败');
      return reply.result;
    },
  };
}

export type Ledger = ReturnType<typeof createLedger>;
