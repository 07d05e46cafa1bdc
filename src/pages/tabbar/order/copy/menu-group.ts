/** What takes numbers and sums of the selected orders along and changes nothing. */
import type { BatchGroup } from '@/components/batch/SelectionBar.vue';
import type { OrderTab } from '../context';

export const copyGroup: BatchGroup<OrderTab> = { title: '复制与统计', lasting: true, entries: [] };
