/*
 * Signs in through the page in a browser, by account and as an employee, and checks what is shown,
 * which requests went out and what the session holds afterwards. A fault is planted with
 * nextRequest before the step that sends the request; holdReply keeps a reply back until it is
 * released. The answers to puzzles and pictures are fetched through captchaAnswer, which has to
 * wait until the current picture is there, because a new picture has a new answer.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { topRoute } from '@/platform/pages';
import { readLastLoginProfile } from '@/utils/login';
import { apiGet } from '@/utils/request';
import { getToken, getUserInfo, isPasswordResetPending } from '@/utils/session';
import { freshPhone, nextRequest, openApp, requests, startAt } from '../../../test/app';
import { holdReply } from '../../../test/hold';

const enter = page.getByRole('button', { name: '进入系统' });
const username = page.getByLabelText('用户名');
/**
 * Exact, because the labels 原密码, 新密码 and 确认密码 in the reset dialog contain this word too.
 */
const password = page.getByLabelText('密码', { exact: true });
const consent = page.getByLabelText('我已阅读并同意');
const slider = page.getByRole('slider');

/**
 * Serves both kinds of check: for the slider the answer is a number, for the employee's picture it
 * is the text to type.
 */
const captchaAnswer = async (): Promise<string> => (await apiGet<string>('/demo/captcha/latest')).result!;

/** Drags the piece into its gap, or misses it by some units. */
async function dragSlider(miss = 0): Promise<void> {
  // Both waits come before the answer is read: the picture must be there, and the handle back at
  // its start after an earlier miss.
  await expect.poll(() => document.querySelector('.picture')).not.toBeNull();
  await expect.element(slider).toHaveAttribute('aria-valuenow', '0');
  const handle = slider.element();
  const track = handle.parentElement!;
  // The answer counts in 300ths of the track's width: 150 on a track 240 pixels wide is a drag of
  // 120. The 10 pixels in both positions cancel out.
  const x = ((Number(await captchaAnswer()) + miss) * track.clientWidth) / 300;
  await userEvent.dragAndDrop(handle, track, {
    sourcePosition: { x: 10, y: 10 },
    targetPosition: { x: 10 + x, y: 10 },
  });
}

/**
 * Returns only once the puzzle is accepted, so the caller can submit at once. Consent is left to
 * the caller.
 */
async function fillAccount(name: string, secret: string): Promise<void> {
  await username.fill(name);
  await password.fill(secret);
  await dragSlider();
  await expect.element(page.getByText('验证通过').first()).toBeVisible();
}

test('an account signs in once the puzzle is solved', async () => {
  await openApp('/pages/login/login');
  await consent.click();
  // The blanks around the name must be gone from the request checked below.
  await username.fill(' owner ');
  await password.fill('Velquo-2026');

  await dragSlider(-40);
  await expect.element(page.getByText('验证失败，请重试')).toBeVisible();
  await enter.click();
  await expect.element(page.getByText('请先完成滑块验证')).toBeVisible();
  expect(await requests('/sys/login')).toEqual([]);

  // Another puzzle comes by itself.
  await expect.element(page.getByText('向右拖动滑块完成拼图')).toBeVisible();
  await dragSlider();
  await expect.element(page.getByText('验证通过').first()).toBeVisible();
  // The list of requests below must match in length too, so a double click may send only one
  // login.
  await enter.dblClick();
  await expect.poll(topRoute).toBe('pages/index/index');
  expect(await requests('/sys/login')).toMatchObject([{ body: { username: 'owner' } }]);
  expect(getUserInfo()).toMatchObject({ username: 'owner' });
  // An exact comparison: the remembered profile holds names and the mode, but no password.
  expect(readLastLoginProfile()).toEqual({ mode: 'account', username: 'owner', mainAccount: '', account: '' });
});

test('an employee signs in by keyboard; a refusal keeps the names and brings another picture', async () => {
  await openApp('/pages/login/login');
  await consent.click();
  // Planted before the switch to employee login, since that is what loads the picture.
  await nextRequest({ path: '/sys/randomImage', status: 500 });
  await page.getByText('员工登录').click();
  const captcha = page.getByLabelText('验证码', { exact: true });
  await expect.element(page.getByLabelText('主账号')).toHaveFocus();
  await expect.element(page.getByText('加载失败')).toBeVisible();
  await page.getByRole('button', { name: '点击重试' }).click();
  await expect.element(page.getByAltText('验证码图片')).toBeVisible();
  await page.getByLabelText('主账号').click();
  // Enter moves on from field to field, so this one string fills three of them and ends in the
  // captcha.
  await userEvent.keyboard('owner{Enter}packer{Enter}wrong{Enter}');
  await expect.element(captcha).toHaveFocus();
  const first = await captchaAnswer();
  // Typed in lower case, and the refusal that follows is still about the password.
  await userEvent.keyboard(`${first.toLowerCase()}{Enter}`);

  await expect.element(page.getByText('用户名或密码错误')).toBeVisible();
  await expect.element(captcha).toHaveValue('');
  await expect.element(captcha).toHaveFocus();
  await expect.element(password).toHaveValue('wrong');
  const second = await captchaAnswer();
  expect(second).not.toBe(first);
  await password.fill('Velquo-2026');
  await captcha.fill(second);
  await enter.click();
  await expect.poll(topRoute).toBe('pages/tabbar/warehouse');
});

test('the puzzle takes one answer at a time, and none once it is solved', async () => {
  await openApp('/pages/login/login');
  const check = '/sys/captcha/slider/check';
  // Keeps the first check open, so that the key presses below arrive while it is still running.
  const reply = holdReply(check);
  await dragSlider();
  slider.element().focus();
  await userEvent.keyboard('{ArrowRight}{Enter}');
  await reply.release();
  await expect.element(page.getByText('验证通过').first()).toBeVisible();
  await userEvent.keyboard('{ArrowRight}{Enter}');
  // Counts both attempts, the one during the check and the one after the puzzle was solved.
  expect(await requests(check)).toHaveLength(1);
});

test.for([
  ['a refusal', { body: { success: false, message: '请求过于频繁' } }, '请求过于频繁'],
  ['a puzzle without a picture', { body: { success: true, result: { token: 'x' } } }, '验证码加载失败'],
  ['a broken picture', { body: { success: true, result: { token: 'x', bg: 'data:,', slider: 'data:,' } } }, '验证码加载失败，点击重试'],
] as const)('%s leaves no puzzle that loads for ever', async ([, fault, told]) => {
  freshPhone();
  // The page fetches its puzzle as it opens, so the fault must be in place before startAt. It
  // applies to one request, which lets the reload further down succeed.
  await nextRequest({ path: '/sys/captcha/slider', ...fault });
  startAt('/pages/login/login');
  await expect.element(page.getByText(told)).toBeVisible();
  await page.getByRole('button', { name: '重新加载' }).click();
  await expect.element(page.getByText('向右拖动滑块完成拼图')).toBeVisible();
  await expect.poll(() => document.querySelector('.picture')).not.toBeNull();
});

test.for([
  ['a wrong password', undefined, '用户名或密码错误'],
  ['a reply that is not JSON', { status: 502, text: '<html>Bad Gateway</html>' }, '登录失败，请重试'],
  ['no reply', { abort: true }, '登录失败，请重试'],
] as const)('%s leaves the form as it was, with a new puzzle', async ([, fault, told]) => {
  await openApp('/pages/login/login');
  await consent.click();
  await fillAccount('owner', 'wrong');
  // Without a fault the login is answered normally, and the wrong password is what gets refused.
  if (fault) await nextRequest({ path: '/sys/login', ...fault });
  await enter.click();
  await expect.element(page.getByText(told)).toBeVisible();
  await expect.element(page.getByText('向右拖动滑块完成拼图')).toBeVisible();
  await expect.element(username).toHaveValue('owner');
  await expect.element(password).toHaveValue('wrong');
  // The form is still filled in, but the solved puzzle was used up by the failed login, so the
  // slider is what is missing now.
  await enter.click();
  await expect.element(page.getByText('请先完成滑块验证')).toBeVisible();
});

test('a weak password must be replaced before the account may enter', async () => {
  await openApp('/pages/login/login');
  await consent.click();
  await fillAccount('weak', '123456');
  await enter.click();
  await expect.element(page.getByRole('dialog', { name: '请重置密码' })).toBeVisible();
  // The password was accepted, yet no user is stored while the reset is pending.
  expect(getUserInfo()).toBeNull();

  // Leaving the app does not help.
  startAt('/pages/index/index');
  const dialog = page.getByRole('dialog', { name: '请重置密码' });
  const confirm = dialog.getByRole('button', { name: '确认修改并重新登录' });
  await dialog.getByLabelText('原密码').fill('123456');
  // Seven digits are a single kind of character, so the form refuses them itself and sends
  // nothing.
  await dialog.getByLabelText('新密码').fill('1234567');
  await confirm.click();
  await expect.element(page.getByText('密码至少包含大写字母、小写字母、数字、特殊字符中的两种', { exact: true })).toBeVisible();
  expect(await requests('/sys/user/forceResetPassword')).toEqual([]);

  // Letters and digits satisfy the rule of two kinds; this one is refused for being too common.
  await dialog.getByLabelText('新密码').fill('a123456');
  await dialog.getByLabelText('确认密码').fill('a123456');
  await confirm.click();
  await expect.element(page.getByText('该密码过于常见，请更换')).toBeVisible();

  await dialog.getByLabelText('新密码').fill('Kumquat-7');
  await dialog.getByLabelText('确认密码').fill('Kumquat-7');
  await confirm.click();
  await expect.element(page.getByText('密码修改成功，请用新密码登录')).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
  // The reset ends the old session and clears the pending mark, so the user has to sign in with
  // the new password.
  expect([getToken(), isPasswordResetPending()]).toEqual(['', false]);

  await fillAccount('weak', 'Kumquat-7');
  await enter.click();
  await expect.poll(topRoute).toBe('pages/index/index');
});
