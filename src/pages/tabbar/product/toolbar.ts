import { navigateTo } from '@/platform/pages';
import type { ProductTab } from './context';

/** Above the list, each with its right. */
export const toolbar: readonly {
  readonly label: string;
  readonly permission: string;
  readonly kind?: 'primary';
  readonly run: (tab: ProductTab) => unknown;
}[] = [
  {
    label: '新增',
    permission: 'product:insert',
    kind: 'primary',
    run: (tab) => tab.requirePermission('product:insert', '新增') && navigateTo('/pages/product/form'),
  },
];
