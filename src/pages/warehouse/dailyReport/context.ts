import { ref, shallowRef } from 'vue';
import { exportDailyReport, loadDailyReport, type DailyReportRow, type InboundSums } from '@/api/inbound-reports';
import { useDialogs } from '@/composables/useDialogs';
import { belowTotal, usePagedList } from '@/composables/usePagedList';
import { useQueuedExport } from '@/composables/useQueuedExport';
import { toast } from '@/platform/notices';
import { dayPresets, daysOf } from '@/utils/day-presets';
import { dayEnd, dayStart } from '@/utils/format';

export function createDailyReport() {
  const [today] = daysOf(dayPresets.today);
  const begin = ref(today);
  const end = ref(today);
  const keyword = ref('');
  /** None before the first reply. */
  const sums = shallowRef<InboundSums>();

  /** All that was ever taken in would keep the server busy. */
  function ensureDays(): void {
    if (begin.value && end.value) return;
    [begin.value, end.value] = daysOf(dayPresets.today);
    toast('已按今天查询');
  }

  function query(): object {
    ensureDays();
    const goodsName = keyword.value.trim();
    return { inboundStartTime: dayStart(begin.value), inboundEndTime: dayEnd(end.value), ...(goodsName && { goodsName }) };
  }

  const list = usePagedList<DailyReportRow, object>({
    fetch: loadDailyReport,
    query,
    hasMore: belowTotal,
    refused: '查询失败',
    failed: '查询失败',
    onPage: ({ result }) => (sums.value = result as InboundSums),
  });

  const { run: sendExport, busy: exporting } = useQueuedExport({
    permission: 'warehouseBarcode:export',
    call: () => exportDailyReport(query()),
  });

  return { begin, end, keyword, sums, list, dialogs: useDialogs(), sendExport, exporting };
}

export type DailyReport = ReturnType<typeof createDailyReport>;
