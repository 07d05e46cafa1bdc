import { computed, ref, shallowRef, type Ref } from 'vue';
import type { Id } from '@/api/values';
import type { toast } from '@/platform/notices';
import { recordsOf } from '@/utils/records';
import { failureToast, inBackground, type ListReply } from '@/utils/request';
import { useLatest } from './useLatest';

interface LoadedPage {
  /** Records that this page brought. */
  readonly count: number;
  readonly pageNo: number;
  readonly pageSize: number;
  /** Records over all pages as the server counts them; 0 when it doesn't. */
  readonly total: number;
  /** Records on the screen, this page included. */
  readonly loaded: number;
}

/** More pages exist while full pages come back. */
export const fullPage = (page: LoadedPage): boolean => page.count >= page.pageSize;
/** More pages exist until the server's count is reached, or without a count while full pages come back. */
export const untilTotal = (page: LoadedPage): boolean =>
  page.total > 0 ? page.pageNo * page.pageSize < page.total : fullPage(page);
/** More pages exist while fewer records have come than the server counts. */
export const belowTotal = (page: LoadedPage): boolean => page.count > 0 && page.loaded < page.total;

interface PagedListOptions<Row, Query extends object> {
  fetch: (
    query: Query & { pageNo: number; pageSize: number },
  ) => Promise<ListReply<Row>>;
  /** Read when page 1 is asked for; the next pages use the same. */
  query: () => Query;
  pageSize?: number;
  hasMore?: (page: LoadedPage) => boolean;
  /** Rows that the user must not see under another query: emptied before the reply, or only when its page 1 is refused. */
  emptyOn?: 'load' | 'refusal';
  /** Page 1 never covers the screen: in dialogs, which the user may leave at any time, and while the user types. */
  quiet?: boolean;
  /** Shown after the server's own message, when it refuses. */
  refused?: string;
  /** Shown when no good reply came; the request client has spoken before. */
  failed?: string;
  /** Any page has been applied: for figures that come with each. */
  onPage?: (reply: ListReply<Row>) => void;
  /** Page 1 of this query has been applied, in place of these rows of the same one. */
  onFirstPage?: (reply: ListReply<Row>, query: Query, former?: readonly Row[]) => void;
}

/** Two queries ask for the same. */
export const isSameQuery = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

const idOf = (row: unknown): string => String((row as { id?: Id }).id ?? '');
const isRow = (row: unknown, id: Id): boolean => idOf(row) === String(id);

/** New records on the server shift its pages: a row that comes again takes its old place. */
function appended<Row>(rows: readonly Row[], records: readonly Row[]): Row[] {
  const shown = new Set(rows.map(idOf));
  const again = new Map(records.filter((record) => idOf(record) && shown.has(idOf(record))).map((record) => [idOf(record), record]));
  if (again.size === 0) return [...rows, ...records];
  return [...rows.map((row) => again.get(idOf(row)) ?? row), ...records.filter((record) => !again.has(idOf(record)))];
}

/**
 * A list that loads page by page. Only the newest request changes anything, the page number
 * moves only when its page has come, and old rows stay until the new ones are there.
 */
export function usePagedList<Row, Query extends object>(options: PagedListOptions<Row, Query>) {
  const { pageSize = 20, hasMore = fullPage } = options;
  const latest = useLatest();
  const rows = shallowRef<Row[]>([]) as Ref<Row[]>;
  /** As the server counts them; none while no count has come for what stands on the screen. */
  const total = ref<number>();
  const more = ref(false);
  const busy = ref<'first' | 'next'>();
  /** What the latest request asked for has not come: page 1, so that what is shown may be old, or the next one. */
  const failed = ref<'first' | 'next'>();
  /** Of the rows shown. */
  const query = shallowRef<Query>();
  /** Page 1 of another query has been asked for. */
  const renewed = ref(false);
  let pageNo = 0;
  /** Rows taken out of the pages that have come: what follows has moved up by so many on the server. */
  let gone = 0;
  /** Changes known while a page is on its way, which the server may have read before them. */
  const changes = new Map<string, Partial<Row>>();

  /** The next page, or the beginning of the list up to that one. */
  async function load(page: number, first: boolean): Promise<boolean> {
    const isLatest = latest.begin();
    const tell = failureToast();
    const goneBefore = gone;
    busy.value = first ? 'first' : 'next';
    // Until others have come the rows are old, and look so.
    if (failed.value === 'next' || rows.value.length === 0) failed.value = undefined;
    changes.clear();
    const asked = first ? options.query() : query.value!;
    if (first) renewed.value = !isSameQuery(asked, query.value);
    if (first && renewed.value && options.emptyOn === 'load') clear();
    let reply: ListReply<Row>;
    try {
      const part = first ? { pageNo: 1, pageSize: page * pageSize } : { pageNo: page, pageSize };
      const fetch = () => options.fetch({ ...asked, ...part });
      // The user goes on reading the rows that are there.
      reply = await (first && !options.quiet ? fetch() : inBackground(fetch));
      // What holds no records is no page that has come.
      if (reply.success) recordsOf(reply.result);
    } catch {
      return isLatest() && fail(first, options.failed, tell);
    }
    if (!isLatest()) return false;
    if (!reply.success) {
      if (first && renewed.value && options.emptyOn) clear();
      return fail(first, options.refused && (reply.message || options.refused), tell);
    }
    gone -= goneBefore;
    show(reply, asked, page, first);
    return true;
  }

  function show(reply: ListReply<Row>, asked: Query, page: number, first: boolean): void {
    const records = recordsOf(reply.result).map((row) => (changes.has(idOf(row)) ? { ...row, ...changes.get(idOf(row)) } : row));
    const former = renewed.value ? undefined : rows.value;
    rows.value = first ? records : appended(rows.value, records);
    total.value = (Array.isArray(reply.result) ? 0 : Number(reply.result?.total)) || 0;
    query.value = asked;
    // A long beginning may come shorter than it was asked for.
    pageNo = first ? Math.min(page, Math.max(Math.ceil(records.length / pageSize), 1)) : page;
    const count = first ? records.length - (pageNo - 1) * pageSize : records.length;
    more.value = hasMore({ count, pageNo, pageSize, total: total.value, loaded: rows.value.length });
    busy.value = undefined;
    failed.value = undefined;
    options.onPage?.(reply);
    if (first) options.onFirstPage?.(reply, asked, former);
  }

  function fail(first: boolean, text: string | undefined, tell: typeof toast): false {
    busy.value = undefined;
    failed.value = first ? 'first' : 'next';
    if (text) tell(text);
    return false;
  }

  function clear(): void {
    rows.value = [];
    total.value = undefined;
  }

  function expire(): void {
    if (!busy.value) failed.value = 'first';
  }

  function takeOut(id: Id): void {
    const left = rows.value.filter((row) => !isRow(row, id));
    gone += rows.value.length - left.length;
    rows.value = left;
  }

  return {
    rows,
    total,
    failed: computed(() => failed.value),
    /** What the rows were asked for with, whatever is typed meanwhile. List pages give it to nobody without a look: see `useListPage`. */
    query: computed(() => query.value),
    /** Page 1 is on its way. */
    loading: computed(() => busy.value === 'first'),
    loadingMore: computed(() => busy.value === 'next'),
    /** The rows are those of before: others have been asked for, or page 1 has failed. */
    outdated: computed(() => rows.value.length > 0 && (failed.value === 'first' || (busy.value === 'first' && renewed.value))),
    /** The last page has come. */
    ended: computed(() => !more.value && !busy.value && !failed.value && rows.value.length > 0),
    /** From the beginning: page 1, or as many as hold the first `reach` rows. */
    reload: (reach = 0) => load(Math.max(Math.ceil(reach / pageSize), 1), true),
    async loadMore(): Promise<void> {
      // After a failed page 1 the rows are no beginning of what was asked for.
      if (!more.value || rows.value.length === 0 || busy.value || failed.value === 'first') return;
      // After rows have gone, the next one stands on a page that came before.
      await load(Math.max(pageNo - Math.ceil(gone / pageSize), 0) + 1, false);
    },
    /** Shows a saved change without asking for the list again. */
    patch(id: Id, change: Partial<Row>): void {
      if (busy.value) changes.set(String(id), { ...changes.get(String(id)), ...change });
      rows.value = rows.value.map((row) => (isRow(row, id) ? { ...row, ...change } : row));
    },
    remove: takeOut,
    /**
     * Brings one row up to date where it stands, so that a saved card stays under the user's eyes.
     * `only` narrows the query to it. False when the row has left the list.
     */
    async refreshRow(id: Id, only: Partial<Query>): Promise<boolean> {
      const asked = query.value;
      if (!asked) return true;
      const fetch = () => options.fetch({ ...asked, ...only, pageNo: 1, pageSize: 1 });
      const reply = await inBackground(fetch).catch(() => undefined);
      if (!isSameQuery(asked, query.value)) return true;
      if (!reply?.success) {
        expire();
        return true;
      }
      const current = recordsOf(reply.result).find((row) => isRow(row, id));
      if (current && busy.value) changes.set(String(id), current);
      if (current) rows.value = rows.value.map((row) => (isRow(row, id) ? current : row));
      else takeOut(id);
      return current !== undefined;
    },
    /** Shows a first page that came by another way; the next ones are asked for with this query. */
    showFound(reply: ListReply<Row>, query: Query): void {
      latest.cancel();
      gone = 0;
      show(reply, query, 1, true);
    },
    /** A row has changed, and nobody knows how: what is shown may be old. */
    expire,
    /** Before a list of another kind takes this one's place. */
    clear,
    /** Drops what is on its way. */
    cancel(): void {
      latest.cancel();
      busy.value = undefined;
    },
  };
}

export type PagedList<Row, Query extends object = object> = ReturnType<typeof usePagedList<Row, Query>>;
