/** What happened to records before. */
import type { ListTool } from '@/components/ListPage.vue';
import { requirePermission } from '@/utils/permissions';
import type { CardAction } from '../card/actions';
import type { BarcodeList } from '../context';

/**
 * The code and the name go together to requirePermission; the entries below need only the code, at
 * index 0.
 */
const convertLogRight = ['warehouseBarcode:schemeConvertLog', '转换记录'] as const;
const logRight = ['warehouseBarcode:log', '日志'] as const;

function openConvertLog({ dialogs }: BarcodeList, logId?: string): void {
  if (requirePermission(convertLogRight)) void dialogs.open(() => import('./ConvertLogDialog.vue'), { logId });
}

export const convertLogTool: ListTool<BarcodeList> = {
  label: '转换记录',
  permission: convertLogRight[0],
  shown: ({ isGoodsLibraryMode }) => isGoodsLibraryMode.value,
  run: (page) => openConvertLog(page),
};

export const logsOfOne: readonly CardAction[] = [
  {
    label: '转换记录',
    permission: convertLogRight[0],
    // A missing count becomes NaN, which is not above 0, so the entry stays hidden.
    shown: ({ schemeConvertLogCount }) => Number(schemeConvertLogCount) > 0,
    // Without a log id, undefined is passed, just as the tool of the list does.
    run: (page, { schemeConvertLogId }) => openConvertLog(page, schemeConvertLogId ? String(schemeConvertLogId) : undefined),
  },
  {
    label: '修改日志',
    permission: logRight[0],
    run({ dialogs }, { id, barcode }) {
      // Asked again on the tap, as openConvertLog does, so the dialog is not opened without the
      // right.
      if (!requirePermission(logRight)) return;
      void dialogs.open(() => import('./ChangeLog.vue'), { id, barcode: barcode ?? '' });
    },
  },
];
