import { computed, ref, shallowRef, type Ref } from 'vue';
import { toast } from '@/platform/notices';
import { recordsOf } from '@/utils/records';
import type { ListReply } from '@/utils/request';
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

export interface PagedListOptions<Row, Query extends object> {
  fetch: (
    query: Query & { pageNo: number; pageSize: number },
  ) => Promise<ListReply<Row>>;
  /** Read when page 1 is asked for; the next pages use the same. */
  query: () => Query;
  pageSize?: number;
  hasMore?: (page: LoadedPage) => boolean;
  /** Rows that the user must not see under a new query: emptied before the reply, or only when page 1 is refused. */
  emptyOn?: 'load' | 'refusal';
  /** Shown after the server's own message, when it refuses. */
  refused?: string;
  /** Shown when no good reply came; the request client has spoken before. */
  failed?: string;
  /** Page 1 has been applied. */
  onFirstPage?: (reply: ListReply<Row>) => void;
}

/**
 * A list that loads page by page. Only the newest request changes anything, the page number
 * moves only when its page has come, and old rows stay until the new ones are there.
 */
export function usePagedList<Row, Query extends object>(options: PagedListOptions<Row, Query>) {
  const { pageSize = 20, hasMore = fullPage } = options;
  const latest = useLatest();
  const rows = shallowRef<Row[]>([]) as Ref<Row[]>;
  const total = ref(0);
  const more = ref(false);
  const busy = ref<'first' | 'next'>();
  /** The latest request for a first page failed: what is shown may be old or missing. */
  const failed = ref(false);
  /** Of the rows shown: a next page belongs to them even when a newer page 1 has failed. */
  let query: Query;
  let pageNo = 0;

  async function load(page: number): Promise<boolean> {
    const isLatest = latest.begin();
    const first = page === 1;
    busy.value = first ? 'first' : 'next';
    const asked = first ? options.query() : query;
    if (first && options.emptyOn === 'load') rows.value = [];
    let reply: ListReply<Row>;
    try {
      reply = await options.fetch({ ...asked, pageNo: page, pageSize });
    } catch {
      return isLatest() && fail(first, options.failed);
    }
    if (!isLatest()) return false;
    if (!reply.success) {
      if (first && options.emptyOn) rows.value = [];
      return fail(first, options.refused && (reply.message || options.refused));
    }
    show(reply, asked, page);
    return true;
  }

  function show(reply: ListReply<Row>, asked: Query, page: number): void {
    const first = page === 1;
    const records = recordsOf(reply.result);
    rows.value = first ? records : [...rows.value, ...records];
    total.value = (Array.isArray(reply.result) ? 0 : Number(reply.result?.total)) || 0;
    query = asked;
    pageNo = page;
    more.value = hasMore({ count: records.length, pageNo, pageSize, total: total.value, loaded: rows.value.length });
    busy.value = undefined;
    failed.value = false;
    if (first) options.onFirstPage?.(reply);
  }

  function fail(first: boolean, text: string | undefined): false {
    busy.value = undefined;
    if (first) failed.value = true;
    if (text) toast(text);
    return false;
  }

  return {
    rows,
    total,
    failed,
    /** Page 1 is on its way. */
    loading: computed(() => busy.value === 'first'),
    loadingMore: computed(() => busy.value === 'next'),
    /** The last page has come. */
    ended: computed(() => !more.value && !busy.value && rows.value.length > 0),
    reload: () => load(1),
    async loadMore(): Promise<void> {
      if (more.value && rows.value.length > 0 && !busy.value) await load(pageNo + 1);
    },
    /** Shows a first page that came by another way; the next ones are asked for with this query. */
    showFound(reply: ListReply<Row>, query: Query): void {
      latest.cancel();
      show(reply, query, 1);
    },
    /** Drops what is on its way. */
    cancel(): void {
      latest.cancel();
      busy.value = undefined;
    },
  };
}
