/*
 * Checks how report links are put together for different accounts, and when a mini-program link is
 * asked for anew instead of being reused. The account and its rights are session state that the
 * cases share, so each case sets what it needs first. The server is a stub whose recorded calls
 * show whether a request went out.
 */
import { afterEach, expect, test } from 'vitest';
import { stubServer } from '../../../../../test/stub-server';
import { setAllPermissionList, setPermissionList, setUserInfo } from '@/utils/session';
import { buildReportLink, getMiniReportLink } from './report-link';

afterEach(() => {
  setAllPermissionList([]);
  setUserInfo({});
});

// The code goes into the path as it is but is encoded in the query, hence "VQ 1" beside "VQ%201".
// Type '5' as text counts like the number, and an empty code leaves both places out.
test.each([
  [6, 'VQ 1', true, true, 'https://a/7/VQ 1?ac=VQ%201'],
  [6, 'VQ 1', true, false, 'https://a/7?ac=VQ%201'],
  ['5', 'VQ1', false, true, 'https://a/7/VQ1'],
  [2, 'VQ1', false, true, 'https://a/7'],
  [6, '', true, true, 'https://a/7'],
])('account of type %s, code "%s", with the right to add it: %s, for a customer: %s', (accountType, userCode, right, own, link) => {
  setUserInfo({ accountType, userCode });
  setAllPermissionList(['product:linkAddCode']);
  setPermissionList(right ? ['product:linkAddCode'] : []);
  expect(buildReportLink('https://a/', { id: 7 }, own)).toBe(link);
});

const fresh = 'weixin://fresh';
const stored = { id: 7, miniReportLink: 'weixin://stored' };

// Each row spreads `stored` into a product of its own, because `getMiniReportLink` writes the new
// link and expiry into the object it is given.
test.each([
  ['a time to come', { ...stored, miniReportLinkExpireTime: '2999-01-01 08:00:00' }, 'weixin://stored', 0],
  ['as milliseconds', { ...stored, miniReportLinkExpireTime: Date.now() + 60_000 }, 'weixin://stored', 0],
  ['a time gone by', { ...stored, miniReportLinkExpireTime: '2020-01-01 08:00:00' }, fresh, 1],
  ['no time', { ...stored, miniReportLinkExpireTime: '长期' }, fresh, 1],
])('a stored mini-program link with %s', async (_, product, link, asked) => {
  const calls = stubServer(() => ({
    body: { success: true, result: { miniReportLink: fresh, miniReportLinkExpireTime: '2999-01-01 08:00:00' } },
  }));
  expect(await getMiniReportLink(product)).toBe(link);
  expect(calls).toHaveLength(asked);
  // From now on it is the stored one.
  expect(await getMiniReportLink(product)).toBe(link);
  expect(calls).toHaveLength(asked);
});

// A successful reply still fails without a weixin link, and a refused one fails even with it; the
// server's message is preferred to the general text.
test.each([
  [{ success: true, result: 'https://not-weixin' }, '小程序链接生成失败'],
  [{ success: false, result: fresh, message: '未开通' }, '未开通'],
])('%o gives no link', async (body, message) => {
  stubServer(() => ({ body }));
  await expect(getMiniReportLink({ id: 7 })).rejects.toThrow(message);
});
