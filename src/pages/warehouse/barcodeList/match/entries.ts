/** Where the match of waybills to orders begins. */
import type { ListTool } from '@/components/ListPage.vue';
import type { BatchAction } from '../batch';
import type { CardAction } from '../card/actions';
import type { BarcodeList } from '../context';

export const matchTools: readonly ListTool<BarcodeList>[] = [];
export const matchSelected: readonly BatchAction[] = [];
export const matchOne: readonly CardAction[] = [];
