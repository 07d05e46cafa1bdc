import { expect, test } from 'vitest';
import { shallowRef } from 'vue';
import { useSelection } from './useSelection';

test('the whole page takes in rows that load later, until one is unticked by hand', () => {
  const rows = shallowRef([{ id: 1 }, { id: '2' }]);
  const selection = useSelection(rows);
  selection.toggle('1');
  expect(selection.has(1)).toBe(true);

  selection.togglePage();
  rows.value = [...rows.value, { id: 3 }];
  expect(selection.ids.value).toEqual([1, '2', 3]);

  selection.toggle(2);
  expect(selection.ids.value).toEqual([1]);
  expect(selection.wholePage.value).toBe(false);
});
