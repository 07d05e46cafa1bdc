/** What the parts of the order tab share. Parts read it, never each other's files. */
import { computed, inject, type Component, type InjectionKey } from 'vue';
import { listOrders, listOrdersQuietly, orderPageSize, sumOrders, type Order, type OrderQuery } from '@/api/order';
import type { Id } from '@/api/values';
import { useFilter } from '@/components/filter/useFilter';
import { createOrderOptions } from '@/components/order/options';
import { useListPage, type ListTarget } from '@/components/useListPage';
import type { DialogProps } from '@/composables/useDialogs';
import { sourcesIn } from '@/composables/useOptions';
import { useSums } from '@/composables/useSums';
import { toast } from '@/platform/notices';
import { parsePasted } from '@/utils/pasted';
import { recordsOf } from '@/utils/records';
import { loadAgain, type ListReply } from '@/utils/request';
import { findOrderIds } from './batch/resolve';
import { orderFilterFields, type OrderFilterValues } from './filter/fields';
import { normalizeSearchText, tooManyNumbers } from './search';
import type { WalkedList } from './walk/walk';

export type OrderTarget = ListTarget<Order, OrderQuery>;

export function createOrderTab({ aiAuditAvailable }: { aiAuditAvailable: boolean }) {
  const options = createOrderOptions();
  const filter = useFilter<OrderFilterValues>(orderFilterFields(options, aiAuditAvailable), { keep: ['receiveMode'], draft: true });
  const statistics = useSums(sumOrders);
  /** Of the cards on the screen. */
  let shownQuery: OrderQuery = {};

  /** An empty screen is worth a second try before the user is told. */
  async function fetchOrders(query: { pageNo: number }): Promise<ListReply<Order>> {
    if (query.pageNo === 1 && page.list.rows.value.length === 0) {
      const reply = await listOrdersQuietly(query).catch(() => undefined);
      if (reply?.success) return reply;
      await new Promise((resolve) => setTimeout(resolve, 800));
    }
    return listOrdersQuietly(query);
  }

  const page = useListPage<Order, OrderQuery, { keyword: string; status: string }>({
    fetch: fetchOrders,
    filter,
    // The value of the status tab; empty for "全部". Statuses chosen in the filter come before it.
    line: { keyword: '', status: '' },
    check(line) {
      const text = normalizeSearchText(line.keyword);
      if (text === undefined) return tooManyNumbers;
      line.keyword = text;
      return undefined;
    },
    query({ keyword, status }, filtered) {
      const orderNos = parsePasted(keyword).list.join(',');
      return { ...(orderNos && { orderNos }), ...(status && { orderStatuses: status }), ...filtered };
    },
    pageSize: orderPageSize,
    refused: '加载失败',
    beside: statistics.load,
    sources: sourcesIn(options),
    onFirstPage: (_, query) => (shownQuery = query),
    selection: {
      pageGrows: false,
      wholeIds: findOrderIds,
      wholeSelected: (count) => toast(`已选择 ${count} 条记录`),
    },
  });
  const { line, list, dialogs, search } = page;

  /** Shows one order as the server has it now, where it stands. */
  async function refreshOrderRow(id: Id): Promise<void> {
    const reply = await loadAgain(() => listOrders({ ids: String(id), pageNo: 1, pageSize: 1 })).catch(() => undefined);
    if (!reply?.success) return list.expire();
    const current = recordsOf(reply.result).find((order) => String(order.id) === String(id));
    if (!current) return;
    list.patch(id, current);
    void statistics.reload();
  }

  return {
    ...page,
    aiAuditAvailable,
    options,
    filter,
    statistics,
    /** Opened from its card in the order form: once saved there, its card alone is new. */
    orderInForm: undefined as string | undefined,
    noun: ['条', '订单'] as const,
    refreshOrderRow,
    /** The cards, for going on from one order to the next. */
    walkedList: (): WalkedList => ({ orders: list.rows.value, total: list.total.value ?? 0, query: shownQuery }),
    /** Every filter but the receive mode, for another page that names the orders to show. */
    resetAllFilters(): void {
      filter.reset();
      page.resetLine();
    },
    showStatus(status: string): void {
      if (status === line.status && !filter.values.orderStatuses) return;
      void search(() => {
        line.status = status;
        filter.values.orderStatuses = '';
      });
    },
    /** Opens a dialog that changes one order, and then shows its new state. */
    async edit<Dialog extends Component>(
      { id }: Order,
      load: () => Promise<{ default: Dialog }>,
      props: DialogProps<Dialog>,
    ): Promise<void> {
      if (await dialogs.open(load, props)) await refreshOrderRow(id);
    },
    shownStatus: computed(() => (filter.values.orderStatuses ? undefined : line.status)),
  };
}

export type OrderTab = ReturnType<typeof createOrderTab>;
export const orderTabKey: InjectionKey<OrderTab> = Symbol('order tab');
export const useOrderTab = (): OrderTab => inject(orderTabKey)!;
