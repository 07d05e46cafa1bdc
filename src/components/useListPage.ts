/**
 * A list page as one object: search line, filter, rows, selection and dialogs, drawn by `ListPage`.
 *
 *   const page = useListPage({
 *     fetch: listProjects,
 *     filter: useFilter(filterFields, { draft: true }),
 *     searchField: 'name',
 *     refused: '加载失败',
 *   });
 *   useEntry({ shown: page.refresh });
 *   <ListPage :page="page" :drawer="filterLayout" search-hint="搜索名称" empty="暂无项目">…
 *
 * What an action, an export or a payout touches is what is ticked on the screen, or the query that search line, tabs and
 * chips name and whose first page has come: never both, or ticked rows that have changed since would fall out. So nobody
 * gets a query but from `requireTarget` and `requireQuery`, which tell the user why there is none.
 *
 * What has changed rows shows the list anew: `settle` after a row's own button (`forRow` where a batch shares its code),
 * so that the ticks stay and no other row comes under the next tap, `reload` after a batch, `refresh` for all else.
 */
import { computed, reactive, ref, shallowRef, watch, type Ref } from 'vue';
import type { Id } from '@/api/values';
import { useDialogs, type Dialogs } from '@/composables/useDialogs';
import type { OptionSource } from '@/composables/useOptions';
import { isSameQuery, usePagedList } from '@/composables/usePagedList';
import { usePlaces } from '@/composables/usePlaces';
import { useSelection, type SelectionOptions } from '@/composables/useSelection';
import { toast } from '@/platform/notices';
import { inBackground, loadAgain } from '@/utils/request';
import type { Filter, FilterQuery } from './filter/useFilter';

/** What stands above the rows beside the filter: typed texts, picked days, tabs. */
interface SearchLine {
  /** The search box. */
  keyword: string;
}

/** What an action works on, taken when it begins: whatever is ticked, searched for or reloaded later, it touches what its dialog named. */
export interface ListTarget<Row, Query> {
  /** Those of the ticked rows; none: all that the query finds. */
  readonly ids: readonly Id[];
  /** The ids are those of the whole result. */
  readonly whole: boolean;
  /** Of the rows on the screen; there is none beside ids. */
  readonly query?: Query;
  /** The loaded ones among the ticked rows; of a whole result there may be more. */
  readonly loaded: readonly Row[];
}

type PagedOptions<Row, Query extends object> = Parameters<typeof usePagedList<Row, Query>>[0];

interface ListPageOptions<Row extends { id: Id }, Query extends object, Line extends SearchLine>
  extends Omit<PagedOptions<Row, Query>, 'query'> {
  /** The query of what was searched for last: texts without blanks around them, and what the filter asks for. Else that of the filter alone. */
  readonly query?: (line: Line, filtered: FilterQuery) => Query;
  readonly filter?: Filter;
  /** The search box stands for this field of the filter: what is typed counts once it is searched for, and the box follows the field. */
  readonly searchField?: string;
  /** The search line at the start; only the box unless given. */
  readonly line?: Line;
  /** Before a search: puts the search line into order, or refuses it with a text. Then nothing changes. */
  readonly check?: (line: Line) => string | undefined;
  /** Called with the query while page 1 is on its way: for sums. */
  readonly beside?: (query: Query) => unknown;
  /** Those that failed are asked for again with page 1. */
  readonly sources?: readonly OptionSource[];
  readonly selection?: Omit<SelectionOptions<Row>, 'wholeIds'> & {
    /** The ids of all that the query finds; none when the server or a limit refuses, which it tells by itself. */
    readonly wholeIds?: (query: Query) => Promise<readonly Id[] | undefined>;
  };
  /** The rows as they show, where that is not as they came. */
  readonly shown?: (rows: Ref<Row[]>) => Readonly<Ref<Row[]>>;
  /** Where the filter has dialogs of its own. */
  readonly dialogs?: Dialogs;
}

/** So many rows come again at once; of a longer list only its beginning, as far as something is ticked or was dealt with. */
const mostAgain = 200;
/** New rows may have pushed those down by so many. */
const spareRows = 10;

const trimmed = <Line extends SearchLine>(line: Line): Line =>
  Object.fromEntries(Object.entries(line).map(([key, value]) => [key, typeof value === 'string' ? value.trim() : value])) as Line;

export function useListPage<Row extends { id: Id }, Query extends object = object, Line extends SearchLine = SearchLine>(
  options: ListPageOptions<Row, Query, Line>,
) {
  const { filter, searchField, check, beside, sources = [] } = options;
  const startLine = { keyword: '', ...options.line };
  const line = reactive({ ...startLine }) as Line;
  const searched = shallowRef(trimmed(line));
  /** Each new one begins at its top. */
  const starts = ref(0);

  const queryOf = (asked: Line): Query => {
    const filtered = filter?.query() ?? {};
    return options.query ? options.query(asked, filtered) : (filtered as Query);
  };

  /** Rows that may have been changed: the reply to it was lost. */
  const doubtful = new Set<string>();

  const { query, reload: loadFirst, ...pages } = usePagedList<Row, Query>({
    ...options,
    query: () => queryOf(searched.value),
    onFirstPage(reply, asked, former) {
      // A full page doesn't tell whether it is the last one; the server's count does.
      if (former) selection.keepShown(former, pages.ended.value || pages.rows.value.length === pages.total.value);
      else {
        // What was ticked meanwhile goes with its list.
        selection.clear();
        starts.value++;
      }
      doubtful.clear();
      options.onFirstPage?.(reply, asked, former);
    },
  });
  /** A filter was changed and left without "确定": its chips name other rows than stand here. A text that is still being typed is no search yet. */
  const filterChanged = computed(() => !pages.loading.value && query.value !== undefined && !isSameQuery(queryOf(searched.value), query.value));
  const list = {
    ...pages,
    rows: options.shown?.(pages.rows) ?? pages.rows,
    /** A changed row stays where the user left it, also when it no longer belongs to the list. */
    refreshRow(id: Id, only: Partial<Query>): Promise<boolean> {
      places.keep(id);
      return pages.refreshRow(id, only);
    },
    outdated: computed(() => pages.outdated.value || filterChanged.value),
  };

  const places = usePlaces(list.rows, (id) => selection.drop(id));

  if (searchField) {
    const { values, resets } = filter!;
    watch([() => values[searchField], resets], ([value]) => (line.keyword = String(value ?? '')), { flush: 'sync', immediate: true });
  }

  function requireQuery(): Query | undefined {
    if (list.loading.value) toast('列表加载中，请稍候');
    else if (list.failed.value === 'first' || !query.value) toast('列表加载失败，请重新查询');
    else if (filterChanged.value) toast('筛选条件已改变，请先查询');
    else return { ...query.value };
    return undefined;
  }

  const { wholeIds, ...selectionOptions } = options.selection ?? {};
  const selection = useSelection<Row>(list.rows, {
    ...selectionOptions,
    wholeIds: wholeIds && (async () => {
      const asked = requireQuery();
      return asked && wholeIds(asked);
    }),
  });

  /** How many rows come again: the user goes on where they were. */
  function rowsAgain(): number {
    const rows = list.rows.value;
    // Ticks that go on below the rows don't hang on them.
    const ticksEnd = selection.loaded.value.length === selection.ids.value.length;
    const needed = rows.map(({ id }) => places.isKept(id) || (ticksEnd && selection.has(id))).lastIndexOf(true) + 1;
    return Math.max(needed && needed + spareRows, rows.length <= mostAgain ? rows.length : 0);
  }

  async function load(anew: boolean): Promise<boolean> {
    for (const source of sources) if (source.state.value === 'failed') void source.load();
    const asked = queryOf(searched.value);
    const { length } = list.rows.value;
    const reach = anew || !isSameQuery(asked, query.value) ? 0 : rowsAgain();
    const loading = anew ? loadFirst(reach) : loadAgain(() => (query.value ? inBackground(() => loadFirst(reach)) : loadFirst(reach)));
    beside?.(asked);
    const loaded = await loading;
    // At the end of a list that was longer, nobody could scroll for more.
    if (loaded && (anew || (list.rows.value.length < length && !list.ended.value))) starts.value++;
    return loaded;
  }

  /** What was searched for again, with nothing selected: after an action that has changed rows. */
  function reload(anew = false): Promise<boolean> {
    selection.clear();
    places.clear();
    return load(anew);
  }

  /** The same with all that is ticked, which stays so as long as the list has it: whenever the page shows again, and after a lost reply. */
  function refresh(): Promise<boolean> {
    places.clear();
    return load(false);
  }

  /** The same after what rows' own buttons have done. Where one has left the list, nothing moves into its place: see `usePlaces`. */
  function settle(...ids: readonly Id[]): void {
    ids.forEach(places.keep);
    void load(false);
  }

  /** Whether the search line can be searched for; else the user is told why not. */
  function requireLine(): boolean {
    const refusal = check?.(line);
    if (refusal) toast(refusal);
    return !refusal;
  }

  return {
    line,
    /** As it was at the start: `search(resetLine)`. */
    resetLine: (): void => void Object.assign(line, startLine),
    /** Only pages that give one read it. */
    filter: filter as Filter,
    list,
    places,
    filterChanged,
    selection,
    dialogs: options.dialogs ?? useDialogs(),
    starts,
    requireLine,
    requireQuery,
    /** What is ticked, or else all that the list was asked for. */
    requireTarget(): ListTarget<Row, Query> | undefined {
      const ids = selection.ids.value;
      if (ids.length > 0) return { ids, whole: selection.mode.value === 'whole', loaded: selection.loaded.value };
      const asked = requireQuery();
      return asked && { ids, whole: false, query: asked, loaded: [] };
    },
    /** What the user asks for now, from its start; `change` is what he has changed of it. Nothing changes while the search line is refused. */
    async search(change?: () => unknown): Promise<void> {
      if (!requireLine()) return;
      change?.();
      // Only a search of its own takes a text that stands for a filter field; beside any other the box says what counts.
      if (searchField && change) line.keyword = String(filter!.values[searchField] ?? '');
      searched.value = trimmed(line);
      if (searchField) filter!.values[searchField] = searched.value.keyword;
      await reload(true);
    },
    reload: () => reload(),
    refresh,
    settle,
    /** After a change without a reply: shows what stands. */
    doubt(ids: readonly Id[]): void {
      for (const id of ids) doubtful.add(String(id));
      settle(...ids);
    },
    /** Before a dialog that writes the whole row back: over an old one it would undo what was saved. */
    requireKnown(id: Id): boolean {
      if (!doubtful.has(String(id))) return true;
      toast('列表加载中，请稍候');
      if (!list.loading.value) void refresh();
      return false;
    },
    toTop: (): void => void starts.value++,
  };
}

/** What `ListPage` and the actions of lists need of a page. */
export type AnyListPage = Pick<ReturnType<typeof useListPage<any, any, any>>, 'line' | 'list' | 'places' | 'filterChanged' | 'dialogs' | 'starts' | 'requireLine' | 'search' | 'refresh'> & {
  readonly filter?: Filter;
  readonly reload: () => Promise<unknown>;
};
