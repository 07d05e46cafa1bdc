/** Where waybills are imported. */
import type { ListTool } from '@/components/ListPage.vue';
import type { BarcodeList } from '../context';

export const importTools: readonly ListTool<BarcodeList>[] = [];
