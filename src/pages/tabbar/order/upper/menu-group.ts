/** Pushes of the selected orders to their upstream channels. */
import type { BatchEntry } from '@/components/batch/SelectionBar.vue';
import type { OrderTab } from '../context';

export const pushEntries: readonly BatchEntry<OrderTab>[] = [];
