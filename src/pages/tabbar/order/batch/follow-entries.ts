import type { BatchEntry } from '@/components/batch/SelectionBar.vue';
import type { OrderTab } from '../context';

export const followEntries: readonly BatchEntry<OrderTab>[] = [];
