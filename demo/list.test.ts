/*
 * Checks the filtering, sorting and paging of pageOf on three small records. Each case of the
 * table gives parameters and the ids expected, in order, so one string covers both the choice and
 * the sorting.
 */
import { expect, test } from 'vitest';
import { pageOf } from './list.ts';

/**
 * The values are picked to tell rules apart: as text 9 would come after 100, 'sf300' differs in
 * case, and 23:30 lies late on a day that a bare date has to include whole.
 */
const parcels = [
  { id: '1', no: 'SF100', count: 9, state: 1, arrived: '2026-03-01 08:00:00', user: '李雷' },
  { id: '2', no: 'YT200', count: 10, state: 2, arrived: '2026-03-02 23:30:00', user: '韩梅梅' },
  { id: '3', no: 'sf300', count: 100, state: 3, arrived: '2026-03-03 00:10:00', user: '' },
];

test.each([
  ['nothing asked: all, in their order', {}, '1 2 3'],
  ['an exact value, sent as text', { state: '2' }, '2'],
  ['any value of a list', { state: '1,3' }, '1 3'],
  ['a part of a text, in letters of any case', { no: '*SF*' }, '1 3'],
  ['a text without asterisks is not a part', { no: 'SF' }, ''],
  ['a blank filter filters nothing', { no: '  ', user: null }, '1 2 3'],
  ['numbers by their size', { count_begin: '10', count_end: '99' }, '2'],
  ['a bare day as the end includes that day', { arrived_begin: '2026-03-02', arrived_end: '2026-03-02' }, '2'],
  ['an exact end time', { arrived_end: '2026-03-02 23:00:00' }, '1'],
  ['sorted by a number', { column: 'count', order: 'desc' }, '3 2 1'],
  ['sorted by a time', { column: 'arrived', order: 'asc' }, '1 2 3'],
  ['a rule of the area', { keyword: '梅' }, '2'],
  ['names that no record has', { 'id;drop table': '1', constructor: '1', column: 'toString', order: 'asc' }, '1 2 3'],
  ['a further page', { pageNo: 2, pageSize: '2' }, '3'],
])('%s', (_, params, ids) => {
  // No parcel has a field named keyword, so only this rule can make that case filter.
  const page = pageOf(parcels, params, { keyword: (parcel, value) => parcel.user.includes(value) });
  expect(page.records.map((parcel) => parcel.id).join(' ')).toBe(ids);
});

test('the total counts all pages', () => {
  // One record is returned, yet total is 2 and pages is 2 / 1 = 2, as both are counted before the
  // page is cut.
  expect(pageOf(parcels, { no: '*SF*', pageSize: 1 })).toMatchObject({ total: 2, pages: 2, records: [{ id: '1' }] });
});
