/** What the parts of the list of confirmed settle prices share. */
import { shallowRef } from 'vue';
import { findBillableIds, isBillable, listSettleConfirms, sumSettleConfirms, type SettleConfirm, type SettleConfirmSum } from '@/api/settlement';
import { useFilter } from '@/components/filter/useFilter';
import { useSearchField } from '@/components/filter/useSearchField';
import { useDialogs } from '@/composables/useDialogs';
import { useLatest } from '@/composables/useLatest';
import { belowTotal, usePagedList } from '@/composables/usePagedList';
import { useSelection } from '@/composables/useSelection';
import { toast } from '@/platform/notices';
import { inBackground } from '@/utils/request';
import { filterFields } from './filter';

/** More would keep the server too busy at once. */
const mostRecords = 5000;

export function createConfirmList() {
  const dialogs = useDialogs();
  const filter = useFilter(filterFields(dialogs), { draft: true });
  const searchText = useSearchField(filter, 'trafficNo');

  /** Of the query that the cards were asked for with; absent until they have come. */
  const sums = shallowRef<SettleConfirmSum>();
  const latestSums = useLatest();

  const list = usePagedList<SettleConfirm, object>({
    fetch: listSettleConfirms,
    query: filter.query,
    hasMore: belowTotal,
    refused: '查询失败',
    failed: '查询失败',
    onFirstPage: () => void loadSums(),
  });

  async function loadSums(): Promise<void> {
    const isLatest = latestSums.begin();
    sums.value = undefined;
    const reply = await inBackground(() => sumSettleConfirms({ ...list.query.value })).catch(() => undefined);
    if (!isLatest()) return;
    if (reply?.success) sums.value = reply.result ?? {};
    else toast(reply?.message || '合计加载失败');
  }

  const selection = useSelection(list.rows, {
    selectable: isBillable,
    onlyShown: true,
    async wholeIds() {
      if (!list.isCurrent()) return undefined;
      if (!sums.value) await loadSums();
      if (!sums.value) return undefined;
      const count = Number(sums.value.creatableUnbilledCount) || 0;
      if (count === 0) return void toast('当前筛选下没有可生成的记录');
      if (count > mostRecords) return void toast(`当前可生成记录 ${count} 条，超过 ${mostRecords} 条上限，请缩小筛选范围`);
      const reply = await findBillableIds({ ...list.query.value }).catch(() => undefined);
      if (!reply?.success) return void toast(reply?.message || '全选失败');
      return reply.result?.length ? reply.result : undefined;
    },
  });

  async function reload(): Promise<void> {
    selection.clear();
    await list.reload();
  }

  return {
    filter,
    searchText: searchText.text,
    list,
    sums,
    selection,
    dialogs,
    reload,
    search(): Promise<void> {
      searchText.apply();
      return reload();
    },
  };
}

export type ConfirmList = ReturnType<typeof createConfirmList>;
