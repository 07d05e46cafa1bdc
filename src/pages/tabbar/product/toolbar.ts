/*
 * Defines the buttons above the product list: a page to add a product, a queued export, an import
 * dialog and an invoice dialog for selected products. The tab passed to a tool supplies the
 * dialogs and the reload.
 */
import { productApi, type Product } from '@/api/product';
import { forSelected, withTarget } from '@/components/batch/actions';
import type { FilterQuery } from '@/components/filter/useFilter';
import type { ListTool } from '@/components/ListPage.vue';
import type { ListTarget } from '@/components/useListPage';
import { useQueuedExport } from '@/composables/useQueuedExport';
import { navigateTo } from '@/platform/pages';
import { requirePermission } from '@/utils/permissions';
import { apiGet } from '@/utils/request';
import type { ProductTab } from './context';

/** The products of the list, or only the selected ones. */
const exportProducts = useQueuedExport({
  permission: 'product:export',
  // A query wins over the ids. Without one the ids go out as one text, so 3 and 7 become
  // selections=3,7.
  call: ({ ids, query }: ListTarget<Product, FilterQuery>) =>
    apiGet(`${productApi}/exportXls`, query ?? { selections: ids.join(',') }),
});

/** Above the list, each with its right. */
export const toolbar: readonly ListTool<ProductTab>[] = [
  {
    label: '新增',
    permission: 'product:insert',
    kind: 'primary',
    // The page opens only if the permission check returns true.
    run: () => requirePermission(['product:insert', '新增']) && navigateTo('/pages/product/form'),
  },
  { label: '导出', permission: 'product:export', run: withTarget(exportProducts.run) },
  {
    label: '导入',
    permission: 'product:import',
    run: async (tab) => {
      if (!requirePermission(['product:import', '导入'])) return;
      // The list is reloaded only when the dialog answers with something truthy; closing it
      // without a result leaves the list as it is.
      if (await tab.dialogs.open(() => import('./ProductImportDialog.vue'), {})) void tab.reload();
    },
  },
  {
    label: '发票配置',
    permission: 'product:configInvoice',
    run: forSelected(['product:configInvoice', '发票配置'], (tab: ProductTab, ids) =>
      tab.dialogs.open(() => import('./batch/InvoiceDialog.vue'), { ids }),
    ),
  },
];
