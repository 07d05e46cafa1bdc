/*
 * Starts the app with different stored states and opened addresses, and checks the page that ends
 * on top, the number of server calls and that the token survives. Each row's steps run on emptied
 * storage before routeOnLaunch, which decides by what they stored and by the opened page.
 */
import { expect, test } from 'vitest';
import { tinyPage } from '../../test/phone';
import { stubServer } from '../../test/stub-server';
import { addressOf, configurePages, openFirstPage, topPage } from '@/platform/pages';
import { writeStorage } from '@/platform/storage';
import { routeOnLaunch } from './launch';
import { clearAllStorage, getToken, markPasswordResetPending, setToken } from './session';

/**
 * Gives a step to run later: written while the table is built, the consent would be wiped by
 * clearAllStorage.
 */
const consent = (version: string) => () => writeStorage('QUENTA_ADMIN_PRIVACY_ACCEPTED', version);
const session = () => setToken('first');

// prettier-ignore
test.each<[string, (() => void)[], opened: string, shown: string, refreshes: number]>([
  ['nobody signed in', [consent('2.0')], '/form?id=1', '/pages/login/login', 0],
  ['the sign-in page stays', [], '/pages/login/login?expired=1', '/pages/login/login?expired=1', 0],
  ['signed in', [session, consent('v2.0')], '/form?id=1', '/form?id=1', 1],
  ['signed in, at the address of the sign-in page', [session, consent('2.0')], '/pages/login/login', '/pages/index/index', 1],
  ['consent to an older guide', [session, consent('1.0')], '/form', '/pages/login/login', 0],
  ['a new password is demanded', [session, consent('2.0'), markPasswordResetPending], '/form', '/pages/login/login?reset=1', 0],
])('%s', (_, prepare, opened, shown, refreshes) => {
  clearAllStorage();
  for (const step of prepare) step();
  const token = getToken();
  const calls = stubServer(() => ({ lost: true }));
  configurePages({ routes: [tinyPage('/pages/index/index'), tinyPage('/form'), tinyPage('/pages/login/login', undefined, { alone: true })], tabs: [] });
  openFirstPage(opened);
  // The second call cancels the delayed checks at once, so that they can't run into later cases
  // and add server calls.
  routeOnLaunch()();
  expect(addressOf(topPage.value!)).toBe(shown);
  expect(calls).toHaveLength(refreshes);
  expect(getToken()).toBe(token);
});
