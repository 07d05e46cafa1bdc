/*
 * Runs `useSelection` on plain refs of rows, without a component or a list. A test ticks rows, the
 * page or the whole result, then replaces `rows.value` as a list would, and checks which ids and
 * which mode remain. Where the list comes again, `keepShown` is called after the new rows are in
 * place, since it compares them with the former ones it is given.
 */
import { expect, test } from 'vitest';
import { nextTick, shallowRef } from 'vue';
import { useSelection } from './useSelection';

test('the whole page takes in rows that load later, until one is unticked by hand', () => {
  const rows = shallowRef([{ id: 1 }, { id: '2' }]);
  const selection = useSelection(rows);
  selection.toggle('1');
  expect(selection.has(1)).toBe(true);

  // In page mode the ids are computed from the rows, so row 3 belongs to them at once, and each id
  // keeps the type its row has.
  selection.togglePage();
  rows.value = [...rows.value, { id: 3 }];
  expect(selection.ids.value).toEqual([1, '2', 3]);

  // Unticking turns the computed ids into a fixed list in mode 'rows'; the number 2 removes the
  // text '2'.
  selection.toggle(2);
  expect(selection.ids.value).toEqual([1, 3]);
  expect(selection.mode.value).toBe('rows');
});

test('a row that comes up when the list comes again is not ticked with the page, though later ones would be', () => {
  const rows = shallowRef([{ id: 1 }, { id: 2 }]);
  const selection = useSelection(rows);
  selection.togglePage();
  rows.value = [...rows.value, { id: 3 }];
  const former = rows.value;
  rows.value = [{ id: 1 }, { id: 3 }, { id: 4 }];
  // Row 2 has left and goes. Row 4 is shown but was not among the former rows, so the page no
  // longer counts as selected whole and the mode falls back to 'rows'.
  selection.keepShown(former, false);
  expect([selection.mode.value, selection.ids.value]).toEqual(['rows', [1, 3]]);
});

test('ids of a whole result that arrive after another tap select nothing', async () => {
  let answer!: (ids: number[]) => void;
  const wholeIds = () => new Promise<number[]>((resolve) => (answer = resolve));
  const selection = useSelection(shallowRef([{ id: 1 }, { id: 2 }]), { wholeIds });
  const late = selection.selectWhole!();
  // `clear` cancels the pending request, so its ids are dropped when they come.
  selection.clear();
  answer([1, 2, 3]);
  await late;
  expect(selection.ids.value).toEqual([]);

  const found = selection.selectWhole!();
  answer([1, 2, 3]);
  await found;
  expect(selection.ids.value).toEqual([1, 2, 3]);
  selection.toggle(2);
  expect(selection.ids.value).toEqual([1, 3]);
});

test('what is left of a whole result stays when new rows push some down, until none of it is left here', async () => {
  const rows = shallowRef([{ id: 1 }, { id: 2 }, { id: 3 }]);
  const selection = useSelection(rows, { wholeIds: () => Promise.resolve([1, 2, 3, 4]) });
  await selection.selectWhole!();
  selection.toggle(1);
  // First round: the last row shown, 2, stood second before, so only 1 and 2 are judged; 3 may
  // have been pushed down and stays, like 4, which was never shown. Second round: 2 was among the
  // former rows and no ticked id is shown any more, so the selection is over.
  for (const [ids, ticked] of [[[5, 1, 2], [2, 3, 4]], [[6, 5], []]] as const) {
    const former = rows.value;
    rows.value = ids.map((id) => ({ id }));
    selection.keepShown(former, false);
    expect(selection.ids.value).toEqual(ticked);
  }
});

test('a page that does not grow keeps its rows when others load; locked rows stay out', () => {
  const rows = shallowRef([{ id: 1 }, { id: 2, locked: true }]);
  const selection = useSelection(rows, { selectable: (row) => !row.locked, pageGrows: false });
  selection.togglePage();
  expect(selection.mode.value).toBe('page');
  rows.value = [...rows.value, { id: 3 }];
  // With `pageGrows` off the ids are those stored at the tap, so row 3 stays out, and locked row 2
  // was never in.
  expect(selection.ids.value).toEqual([1]);

  selection.clear();
  selection.togglePage();
  const former = rows.value;
  rows.value = [{ id: 4 }, { id: 1 }, { id: 3 }];
  selection.keepShown(former, false);
  expect([selection.mode.value, selection.ids.value]).toEqual(['rows', [1, 3]]);
});

test('a selection on demand outlives what empties it, and ends only when it is left', () => {
  const rows = shallowRef<{ id: number }[]>([]);
  const selection = useSelection(rows, { onDemand: true });
  selection.start();
  // Without rows `start` only shows a notice.
  expect(selection.active.value).toBe(false);

  rows.value = [{ id: 1 }];
  selection.start();
  selection.toggle(1);
  // This empties the ids but leaves `started` alone, which decides `active` on demand; only `end`
  // resets it.
  selection.clear();
  expect([selection.active.value, selection.ids.value]).toEqual([true, []]);
  selection.toggle(1);
  selection.end();
  expect([selection.active.value, selection.ids.value]).toEqual([false, []]);
});

test('a row that new rows show as taken is no longer ticked', async () => {
  const rows = shallowRef([{ id: 1, billed: false }, { id: 2, billed: false }]);
  const selection = useSelection(rows, { selectable: (row) => !row.billed, onlyShown: true });
  selection.toggle(1);
  selection.toggle(2);
  rows.value = [{ id: 1, billed: true }, { id: 2, billed: false }];
  // Row 1 is dropped as soon as the rows change, being barred now. The watcher of `onlyShown` runs
  // later, and must leave row 2 ticked.
  await nextTick();
  expect(selection.ids.value).toEqual([2]);
});

// Id 4 is in the whole result but not among the former rows, so it stays unless `all` says that
// nothing lies beyond those shown. Id 3 stays in the third case because the list now ends at 2,
// which stood before it, but goes in the fifth: the last row, 4, is new, so all former rows are
// judged.
test.each([
  { list: [{ id: 1 }, { id: 2, billed: true }, { id: 3 }], kept: [1, 3, 4], now: 'as before' },
  { list: [1, 2, 3].map((id) => ({ id, billed: true })), kept: [4], now: 'taken' },
  { list: [{ id: 5 }, { id: 1 }, { id: 2, billed: true }], kept: [1, 3, 4], now: 'joined by another above them' },
  { list: [{ id: 2, billed: true }, { id: 3 }, { id: 4 }], kept: [3, 4], now: 'without one that has left' },
  { list: [{ id: 1 }, { id: 2, billed: true }, { id: 4 }], kept: [1, 4], now: 'without the last one' },
  { list: [{ id: 1 }, { id: 2, billed: true }], all: true, kept: [1], now: 'as all that are left' },
])('a whole result whose rows come again $now', async ({ list, all = false, kept }) => {
  const former: { id: number; billed?: boolean }[] = [{ id: 1 }, { id: 2, billed: true }, { id: 3 }];
  const rows = shallowRef(former);
  const selection = useSelection(rows, { selectable: (row) => !row.billed, wholeIds: () => Promise.resolve([1, 3, 4]) });
  await selection.selectWhole!();
  rows.value = list;
  selection.keepShown(former, all);
  expect(selection.ids.value).toEqual(kept);
});

test('of a whole result what turns out to be taken as the list goes on is not ticked', async () => {
  const rows = shallowRef<{ id: number; billed?: boolean }[]>([{ id: 1 }, { id: 2, billed: true }]);
  const excluded: number[] = [];
  const selection = useSelection(rows, { selectable: (row) => !row.billed, wholeIds: () => Promise.resolve([1, 2, 3, 4]), excluded: (count) => excluded.push(count) });
  await selection.selectWhole!();
  expect([selection.ids.value, excluded]).toEqual([[1, 3, 4], [1]]);
  // Row 3 is now known to be barred and is unticked at once, while 4 stays. The mode remains
  // 'whole', as nothing was unticked by hand.
  rows.value = [...rows.value, { id: 3, billed: true }, { id: 4 }];
  expect([selection.ids.value, selection.mode.value]).toEqual([[1, 4], 'whole']);
});
