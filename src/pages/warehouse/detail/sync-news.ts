/** What the open page tells of parcels that have reached the server, or have not. */
import { sumOfBatchScans, type BatchScanResult } from '@/api/warehouse';
import type { SyncListener } from '@/composables/inboundQueue';
import { useTimer } from '@/composables/useTimer';
import { ask, toast } from '@/platform/notices';
import { playScanFeedback, signalWaybillRejected } from '@/utils/scan/scan-feedback';
import type { FileRecords } from './context';

/** Names what was left out, or nothing when all is in. */
function skippedText(result: BatchScanResult): string {
  const { barcodeCount: all, conflictCount: conflicts, permissionConflictCount: foreign, ...skipped } = sumOfBatchScans([result]);
  if (conflicts + foreign === 0) return '';
  // Of 5 parcels with 1 conflict and 1 foreign, 3 are reported as done. A part whose count is 0
  // becomes false and is dropped before joining.
  const parts = [
    `成功处理 ${all - conflicts - foreign} 个`,
    conflicts > 0 && `部门内已存在并跳过 ${conflicts} 个`,
    foreign > 0 && `由其他账号创建、当前账号无权修改 ${foreign} 个`,
  ];
  // The counts decide whether there is a text at all; the numbers are added below it only when the
  // server names some.
  const numbers = [...skipped.conflictBarcodes, ...skipped.permissionConflictBarcodes];
  return parts.filter(Boolean).join('，') + (numbers.length > 0 ? `\n\n${numbers.join('\n')}` : '');
}

export function syncNews(page: FileRecords): SyncListener {
  const soon = useTimer();
  return {
    groupId: page.file.id,
    stored(result) {
      void page.changed();
      const skipped = skippedText(result);
      const matched = Number(result.matchedCount) || 0;
      // A toast is enough when nothing was left out. Otherwise a failure sound and a dialog with
      // the numbers follow.
      if (!skipped) return toast(matched > 0 ? `同步成功，匹配${matched}条` : '同步成功', { icon: 'success' });
      playScanFeedback('logisticsFail');
      void ask({ title: '部分条码未录入', content: skipped, confirmText: '知道了', noCancel: true });
    },
    refused: signalWaybillRejected,
    unreachable: () => toast('同步失败'),
    // The page is reloaded after a delay, not at once as in stored.
    changedElsewhere: () => soon.after(500, page.changed),
  };
}
