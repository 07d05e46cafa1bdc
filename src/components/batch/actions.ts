/**
 * What can be done with the selected rows of a list. Every entry of a batch menu is a function of
 * the list's page: it tests the right, takes the ids that are selected now and works on them,
 * whatever is ticked or searched for later. After a success the selection is gone and the list new; after a lost reply
 * the list shows what stands, and the selection is there for another try.
 *
 * Each row keeps what nobody has filled in: a `BatchForm` begins empty, `restStays` is its note, `filledIn` makes what
 * is sent, and where an empty field clears something `askToClear` is the question before it.
 */
import type { Component } from 'vue';
import type { Id } from '@/api/values';
import { valueOf, type FormRow, type Of } from '@/components/form/rows';
import { ask, showOverlay, toast, type Question } from '@/platform/notices';
import { hasPermission, requirePermission, type NamedPermission } from '@/utils/permissions';
import type { ResponseEnvelope } from '@/utils/request';
import { useAction, type ActionOptions } from '@/composables/useAction';
import type { Dialogs } from '@/composables/useDialogs';
import type { Selection } from '@/composables/useSelection';

/** What batch actions need of a page. */
interface BatchPage {
  readonly selection: Selection;
  readonly dialogs: Dialogs;
  /** Page 1 again, with nothing selected. */
  readonly reload: () => unknown;
  /** The same; what is selected stays so. */
  readonly refresh: () => unknown;
  /** What the rows are, as in "请选择产品" and "已选 3 个产品". */
  readonly noun: readonly [counter: string, noun: string];
  /** Told while nothing is selected, in place of "请选择产品". */
  readonly noneSelected?: string;
}

type Run<Page> = (page: Page) => unknown;
type Loader<Dialog> = () => Promise<{ default: Dialog }>;

/** The ids that are selected now, or none after asking for some. */
export function selectedIds({ selection, noun, noneSelected = `请选择${noun[1]}` }: BatchPage): readonly Id[] {
  const ids = selection.ids.value;
  if (ids.length === 0) toast(noneSelected);
  return ids;
}

export const forSelected =
  <Page extends BatchPage>(permission: NamedPermission | undefined, act: (page: Page, ids: readonly Id[]) => unknown): Run<Page> =>
  (page) => {
    if (!requirePermission(permission)) return;
    const ids = selectedIds(page);
    if (ids.length > 0) act(page, ids);
  };

/**
 * The record of every selected order as it stands now, among those that are fetched. Nothing, after telling why, when
 * one is missing.
 */
export async function currentOrders<Order extends { id?: unknown }>(
  ids: readonly Id[],
  fetch: () => Promise<readonly Order[]>,
  failed: string,
  title?: string,
): Promise<readonly Order[] | undefined> {
  const hide = showOverlay(title);
  try {
    const wanted = new Set(ids.map(String));
    const found = (await fetch()).filter(({ id }) => wanted.has(String(id)));
    if (found.length === wanted.size) return found;
    toast('部分订单已有变化，请重新查询后再选择');
  } catch (error) {
    toast((error as { message?: string }).message || failed);
  } finally {
    hide();
  }
  return undefined;
}

/** The page as a row's own button sees it: what it changes shows where it stands, and all other ticks stay. */
export function forRow<Page extends Pick<BatchPage, 'reload' | 'refresh'> & { settle: (id: Id) => void }>(page: Page, id: Id): Page {
  const settle = () => page.settle(id);
  return { ...page, reload: settle, refresh: settle };
}

/** After a dialog that changes rows, whether it did or nobody knows. */
export function showOutcome({ reload, refresh }: Pick<BatchPage, 'reload' | 'refresh'>, outcome: unknown): void {
  if (outcome) void (outcome === 'lost' ? refresh() : reload());
}

/** The same for a change that `useAction` makes of a list's rows. */
export const showsOutcome = {
  lost: ({ refresh }: Pick<BatchPage, 'refresh'>) => void refresh(),
  after: (_: unknown, { reload }: Pick<BatchPage, 'reload'>) => void reload(),
};

/** For one that takes rows out of the list, from their own button, too. */
export const showsRemoval = {
  ...showsOutcome,
  after(_: unknown, { selection, reload }: Pick<BatchPage, 'selection' | 'reload'>, ids: readonly Id[]): void {
    selection.drop(...ids);
    void reload();
  },
};

/** For what covers the selected rows, or without any all that the list was asked for. */
export const withTarget =
  <Page extends { requireTarget: () => Target | undefined }, Target>(act: (target: Target, page: Page) => unknown): Run<Page> =>
  (page) => {
    const target = page.requireTarget();
    return target && act(target, page);
  };

/** For what covers all that the list was asked for, whatever is selected. */
export const withQuery =
  <Page extends { requireQuery: () => Query | undefined }, Query>(act: (query: Query, page: Page) => unknown): Run<Page> =>
  (page) => {
    const query = page.requireQuery();
    return query && act(query, page);
  };

/** The same where the server takes no selection: whoever has ticked rows, and would expect only these, is asked first. */
export const withWholeResult = <Page extends { requireQuery: () => Query | undefined; selection: Selection }, Query>(act: (query: Query, page: Page) => unknown): Run<Page> =>
  withQuery(async (query: Query, page: Page) => {
    const { length: count } = page.selection.ids.value;
    const question = { title: '包含全部查询结果', content: `这里处理查询出的全部数据，不限于已选的 ${count} 项。是否继续？`, confirmText: '继续' };
    if (count === 0 || (await ask(question))) await act(query, page);
  });

/** Opens a dialog for the given rows; its frame says how many. */
export async function openForIds<Dialog extends Component>(
  page: BatchPage,
  ids: readonly Id[],
  load: Loader<Dialog>,
  more: object = {},
): Promise<void> {
  const props = { ids, subtitle: `已选 ${ids.length} ${page.noun.join('')}`, ...more };
  showOutcome(page, await page.dialogs.open(load as Loader<Component>, props as never));
}

/** A dialog that gets `ids`. */
export const dialogForSelected = <Dialog extends Component>(permission: NamedPermission | undefined, load: Loader<Dialog>) =>
  forSelected(permission, (page, ids) => openForIds(page, ids, load));

export interface AskedChange<Page> extends Pick<ActionOptions<[], unknown>, 'done' | 'doneByServer' | 'refused'> {
  readonly permission?: NamedPermission;
  /** What about the rows keeps them from being changed. Called at once, while what is selected is what was tapped for. */
  readonly check?: (page: Page, ids: readonly Id[]) => string | undefined | Promise<string | undefined>;
  readonly question: Of<readonly Id[], Question>;
  readonly call: (ids: readonly Id[]) => Promise<ResponseEnvelope>;
}

/** One question and one call; the question may name what is changed. */
export function askedChange<Page extends BatchPage>({ permission, check, question, call, ...texts }: AskedChange<Page>): Run<Page> {
  const { run } = useAction<[Page, readonly Id[]]>({
    check,
    question: (_, ids) => valueOf(question, ids),
    call: (_, ids) => call(ids),
    doneByServer: true,
    ...texts,
    lost: (page) => page.refresh(),
    after(_, page) {
      page.selection.end();
      void page.reload();
    },
  });
  return forSelected(permission, run);
}

type BatchValues = Record<string, string>;

/** The note under a form of several fields, of which each row keeps those that are left empty. */
export const restStays = '不填的项不会修改。';

/** Where what is left empty takes something away from every selected row. */
export const askToClear = (what: string, content: string): Question => ({ title: `确认清空${what}？`, content: `${content}，是否继续？`, confirmText: '确认清空', danger: true });

/** A small form: rows, start values and the call that takes them. */
export interface BatchForm<Values extends object = BatchValues> {
  readonly title: string;
  /** What the number of rows is called under the title, or the whole line; "已选" with the rows' noun unless given. */
  readonly counted?: string | ((count: number) => string);
  readonly note?: string;
  readonly permission?: NamedPermission;
  /** A further right, tested once rows are selected, and what is told without it. */
  readonly column?: readonly [code: string, refusal: string];
  readonly rows: readonly FormRow<Values>[];
  /** Holds nothing that the user has not filled in, unless it is for one row and begins with what that has. */
  readonly start: () => Values;
  /** Asked first, where it gives one. */
  readonly question?: (values: Values, count: number) => Question | undefined;
  readonly send: (ids: readonly Id[], values: Values) => Promise<ResponseEnvelope>;
  readonly done?: string;
  /** The server's own message comes before `done`, unless this says no. */
  readonly doneByServer?: boolean;
  readonly refused?: string;
  /** Told when no good reply came. */
  readonly failed?: string;
  readonly submitText?: string;
  readonly busyText?: string;
}

export const openForm = <Values extends object>(page: BatchPage, ids: readonly Id[], form: BatchForm<Values>): Promise<void> =>
  openForIds(page, ids, () => import('./BatchFormDialog.vue'), {
    form,
    ...(form.counted && { subtitle: typeof form.counted === 'string' ? `${form.counted} ${ids.length}` : form.counted(ids.length) }),
  });

export const formForSelected = <Values extends object>(form: BatchForm<Values>): Run<BatchPage> =>
  forSelected(form.permission, (page, ids) => {
    if (form.column && !hasPermission(form.column[0])) toast(form.column[1]);
    else void openForm(page, ids, form);
  });
