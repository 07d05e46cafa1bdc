/*
 * Drives `usePagedList` with replies that the tests control, so that requests can overlap, fail,
 * be refused or arrive after the rows have changed. Where `scriptedList` is used, each request
 * lands in `asked` in the order it was sent, and a test settles it by index. The indexes are read
 * straight after `reload`, `loadMore` or `refreshRow`, so a call that sent one request more or
 * fewer would shift those that follow. Other tests answer from a small array standing for the
 * server, and the last one calls the `belowTotal` rule directly.
 */
import { expect, test, vi } from 'vitest';
import type { PageResult, ResponseEnvelope } from '@/utils/request';
import { belowTotal, usePagedList } from './usePagedList';

type Row = number | { id: number; price: number };
type Reply = ResponseEnvelope<PageResult<Row>>;

/** A list whose replies the test gives, in any order. */
function scriptedList(options: { emptyOn?: 'load' | 'refusal' } = {}) {
  const asked: { query: object; answer: (records: Row[], total?: number) => void; refuse: () => void; fail: () => void }[] = [];
  const filter = { name: 'a' };
  const list = usePagedList<Row, { name: string }>({
    fetch: (query) =>
      new Promise<Reply>((resolve, reject) => {
        asked.push({
          query,
          // Without a total the list knows no count and the default `fullPage` decides: two
          // records promise another page, one ends the list.
          answer: (records, total = 0) => resolve({ success: true, result: { records, total } }),
          refuse: () => resolve({ success: false }),
          // A rejection reaches the `catch` of `load`, which never empties rows; only a refused
          // reply does, under `emptyOn`.
          fail: () => reject(new Error()),
        });
      }),
    // A copy, because the list keeps the object as the query of its rows. With `filter` itself, a
    // later change of the name would alter that query too, and no reload would look like a new
    // one.
    query: () => ({ ...filter }),
    pageSize: 2,
    ...options,
  });
  return { list, asked, filter };
}

test('an overtaken reply changes neither rows nor busy flags', async () => {
  const { list, asked, filter } = scriptedList();
  void list.reload();
  filter.name = 'b';
  const second = list.reload();
  asked[0]!.answer([1, 2]);
  // The flag now belongs to the second request. The overtaken reply returns before `show`, which
  // would have put in its rows and reset the flag.
  await vi.waitFor(() => expect(list.loading.value).toBe(true));
  expect(list.rows.value).toEqual([]);
  asked[1]!.answer([3]);
  await second;
  expect(list.rows.value).toEqual([3]);
  expect(list.loading.value).toBe(false);
});

test('the next page keeps the query of page 1, and is asked for again after a failure', async () => {
  const { list, asked, filter } = scriptedList();
  const first = list.reload();
  asked[0]!.answer([1, 2]);
  await first;

  filter.name = 'typed but not searched for';
  // Either end sets `failed` to 'next' and leaves the page number at 1. Only a failed first page
  // blocks `loadMore`, so each round asks for page 2 again.
  for (const end of ['fail', 'refuse'] as const) {
    const next = list.loadMore();
    asked.at(-1)![end]();
    await next;
  }
  const next = list.loadMore();
  // One record where two were asked for is no full page, hence `ended` below.
  asked.at(-1)!.answer([3]);
  await next;

  const page2 = { name: 'a', pageNo: 2, pageSize: 2 };
  expect(asked.slice(1).map(({ query }) => query)).toEqual([page2, page2, page2]);
  expect(list.rows.value).toEqual([1, 2, 3]);
  expect(list.ended.value).toBe(true);
});

// The first reload always asks for 'a'. Name 'b' makes the second one a different query, and only
// then does `emptyOn` count; in the last case 'load' empties nothing because the query is the
// same.
test.each([
  ['kept', undefined, 'b', [1, 2]],
  ['emptied', 'refusal', 'b', []],
  ['kept, being those of the same query,', 'load', 'a', [1, 2]],
] as const)('after a refused first page the rows are %s as the list wants it', async (_, emptyOn, name, rows) => {
  const { list, asked, filter } = scriptedList({ emptyOn });
  const first = list.reload();
  asked[0]!.answer([1, 2]);
  await first;
  filter.name = name;
  const again = list.reload();
  asked[1]!.refuse();
  await again;
  expect(list.rows.value).toEqual(rows);
  expect(list.failed.value).toBe('first');
});

test('a record that comes again on the next page is shown once; a saved row changes in its place or goes', async () => {
  const orders = [{ id: 1, price: 5 }, { id: 2, price: 5 }, { id: 3, price: 5 }];
  // In order of use: page 1, page 2 with record 2 again, the refresh of row 1, and a refresh of
  // row 3 that finds only record 4.
  const answers = [orders.slice(0, 2), [{ id: 2, price: 6 }, orders[2]!], [{ id: 1, price: 7 }], [{ id: 4, price: 5 }]];
  const fetch = vi.fn((_query: object) => Promise.resolve({ success: true, result: answers.shift()! }));
  const list = usePagedList({ fetch, query: () => ({ status: '4' }) as { status: string; ids?: string }, pageSize: 2 });
  await list.reload();
  await list.loadMore();
  // Record 2 takes its old place with the new price 6, and only record 3 is added at the end.
  expect(list.rows.value.map(({ price }) => price)).toEqual([5, 6, 5]);

  // The text '1' finds the row with the number 1, as ids are compared as texts.
  expect(await list.refreshRow('1', { ids: '1' })).toBe(true);
  expect(fetch).toHaveBeenLastCalledWith({ status: '4', ids: '1', pageNo: 1, pageSize: 1 });
  expect(list.rows.value[0]).toEqual({ id: 1, price: 7 });
  expect(await list.refreshRow(3, { ids: '3' })).toBe(false);
  expect(list.rows.value.map(({ id }) => id)).toEqual([1, 2]);
});

test('no page is passed over after one that brought more than was asked for', async () => {
  const { list, asked } = scriptedList();
  const first = list.reload();
  // Five records would fill three pages of two, but the page number is held to the one page asked
  // for: min(1, 3) = 1, so page 2 follows and not page 4.
  asked[0]!.answer([1, 2, 3, 4, 5]);
  await first;
  void list.loadMore();
  expect(asked[1]!.query).toMatchObject({ pageNo: 2, pageSize: 2 });
});

test('a row that was brought up to date is not undone by a page that was on its way', async () => {
  const { list, asked } = scriptedList();
  const first = list.reload();
  asked[0]!.answer([{ id: 1, price: 5 }]);
  await first;
  const again = list.reload();
  const refreshed = list.refreshRow(1, {});
  // Index 2 is the refresh and index 1 the reload before it. As the reload is still under way, the
  // refreshed row is also noted as a change and laid over the older record, so 6 survives the 5
  // that comes last.
  asked[2]!.answer([{ id: 1, price: 6 }]);
  await refreshed;
  asked[1]!.answer([{ id: 1, price: 5 }]);
  await again;
  expect(list.rows.value).toEqual([{ id: 1, price: 6 }]);

  const lost = list.refreshRow(1, {});
  // With no page under way a lost refresh marks the list as failed at page 1: the row stays, but
  // may be old.
  asked[3]!.fail();
  await lost;
  expect(list.outdated.value).toBe(true);
});

test('no record is passed over when those before it have gone', async () => {
  const stored = Array.from({ length: 9 }, (_, index) => ({ id: index + 1 }));
  const fetch = ({ pageNo, pageSize }: { pageNo: number; pageSize: number }) =>
    Promise.resolve({ success: true, result: stored.slice((pageNo - 1) * pageSize, pageNo * pageSize) });
  const list = usePagedList({ fetch, query: () => ({}), pageSize: 2 });
  const remove = (id: number) => {
    stored.splice(stored.findIndex((row) => row.id === id), 1);
    list.remove(id);
  };
  await list.reload();
  remove(1);
  // One row has gone, so page 1 - 1 + 1 = 1 is asked for again. It now holds 2 and 3; record 2 is
  // already shown and only 3 is new. Page 2 would have begun at 4.
  await list.loadMore();
  expect(list.rows.value).toEqual([{ id: 2 }, { id: 3 }]);
  await list.loadMore();
  // Three rows gone span two pages of two: from page 2 the list steps back to 2 - 2 + 1 = 1, which
  // brings 5 and 6, and then goes on normally.
  for (const id of [2, 3, 4]) remove(id);
  while (!list.ended.value) await list.loadMore();
  expect(list.rows.value).toEqual(stored);
});

test('what was saved while a page was on its way is not undone by it', async () => {
  const answer: { now?: () => void } = {};
  const stored = [{ id: 1, state: 1 }, { id: 2, state: 1 }];
  const fetch = () => new Promise<{ success: true; result: typeof stored }>((resolve) => (answer.now = () => resolve({ success: true, result: stored })));
  const list = usePagedList({ fetch, query: () => ({}), pageSize: 2 });
  const load = async (meanwhile?: () => void) => {
    const loaded = list.reload();
    // This must fall between request and reply: `patch` notes a change for the coming page only
    // while one is under way, and each new request forgets the earlier ones.
    meanwhile?.();
    answer.now!();
    await loaded;
    return list.rows.value.map(({ state }) => state);
  };
  expect(await load()).toEqual([1, 1]);
  expect(await load(() => list.patch('2', { state: 0 }))).toEqual([1, 0]);
  // The next one was asked for after the change.
  expect(await load()).toEqual([1, 1]);
});

test('an empty page ends a list that counts, whatever total the server claims', () => {
  // 4 of 5 loaded would promise more, but a page without records can't raise `loaded`, so asking
  // could go on for ever.
  expect(belowTotal({ count: 0, loaded: 4, total: 5, pageNo: 3, pageSize: 2 })).toBe(false);
});
