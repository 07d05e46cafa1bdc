/** The parcels of an order, and what came in them. */
import type { Order } from '@/api/order';
import type { OrderTab } from '../context';

export function openLogistics(tab: OrderTab, order: Order): void {
  const { list, options } = tab;
  void tab.dialogs.open(() => import('./LogisticsPanel.vue'), {
    start: order,
    list: { orders: list.rows.value, total: list.total.value, query: tab.currentQuery() },
    statuses: options.dictionary('traffic_status'),
    goodsLibraryMode: options.goodsLibraryMode,
    changed: ({ id }) => void tab.refreshOrderRow(id),
  });
}
