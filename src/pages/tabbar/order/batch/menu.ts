/** What can be done with the selected orders, in the order in which it shows. Each group stands in a file of its own. */
import type { BatchGroup } from '@/components/batch/SelectionBar.vue';
import type { OrderTab } from '../context';

export const batchMenu: readonly BatchGroup<OrderTab>[] = [];
