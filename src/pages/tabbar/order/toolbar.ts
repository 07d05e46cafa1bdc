/** What stands under the search line of the order tab. */
import type { ListTool } from '@/components/ListPage.vue';
import type { OrderTab } from './context';

export const toolbar: readonly ListTool<OrderTab>[] = [];
