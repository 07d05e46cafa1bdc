/*
 * Follows pages through their life by having them write each hook into `log`, which the tests
 * compare with the expected order. The phone opened before each test has two tab pages and two
 * others; its first showing is wiped from the log, so the expected lists begin with the first
 * step. Pages load asynchronously, hence the `settled()` before the log is read. Tests about
 * drawing, failing hooks or failing loads open a phone with pages of their own.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { defineComponent, h } from 'vue';
import { openPhone, settled, tinyPage } from '../../test/phone';
import { withSystemScreen } from './app-state';
import { ask } from './notices';
import {
  navigateBack,
  navigateTo,
  onHide,
  onLoad,
  onShow,
  onUnload,
  redirectTo,
  relaunch,
  switchTab,
  tabBar,
} from './pages';
import { previewImages } from './preview';

let log: string[] = [];

function tellingPage(path: string, tab?: number) {
  return tinyPage(
    path,
    () => {
      // Each opened page has its own `name`. `onLoad` adds the id of the query to it, so
      // `/list?id=7` logs as `/list7` from then on and two pages of one route can be told apart.
      let name = path;
      onLoad(({ id = '' }) => log.push(`${(name += id)} load`));
      onShow(() => log.push(`${name} show`));
      onHide(() => log.push(`${name} hide`));
      onUnload(() => log.push(`${name} unload`));
    },
    { tab },
  );
}

function setBackground(hidden: boolean): void {
  // A test can't send its own tab to the background, so the state is faked and the event that
  // browsers fire with it is sent by hand.
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(hidden ? 'hidden' : 'visible');
  document.dispatchEvent(new Event('visibilitychange'));
}

beforeEach(async () => {
  openPhone([tellingPage('/home', 0), tellingPage('/mine', 1), tellingPage('/list'), tellingPage('/form')]);
  await settled();
  log = [];
});

// prettier-ignore
test.each<[string, (() => unknown)[], string[]]>([
  ['a page is covered and comes back', [() => navigateTo('/list?id=7'), () => navigateBack()],
    ['/home hide', '/list7 load', '/list7 show', '/list7 hide', '/list7 unload', '/home show']],
  ['a page replaced by its own route is a fresh one', [() => navigateTo('/list?id=1'), () => redirectTo('/list?id=2')],
    ['/home hide', '/list1 load', '/list1 show', '/list1 hide', '/list1 unload', '/list2 load', '/list2 show']],
  ['going back over several pages', [() => navigateTo('/list'), () => navigateTo('/form'), () => navigateBack(5)],
    ['/home hide', '/list load', '/list show', '/list hide', '/form load', '/form show', '/form hide', '/list unload', '/form unload', '/home show']],
  ['tab pages stay, what lies above them goes', [() => navigateTo('/list'), () => switchTab('/mine'), () => switchTab('/home')],
    ['/home hide', '/list load', '/list show', '/list hide', '/list unload', '/mine load', '/mine show', '/mine hide', '/home show']],
  ['a relaunch closes the tab pages too', [() => switchTab('/mine'), () => relaunch('/home')],
    ['/home hide', '/mine load', '/mine show', '/mine hide', '/home unload', '/mine unload', '/home load', '/home show']],
  ['a cancelled system screen', [() => withSystemScreen(() => Promise.reject(new Error('cancelled'))).catch(() => {})],
    ['/home hide', '/home show']],
  ['a system screen that sends the app to the background',
    [() => withSystemScreen(async () => { setBackground(true); await settled(); setBackground(false); })],
    ['/home hide', '/home show']],
  ['a page opened in the background waits for the app', [() => setBackground(true), () => relaunch('/list'), () => log.push('returned'), () => setBackground(false)],
    ['/home hide', '/home unload', '/list load', 'returned', '/list show']],
])('%s', async (_, steps, expected) => {
  for (const step of steps) {
    await step();
    // Settling after every step keeps the hooks of one step ahead of those of the next. That is
    // what gives `returned` its meaning: `/list` has loaded before it but shows after it.
    await settled();
  }
  // The whole list is compared, so a hook that runs twice fails as well: a system screen that also
  // hides the app must give one hide and one show. `navigateBack(5)` with two pages above `/home`
  // stops there, and the lower page unloads first.
  expect(log).toEqual(expected);
});

test('a relaunch closes what lies over the pages', async () => {
  const answer = ask({ title: '删除？' });
  const pictures = previewImages(['/static/app-icon.png']);
  relaunch('/mine');
  // Were the question or the pictures left open, these promises would never settle and the test
  // would time out.
  expect(await answer).toBeUndefined();
  await pictures;
  await settled();
  expect(log.at(-1)).toBe('/mine show');
});

test('a covered page keeps its input and its scroll offset', async () => {
  // Taller than the screen, or an offset of 700 could not be set.
  const inputs = () => h('div', { style: 'height: 3000px' }, h('input', { 'aria-label': 'note' }));
  openPhone([tinyPage('/long', () => inputs), tinyPage('/other')]);
  await page.getByLabelText('note').fill('kept');
  // The same element is read again at the end, so the page has to be hidden and not drawn anew.
  const body = document.querySelector('.phone-body')!;
  body.scrollTop = 700;
  navigateTo('/other');
  await expect.element(page.getByText('/other').last()).toBeVisible();
  expect(page.getByLabelText('note').query()).not.toBeVisible();
  navigateBack();
  await expect.element(page.getByLabelText('note')).toHaveValue('kept');
  expect(body.scrollTop).toBe(700);
});

test('the parts of a page hear of its first showing', async () => {
  // A component within the page registers its hook when the page is rendered, later than the
  // page's own setup. The first showing has to wait for that.
  const part = defineComponent(() => {
    onShow(() => log.push('part show'));
    return () => null;
  });
  openPhone([tinyPage('/home', () => () => h(part))]);
  await settled();
  expect(log).toEqual(['part show']);
});

test('a hook that fails does not keep the others from running', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  openPhone([
    tinyPage('/home', () => {
      // Registered first, so the second hook is reached only if the error is caught for each hook
      // by itself.
      onShow(() => {
        throw new Error('broken');
      });
      onShow(() => log.push('next'));
    }),
  ]);
  await settled();
  expect(log).toEqual(['next']);
});

test('a page whose code does not come offers another try', async () => {
  const list = tinyPage('/list');
  // Only the first call rejects, later ones load the page. The retry must therefore call `load`
  // again and not hold on to the failed promise.
  const load = vi.fn(list.load).mockRejectedValueOnce(new TypeError('Failed to fetch dynamically imported module'));
  openPhone([tinyPage('/home'), { ...list, load }]);
  navigateTo('/list');
  await page.getByRole('button', { name: '重试' }).click();
  await expect.element(page.getByRole('paragraph')).toHaveTextContent('/list');
});

test('the tab bar shows the visible items and switches', async () => {
  // The places in the list are tab numbers: the second hides `/mine`. An empty list hides nothing.
  tabBar.hidden = [false, true];
  await expect.element(page.getByRole('button', { name: '/home' })).toHaveAttribute('aria-current', 'page');
  await expect.element(page.getByRole('button', { name: '/mine' })).not.toBeInTheDocument();
  tabBar.hidden = [];
  await page.getByRole('button', { name: '/mine' }).click();
  await expect.element(page.getByRole('heading', { name: '/mine' })).toBeVisible();
});

test.each(['drawn', 'told to have failed'])('the start screen stays until the first page has been %s', async (outcome) => {
  const home = tinyPage('/home');
  let end = () => {};
  // The promise runs its function at once, so `end` is already its resolve or reject when the page
  // starts to load. With a reject, `home.load` is never called.
  const loading = new Promise<void>((resolve, reject) => (end = outcome === 'drawn' ? resolve : reject));
  openPhone([{ ...home, load: () => loading.then(home.load) }]);
  document.body.insertAdjacentHTML('beforeend', '<p id="start-screen">Velquo</p>');
  // Time enough for the start screen to go too early, while the page is still loading.
  await settled();
  await expect.element(page.getByText('Velquo')).toBeVisible();
  end();
  await expect.element(page.getByText('Velquo')).not.toBeInTheDocument();
  await expect.element(page.getByText(outcome === 'drawn' ? '/home' : '页面加载失败').last()).toBeVisible();
});
