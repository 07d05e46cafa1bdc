/*
 * Checks how one record is found in a paged list, and how a user's changes to rows are laid over
 * what stands now. The search runs against a stub list held in memory that filters and pages. The
 * row tests call `layRowChanges` repeatedly with the same `opened` array, because what an edit has
 * sent is remembered by that object; a copy would start afresh.
 */
import { expect, test } from 'vitest';
import { findListed, layRowChanges } from './current-record';

interface Row {
  id: number;
  name: string;
}

test.each([
  ['by the name that it had', '*米*', 2],
  ['under another name by now, or with one that the filter reads otherwise', '*旧, 米*', 2],
  ['on a later page', undefined, 150],
  ['deleted meanwhile', '*米*', 999],
])('one record of a list: %s', async (_, name, id) => {
  // Only id 2 is called 米. With pages of 100, id 150 comes on the second one.
  const rows = Array.from({ length: 160 }, (_, index): Row => ({ id: index + 1, name: index === 1 ? '米' : '面' }));
  const list = async ({ pageNo = 1, pageSize = 10, name }: { pageNo?: number; pageSize?: number; name?: string }) => {
    // Matches only the exact name between asterisks, so '*旧, 米*' finds nothing and the search has
    // to start again without the hint.
    const found = rows.filter((row) => !name || name === `*${row.name}*`);
    return { success: true, result: { records: found.slice((pageNo - 1) * pageSize, pageNo * pageSize), total: found.length } };
  };
  const reply = await findListed<Row>(list, id, name ? { name } : undefined);
  expect(reply).toMatchObject(id === 999 ? { success: false, message: '记录已有变化，请刷新后再试' } : { success: true, result: { id } });
});

test('rows keep their order; one that was added without a reply can be taken away again', () => {
  const row = (id: number, name = '米'): Row => ({ id, name });
  const keyOf = ({ id }: Row) => String(id);
  const opened = [row(12), row(7)];
  expect(layRowChanges([row(12), row(7, '面'), row(3)], opened, opened, keyOf)).toEqual([row(12), row(7, '面'), row(3)]);
  // The call before noted ids 7 and 3 as sent, so 7 gets its old name back and 3 goes, although
  // `rows` equals `opened` here.
  expect(layRowChanges(opened, opened, [row(12), row(7, '面'), row(3)], keyOf)).toEqual(opened);
});

test.each([
  ['nobody changes', 'pen6 pen12', 'pen6 pen12', 'pen6 pen12', 'pen6 pen12'],
  ['one is changed, of two that are quite equal', 'pen6 pen6', 'pen12 pen6', 'pen6 pen6', 'pen12 pen6'],
  ['one is taken away', 'pen6 pen12', 'pen12', 'pen6 cup1 pen12', 'cup1 pen12'],
  ['one is taken away, and the other changed elsewhere', 'pen6 pen12', 'pen12', 'pen6 pen13', 'pen13'],
  ['one is changed, and the other taken away elsewhere', 'pen6 pen12', 'pen6 pen13', 'pen12', 'pen13'],
  ['one is changed, and another added elsewhere', 'pen6 pen12', 'pen7 pen12', 'pen6 cup1 pen9 pen12', 'pen7 cup1 pen9 pen12'],
  ['one is added', 'pen6', 'pen6 pen6', 'pen6 cup1', 'pen6 cup1 pen6'],
  ['one is added before the other, which is changed elsewhere', 'pen6', 'pen7 pen6', 'pen9', 'pen9 pen7'],
])('rows with the same key stay apart: %s', (_, ...texts) => {
  const [opened, mine, now, expected] = texts.map((text) => text.split(' '));
  // The key is the text without its number, so pen6 and pen12 share the key "pen".
  const lay = (rows = mine!, current = now!) => layRowChanges(rows, opened!, current, (row) => row.replace(/\d+/, ''));
  expect(lay()).toEqual(expected);
  // The first try got no reply: it has come to nothing, or stands by now.
  expect(lay()).toEqual(expected);
  // Where a pen6 was added, it must be recognised in `expected` and not be added a second time.
  expect(lay(mine, expected)).toEqual(expected);
});
