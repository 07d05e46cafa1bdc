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
  const rows = Array.from({ length: 160 }, (_, index): Row => ({ id: index + 1, name: index === 1 ? '米' : '面' }));
  const list = async ({ pageNo = 1, pageSize = 10, name }: { pageNo?: number; pageSize?: number; name?: string }) => {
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
  expect(layRowChanges(opened, opened, [row(12), row(7, '面'), row(3)], keyOf)).toEqual(opened);
});
