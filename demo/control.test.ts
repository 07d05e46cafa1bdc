/*
 * Runs the app's own client helpers against the demo server and checks rights, dictionary
 * look-ups, uploads, the log of calls and the ordered faults. Every test starts on a fresh phone
 * and signs in before it asks for anything. Calls go through the helpers, or through plain `fetch`
 * with `sessionHeaders()` where the raw response matters. The log and the waiting faults belong to
 * one data set, so a fault has to be ordered after `freshPhone` and before the call it should
 * meet.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { fetchDictItems } from '@/utils/dict';
import { hasPermission, hasStrictPermission, isTabVisible } from '@/utils/permissions';
import { apiGet, apiPost } from '@/utils/request';
import { sessionHeaders } from '@/utils/session';
import { freshPhone, nextRequest, requests, signIn } from '../test/app';

beforeEach(freshPhone);

const quiet = { silentError: true, loading: false };

describe('rights', () => {
  test('the owner holds every right and no prohibition', async () => {
    await signIn('owner');
    expect(hasStrictPermission('order:manualSign')).toBe(true);
    expect(hasPermission('ordercolumn:bankCardNumber')).toBe(true);
    // These two codes forbid something, so even an account that holds everything else must come
    // out without them.
    expect(hasPermission('restrict:refund_update_forbidden')).toBe(false);
    expect(hasPermission('order:disableUpdateOrderStatus')).toBe(false);
  });

  test.each([
    ['clerk', 'home product order mine'],
    ['packer', 'warehouse mine'],
  ])('%s sees only some tabs', async (account, tabs) => {
    await signIn(account);
    // `filter` keeps the order of this list, so the expected texts must name their tabs in the
    // same order.
    expect(['home', 'product', 'order', 'warehouse', 'mine'].filter(isTabVisible).join(' ')).toBe(tabs);
  });
});

test('a dictionary code is a key, however it is encoded, and never a query', async () => {
  await signIn('owner');
  // A reply without a result gives undefined here, which is how the refused codes below show.
  const names = async (code: string) => (await fetchDictItems(code)).result?.map((item) => item.text);
  expect(await names('sys_user,realname,id,org_code=_sys_org_code_')).toContain('周岚');
  expect(await names('qnt_express_company where status=1 order by sort_no asc,company_name,company_name')).toContain('顺丰速运');
  // Shaped like the first code, but with another column and a condition: only known codes may
  // answer. The lone percent sign below is not valid URL encoding and must not break the look-up
  // either.
  expect(await names('sys_user,password,id,1=1')).toBeUndefined();
  expect(await names('100%')).toBeUndefined();
});

describe('uploads', () => {
  // Stores a file and fetches it again by the name that the upload returned, so the tests look at
  // the second response, not at the reply to the upload.
  async function upload(file: File) {
    const body = new FormData();
    body.append('file', file);
    body.append('biz', 'temp');
    const reply = await fetch('/jeecg-boot/sys/common/upload', { method: 'POST', body, headers: sessionHeaders() });
    const { message } = (await reply.json()) as { message: string };
    return fetch(`/jeecg-boot/sys/common/static/${message}`);
  }

  test('come back as they were', async () => {
    await signIn('clerk');
    const stored = await upload(new File(['pixels'], '面单, 1.png', { type: 'image/png' }));
    // The file's name has a comma, and URLs leave commas in a path as they are, so the stored name
    // itself must have lost it.
    expect(stored.url).not.toContain(',');
    expect(stored.headers.get('Content-Type')).toBe('image/png');
    expect(await stored.text()).toBe('pixels');
  });

  test('never run in the browser', async () => {
    await signIn('clerk');
    const stored = await upload(new File(['<script>alert(1)</script>'], 'a.html', { type: 'text/html' }));
    // The declared `text/html` must not come back. As an attachment of a neutral type, with
    // sniffing turned off, the page is downloaded instead of running its script under the app's
    // own origin.
    expect(stored.headers.get('Content-Type')).toBe('application/octet-stream');
    expect(stored.headers.get('Content-Disposition')).toMatch(/^attachment/);
    expect(stored.headers.get('X-Content-Type-Options')).toBe('nosniff');
  });
});

describe('the control', () => {
  test('shows what arrived, without secrets', async () => {
    await signIn('clerk');
    await apiPost('/sys/login', { username: 'clerk', password: 'Velquo-2026', list: [{ oldPassword: 'x' }] });
    const seen = await requests('/sys');
    // `toMatchObject` also compares the length of a list, so signing in may leave just the one
    // permission call under "/sys". The nested `oldPassword` proves that masking goes down through
    // lists and objects.
    expect(seen).toMatchObject([
      { method: 'GET', path: '/sys/permission/getUserPermissionByToken' },
      { method: 'POST', path: '/sys/login', body: { username: 'clerk', password: '***', list: [{ oldPassword: '***' }] } },
    ]);
    // The match above ignores the headers, so the whole log is searched for the token.
    expect(JSON.stringify(seen)).not.toContain(sessionHeaders()['X-Access-Token']);
  });

  test('makes the next call to a path fail, and only that', async () => {
    await signIn('owner');
    // Turns a rejection into a value, so that failures and successes can be compared in the same
    // way.
    const get = (path: string) => apiGet(path, {}, quiet).catch((error: unknown) => error);
    await nextRequest({ path: '/sys/dict', status: 503, body: { message: '维护中' } });
    await nextRequest({ path: '/sys/sysExport/list', abort: true });
    // "/sys/dictionary" merely begins with the same letters as "/sys/dict". It gets its ordinary
    // 404 and does not use up the fault, which still waits for the next line.
    expect(await get('/sys/dictionary')).toMatchObject({ code: 404 });
    expect(await get('/sys/dict/queryAllDictItems')).toEqual({ message: '维护中' });
    expect(await get('/sys/dict/queryAllDictItems')).toMatchObject({ success: true });
    expect(await get('/sys/sysExport/list')).toBeInstanceOf(Error);
    expect(await get('/sys/sysExport/list')).toMatchObject({ success: true });
  });

  test('gives each browser profile data of its own', async () => {
    await signIn('owner');
    // A large page keeps the count honest: with a small one, a record from the next page could
    // fill the gap and hide the deletion.
    const list = async () => (await apiGet<{ records: { id: string }[] }>('/sys/sysExport/list', { pageSize: 99 })).result!.records;
    const before = await list();
    await fetch(`/jeecg-boot/sys/sysExport/delete?id=${before[0]!.id}`, { method: 'DELETE', headers: sessionHeaders() });
    expect(await list()).toHaveLength(before.length - 1);
    freshPhone();
    await signIn('owner');
    // The full length shows that the deletion touched the first profile's data alone.
    expect(await list()).toHaveLength(before.length);
  });
});
