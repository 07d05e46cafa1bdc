import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { freshPhone, nextRequest, openApp, requests, signIn, startAt } from '../../../test/app';
import { topRoute } from '@/platform/pages';
import { getToken, getUserInfo } from '@/utils/session';

const button = (name: string | RegExp) => page.getByRole('button', { name });
const path = '/sys/wxMini/auth';

afterEach(() => {
  delete window.velquoShell;
});

/** Each call must bring a login code of its own. */
function offerWechatLogin(): void {
  // Counts up before use: the first call gives code-1, the second code-2.
  let last = 0;
  window.velquoShell = { wechatLoginCode: () => Promise.resolve(`code-${++last}`) };
}

test('without a WeChat login the page says so and asks nothing', async () => {
  await openApp('/pages/mine/switchAccount?mode=login&defaultId=1', { as: 'owner' });
  await expect.element(page.getByText('仅小程序端支持')).toBeVisible();
  expect(await requests(path)).toEqual([]);
});

test('a failed list is no empty one', async () => {
  offerWechatLogin();
  // The steps are taken one by one here, so that the failure can be set between the sign-in and
  // the page's first request.
  freshPhone();
  await signIn('owner');
  await nextRequest({ path: `${path}/accounts`, status: 500 });
  startAt('/pages/mine/switchAccount');
  await expect.element(page.getByText('账号加载失败')).toBeVisible();
  await button('重试').click();
  await expect.element(button(/陈思远/)).toBeVisible();
});

test('enters another account; a refusal leaves the session as it was', async () => {
  offerWechatLogin();
  await openApp('/pages/mine/switchAccount', { as: 'owner' });
  const token = getToken();
  await nextRequest({ path: `${path}/switch`, body: { success: false, message: '该账号已被冻结' } });
  await button(/陈思远/).click();
  await expect.element(page.getByText('该账号已被冻结')).toBeVisible();
  // A refused switch must not touch the token of the account that is signed in.
  expect(getToken()).toBe(token);

  await button(/陈思远/).click();
  await expect.poll(topRoute).not.toBe('pages/mine/switchAccount');
  expect(getUserInfo()?.username).toBe('clerk');
  // Three calls, three codes: the list, the refused switch and the one that succeeded.
  expect((await requests(path)).map(({ body }) => (body as { code: string }).code)).toEqual(['code-1', 'code-2', 'code-3']);
});

test('at sign-in one account is always chosen, also after it was unbound', async () => {
  offerWechatLogin();
  // No bound account has the id "gone", so the first of the list becomes both the default and the
  // chosen one.
  await openApp('/pages/mine/switchAccount?mode=login&defaultId=gone', { as: 'clerk' });
  const chosen = page.getByRole('button', { pressed: true });
  await expect.element(chosen).toHaveTextContent('周岚默认');
  await button('解绑').first().click();
  await page.getByRole('alertdialog').getByRole('button', { name: '解绑' }).click();
  await expect.element(page.getByText('解绑成功')).toBeVisible();
  // With the first account removed, the mark and the choice move on to the next one.
  await expect.element(chosen).toHaveTextContent('陈思远默认');
  await button('进入系统').click();
  await expect.poll(topRoute).not.toBe('pages/mine/switchAccount');
  expect(getUserInfo()?.username).toBe('clerk');
});
