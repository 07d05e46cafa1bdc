/** The rows of the page: what waits on the phone, what was saved from it, and what the server lists. */
import { computed, onScopeDispose, ref, shallowRef } from 'vue';
import type { Id } from '@/api/values';
import { useListPage } from '@/components/useListPage';
import { untilTotal } from '@/composables/usePagedList';
import { usePlaces } from '@/composables/usePlaces';
import { useTimer } from '@/composables/useTimer';
import { toast } from '@/platform/notices';
import { parseDateTime } from '@/utils/format';
import { hasPermission } from '@/utils/permissions';
import { recordsOf } from '@/utils/records';
import { inBackground } from '@/utils/request';
import { playScanFeedback } from '@/utils/scan/scan-feedback';
import { getUserInfo } from '@/utils/session';
import { normalizeWaybillCode } from '@/utils/waybill';
import {
  listCollected,
  listRecentCollectNos,
  type CollectOutcome,
  type TrafficCollectRecord,
} from './calls';
import { collectQueue, type CollectQueueEntry } from './queue';

export interface CollectRow {
  /** The waybill's number: the row stays the same when the server has given its record an id. */
  readonly id: string;
  readonly record: TrafficCollectRecord;
  readonly sync: 'synced' | 'pending' | 'failed';
  /** The scan met an older record. */
  readonly alreadyCollected?: boolean;
  /** Address of the label's photo, here or on the server. */
  readonly snapshot: string;
}

type StoredOutcome = CollectOutcome & { id: Id };

const recentNumbers = 1000;
const screenful = 40;
/** Between the clocks of phone and server. */
const clockDifference = 300_000;

const timeOf = (record?: CollectOutcome): string => record?.collectTime ?? '';
const newestFirst = (a: CollectOutcome, b: CollectOutcome): number =>
  timeOf(b).localeCompare(timeOf(a)) || String(b.id).localeCompare(String(a.id));

export const collectorName = (): string => {
  const { realname, username } = getUserInfo() ?? {};
  return realname || username || '当前账号';
};

export function createCollection() {
  const queue = collectQueue();
  const listed = hasPermission('quenta:trafficCollect:list');
  const { id: userId } = getUserInfo() ?? {};
  const own: { collectUserId?: Id } = userId ? { collectUserId: userId } : {};

  /** Label photos that the camera has just taken. */
  const photos = new Map<string, string>();
  const rowsOf = new WeakMap<object, CollectRow>();
  /** Rows keep their identity, so that a scan among hundreds draws one. */
  function rowOf<Source extends object>(source: Source, make: (source: Source) => CollectRow): CollectRow {
    let row = rowsOf.get(source);
    if (!row) rowsOf.set(source, (row = make(source)));
    return row;
  }

  const waitingRow = ({ trafficOrderNo: id, collectTime, remark, failed }: CollectQueueEntry): CollectRow => ({
    id,
    record: { trafficOrderNo: id, collectTime, collectUserName: collectorName(), remark, trafficStatus: 2 },
    sync: failed ? 'failed' : 'pending',
    snapshot: photos.get(id) ?? '',
  });

  const savedRow = (record: CollectOutcome): CollectRow => {
    const id = normalizeWaybillCode(record.trafficOrderNo);
    const { alreadyCollected } = record;
    return { id, record, sync: 'synced', alreadyCollected, snapshot: record.collectSnapshot || photos.get(id) || '' };
  };

  /** Saved from this page, newest first, until the list is loaded again. */
  const saved = shallowRef<readonly CollectOutcome[]>([]);
  /** What the page showed when it asked for the list. */
  let former: readonly CollectOutcome[] = [];
  /** Whose deletion got no reply: only the server knows whether they stand. */
  const doubtful = new Set<Id>();
  const page = useListPage<StoredOutcome, typeof own>({
    async fetch(query) {
      const before = saved.value;
      const reply = await listCollected(query);
      if (!reply.success || query.pageNo > 1) return reply;
      former = [...before, ...list.rows.value];
      const first = recordsOf(reply.result);
      const last = timeOf(first.at(-1));
      // What the user has scanned or scrolled to stays, unless the server has it no more.
      const isKept = (record: CollectOutcome) => record.alreadyCollected || (last && timeOf(record) <= last);
      const kept = former.filter((record): record is StoredOutcome => record.id !== undefined && !doubtful.has(record.id) && Boolean(isKept(record)));
      const records = new Map([...kept, ...first].map((record) => [String(record.id), record]));
      return { ...reply, result: { ...reply.result, total: reply.result?.total ?? 0, records: [...records.values()].sort(newestFirst) } };
    },
    query: () => own,
    hasMore: untilTotal,
    refused: '加载揽件记录失败',
    failed: '加载揽件记录失败',
    onFirstPage: () => (saved.value = saved.value.filter((record) => !former.includes(record))),
  });
  const { list } = page;
  const refresh = async (): Promise<boolean> => listed && (await page.refresh());

  const fresh = computed(() => {
    const known = new Set(list.rows.value.map(({ id }) => String(id)));
    return saved.value.filter(({ id }) => !known.has(String(id)));
  });
  const rows = computed(() => {
    const waiting = queue.entries.value.map((entry) => rowOf(entry, waitingRow)).reverse();
    const numbers = new Set(waiting.map(({ id }) => id));
    const confirmed = [...fresh.value, ...list.rows.value].map((record) => rowOf(record, savedRow));
    return [...waiting, ...confirmed.filter(({ id }) => !numbers.has(id))];
  });

  /** A scan has to be quick, however many wait: older rows are drawn as the user scrolls to them. */
  const drawn = ref(screenful);
  const shown = computed(() => rows.value.slice(0, drawn.value));
  async function drawMore(): Promise<void> {
    if (drawn.value >= rows.value.length) await list.loadMore();
    drawn.value += screenful;
  }

  /** Numbers that the server knew when the page opened, also of rows that are not loaded. */
  const recent = new Set<string>();
  async function loadRecent(): Promise<void> {
    const reply = await inBackground(() => listRecentCollectNos({ limit: recentNumbers, ...own })).catch(() => undefined);
    if (reply?.success && Array.isArray(reply.result)) for (const no of reply.result) recent.add(normalizeWaybillCode(no));
  }

  function keep({ trafficOrderNo, collectTime, remark, attempts }: CollectQueueEntry, outcome: CollectOutcome = {}): void {
    // After a lost reply, also one that another window waited for, the earlier record is this scan's own.
    const isOwn = attempts > 0 || parseDateTime(outcome.collectTime) > parseDateTime(collectTime) - clockDifference;
    const record = { trafficStatus: 2, ...outcome, trafficOrderNo, alreadyCollected: outcome.alreadyCollected && !isOwn };
    record.collectTime ||= collectTime;
    record.collectUserName ||= collectorName();
    record.remark ||= remark;
    saved.value = [record, ...saved.value.filter((other) => other.trafficOrderNo !== trafficOrderNo)];
  }

  const soon = useTimer();

  onScopeDispose(
    queue.listen({
      saved: keep,
      gone(entry) {
        if (!listed) return;
        keep(entry);
        soon.after(1000, refresh);
      },
      refused({ code, message }) {
        playScanFeedback('logisticsFail');
        if (Number(code) !== 510) toast(message || '保存失败');
      },
      stuck: () => toast('揽件记录同步失败，可点击记录重试'),
    }),
  );

  return {
    ...page,
    queue,
    photos,
    rows,
    places: usePlaces(shown),
    list: {
      ...list,
      rows: shown,
      loadMore: drawMore,
      ended: computed(() => drawn.value >= rows.value.length && (listed ? list.ended.value : rows.value.length > 0)),
    },
    /** On the server and on the phone; none while the server has not told its own. */
    count: computed(() => {
      if (listed && list.total.value === undefined) return undefined;
      const onServer = Math.max(list.total.value ?? 0, list.rows.value.length);
      const added = fresh.value.filter(({ alreadyCollected }) => !alreadyCollected).length;
      return onServer + added + queue.entries.value.length;
    }),
    unsent: computed(() => queue.entries.value.filter(({ failed }) => !failed).length),
    onlyOwn: Boolean(userId),
    listed,
    refresh,
    reload: refresh,
    load(): void {
      if (listed) void loadRecent();
      void refresh();
    },
    find: (no: string): CollectRow | undefined => rows.value.find(({ id }) => id === no),
    isRecent: (no: string): boolean => recent.has(no),
    setRemark(recordId: Id, remark: string): void {
      list.patch(recordId, { remark });
      saved.value = saved.value.map((record) => (record.id === recordId ? { ...record, remark } : record));
    },
    /** Its deletion got no reply: the next list tells what stands, and a scan of its number asks the server. */
    doubt({ id, record }: CollectRow): void {
      recent.delete(id);
      doubtful.add(record.id!);
    },
    /** Gone from the phone, so that its number can be scanned anew. */
    forget({ id, record }: CollectRow): void {
      queue.drop(id);
      recent.delete(id);
      saved.value = saved.value.filter(({ trafficOrderNo }) => trafficOrderNo !== id);
      if (record.id !== undefined) list.remove(record.id);
    },
  };
}

export type Collection = ReturnType<typeof createCollection>;
