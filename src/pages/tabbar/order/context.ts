/** What the parts of the order tab share. Parts read it, never each other's files. */
import { computed, inject, ref, type Component, type InjectionKey } from 'vue';
import { listOrders, listOrdersQuietly, orderPageSize, type Order, type OrderQuery } from '@/api/order';
import type { Id } from '@/api/values';
import { useFilter } from '@/components/filter/useFilter';
import { useDialogs, type DialogProps } from '@/composables/useDialogs';
import { usePagedList } from '@/composables/usePagedList';
import { useSelection } from '@/composables/useSelection';
import { toast } from '@/platform/notices';
import { parsePasted } from '@/utils/pasted';
import { recordsOf } from '@/utils/records';
import type { ListReply } from '@/utils/request';
import { findOrderIds } from './batch/resolve';
import { orderFilterFields, type OrderFilterValues } from './filter/fields';
import { createOrderOptions } from '@/components/order/options';
import { normalizeSearchText, tooManyNumbers } from './search';
import { useOrderStatistics } from './statistics';

/**
 * What a batch action or an export works on, taken when it begins: whatever is ticked, searched
 * for or reloaded later, "确定" touches what the dialog named.
 */
export interface OrderTarget {
  readonly ids: readonly Id[];
  /** The ids are those of the whole result. */
  readonly whole: boolean;
  /** The query of the cards that were on the screen. */
  readonly query: OrderQuery;
  /** The loaded ones among the selected orders; of a whole result there may be more. */
  readonly loaded: readonly Order[];
}

export function createOrderTab({ toTop, aiAuditAvailable }: { toTop: () => void; aiAuditAvailable: boolean }) {
  const options = createOrderOptions();
  const filter = useFilter<OrderFilterValues>(orderFilterFields(options, aiAuditAvailable), { keep: ['receiveMode'], draft: true });
  const searchText = ref('');
  /** Value of the status tab; empty for "全部". Statuses chosen in the filter come before it. */
  const statusTab = ref('');

  function buildOrderQuery(): OrderQuery {
    const orderNos = parsePasted(searchText.value).list.join(',');
    return {
      ...(orderNos && { orderNos }),
      ...(statusTab.value && { orderStatuses: statusTab.value }),
      ...filter.query(),
    };
  }

  /** An empty screen is worth a second try before the user is told. */
  async function fetchOrders(query: { pageNo: number }): Promise<ListReply<Order>> {
    if (query.pageNo === 1 && list.rows.value.length === 0) {
      const reply = await listOrdersQuietly(query).catch(() => undefined);
      if (reply?.success) return reply;
      await new Promise((resolve) => setTimeout(resolve, 800));
    }
    return listOrdersQuietly(query);
  }

  const list = usePagedList<Order, OrderQuery>({ fetch: fetchOrders, query: buildOrderQuery, pageSize: orderPageSize, refused: '加载失败' });
  /** The query of the cards on the screen: for actions, exports and sums. */
  const currentQuery = (): OrderQuery => ({ ...list.query.value });
  const statistics = useOrderStatistics(currentQuery);

  const selection = useSelection(list.rows, {
    pageGrows: false,
    afterWhole: 'only',
    async wholeIds() {
      if (!list.isCurrent()) return undefined;
      const ids = await findOrderIds(currentQuery());
      if (ids) toast(`已选择 ${ids.length} 条记录`);
      return ids;
    },
  });

  /** Page 1 of what is asked for now, with nothing selected. */
  async function reload(): Promise<boolean> {
    selection.clear();
    const loaded = await list.reload();
    if (loaded) void statistics.load();
    return loaded;
  }

  async function search(): Promise<void> {
    const text = normalizeSearchText(searchText.value);
    if (text === undefined) return toast(tooManyNumbers);
    searchText.value = text;
    if (await reload()) toTop();
  }

  /** Shows one order as the server has it now, where it stands. */
  async function refreshOrderRow(id: Id): Promise<void> {
    const reply = await listOrders({ ids: String(id), pageNo: 1, pageSize: 1 }).catch(() => undefined);
    const current = reply?.success && recordsOf(reply.result).find((order) => String(order.id) === String(id));
    if (!current) return;
    list.patch(id, current);
    void statistics.load();
  }

  const dialogs = useDialogs();
  /** Opened from its card in the order form: once saved there, its card alone is new. */
  const orderInForm = ref<string>();

  return {
    aiAuditAvailable,
    options,
    filter,
    searchText,
    statusTab,
    list,
    currentQuery,
    statistics,
    selection,
    dialogs,
    orderInForm,
    noun: ['条', '订单'] as const,
    reload,
    search,
    refreshOrderRow,
    /** Every filter but the receive mode, for another page that names the orders to show. */
    resetAllFilters(): void {
      filter.reset();
      statusTab.value = '';
      searchText.value = '';
    },
    showStatus(status: string): void {
      if (status === statusTab.value && !filter.values.orderStatuses) return;
      // Else the tabs would name what the list doesn't show.
      if (normalizeSearchText(searchText.value) === undefined) return toast(tooManyNumbers);
      statusTab.value = status;
      filter.values.orderStatuses = '';
      void search();
    },
    /** The selected orders, or all that the list was asked for where nothing is selected. */
    target(): OrderTarget {
      return {
        ids: selection.ids.value,
        whole: selection.mode.value === 'whole',
        query: currentQuery(),
        loaded: list.rows.value.filter((order) => selection.has(order.id)),
      };
    },
    /** Opens a dialog that changes one order, and then shows its new state. */
    async edit<Dialog extends Component>(
      { id }: Order,
      load: () => Promise<{ default: Dialog }>,
      props: DialogProps<Dialog>,
    ): Promise<void> {
      if (await dialogs.open(load, props)) await refreshOrderRow(id);
    },
    shownStatus: computed(() => (filter.values.orderStatuses ? undefined : statusTab.value)),
  };
}

export type OrderTab = ReturnType<typeof createOrderTab>;
export const orderTabKey: InjectionKey<OrderTab> = Symbol('order tab');
export const useOrderTab = (): OrderTab => inject(orderTabKey)!;
