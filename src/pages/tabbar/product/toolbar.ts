import { productApi } from '@/api/product';
import { forSelected } from '@/components/batch/actions';
import type { ListTool } from '@/components/ListPage.vue';
import { useQueuedExport } from '@/composables/useQueuedExport';
import { navigateTo } from '@/platform/pages';
import { requirePermission } from '@/utils/permissions';
import { apiGet } from '@/utils/request';
import type { ProductTab } from './context';

/** The products that the list was filtered by, whatever name was searched for, or only the selected ones. */
const exportProducts = useQueuedExport({
  permission: 'product:export',
  call: (tab: ProductTab) => {
    const ids = tab.selection.ids.value;
    const { name: _, ...filters } = tab.list.query.value ?? tab.buildProductListQuery();
    return apiGet(`${productApi}/exportXls`, {
      ...filters,
      ...(ids.length > 0 && { selections: ids.join(',') }),
    });
  },
});

/** Above the list, each with its right. */
export const toolbar: readonly ListTool<ProductTab>[] = [
  {
    label: '新增',
    permission: 'product:insert',
    kind: 'primary',
    run: () => requirePermission(['product:insert', '新增']) && navigateTo('/pages/product/form'),
  },
  { label: '导出', permission: 'product:export', run: (tab) => exportProducts.run(tab) },
  {
    label: '导入',
    permission: 'product:import',
    run: async (tab) => {
      if (!requirePermission(['product:import', '导入'])) return;
      if (await tab.dialogs.open(() => import('./ProductImportDialog.vue'), {})) void tab.list.reload();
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
