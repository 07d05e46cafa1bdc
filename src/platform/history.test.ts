/*
 * Checks the back key against the browser's real history: the tests open pages through the stack,
 * press back and then look at which page is on top and whether the app was left. The shell's
 * mocked `exitApp` stands at the end of that path, so leaving shows as a call while the test page
 * stays open. `keeps` is the answer that `/form` gives to a press. Every test starts from a newly
 * opened phone, and the Safari one has to pose as Safari before it reloads.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openPhone, reloadPhone, settled, tinyPage } from '../../test/phone';
import { ask, showOverlay } from './notices';
import { navigateBack, navigateTo, onBackPress, redirectTo, switchTab, topPage } from './pages';

const keeps = vi.fn<() => boolean>();
const routes: Parameters<typeof openPhone>[0] = [
  tinyPage('/home', undefined, { tab: 0 }),
  tinyPage('/mine', undefined, { tab: 1 }),
  tinyPage('/list'),
  tinyPage('/form', () => onBackPress(keeps)),
];
const exitApp = vi.fn();
const top = () => topPage.value?.route.path;

/** The browser's own back key. */
async function pressBack(): Promise<void> {
  // The listener has to be there before `history.back()`, which returns before the browser has
  // moved.
  const arrived = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }));
  history.back();
  await arrived;
  await settled();
}

/** Safari's leaves the app from any entry that was added without a tap or a key. */
function safariBackKey(): () => Promise<void> {
  vi.spyOn(navigator, 'vendor', 'get').mockReturnValue('Apple Computer, Inc.');
  const { navigation } = window as unknown as { navigation: { currentEntry: { key: string } } };
  const byUser = new Set<string>();
  // The spy sits on `history` itself, so the real method is called from the prototype;
  // `history.pushState` would call the spy again. `window.event` is the event being handled, so
  // entries added from a click or keydown are marked, those added by a plain call or a popstate
  // aren't. An entry keeps its key when `replaceState` rewrites it.
  vi.spyOn(history, 'pushState').mockImplementation((...entry) => {
    History.prototype.pushState.apply(history, entry);
    if (window.event instanceof UIEvent) byUser.add(navigation.currentEntry.key);
  });
  return async () => {
    expect(byUser).toContain(navigation.currentEntry.key);
    await pressBack();
  };
}

beforeEach(() => {
  window.velquoShell = { exitApp };
  exitApp.mockReset();
  keeps.mockReset().mockReturnValue(false);
  openPhone(routes);
});
afterEach(() => {
  vi.restoreAllMocks();
  delete window.velquoShell;
});

test('each press goes back one page, the last one leaves the app', async () => {
  navigateTo('/list');
  navigateTo('/form');
  await pressBack();
  expect(top()).toBe('/list');
  await pressBack();
  expect(top()).toBe('/home');
  expect(exitApp).not.toHaveBeenCalled();
  await pressBack();
  expect(exitApp).toHaveBeenCalledOnce();
  expect(top()).toBe('/home');
});

// Going back within the app removes no entry. Three lie below `/form` at first and still do when
// the stack has shrunk to `/home` and the new `/form`; the press uses up one entry and one page,
// and the surplus does no harm.
test('a page that went back by itself is not gone back over again', async () => {
  navigateTo('/list');
  navigateTo('/form');
  navigateBack();
  redirectTo('/form');
  await pressBack();
  expect(top()).toBe('/home');
});

test('a page may keep itself, as often as it likes', async () => {
  navigateTo('/form');
  // The handler that asks `keeps` is registered by the page's own setup, so the page must have
  // been loaded.
  await settled();
  keeps.mockReturnValue(true);
  await pressBack();
  // The first press took the count below from 2 to 1, and `follow` put one back because two pages
  // were still open.
  await pressBack();
  expect(keeps).toHaveBeenCalledTimes(2);
  expect(top()).toBe('/form');
  keeps.mockReturnValue(false);
  await pressBack();
  expect(top()).toBe('/home');
});

test.each([
  ['tap', () => userEvent.click(document.body)],
  ['key', () => userEvent.keyboard('a')],
])('after a %s Safari goes back through dialogs and pages as others do', async (_, act) => {
  const pressInSafari = safariBackKey();
  // Without a state the count starts at 0. `/form` comes up over `/home`, so two entries are
  // added, neither by a tap or key.
  history.replaceState(null, '', '#/form');
  reloadPhone();
  await settled();
  keeps.mockReturnValueOnce(true).mockReturnValueOnce(true);
  // Two pages and four spares make six entries by the user. Two kept presses use two of them, and
  // the next input adds those two again.
  await act();
  await pressInSafari();
  await pressInSafari();
  expect(top()).toBe('/form');
  await act();
  await pressInSafari();
  expect(top()).toBe('/home');
  // This adds nothing: five user entries are left, which is what one page and four spares need.
  await act();
  await pressInSafari();
  expect(exitApp).toHaveBeenCalledOnce();
});

test('elsewhere taps add no entries: a tab that was brought back would load the app anew for each', async () => {
  const add = vi.spyOn(history, 'pushState');
  await userEvent.click(document.body);
  await userEvent.keyboard('a');
  expect(add).not.toHaveBeenCalled();
});

test('a question is cancelled first', async () => {
  navigateTo('/form');
  const answer = ask({ title: '删除？' });
  await pressBack();
  expect(await answer).toBeUndefined();
  expect(keeps).not.toHaveBeenCalled();
  expect(top()).toBe('/form');
});

// Each row tells where the first press ends. While the overlay is up, the app isn't left in any of
// them; the press after `hide()` shows that a press held back has not used up the way out.
test.each([
  ['work that covers the screen holds the page', '/list', {}, '/list'],
  ['what only loads lets the page go', '/list', { mayLeave: true }, '/home'],
  ['and holds the app', '/home', { mayLeave: true }, '/home'],
  ['what lets taps through holds nothing', '/list', { blocks: false }, '/home'],
])('%s', async (_, from, options, to) => {
  if (from !== '/home') navigateTo(from);
  const hide = showOverlay('人工签收中，请稍候', options);
  await pressBack();
  expect(top()).toBe(to);
  expect(exitApp).not.toHaveBeenCalled();
  hide();
  await pressBack();
  if (to === '/home') expect(exitApp).toHaveBeenCalledOnce();
  else expect(top()).toBe('/home');
});

test('whoever stays after leaving failed can go back as before', async () => {
  await pressBack();
  // The failed leaving took the count to 0 with one page open. The pointerdown of this click makes
  // `onTouch` add the missing entry.
  await userEvent.click(page.getByRole('button', { name: '/home' }));
  navigateTo('/list');
  await pressBack();
  expect(top()).toBe('/home');
  expect(exitApp).toHaveBeenCalledOnce();
});

test('a reload opens the page on top again, over the pages that lay beneath it', async () => {
  switchTab('/mine');
  // The query holds `50%`. Its percent sign has to be written encoded again in the stored address,
  // or the reload could not decode it.
  navigateTo('/list?id=50%25');
  navigateTo('/form');
  reloadPhone();
  expect(top()).toBe('/form');
  await pressBack();
  expect(topPage.value).toMatchObject({ route: { path: '/list' }, query: { id: '50%' } });
  await pressBack();
  expect(top()).toBe('/mine');
});

test('an address from elsewhere has the entry page beneath it', async () => {
  // A null state has no `beneath`, unlike that of a reload, so the entry page is put there.
  history.replaceState(null, '', '#/list');
  reloadPhone();
  expect(top()).toBe('/list');
  await pressBack();
  expect(top()).toBe('/home');
});

test.each([
  ['#/list?id=3', '/list'],
  ['#/nowhere', '/home'],
])('an address entered by hand opens its page: %s', async (address, path) => {
  navigateTo('/form');
  // The browser adds an entry without a state, which `onPopState` takes for one more below, here 3
  // after 2. It opens the page and then writes state and address into that entry, so an unknown
  // route ends as `#/home`.
  location.hash = address;
  await expect.poll(top).toBe(path);
  expect(location.hash).toBe(path === '/list' ? address : '#/home');
});
