/*
 * Signs in through the client's own request helpers and checks what the demo server answers. The
 * helpers ask the server for the solution of a captcha, send it back as a user would, and hand the
 * resulting token to a login. Tests that go on with a session store its token through `setToken`,
 * or leave the whole sign-in to the imported `signIn`. They cover captchas that work once, the
 * lock after wrong passwords, the forced reset of a weak password and the sign-out.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import type { LoginResult } from '../../src/utils/login';
import { apiGet, apiPost, requestClient } from '../../src/utils/request';
import { setToken } from '../../src/utils/session';
import { requestSigner } from '../../src/utils/signer';
import { freshPhone, signIn } from '../../test/app';

beforeEach(freshPhone);

const answer = async (key: string) => (await apiGet<string>(`/demo/captcha/${key}`)).result!;

/**
 * Solves a puzzle, missing the gap by `offset`: 5 still passes and 6 does not. The token is
 * returned either way, so the caller has to look at `passed`.
 */
async function slide(offset = 0) {
  const { token } = (await apiGet<{ token: string }>('/sys/captcha/slider')).result!;
  const passed = await apiPost('/sys/captcha/slider/check', { token, x: Number(await answer(token)) + offset });
  return { token, passed: passed.success };
}

/**
 * Each try solves a puzzle of its own, because a login uses up its token even when the password is
 * wrong.
 */
async function logIn(username: string, password: string) {
  return apiPost<LoginResult>('/sys/login', { username, password, sliderToken: (await slide()).token });
}

/**
 * Only undefined brings in the valid signature and the present time. An empty string is sent as it
 * is, which the case without a time stamp relies on.
 */
function characters(key: string, sign = requestSigner.getSign('', {}), time = requestSigner.getDateTimeToString()) {
  const header = { 'X-Sign': sign, 'X-TIMESTAMP': time };
  return requestClient.request<string>({ url: `/sys/randomImage/${key}`, header });
}

describe('the account login', () => {
  test('takes the piece within a small distance of the gap, and its token once', async () => {
    expect((await slide(6)).passed).toBe(false);
    const { token, passed } = await slide(5);
    expect(passed).toBe(true);
    const body = { username: 'owner', password: 'Velquo-2026', sliderToken: token };
    expect(await apiPost('/sys/login', body)).toMatchObject({ success: true, result: { userInfo: { realname: '周岚' } } });
    // The body is the same and the password right, so only the spent token can cause the refusal.
    expect(await apiPost('/sys/login', body)).toMatchObject({ success: false });
  });

  test('refuses a token whose puzzle was never solved', async () => {
    const { token } = (await apiGet<{ token: string }>('/sys/captcha/slider')).result!;
    const body = { username: 'owner', password: 'Velquo-2026', sliderToken: token };
    expect(await apiPost('/sys/login', body)).toMatchObject({ success: false });
  });

  test('locks after five wrong passwords, also for the right one', async () => {
    // The five tries find 0 to 4 earlier failures, so each still gets the plain answer. The sixth
    // finds 5 and is refused before its password is compared.
    for (let attempt = 0; attempt < 5; attempt++) {
      expect(await logIn('owner', 'wrong')).toMatchObject({ success: false, message: '用户名或密码错误' });
    }
    expect(await logIn('owner', 'Velquo-2026')).toMatchObject({ success: false, message: expect.stringContaining('锁定') });
    // Failures count by login name, so the lock on one account leaves the others alone.
    expect(await logIn('clerk', 'Velquo-2026')).toMatchObject({ success: true });
  });
});

describe('the employee login', () => {
  test('wants the characters of a signed picture, once', async () => {
    expect((await characters('k1')).result).toMatch(/^data:image\//);
    // Sent in lower case, to show that the login takes the characters that way too.
    const captcha = (await answer('k1')).toLowerCase();
    const body = { mainAccount: 'owner', account: 'packer', password: 'Velquo-2026', captcha, checkKey: 'k1' };
    const reply = await apiPost<LoginResult>('/quenta/qntEmployee/login', body);
    expect(reply).toMatchObject({ success: true, result: { userInfo: { realname: '刘佳宁' } } });
    expect(await apiPost('/quenta/qntEmployee/login', body)).toMatchObject({ success: false });

    // The employee login only returns the token; the next request needs it stored first.
    setToken(reply.result!.token!);
    expect(await apiGet('/quenta/qntEmployee/currentInfo')).toMatchObject({
      result: { account: 'packer', mainAccount: 'owner' },
    });
  });

  // Each row spoils one thing and leaves the other undefined, so that `characters` fills in a
  // valid value. The old time stamp lies one hour back.
  test.each([
    ['a wrong signature', 'F'.repeat(32), undefined],
    ['an old time stamp', undefined, String(Date.now() - 3_600_000)],
    ['no time stamp', undefined, ''],
  ])('gives no picture for %s', async (_, sign, time) => {
    expect(await characters('k2', sign, time)).toMatchObject({ success: false, result: null });
  });
});

test('a weak password must be replaced before anything else is answered', async () => {
  const login = await logIn('weak', '123456');
  expect(login.result!.mustResetPassword).toBe(true);
  setToken(login.result!.token!);
  // The client hands back a 510 reply as a value, whereas a 401 makes the call reject, hence the
  // two kinds of expectation in this test.
  const refused = await apiGet('/sys/permission/getUserPermissionByToken', {}, { silentError: true });
  expect(refused).toMatchObject({ success: false, code: 510, message: expect.stringContaining('重置密码') });

  const reset = (newPassword: string) => apiPost('/sys/user/forceResetPassword', { oldPassword: '123456', newPassword });
  // One password for each rule: 'aB1' is too short, 'abcdefgh' has one kind of character, 'aaa111'
  // repeats one three times, '123456' is the old password, and 'a123456' passes all of that but is
  // too common. A refusal changes nothing, so the session lives on through the loop.
  for (const poor of ['aB1', 'abcdefgh', 'aaa111', '123456', 'a123456']) {
    expect(await reset(poor), poor).toMatchObject({ success: false });
  }
  expect(await reset('Tea&Rice8')).toMatchObject({ success: true });
  // The old session is gone, the new password stands.
  await expect(apiGet('/sys/dict/queryAllDictItems', {}, { silentError: true })).rejects.toMatchObject({ code: 401 });
  expect((await logIn('weak', 'Tea&Rice8')).result!.mustResetPassword).toBe(false);
});

test('a session ends with the sign-out', async () => {
  await signIn('clerk');
  expect(await apiGet('/sys/dict/queryAllDictItems')).toMatchObject({ success: true });
  // The server forgets the token, so the next call fails at its session check.
  await apiPost('/sys/logout');
  await expect(apiGet('/sys/dict/queryAllDictItems', {}, { silentError: true })).rejects.toMatchObject({ code: 401 });
});
