import { shallowRef } from 'vue';
import { loadDailyReport, type InboundSums } from '@/api/inbound-reports';
import { useFilter } from '@/components/filter/useFilter';
import { useListPage } from '@/components/useListPage';
import { belowTotal } from '@/composables/usePagedList';
import { toast } from '@/platform/notices';
import { dayPresets, daysOf } from '@/utils/day-presets';

export function createDailyReport() {
  // Days that were picked and a name that was typed are no query until they are searched for: an export waits for them.
  const filter = useFilter([{ key: 'inboundStartTime', end: 'inboundEndTime', label: '入库时间', kind: 'dateRange', chipText: () => '' }]);
  const days = filter.values;
  function takeToday(): void {
    [days.inboundStartTime, days.inboundEndTime] = daysOf(dayPresets.today);
  }
  takeToday();
  /** All that was ever taken in would keep the server busy. */
  function requireDays(): undefined {
    if (days.inboundStartTime && days.inboundEndTime) return;
    takeToday();
    toast('已按今天查询');
  }
  /** They come with each page. */
  const sums = shallowRef<InboundSums>();

  const page = useListPage({
    fetch: loadDailyReport,
    filter,
    check: requireDays,
    query(_, filtered): object {
      const goodsName = page.line.keyword.trim();
      return { ...filtered, ...(goodsName && { goodsName }) };
    },
    hasMore: belowTotal,
    refused: '查询失败',
    failed: '查询失败',
    onPage: ({ result }) => (sums.value = result as InboundSums),
  });
  const withDays = (load: typeof page.refresh) => (): Promise<boolean> => {
    requireDays();
    return load();
  };
  return { ...page, reload: withDays(page.reload), refresh: withDays(page.refresh), days, sums };
}

export type DailyReport = ReturnType<typeof createDailyReport>;
