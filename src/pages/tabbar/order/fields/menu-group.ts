/** One field of all selected orders. */
import type { BatchGroup } from '@/components/batch/SelectionBar.vue';
import type { OrderTab } from '../context';

export const fieldGroup: BatchGroup<OrderTab> = { title: '字段修改', lasting: true, entries: [] };
