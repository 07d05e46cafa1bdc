/*
 * Runs the request client against a stubbed server on a fake clock and reads the effects from the
 * toast, the overlay, the top page and the session. Every test starts on /home with the token
 * 'first'; it installs its replies before it calls and then moves the clock to the moment it
 * checks. Covered are the overlay's timing, how replies settle, what is sent, and the two ways a
 * reply leads to the sign-in page.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { tinyPage } from '../../test/phone';
import { stubServer, type StubReply } from '../../test/stub-server';
import { currentToast, overlayTitle } from '@/platform/notices';
import { addressOf, configurePages, relaunch, topPage } from '@/platform/pages';
import { apiDelete, apiGet, apiPost, inBackground, requestClient, type RequestOptions } from './request';
import {
  clearAllStorage,
  getToken,
  getUserInfo,
  isPasswordResetPending,
  markPasswordResetPending,
  setToken,
  setUserInfo,
} from './session';

const text = () => currentToast.value?.text;
const address = () => addressOf(topPage.value!);
const expiry = '登录已过期，请重新登录';

// The fake clock comes first, so that timers started by the setup or a test run on it. The routes
// must be known before /home is opened.
beforeEach(() => {
  vi.useFakeTimers();
  clearAllStorage();
  setToken('first');
  configurePages({ routes: [tinyPage('/home'), tinyPage('/pages/login/login', undefined, { alone: true })], tabs: [] });
  relaunch('/home');
});
// Runs out toasts and page changes still waiting, so that they don't reach into the next test.
afterEach(() => vi.runAllTimersAsync());

// The overlay waits half a second per call. In the third row the second call runs from 100 to 1000
// ms, so the overlay is still there at 950 under the first call's title, and gone at 1001.
describe('the overlay', () => {
  type Call = { start?: number; takes: number; beside?: true } & Partial<RequestOptions>;
  // prettier-ignore
  test.each<[string, Call[], [ms: number, title: string | undefined][]]>([
    ['stays away from a quick call', [{ takes: 400 }], [[399, undefined], [600, undefined]]],
    ['shows after half a second until the reply', [{ takes: 2000 }], [[499, undefined], [500, '加载中...'], [1999, '加载中...'], [2001, undefined]]],
    ['has the title of the call that began', [{ takes: 900, loadingTitle: '保存中...' }, { start: 100, takes: 900 }], [[600, '保存中...'], [950, '保存中...'], [1001, undefined]]],
    ['takes no notice of background calls', [{ takes: 700 }, { takes: 3000, loading: false }], [[600, '加载中...'], [701, undefined]]],
    ['takes none of what a page loads beside its main data', [{ takes: 3000, beside: true }, { start: 100, takes: 700 }], [[599, undefined], [600, '加载中...'], [801, undefined]]],
    ['ends when the time is up', [{ takes: Infinity }], [[29_999, '加载中...'], [30_000, undefined]]],
    ['leaves a lost call after 35 seconds', [{ takes: Infinity, timeout: 300_000 }], [[34_999, '加载中...'], [35_000, undefined]]],
  ])('%s', async (_, calls, expected) => {
    // Replies are handed out in the order in which requests arrive, so a row must list its calls
    // by rising `start`.
    const replies = calls.map(({ takes }) => ({ delay: takes }));
    stubServer(() => replies.shift()!);
    const begin = Date.now();
    for (const { start = 0, takes: _takes, beside, ...options } of calls) {
      // Calls that run out of time reject; here only the overlay matters, so the rejection is
      // swallowed.
      const send = () => requestClient.request({ url: '/x', ...options }).catch(() => undefined);
      setTimeout(() => (beside ? inBackground(send) : send()), start);
    }
    // Times count from `begin`, not from the previous step, and must rise within a row.
    for (const [time, title] of expected) {
      await vi.advanceTimersByTimeAsync(begin + time - Date.now());
      expect([time, overlayTitle.value]).toEqual([time, title]);
    }
  });

  test('never covers another page than the one that waits', async () => {
    const replies = [700, 3000, 1000];
    stubServer(() => ({ delay: replies.shift() }));
    const ask = () => void apiGet('/x');
    ask();
    ask();
    await vi.advanceTimersByTimeAsync(600);
    expect(overlayTitle.value).toBeDefined();
    // The address is the same, but the page is a new one, and the calls of the old page no longer
    // count for it.
    relaunch('/home');
    expect(overlayTitle.value).toBeUndefined();
    ask();
    await vi.advanceTimersByTimeAsync(600);
    // The first call has ended meanwhile, the new page's has not.
    expect(overlayTitle.value).toBeDefined();
    // The clock is now at 1700 ms. The new page's call ended at 1600, and the old page's second
    // call, which runs until 3000, must not hold the overlay.
    await vi.advanceTimersByTimeAsync(500);
    expect(overlayTitle.value).toBeUndefined();
  });
});

// prettier-ignore
test.each<[string, StubReply, outcome: unknown, toast: string | undefined]>([
  ['a refusal is a reply', { body: { success: false, message: '库存不足' } }, { success: false, message: '库存不足' }, undefined],
  ['a missing right', { body: { success: false, code: 510, message: '' } }, { success: false, code: 510, message: '' }, '没有权限'],
  ['a fault with a message', { status: 500, body: { message: '参数错误' } }, 'rejected 参数错误', '参数错误'],
  ['a fault without one', { status: 500, body: { message: '' } }, 'rejected ', '请求失败'],
  ['a page of a broken gateway', { status: 502, body: '<html>Bad Gateway</html>' }, 'rejected undefined', '请求失败'],
  ['a fault without a body', { status: 504, body: '' }, 'rejected undefined', '请求失败'],
  ['a forbidden call', { status: 403, body: {} }, 'rejected undefined', '拒绝访问'],
  ['an unknown path', { status: 404, body: {} }, 'rejected undefined', '资源未找到'],
  ['no reply', { lost: true }, 'rejected ', '网络请求失败'],
])('%s', async (_, reply, outcome, toast) => {
  // 'rejected undefined' stands for an error without a message, 'rejected ' for one whose message
  // is empty.
  const settle = (call: Promise<unknown>) => call.catch((error: { message?: string }) => `rejected ${error.message}`);
  stubServer(() => reply);
  // The silent call goes first: a toast left by the other one would hide whether this one stays
  // quiet.
  expect(await settle(apiGet('/x', {}, { silentError: true }))).toEqual(outcome);
  expect(text()).toBeUndefined();
  expect(await settle(apiGet('/x'))).toEqual(outcome);
  expect(text()).toBe(toast);
});

test('what a call sends', async () => {
  stubServer(() => ({}));
  const header: Record<string, string> = { 'X-Sign': 'A1' };
  await requestClient.request({ url: '/save', method: 'PUT', data: { name: '甲' }, header });
  // The caller's own header object is filled in, and its 'X-Sign' is kept.
  expect(header).toEqual({
    'X-Sign': 'A1',
    'Content-Type': 'application/json',
    'X-Access-Token': 'first',
    'tenant-id': '0',
  });
  // A path that already has a query is continued with "&". Null is left out, zero is sent, and the
  // blank becomes %20 while the asterisks stay as they are.
  await apiGet('/list?type=1', { name: '*甲 乙*', none: null, zero: 0 });
  await apiDelete('/delete', { ids: '1,2' });
  await apiPost('/run');
  expect(vi.mocked(fetch).mock.calls.map(([url, init]) => [init?.method, url, init?.body])).toEqual([
    ['PUT', '/jeecg-boot/save', '{"name":"甲"}'],
    ['GET', '/jeecg-boot/list?type=1&name=*%E7%94%B2%20%E4%B9%99*&zero=0', undefined],
    ['DELETE', '/jeecg-boot/delete?ids=1%2C2', undefined],
    ['POST', '/jeecg-boot/run', undefined],
  ]);
});

describe('an expired session', () => {
  const expired = { status: 401, body: { success: false, message: 'Token失效，请重新登录' } };
  const call = (options?: Partial<RequestOptions>) =>
    requestClient.request({ url: '/x', ...options }).catch(() => undefined);

  test.each([401, 500])('ends once, however many replies tell it: %i', async (status) => {
    setUserInfo({ realname: '周岚' });
    // Two replies come within 20 ms and end the session. The third comes at 1600, after the
    // sign-in page has opened at 1500 or before.
    const delays = [0, 10, 1600];
    stubServer(() => ({ ...expired, status, delay: delays.shift() }));
    void Promise.all([call(), call(), call()]);
    await vi.advanceTimersByTimeAsync(20);
    expect(getToken()).toBe('');
    expect(getUserInfo()).toEqual({ realname: '周岚' });
    expect(text()).toBe(expiry);
    await vi.advanceTimersByTimeAsync(1480);
    expect(address()).toBe('/pages/login/login?expired=1');
    // The page object is kept because a second opening would show the same address and pass
    // unnoticed.
    const login = topPage.value;
    await vi.advanceTimersByTimeAsync(3000);
    expect(topPage.value).toBe(login);
    expect(text()).toBeUndefined();
  });

  test('a reply to an older session leaves the new one alone', async () => {
    stubServer(() => ({ ...expired, delay: 50 }));
    void call();
    // The call went out with 'first'. Its reply at 50 ms speaks of that session, so the new token
    // must survive it.
    setToken('second');
    await vi.advanceTimersByTimeAsync(2000);
    expect(getToken()).toBe('second');
    expect(address()).toBe('/home');
  });

  test('whoever has signed in again is not sent back to the sign-in page', async () => {
    stubServer(() => expired);
    await call();
    // The expiry has already ended the old session, but the change of page is still waiting and
    // must be dropped now.
    setToken('second');
    await vi.advanceTimersByTimeAsync(2000);
    expect(address()).toBe('/home');
  });

  test('a silent call changes nothing', async () => {
    stubServer(() => expired);
    await call({ silentError: true });
    await vi.advanceTimersByTimeAsync(2000);
    expect([getToken(), text(), address()]).toEqual(['first', undefined, '/home']);
  });
});

describe('a demanded new password', () => {
  // A missing right has the same code 510, so the message has to make the difference.
  const demanded = { body: { success: false, code: 510, message: '密码过于简单，请先重置密码' } };

  test('leads to the sign-in page once, also from a silent call', async () => {
    stubServer(() => demanded);
    // The silent call is among the three: unlike an expired session, this demand is not held back
    // by `silentError`.
    await Promise.all([apiGet('/x', {}, { silentError: true }), apiGet('/x'), apiGet('/x')]);
    expect(text()).toBe(demanded.body.message);
    expect(isPasswordResetPending()).toBe(true);
    await vi.advanceTimersByTimeAsync(1200);
    expect(address()).toBe('/pages/login/login?reset=1');
    const login = topPage.value;
    await apiGet('/x');
    await vi.advanceTimersByTimeAsync(1200);
    expect(topPage.value).toBe(login);
  });

  test('another refusal takes the demand back', async () => {
    // The mark is set beforehand, so that its absence at the end shows that the refusal removed
    // it.
    markPasswordResetPending();
    stubServer(() => ({ body: { success: false, code: 510, message: '没有导出权限' } }));
    await apiGet('/x', {}, { silentError: true });
    expect(isPasswordResetPending()).toBe(false);
  });
});
