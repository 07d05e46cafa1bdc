/*
 * The menu groups of the product tab, none at present.
 */
import type { BatchGroup } from '@/components/SelectionBar.vue';
import type { ProductTab } from './context';

export const batchMenuGroups: readonly BatchGroup<ProductTab>[] = [];
