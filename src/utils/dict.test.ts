/*
 * Runs the dictionary cache against a stub server and a fake clock, and judges it mostly by the
 * calls that reach the server. A cached read first asks for all lists at once and falls back to a
 * call for the single list when that brings nothing for its code. The cache lives in the module's
 * memory as well as in storage, so both are emptied before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { stubServer, type StubReply } from '../../test/stub-server';
import { overlayTitle } from '@/platform/notices';
import { readStorage, writeStorage } from '@/platform/storage';
import {
  encodeDictCodePath,
  getDictItemsCached,
  isCacheableDictCode,
  loadDictOptions,
  refreshAllDicts,
  resetDictCache,
  sysUserDictCode,
} from './dict';
import { inBackground } from './request';
import { clearAllStorage } from './session';

const hour = 3_600_000;
const all = 'GET /sys/dict/queryAllDictItems';
const one = 'GET /sys/dict/getDictItems/';

/**
 * The stub reads this at each call, so a test can change the reply without setting up the server
 * again.
 */
let bulk: StubReply;
let calls: string[];

beforeEach(() => {
  vi.useFakeTimers();
  clearAllStorage();
  resetDictCache();
  bulk = { body: { success: true, result: { sex: [{ text: '男', value: 1 }], empty: [] } } };
  calls = stubServer((call) =>
    call === all ? bulk : { body: { success: true, result: [{ text: '单个', value: 2 }] } },
  );
});
// Lets what still waits, such as the cache write 300 ms after a change, finish before the next
// test.
afterEach(() => vi.runAllTimersAsync());

test.each([
  ['sex', true],
  ['somewhere_else', true],
  [' ', false],
  [sysUserDictCode, false],
  ['a WHERE b', false],
  ['a order  by b', false],
  ['all_qnt_user', false],
  [' all_employee_7', false],
])('"%s" may be cached: %s', (code, expected) => {
  expect(isCacheableDictCode(code)).toBe(expected);
});

test('a code as a part of a path', () => {
  // The "%" is doubled before `encodeURI` encodes it again, hence "%2525"; "?" and "#", which
  // `encodeURI` leaves alone, are replaced afterwards.
  expect(encodeDictCodePath("user,名,id,name like '%a%' #?")).toBe(
    "user,%E5%90%8D,id,name%20like%20'%2525a%2525'%20%23%3F",
  );
});

test('all lists come at once and live for a day', async () => {
  const cached = { success: true, result: [{ text: '男', value: '1' }], fromCache: true };
  // Both reads wait for the same running refresh, so only one call goes out.
  expect(await Promise.all([getDictItemsCached('sex'), getDictItemsCached('sex')])).toEqual([cached, cached]);
  vi.advanceTimersByTime(23 * hour);
  expect(await getDictItemsCached('sex')).toEqual(cached);
  expect(calls).toEqual([all]);
  // Now 25 hours have passed since the refresh, one more than the cache lives.
  vi.advanceTimersByTime(2 * hour);
  await getDictItemsCached('sex');
  expect(calls).toEqual([all, all]);
});

test('a list that the server left out is asked for by itself, as it comes the first time', async () => {
  expect((await getDictItemsCached('other')).result).toEqual([{ text: '单个', value: 2 }]);
  // The second reply comes from the cache, which holds values as text: 2 has become '2'.
  expect((await getDictItemsCached('other')).result).toEqual([{ text: '单个', value: '2' }]);
  await getDictItemsCached(sysUserDictCode);
  await getDictItemsCached(sysUserDictCode);
  expect(calls.map((call) => call.replace(one, '')).map((call) => call.split(',')[0])).toEqual([
    all,
    'other',
    'sys_user',
    'sys_user',
  ]);
});

test('a dictionary in the background covers nothing, also when it comes after all the others', async () => {
  stubServer((call) => ({ ...(call === all ? bulk : { body: { success: true, result: [] } }), delay: 2000 }));
  void inBackground(() => getDictItemsCached('other'));
  // The call for all lists ends at 2000 ms and the one for the single list at 4000, so at 3900 the
  // second is still under way.
  await vi.advanceTimersByTimeAsync(3900);
  expect(overlayTitle.value).toBeUndefined();
});

test.each(['{"v":2,"savedAt":9e15,"dicts":null}', '{"v":1', '[]'])('a damaged cache is filled anew: %s', async (stored) => {
  // The reset before each test has emptied the memory, so the next read has to parse this text.
  // The first sample's `savedAt` lies far ahead and would pass as fresh if the record were
  // accepted.
  writeStorage('quenta_admin_dict_cache_v1', stored);
  expect((await getDictItemsCached('sex')).result).toEqual([{ text: '男', value: '1' }]);
});

test('after a failure the lists come one by one for a minute', async () => {
  bulk = { status: 500, body: {} };
  await getDictItemsCached('sex');
  vi.advanceTimersByTime(59_000);
  await getDictItemsCached('sex');
  // The second read made no call: the single list was cached by the first, and the pause after the
  // failure still holds.
  expect(calls).toEqual([all, `${one}sex`]);
  vi.advanceTimersByTime(1000);
  await getDictItemsCached('sex');
  expect(calls).toEqual([all, `${one}sex`, all]);
});

test('what was asked for before a change of account is not kept', async () => {
  bulk = { ...bulk, delay: 100 };
  const former = refreshAllDicts();
  // Also drops the running refresh, so that `next` sends its own call instead of joining the
  // former one.
  resetDictCache();
  const next = refreshAllDicts();
  await vi.advanceTimersByTimeAsync(50);
  resetDictCache();
  await vi.advanceTimersByTimeAsync(1000);
  expect([await former, await next]).toEqual([false, false]);
  expect(readStorage('quenta_admin_dict_cache_v1')).toBe('');
  expect(calls).toEqual([all, all]);
});

test('options, from the server or through the cache', async () => {
  expect(await Promise.all([1, 2].map(() => loadDictOptions('sex', { cached: true })))).toEqual([
    [{ label: '男', value: '1' }],
    [{ label: '男', value: '1' }],
  ]);
  expect(calls).toEqual([all]);
  // The labels fall back from `text` to `title` to the value itself, and the value 0 is kept as
  // '0'.
  stubServer(() => ({
    body: { success: true, result: [{ text: '甲', value: 0 }, { title: '乙', value: 'b' }, { value: 3 }] },
  }));
  expect(await loadDictOptions('x')).toEqual([
    { label: '甲', value: '0' },
    { label: '乙', value: 'b' },
    { label: '3', value: '3' },
  ]);
  stubServer(() => ({ body: { success: false, message: '字典不存在' } }));
  await expect(loadDictOptions('x')).rejects.toThrow('字典不存在');
  stubServer(() => ({ body: { success: true } }));
  await expect(loadDictOptions('x')).rejects.toThrow('字典加载失败');
});
