import { productApi } from '@/api/product';
import { useQueuedExport } from '@/composables/useQueuedExport';
import { navigateTo } from '@/platform/pages';
import { apiGet } from '@/utils/request';
import { forSelected } from './batch/actions';
import type { ProductTab } from './context';

/** The products that the filters name, or only the selected ones. */
const exportProducts = useQueuedExport({
  permission: 'product:export',
  call: (tab: ProductTab) => {
    const ids = tab.selection.ids.value;
    return apiGet(`${productApi}/exportXls`, {
      ...tab.buildProductListQuery(),
      ...(ids.length > 0 && { selections: ids.join(',') }),
    });
  },
});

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
  { label: '导出', permission: 'product:export', run: (tab) => exportProducts.run(tab) },
  {
    label: '导入',
    permission: 'product:import',
    run: (tab) =>
      tab.requirePermission('product:import', '导入') &&
      tab.dialogs.open(() => import('./ProductImportDialog.vue'), { tab }),
  },
  {
    label: '发票配置',
    permission: 'product:configInvoice',
    run: forSelected(['product:configInvoice', '发票配置'], (tab, ids) =>
      tab.dialogs.open(() => import('./batch/InvoiceDialog.vue'), { tab, ids }),
    ),
  },
];
