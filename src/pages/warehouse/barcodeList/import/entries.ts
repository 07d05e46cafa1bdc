/** Where waybills are imported. */
import type { ListTool } from '@/components/ListPage.vue';
import { requirePermission } from '@/utils/permissions';
import type { BarcodeList } from '../context';

/**
 * Offered in goods library mode only. The job handed over belongs to the page, so an import can
 * outlive the dialog that started it.
 */
export const importTools: readonly ListTool<BarcodeList>[] = [
  {
    label: '导入',
    permission: 'warehouseBarcode:import',
    shown: ({ isGoodsLibraryMode }) => isGoodsLibraryMode.value,
    run({ dialogs, filter, waybillImport }) {
      // Checked again on the click, before the dialog's code is loaded.
      if (!requirePermission(['warehouseBarcode:import', '导入'])) return;
      void dialogs.open(() => import('./WaybillImportDialog.vue'), { job: waybillImport, dialogs, goodsType: filter.values.goodsType });
    },
  },
];
