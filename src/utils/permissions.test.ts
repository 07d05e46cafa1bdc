/*
 * Checks how the stored lists of declared and granted codes decide what a screen allows, which
 * tabs show and which channel features are on. Tests write the lists through `know`, or let a
 * refresh bring them from a stubbed server, then read the answers, the tab bar or the top page.
 * Storage and pages are set up anew before each test, but the remembered tab flags and the time of
 * the last refresh live in their modules and carry over.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { computed } from 'vue';
import { tinyPage } from '../../test/phone';
import { stubServer } from '../../test/stub-server';
import { currentToast } from '@/platform/notices';
import { configurePages, relaunch, tabBar, topRoute } from '@/platform/pages';
import { refreshPermissions } from './permission-refresh';
import {
  applyTabBarVisibility,
  getFirstVisibleTabPath,
  hasAnyPermission,
  hasPermission,
  hasScopedPermission,
  hasStrictPermission,
  isChannelFeatureEnabled,
  isColumnVisible,
  switchToTab,
} from './permissions';
import {
  clearAllStorage,
  clearSession,
  flattenPermissions,
  getAllPermissionList,
  getPermissionList,
  setAllPermissionList,
  setPermissionList,
  setToken,
} from './session';
import { getStorageValue, setStorageValue } from './storage';
import { tabBarItems } from './tabs';

const know = (declared: string[], granted: string[]) => {
  setAllPermissionList(declared);
  setPermissionList(granted);
};

beforeEach(() => {
  clearAllStorage();
  configurePages({ routes: tabBarItems.map(({ path }, tab) => tinyPage(path, undefined, { tab })), tabs: tabBarItems });
});

// Each row asks for 'x'. With 'y' declared and '*' granted, hasPermission is false because '*'
// covers only declared codes, hasStrictPermission is true because '*' is enough for it, the column
// stays because 'x' is undeclared, and hasAnyPermission accepts '*' at once.
test.each([
  // declared, granted → hasPermission, hasStrictPermission, isColumnVisible, hasAnyPermission
  [[], [], [true, false, true, true]],
  [[], ['x'], [true, false, true, true]],
  [[], ['*'], [true, true, true, true]],
  [['x'], ['x'], [true, true, true, true]],
  [['x'], ['*'], [true, true, true, true]],
  [['x'], ['y'], [false, false, false, false]],
  [['y'], ['x'], [true, false, true, true]],
  [['y'], ['*'], [false, true, true, true]],
  [['y'], [], [false, false, true, false]],
])('declared %j, granted %j', (declared, granted, expected) => {
  know(declared, granted);
  expect([hasPermission('x'), hasStrictPermission('x'), isColumnVisible('x'), hasAnyPermission(['x'])]).toEqual(
    expected,
  );
});

// A missing code means no restriction for hasPermission and isColumnVisible, but the strict check
// refuses it, and an empty list of codes matches nothing once something is declared.
test('checks without a code', () => {
  know(['x'], []);
  expect([hasPermission(''), hasStrictPermission(''), isColumnVisible(null), hasAnyPermission([])]).toEqual([
    true,
    false,
    true,
    false,
  ]);
  know([], []);
  expect([
    hasScopedPermission('edit', ''),
    hasScopedPermission('', 'order'),
    hasScopedPermission('edit', 'order'),
  ]).toEqual([false, false, true]);
});

test('a check on the screen follows the lists', () => {
  know(['x'], []);
  const shown = computed(() => hasPermission('x'));
  expect(shown.value).toBe(false);
  setPermissionList(['x']);
  expect(shown.value).toBe(true);
  // The computed value holds a cached true here. It must be worked out again after the writes
  // below, which is why lists() reads permissionVersion.
  clearSession();
  know(['x'], []);
  expect(shown.value).toBe(false);
});

test('the end of a session hides and shows nothing; the next one begins without its lists', () => {
  know(['x'], []);
  expect(hasPermission('x')).toBe(false);
  clearSession();
  expect(hasPermission('x')).toBe(false);
  // clearSession alone leaves the refusal standing. The lists are gone once the next token is set,
  // and with nothing declared 'x' is allowed.
  setToken('next');
  expect([hasPermission('x'), getPermissionList()]).toEqual([true, []]);
});

test('codes are gathered from menus in the order of first sight', () => {
  const entries = [
    'A',
    null,
    '',
    { action: 'B', children: [{ perms: 'A' }, { path: 'P', meta: { permissionList: ['C'] } }] },
  ];
  // 'A' comes again as `perms` of the first child and is kept once; null and the empty text give
  // no code.
  expect(flattenPermissions(entries)).toEqual(['A', 'B', 'P', 'C']);
  expect(flattenPermissions('A')).toEqual([]);
});

test.each([
  [5, '5'],
  [{ a: [1] }, { a: [1] }],
  ['[broken', null],
])('%j is stored and comes back as %j', (value, expected) => {
  setStorageValue('key', value);
  expect(getStorageValue('key')).toEqual(expected);
});

describe('tabs', () => {
  // prettier-ignore
  test.each([
    ['everything while nothing is known', [], [], [true, true, true, true, true], '/pages/index/index'],
    ['a packer', ['/quenta/order'], ['/tarsel/warehouse-barcodes'], [false, false, false, true, true], '/pages/tabbar/warehouse'],
    ['forwarding only', ['/quenta/order'], ['/shouhuo/order'], [false, false, true, false, true], '/pages/tabbar/order'],
    ['no right at all', ['/quenta/order'], [], [false, false, false, false, true], '/pages/tabbar/mine'],
  ])('%s', (_, declared, granted, visible, first) => {
    know(declared, granted);
    // The last signature outlives a test. Two neighbouring rows with equal flags would make the
    // second call return before it touches the bar, so keep neighbours different.
    applyTabBarVisibility();
    expect(tabBar.items.map((_, index) => !tabBar.hidden[index])).toEqual(visible);
    expect(getFirstVisibleTabPath()).toBe(first);
  });

  test('a hidden one is refused', () => {
    know(['/quenta/order'], []);
    relaunch('/pages/tabbar/mine');
    switchToTab('/pages/tabbar/order');
    expect([topRoute(), currentToast.value?.text]).toEqual(['pages/tabbar/mine', '暂无权限']);
    know([], []);
    switchToTab('/pages/tabbar/order');
    expect(topRoute()).toBe('pages/tabbar/order');
  });

  test('channel features', () => {
    // One granted path is enough: '/shouhuo/order' belongs to forwarding, not to guanwang. A key
    // without an entry, such as 'other', is off.
    know(['/shouhuo/order'], ['/shouhuo/order']);
    expect(['forwarding', 'guanwang', 'other'].map(isChannelFeatureEnabled)).toEqual([true, false, false]);
  });
});

describe('a refresh', () => {
  // `menu` is joined to both lists, so '/quenta/order' is declared and granted, while
  // 'order:export' is declared only and stays refused.
  const lists = {
    success: true,
    result: { auth: ['order:edit'], allAuth: ['order:edit', 'order:export'], menu: [{ path: '/quenta/order' }] },
  };

  beforeEach(() => {
    vi.useFakeTimers();
    setToken('first');
  });
  afterEach(() => vi.runAllTimersAsync());

  test('is shared, and forced ones keep a distance', async () => {
    const calls = stubServer(() => ({ body: lists }));
    // The forced call finds the first still running and gets its promise before the pause is
    // looked at, so one request answers both.
    expect(await Promise.all([refreshPermissions(), refreshPermissions({ force: true })])).toEqual([true, true]);
    expect(calls).toEqual(['GET /sys/permission/getUserPermissionByToken?token=first']);
    expect(getPermissionList()).toEqual(['order:edit', '/quenta/order']);
    expect([hasPermission('order:export'), tabBar.hidden[2], tabBar.hidden[3]]).toEqual([false, false, true]);

    vi.advanceTimersByTime(5000);
    // 5 s after a success is within the 10 s pause, so nothing is sent. The plain call below is
    // sent and starts the pause anew; after exactly 10 s a forced one passes again.
    expect(await refreshPermissions({ force: true })).toBe(false);
    expect(await refreshPermissions()).toBe(true);
    vi.advanceTimersByTime(10_000);
    expect(await refreshPermissions({ force: true })).toBe(true);
    expect(calls).toHaveLength(3);
  });

  test('without some of the lists takes the others', async () => {
    stubServer(() => ({ body: { success: true, result: { auth: ['order:edit'], allAuth: null, menu: null } } }));
    expect(await refreshPermissions()).toBe(true);
    expect([getPermissionList(), getAllPermissionList()]).toEqual([['order:edit'], []]);
  });

  test('that fails, or comes after the account has changed, leaves the lists', async () => {
    know(['x'], ['x']);
    stubServer(() => ({ lost: true }));
    expect(await refreshPermissions({ silent: true })).toBe(false);
    stubServer(() => ({ body: { success: false } }));
    expect(await refreshPermissions()).toBe(false);
    stubServer(() => ({ body: lists }));
    const late = refreshPermissions();
    // The refresh remembers 'first' and drops its reply when the token differs. Setting a token
    // without clearSession keeps the lists, so ['x'] below proves that the late reply wrote
    // nothing.
    setToken('second');
    expect(await late).toBe(false);
    expect(getPermissionList()).toEqual(['x']);
  });
});
