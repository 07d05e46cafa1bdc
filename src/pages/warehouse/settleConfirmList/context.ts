/** What the parts of the list of confirmed settle prices share. */
import { findBillableIds, isBillable, listSettleConfirms, sumSettleConfirms, type SettleConfirm } from '@/api/settlement';
import type { Id } from '@/api/values';
import { useFilter } from '@/components/filter/useFilter';
import { useListPage } from '@/components/useListPage';
import { useDialogs } from '@/composables/useDialogs';
import { belowTotal } from '@/composables/usePagedList';
import { useSums } from '@/composables/useSums';
import { toast } from '@/platform/notices';
import { filterFields } from './filter';

/** More would keep the server too busy at once. */
const mostRecords = 5000;

/**
 * Ties the list, its filter and its sums together. The dialogs are made first, since the goods
 * picker of the filter and the page itself share them.
 */
export function createConfirmList() {
  const dialogs = useDialogs();
  const statistics = useSums(sumSettleConfirms, (text = '合计加载失败') => toast(text));

  /** All that can be billed now. */
  async function wholeIds(query: object): Promise<readonly Id[] | undefined> {
    // The sums are loaded anew for this very query, so that the limit isn't checked against those
    // of an earlier one.
    await statistics.load(query);
    if (!statistics.sums.value) return undefined;
    // A missing or unreadable count becomes 0 and ends at the next line.
    const count = Number(statistics.sums.value.creatableUnbilledCount) || 0;
    if (count === 0) return void toast('当前筛选下没有可生成的记录');
    // 5000 records still pass, 5001 don't.
    if (count > mostRecords) return void toast(`当前可生成记录 ${count} 条，超过 ${mostRecords} 条上限，请缩小筛选范围`);
    const reply = await findBillableIds(query).catch(() => undefined);
    if (!reply?.success) return void toast(reply?.message || '全选失败');
    // An empty reply counts as no choice, like the refusals above, and not as a selection of
    // nothing.
    return reply.result?.length ? reply.result : undefined;
  }

  // The sums are fetched beside each list, and a failure of one is told apart from that of the
  // other.
  const page = useListPage<SettleConfirm>({
    fetch: listSettleConfirms,
    filter: useFilter(filterFields(dialogs), { draft: true }),
    searchField: 'trafficNo',
    hasMore: belowTotal,
    refused: '查询失败',
    failed: '查询失败',
    beside: statistics.load,
    selection: { selectable: isBillable, wholeIds },
    dialogs,
  });
  return { ...page, statistics };
}

export type ConfirmList = ReturnType<typeof createConfirmList>;
