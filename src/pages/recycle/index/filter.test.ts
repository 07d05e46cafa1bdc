/*
 * Checks what the recycle bin's search text and filter values become when they are sent, under the
 * rights in force. A table runs the keyword queries of the three kinds, and a second test fills
 * the order filter and follows its chips and query while rights and values change. Rights live in
 * the stored session, so storage is cleared before each test and permissions are set inside it.
 */
import { beforeEach, expect, test } from 'vitest';
import { createCustomerOptions } from '@/components/customer/options';
import { useFilter } from '@/components/filter/useFilter';
import { clearAllStorage, setAllPermissionList, setPermissionList } from '@/utils/session';
import { recycleFilterFields, recycleKeywordQuery } from './filter';
import type { RecycleKind } from './texts';

beforeEach(clearAllStorage);

/**
 * 2500 gives 1000 to 3499; the table expects the first 2000 of them, 1000 to 2999.
 */
const numbers = (count: number) => Array.from({ length: count }, (_, index) => 1000 + index);

test.each<[kind: RecycleKind, keyword: string, query: object, withdrawn?: string]>([
  ['order', '7，8+9\n7\t 10 ,', { orderNos: '7,8,9,10' }],
  ['order', '26 10', { orderNos: '26 10' }],
  ['order', numbers(2500).join('\n'), { orderNos: numbers(2000).join(',') }],
  ['order', ' ， ', {}],
  ['product', '123', { id: '123' }],
  ['product', '123', { name: '123' }, 'productcolumn:id'],
  ['product', '12 寸', { name: '12 寸' }],
  ['product', '12 寸', {}, 'productcolumn:name'],
  ['user', '138', { account: '138' }],
  ['user', '138', {}, 'usercolumn:account'],
])('%s found by %j', (kind, keyword, query, withdrawn = '') => {
  const columns = ['productcolumn:id', 'productcolumn:name', 'usercolumn:account'];
  setAllPermissionList(columns);
  // A column counts as withdrawn when the full list knows it and the user's own list lacks it.
  setPermissionList(columns.filter((column) => column !== withdrawn));
  expect(recycleKeywordQuery[kind](keyword)).toEqual(query);
});

test('ranges say which end is open; a condition whose column was withdrawn is not sent', () => {
  const { values, chips, query, remove } = useFilter(recycleFilterFields.order(createCustomerOptions()));
  // The values are set out of order, yet the chips are expected in the order of the fields.
  Object.assign(values, { deleteTime_end: '2026-03-02', gmtCreate_begin: '2026-03-01', whoDelete: '1', account: ' wx_1 ' });
  expect(chips.value.map(({ label, text }) => `${label} ${text}`)).toEqual(['删除人 用户', '微信号 wx_1', '报单时间 2026-03-01 起', '删除时间 截至 2026-03-02']);
  const sent = { gmtCreate_begin: '2026-03-01 00:00:00', deleteTime_end: '2026-03-02 23:59:59', orderBy: 'a.delete_time desc' };
  expect(query()).toEqual({ ...sent, whoDelete: 1, account: 'wx_1' });
  // The user holds neither listed column, so both values drop out of the query although they are
  // still set. Dates and sorting carry no such right and stay.
  setAllPermissionList(['ordercolumn:whoDelete_dictText', 'ordercolumn:account']);
  expect(query()).toEqual(sent);

  values.deleteTime_begin = '2026-02-01';
  expect(chips.value.at(-1)!.text).toBe('2026-02-01 ~ 2026-03-02');
  // Removing a range by its begin key has to clear its end as well.
  remove('deleteTime_begin');
  expect(values).toMatchObject({ deleteTime_begin: '', deleteTime_end: '' });
});
