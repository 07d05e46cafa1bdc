/*
 * Drives the password page in a browser, with single replies cut off or replaced through
 * nextRequest. One test covers a change whose reply is lost; the other goes through the input
 * checks and refusals to the sign-out and looks at what stays in storage.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { nextRequest, openApp, requests } from '../../../test/app';
import { topRoute } from '@/platform/pages';
import { getDictItemsCached } from '@/utils/dict';
import { readLastLoginProfile, saveLastLoginProfile } from '@/utils/login';

const path = '/sys/user/updatePassword';

/**
 * The repeated password defaults to the new one, so only a test of the mismatch passes a third
 * argument.
 */
async function enter(old: string, password: string, repeated = password): Promise<void> {
  await page.getByLabelText('旧密码').fill(old);
  await page.getByLabelText('新密码').fill(password);
  await page.getByLabelText('确认密码').fill(repeated);
  await page.getByRole('button', { name: '确认修改' }).click();
}

test('after a lost reply the user learns that the new password may count, at once and when the old one is refused', async () => {
  await openApp('/pages/mine/changePassword', { as: 'owner' });
  await nextRequest({ path, abort: 'afterwards' });
  await enter('Velquo-2026', 'Lantern-7');
  const notice = (name: string) => page.getByRole('alertdialog', { name });
  await expect.element(notice('没有收到修改结果')).toHaveTextContent('新密码可能已经生效');
  await page.getByRole('button', { name: '知道了' }).click();
  await nextRequest({ path, body: { success: false, message: '旧密码错误' } });
  // The form still holds the same passwords. A refusal of the old one may now mean that the first
  // attempt had worked, hence the same hint.
  await page.getByRole('button', { name: '确认修改' }).click();
  await expect.element(notice('旧密码错误')).toHaveTextContent('新密码可能已经生效');
});

test('a new password signs out and leaves only who signed in last', async () => {
  await openApp('/pages/mine/changePassword', { as: 'owner' });
  const profile = { mode: 'account' as const, username: 'owner', mainAccount: '', account: '' };
  saveLastLoginProfile(profile);
  // The list has to be in memory before the sign-out, or the last check would prove nothing.
  expect(await getDictItemsCached('is_open')).toMatchObject({ fromCache: true });

  await enter('', 'Lantern-7');
  await expect.element(page.getByText('请输入旧密码')).toBeVisible();
  expect(await requests(path)).toEqual([]);

  // Blanks belong to a password.
  await enter('Velquo-2026', 'Lantern-7 ', 'Lantern-7');
  await expect.element(page.getByText('两次输入密码不一致')).toBeVisible();
  await enter(' Velquo-2026', 'Lantern-7');
  await expect.element(page.getByText('旧密码错误')).toBeVisible();
  await nextRequest({ path, status: 500, body: { message: '服务繁忙' } });
  await enter('Velquo-2026', 'Lantern-7');
  await expect.element(page.getByText('服务繁忙')).toBeVisible();

  // The failed attempt left the form filled, so one more tap is enough.
  await page.getByRole('button', { name: '确认修改' }).click();
  await expect.element(page.getByText('修改成功，请重新登录')).toBeVisible();
  // The button stays disabled after the success, until the login page is on top.
  await expect.element(page.getByRole('button', { name: '提交中...' })).toHaveAttribute('aria-disabled', 'true');
  await expect.poll(topRoute).toBe('pages/login/login');
  expect(readLastLoginProfile()).toEqual(profile);
  expect(Object.keys(localStorage)).toEqual(['quenta_admin_last_login_profile']);
  // The next account may see other lists: those in memory are gone too.
  expect((await getDictItemsCached('is_open').catch(() => undefined))?.fromCache).toBeUndefined();
});
