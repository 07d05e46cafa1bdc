/*
 * Drives the account page in a browser with prepared server replies, then checks the two date
 * helpers as plain functions. A special reply is set up with nextRequest before the step that asks
 * for it. The date tests pass a fixed time, so their results don't depend on the day they run.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { freshPhone, nextRequest, openApp, requests, signIn, startAt } from '../../../test/app';
import { saveLastLoginProfile } from '@/utils/login';
import { getToken } from '@/utils/session';
import { expiryStatus, memberDays } from './mine/membership';

const mine = '/pages/tabbar/mine';

test('an employee sees the main account, and only the tools that the rights allow', async () => {
  freshPhone();
  await nextRequest({
    path: '/sys/permission',
    times: 9,
    body: { success: true, result: { auth: ['quenta:trafficCollect:scan'], allAuth: ['quenta:trafficCollect:scan', 'x'] } },
  });
  await signIn('packer');
  startAt(mine);
  const account = page.getByRole('region', { name: '账号信息' });
  await expect.element(account).toHaveTextContent(/主账号\s*owner\s*子账号\s*packer/);

  // 扫码揽件 shows by its right, 扫码方式 because its own condition accepts the same right, and 修改密码
  // because it asks for none.
  const tools = page.getByRole('region', { name: '管理工具' });
  await expect.element(tools.getByText('3 项')).toBeVisible();
  expect(tools.getByRole('button').elements().map((tool) => tool.textContent!.trim().slice(0, 4))).toEqual([
    '扫码揽件',
    '扫码方式',
    '修改密码',
  ]);
});

test('an employee whose record fails to load is not taken for a main account', async () => {
  freshPhone();
  await signIn('packer');
  // Fails once, so the retry below can load the record.
  await nextRequest({ path: '/quenta/qntEmployee/currentInfo', status: 500 });
  startAt(mine);
  const account = page.getByRole('region', { name: '账号信息' });
  await expect.element(account.getByText('主账号信息加载失败')).toBeVisible();
  await account.getByRole('button', { name: '重试' }).click();
  await expect.element(account).toHaveTextContent(/主账号\s*owner\s*子账号\s*packer/);
});

test('signing out asks, tells the server, and leaves only the login profile on the phone', async () => {
  await openApp(mine, { as: 'owner' });
  saveLastLoginProfile({ mode: 'account', username: 'owner' });
  // Even a failing reply must not keep the user signed in on the phone.
  await nextRequest({ path: '/sys/logout', status: 500 });
  const logout = page.getByRole('button', { name: '退出登录' });
  await logout.click();
  await page.getByRole('alertdialog').getByRole('button', { name: '取消' }).click();
  expect(getToken()).not.toBe('');

  await logout.click();
  await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click();
  await expect.poll(() => location.hash).toContain('/pages/login/login');
  expect(Object.keys(localStorage)).toEqual([expect.stringContaining('last_login_profile')]);
  expect(await requests('/sys/logout')).toMatchObject([{ method: 'POST', headers: { 'x-access-token': '***' } }]);
});

const now = new Date(2026, 5, 15, 12).getTime();

// Counted from noon on 15 June: four hours are day 1, 24 hours and a second are day 2, and a
// future date gives 0.
test.each([
  ['2026-06-15 08:00:00', '1 天'],
  ['2026-06-14T11:59:59', '2 天'],
  ['2026-07-01 00:00:00', '0 天'],
  ['gestern', '-'],
  [undefined, '-'],
])('joined %s: %s', (created, days) => {
  expect(memberDays(created, now)).toBe(days);
});

// 25 June is 9.5 days ahead, under the limit of 30; 25 July is 39.5 days ahead.
test.each([
  ['2026-06-14 23:59:59', '已过期'],
  ['2026-06-25T00:00:00', '即将到期'],
  ['2026-07-25', '正常'],
  ['', undefined],
])('valid until %s: %s', (expireTime, text) => {
  expect(expiryStatus(expireTime, now)?.text).toBe(text);
});
