import { computed, ref, shallowRef, watch, type Ref } from 'vue';
import type { Id } from '@/api/values';
import { toast } from '@/platform/notices';
import { useLatest } from './useLatest';

export interface SelectionOptions<Row> {
  /** Rows that can't be ticked belong to no selection. */
  selectable?: (row: Row) => boolean;
  /** So many of the shown rows were in the whole result and can't be ticked. */
  excluded?: (count: number) => void;
  /** Rows that have left the list, or can't be ticked any more, are no longer ticked. */
  onlyShown?: boolean;
  /** Whether rows that load later belong to a selected page. Otherwise they end that mode, and the others stay ticked. */
  pageGrows?: boolean;
  /** A page joins what is ticked already and leaves the rest when it is unticked; it is no mode of its own. */
  pageJoins?: boolean;
  /** The ids of the whole result; none when the server or a limit refuses, which it tells by itself. */
  wholeIds?: () => Promise<readonly Id[] | undefined>;
  /** They have come in time, and are selected. */
  wholeSelected?: (count: number) => void;
  /** There are no boxes until `start` and after `end`; emptied by a search, the selection goes on. */
  onDemand?: boolean;
}

const textsOf = (list: readonly { id: Id }[]): ReadonlySet<string> => new Set(list.map(({ id }) => String(id)));

/**
 * Ticked rows of a list: single ones, the loaded page, or the whole result. Ids are compared as
 * texts and travel as they came. A dialog keeps the ids of its opening, whatever is ticked later.
 */
export function useSelection<Row extends { id: Id }>(rows: Readonly<Ref<readonly Row[]>>, options: SelectionOptions<Row> = {}) {
  const { selectable = () => true, pageGrows = true, pageJoins = false, onDemand = false } = options;
  const ticked = shallowRef<readonly Id[]>([]);
  const mode = ref<'rows' | 'page' | 'whole'>('rows');
  const started = ref(false);
  /** The ids of the whole result are on their way. */
  const loading = ref(false);
  const latest = useLatest();
  const idsOfRows = () => rows.value.filter(selectable).map((row) => row.id);
  const ids = computed<readonly Id[]>(() => (mode.value === 'page' && pageGrows ? idsOfRows() : ticked.value));
  const texts = computed(() => new Set(ids.value.map(String)));
  const pageTicked = computed(() => {
    const page = idsOfRows();
    return mode.value === 'page' || (pageJoins && page.length > 0 && page.every((id) => texts.value.has(String(id))));
  });

  /** Whatever is still on its way belongs to a selection that is over. */
  function set(next: readonly Id[], nextMode: 'rows' | 'page' | 'whole' = 'rows'): void {
    latest.cancel();
    loading.value = false;
    ticked.value = next;
    mode.value = nextMode;
  }
  /** Those that are not known to be barred from it. */
  function free(found: readonly Id[]): readonly Id[] {
    const barred = textsOf(rows.value.filter((row) => !selectable(row)));
    return barred.size > 0 ? found.filter((id) => !barred.has(String(id))) : found;
  }
  // Of a whole result some come up only when the list goes on.
  watch(rows, () => (ticked.value = free(ticked.value)), { flush: 'sync' });
  const without = (id: Id): readonly Id[] => ids.value.filter((other) => String(other) !== String(id));

  /**
   * Unticks what has left the list now that others stand in place of the `former` rows. Unless they are `all` that there
   * are, new ones may have pushed the last of them down, to where a whole result goes on: these stay, unless none is left here.
   */
  function keepShown(former: readonly Row[], all: boolean): void {
    const before = mode.value === 'page' && pageGrows ? former.filter(selectable).map(({ id }) => id) : ticked.value;
    const known = textsOf(former);
    const shown = textsOf(rows.value.filter(selectable));
    const last = String(rows.value.at(-1)?.id);
    const end = former.findIndex(({ id }) => String(id) === last) + 1 || former.length;
    const gone = textsOf(former.slice(0, end));
    const left = before.filter((id) => shown.has(String(id)) || !(all || gone.has(String(id))));
    const isOver = before.some((id) => known.has(String(id))) && !left.some((id) => shown.has(String(id)));
    ticked.value = isOver ? [] : left;
    // With others in it the page or the result is no longer selected as a whole: nobody has ticked those.
    const now = new Set(ticked.value.map(String));
    if (now.size === 0 || [...shown].some((id) => !now.has(id))) mode.value = 'rows';
  }
  if (options.onlyShown) watch(rows, (_, former) => mode.value === 'rows' && keepShown(former, true));
  if (!pageGrows) watch(() => rows.value.length, () => mode.value === 'page' && (mode.value = 'rows'));

  return {
    ids,
    mode: computed(() => mode.value),
    loading: computed(() => loading.value),
    pageJoins,
    pageTicked,
    active: computed(() => (onDemand ? started.value : ids.value.length > 0 || mode.value !== 'rows')),
    has: (id: Id): boolean => texts.value.has(String(id)),
    /** Those of the shown rows that are ticked; of a whole result there may be more. */
    loaded: computed(() => rows.value.filter(({ id }) => texts.value.has(String(id)))),
    toggle(id: Id): void {
      // Every box of a selected page is ticked, so a tap can only untick.
      set(texts.value.has(String(id)) ? without(id) : [...ids.value, id]);
    },
    togglePage(): void {
      const page = idsOfRows();
      if (pageJoins) {
        const others = ticked.value.filter((id) => !page.some((other) => String(other) === String(id)));
        set(pageTicked.value ? others : [...ticked.value, ...page.filter((id) => !texts.value.has(String(id)))]);
      } else if (mode.value === 'page') set([]);
      else set(page, 'page');
    },
    selectWhole: options.wholeIds && (async (): Promise<void> => {
      const isLatest = latest.begin();
      loading.value = true;
      const found = await options.wholeIds!().catch(() => undefined);
      if (!isLatest()) return;
      loading.value = false;
      if (!found) return;
      const left = free(found);
      set(left, left.length > 0 ? 'whole' : 'rows');
      options.wholeSelected?.(left.length);
      if (left.length < found.length) options.excluded?.(found.length - left.length);
    }),
    /** The list has come again: what it no longer shows is not selected any more. */
    keepShown,
    /** For rows that are gone. */
    drop(...gone: readonly Id[]): void {
      const former = new Set(gone.map(String));
      const left = ids.value.filter((id) => !former.has(String(id)));
      if (left.length === ids.value.length) return;
      ticked.value = left;
      if (mode.value === 'page') mode.value = 'rows';
    },
    clear: (): void => set([]),
    start(): void {
      if (rows.value.length === 0) return toast('暂无数据');
      set([]);
      started.value = true;
    },
    end(): void {
      set([]);
      started.value = false;
    },
  };
}

export type Selection = ReturnType<typeof useSelection<{ id: Id }>>;
