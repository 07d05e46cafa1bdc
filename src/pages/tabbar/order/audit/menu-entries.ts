/** AI audits of the selected orders' images. */
import type { BatchEntry } from '@/components/batch/SelectionBar.vue';
import type { OrderTab } from '../context';

export const aiAuditEntries: readonly BatchEntry<OrderTab>[] = [];
