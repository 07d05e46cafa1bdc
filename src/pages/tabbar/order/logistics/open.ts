/** The parcels of an order, and what came in them. */
import type { Order } from '@/api/order';
import type { OrderTab } from '../context';

export function openLogistics(tab: OrderTab, order: Order): void {
  const { options } = tab;
  void tab.dialogs.open(() => import('./LogisticsPanel.vue'), {
    start: order,
    list: tab.walkedList(),
    statuses: options.dictionary('traffic_status'),
    goodsLibraryMode: options.goodsLibraryMode,
    changed: ({ id }) => void tab.refreshOrderRow(id),
  });
}
