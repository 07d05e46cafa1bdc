import type { BatchEntry } from '@/components/batch/SelectionBar.vue';
import type { OrderTab } from '../context';

export const deleteEntries: readonly BatchEntry<OrderTab>[] = [];
