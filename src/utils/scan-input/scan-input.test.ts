/*
 * Drives `useScanInput` in a real browser through small pages that render `ScanHead`. Scans go in
 * as key strokes, as text put into the capture input or through a fake native shell, and come out
 * in the `codes` array of the page that took them; refusals show by their text or sound. Storage,
 * the gun's flag, open questions and the shell outlive a page, so hooks reset them around each
 * test. The source has to be stored before a page opens, since `useScanInput` reads it at setup
 * and at each show. The last tests check the stored broadcast settings without a page.
 */
import { h, ref } from 'vue';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { passTime, stopClock } from '../../../test/hold';
import { openPhone, tinyPage } from '../../../test/phone';
import { keyboard, typeAsGun, typedAt } from '../../../test/scanner-gun';
import { forgetFeedback, listen } from '../../../test/sounds';
import ScanHead from '@/components/scan/ScanHead.vue';
import SearchBox from '@/components/SearchBox.vue';
import { ask, cancelQuestions } from '@/platform/notices';
import { navigateBack, navigateTo, pressBack } from '@/platform/pages';
import { previewImages } from '@/platform/preview';
import { gun } from '@/platform/scanner-gun';
import type { NativeShell } from '@/platform/shell';
import { clearStorage, readStorage, writeStorage } from '@/platform/storage';
import { useScanInput } from '.';
import { readPdaBroadcastConfig, savePdaBroadcastConfig, saveScanSource } from './settings';

beforeEach(async () => {
  clearStorage();
  // Has to come after the clearing, as the choice is kept in storage. Without it the source would
  // be the camera and the page would take no keys.
  saveScanSource('bluetooth');
  // Tests turn this flag, and the pause that ends a code without Enter depends on it.
  gun.endsWithEnter = true;
  await forgetFeedback();
});
afterEach(() => {
  // A question left open would cover the next test's page, which would then refuse its codes.
  cancelQuestions();
  delete window.velquoShell;
});

/** A page that notes the codes it gets, with a search box, an amount and a box to tick. */
function scanningPage(path: string, onCode?: (code: string) => void) {
  const codes: string[] = [];
  const blocked = ref(false);
  // False makes the part with the capture input inert, so that it can't take the focus however
  // often the page tries.
  const reachable = ref(true);
  const searched = vi.fn();
  const route = tinyPage(path, () => {
    const scan = useScanInput({
      // Notes the code before the optional callback runs, so a callback that throws still leaves
      // the code in the list.
      onCode(code) {
        codes.push(code);
        onCode?.(code);
      },
      isBlocked: () => blocked.value,
      blockedText: '请稍候',
    });
    const text = ref('');
    return () => [
      h('div', { inert: !reachable.value }, h(ScanHead, { scan })),
      h(SearchBox, {
        placeholder: '搜索',
        button: '查询',
        modelValue: text.value,
        'onUpdate:modelValue': (value: string) => (text.value = value),
        onSearch: searched,
      }),
      h('input', { 'aria-label': '金额' }),
      h('input', { 'aria-label': '全选', type: 'checkbox' }),
    ];
  });
  return { codes, blocked, reachable, searched, route };
}

/**
 * Locators look up their element at each use, so these serve whatever page a test opens later.
 */
const captured = page.getByRole('textbox', { name: '扫码输入' });
const amount = page.getByRole('textbox', { name: '金额' });
const search = page.getByRole('searchbox', { name: '搜索' });

async function openScanningPage() {
  const list = scanningPage('/list');
  openPhone([list.route]);
  // The focus is taken by a timer and a tick after the page is shown. Waiting for it keeps a test
  // from acting before the page listens.
  await expect.element(captured).toHaveFocus();
  return list;
}

test('codes arrive wherever the last tap was, at any speed', async () => {
  const { codes } = await openScanningPage();
  await typeAsGun('SF1{Enter}YT2{Enter}');
  // Ticks the box and leaves the focus on it. The space inside `JT 3` would untick it if that key
  // reached the box, which is why the last line expects it still checked.
  await page.getByRole('checkbox', { name: '全选' }).click();
  stopClock();
  await keyboard()('JT 3{Enter}', 50);
  expect(codes).toEqual(['SF1', 'YT2', 'JT 3']);
  await expect.element(page.getByRole('checkbox', { name: '全选' })).toBeChecked();
});

// The gap is between the times that the keys carry; both codes are handled back to back. At 200 ms
// `deliver` finds the same code inside `repeatWindow` and drops it, at 340 ms it calls `onCode`
// again.
test.each([
  ['a gun that repeats itself counts once', 200, ['69']],
  ['two scans of the same goods count, also when the page gets to both at once', 340, ['69', '69']],
])('%s', async (_, gap, expected) => {
  const { codes } = await openScanningPage();
  const now = performance.now();
  typedAt(now, '69{Enter}');
  typedAt(now + gap, '69{Enter}');
  expect(codes).toEqual(expected);
});

test('equally long codes that each come in one piece, without Enter', async () => {
  const { codes } = await openScanningPage();
  for (const code of ['SF1234567890123', 'YT8812345678901']) {
    // Replaces the whole value at once, as a scan head does that puts finished codes into the
    // input. Both codes have 15 characters, so a change can't be told by the length.
    await captured.fill(code);
    await vi.waitUntil(() => codes.includes(code));
  }
  expect(codes).toEqual(['SF1234567890123', 'YT8812345678901']);
});

test('a pause ends a code, and a short one once the gun is known to send no Enter', async () => {
  const { codes } = await openScanningPage();
  // Only the timers are faked, and only once the page has its focus, because opening it relies on
  // real ones.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The first code needs the full 500 ms, as the gun still counts as one that sends Enter. That
  // none came shortens the wait for the second to 120 ms. The order of the two is therefore part
  // of the test.
  for (const [code, length] of [['SF1', 500], ['YT2', 120]] as const) {
    await userEvent.keyboard(code);
    // One millisecond short of the pause the code must still be open; the next one ends it.
    vi.advanceTimersByTime(length - 1);
    expect(codes).not.toContain(code);
    vi.advanceTimersByTime(1);
    expect(codes).toContain(code);
  }
});

test('after the page was hidden the next code is whole', async () => {
  const { codes, route } = scanningPage('/list');
  openPhone([route, tinyPage('/other')]);
  await expect.element(captured).toHaveFocus();
  // The second `SF1` is dropped as a repeat, so the list holds it once.
  typedAt(performance.now(), 'SF1{Enter}SF1{Enter}');
  navigateTo('/other');
  await expect.element(page.getByText('/other', { exact: true }).last()).toBeVisible();
  navigateBack();
  await typeAsGun('YT2{Enter}');
  expect(codes).toEqual(['SF1', 'YT2']);
});

test.each([
  ['key', () => userEvent.keyboard('{Enter}')],
  ['button', () => page.getByRole('button', { name: '查询' }).click()],
])('a search by %s leaves the next scan to the page', async (_, send) => {
  const { codes, searched } = await openScanningPage();
  await search.click();
  await userEvent.keyboard('abc');
  await send();
  expect(searched).toHaveBeenCalledTimes(1);
  // The scan must neither land in the search box, which keeps `abc`, nor need a tap on the capture
  // input first.
  await typeAsGun('SF1{Enter}');
  expect(codes).toEqual(['SF1']);
  await expect.element(search).toHaveValue('abc');
  await expect.element(captured).toHaveFocus();
});

test('whoever writes into a field goes on when the page is no longer busy', async () => {
  const { codes, blocked } = await openScanningPage();
  // Blocked before the tap, so the page gives up its wish for the focus and the amount can be
  // typed in peace.
  blocked.value = true;
  await amount.click();
  await userEvent.keyboard('12');
  stopClock();
  // The page wants the focus again and tries at once, but finds a field in use and asks again
  // every 220 ms. The 400 ms below cover at least one such retry, and `50` must still land behind
  // `12`.
  blocked.value = false;
  await passTime(400);
  await userEvent.keyboard('50');
  await expect.element(amount).toHaveValue('1250');
  // Nobody uses a field from here on, so the next retry wins the focus without a further tap.
  (document.activeElement as HTMLElement).blur();
  await passTime(400);
  await expect.element(captured).toHaveFocus();
  expect(codes).toEqual([]);
});

// Each row gives a name, the text of the refusal and a function that sets up the obstacle and
// returns the one that removes it.
test.each<[string, string, (list: ReturnType<typeof scanningPage>) => () => Promise<unknown>]>([
  [
    'the page is busy',
    '请稍候',
    ({ blocked }) => {
      blocked.value = true;
      return async () => (blocked.value = false);
    },
  ],
  [
    'a question is open',
    '请先完成当前弹窗里的操作',
    () => {
      void ask({ title: '删除？' });
      return () => page.getByRole('button', { name: '取消' }).click();
    },
  ],
  [
    'a picture is looked at',
    '请先完成当前弹窗里的操作',
    () => {
      void previewImages(['/static/logo.png']);
      return async () => pressBack();
    },
  ],
])('a code that comes while %s is refused aloud and can be scanned again', async (_, text, begin) => {
  const list = await openScanningPage();
  await userEvent.click(document.body);
  const heard = listen();
  const end = begin(list);
  // Gives the page a frame to take in the obstacle before the keys come.
  await new Promise(requestAnimationFrame);
  const letTimePass = stopClock();
  await keyboard()('SF1{Enter}', 60);
  letTimePass();
  await expect.element(page.getByText(text)).toBeVisible();
  // Compared as a set: which sound is heard matters here, not how often.
  await vi.waitFor(async () => expect(new Set(await heard())).toEqual(new Set(['logistics-fail'])));
  expect(list.codes).toEqual([]);
  await end();
  await expect.element(captured).toHaveFocus();
  // The same code is taken at once, because `deliver` refuses before it touches `last`. Had the
  // refused scan been remembered, this one could be dropped as a repeat.
  await typeAsGun('SF1{Enter}');
  expect(list.codes).toEqual(['SF1']);
});

test('each of two parcels that come too early is refused aloud', async () => {
  const { blocked } = await openScanningPage();
  await userEvent.click(document.body);
  const heard = listen();
  blocked.value = true;
  // Three scans, two sounds: the second `SF1` is a repeat of the same parcel. `deliver` doesn't
  // reach its own check for repeats when it refuses, so the repeat has to be silenced elsewhere.
  for (const code of ['SF1', 'SF1', 'YT2']) typedAt(performance.now(), `${code}{Enter}`);
  await vi.waitFor(async () => expect(await heard()).toEqual(['logistics-fail', 'logistics-fail']));
});

/** Does something in the middle of a code, at its first character. */
const withinCode = (action: () => void) => document.addEventListener('keydown', action, { once: true });

test('an Enter behind a text that had nowhere to go is refused aloud, but not a late one behind a code that was taken', async () => {
  const { codes, blocked } = await openScanningPage();
  const heard = listen();
  gun.endsWithEnter = false;
  // Puts the text into the focused capture input without any key, so no Enter belongs to it yet.
  document.execCommand('insertText', false, 'SF1');
  const type = keyboard();
  await expect.poll(() => codes).toEqual(['SF1']);
  // Only after the code was taken, or it would be refused itself. An Enter alone delivers nothing;
  // it is heard only because a blocked page has a text to tell.
  blocked.value = true;
  await type('{Enter}', 200);
  // The late Enter still counts for the gun: it does send one. The next Enter has no code before
  // it and makes the one sound expected.
  expect(gun.endsWithEnter).toBe(true);
  await type('{Enter}', 2000);
  await expect.poll(heard).toEqual(['logistics-fail']);
});

test('a code that is under way while a page opens is no code, for neither page', async () => {
  const [first, second] = [scanningPage('/first'), scanningPage('/second')];
  openPhone([first.route, second.route]);
  await expect.element(captured).toHaveFocus();
  // The first key goes to the first page and the rest come while the second opens. Neither may
  // take its piece for a code.
  withinCode(() => navigateTo('/second'));
  await typeAsGun('SF1234567{Enter}');
  await expect.element(page.getByText('页面刚打开，请重新扫码')).toBeVisible();
  await typeAsGun('YT2{Enter}');
  expect([first.codes, second.codes]).toEqual([[], ['YT2']]);
});

test('a code that is typed before the page has come is refused aloud', async () => {
  const { codes, route } = scanningPage('/list');
  let arrive!: () => void;
  // The page's code stays unloaded until the test calls `arrive`, which is set once loading has
  // begun; hence the wait for it below.
  const load = () => new Promise<void>((resolve) => (arrive = resolve)).then(route.load);
  openPhone([tinyPage('/home'), { ...route, load }]);
  navigateTo('/list');
  await vi.waitUntil(() => arrive);
  await typeAsGun('SF1{Enter}');
  arrive();
  await expect.element(page.getByText('页面刚打开，请重新扫码')).toBeVisible();
  expect(codes).toEqual([]);
});

test('a code that is under way when a field takes the focus stays out of it', async () => {
  const { codes } = await openScanningPage();
  // The focus moves at the first key, yet the code arrives whole and the field stays empty: the
  // keys are taken before the focused element gets them.
  withinCode(() => (amount.element() as HTMLElement).focus());
  await typeAsGun('SF1234567{Enter}');
  await expect.element(amount).toHaveValue('');
  expect(codes).toEqual(['SF1234567']);
});

test('the focus counts as lost only after it could not be won back', async () => {
  const { reachable } = await openScanningPage();
  // The button sits in the inert part while it is awaited, and inert content is hidden from a
  // search by role unless asked for.
  const lost = page.getByRole('button', { name: '扫码输入已失焦 · 点此聚焦', includeHidden: true });
  // Five losses, more than the three attempts allowed, show that each blur starts the count anew.
  for (let turn = 0; turn < 5; turn++) {
    (captured.element() as HTMLElement).blur();
    await expect.element(captured).toHaveFocus();
  }
  expect(lost.query()).toBeNull();
  // From `onBlur` on, attempts follow at 220, 440 and 660 ms; at 880 ms the third has failed too
  // and `focusLost` is set.
  reachable.value = false;
  await expect.element(lost).toBeInTheDocument();
  reachable.value = true;
  await lost.click();
  await expect.element(captured).toHaveFocus();
  expect(lost.query()).toBeNull();
});

/** A PDA whose scan head sends what the test says. */
function pda() {
  const waiting: string[] = [];
  let current = '';
  const quentaScan: NonNullable<NativeShell['quentaScan']> = {
    startPdaBroadcastByJs: vi.fn(() => ''),
    stopPdaBroadcastByJs: vi.fn(),
    // Takes the next code from the queue and tells whether there was one; `current` keeps it for
    // the field calls that follow.
    pollPdaBroadcastByJs: () => (current = waiting.shift() ?? '') !== '',
    // Field 1 holds the code.
    pdaBroadcastFieldByJs: (index) => ['hit', current, 'action', ''][index]!,
  };
  window.velquoShell = { platform: 'android', quentaScan };
  saveScanSource('broadcast');
  return { send: (code: string) => waiting.push(code), quentaScan };
}

test('of two scanning pages, the one that is shown gets the broadcasts', async () => {
  const { send } = pda();
  const [first, second] = [scanningPage('/first'), scanningPage('/second')];
  openPhone([first.route, second.route]);
  send('SF1');
  await vi.waitUntil(() => first.codes.length === 1);
  // Hiding the first page stops its receiver and showing the second starts another, so `SF2` may
  // not reach the first list.
  navigateTo('/second');
  send('SF2');
  await vi.waitUntil(() => second.codes.length === 1);
  navigateBack();
  send('SF3');
  await vi.waitUntil(() => first.codes.length === 2);
  expect([first.codes, second.codes]).toEqual([['SF1', 'SF3'], ['SF2']]);
});

test('a receiver that can not start or dies is told of', async () => {
  const { quentaScan } = pda();
  // A text returned from the start is the reason of a failure; an empty one, as `pda` gives, means
  // that it runs.
  quentaScan.startPdaBroadcastByJs = () => '没有权限';
  openPhone([scanningPage('/list').route]);
  await expect.element(page.getByRole('alert')).toHaveTextContent('广播扫码未就绪：广播注册失败：没有权限');

  // A fresh shell that starts well, so the alert below can only come from the error thrown in
  // `onCode`.
  const { send } = pda();
  const route = tinyPage('/list', () => {
    const scan = useScanInput({
      onCode() {
        throw new Error('坏了');
      },
    });
    return () => h(ScanHead, { scan });
  });
  openPhone([route]);
  send('SF1');
  await expect.element(page.getByRole('alert')).toHaveTextContent('广播扫码未就绪：坏了');
});

// The rows tell apart nothing stored, which leaves the preset empty, and something unusable, which
// picks `common`. An empty list falls back to the 12 common entries while the preset beside it
// stays.
test.each([
  ['nothing stored', '', { preset: '', actions: 12, extras: 12 }],
  ['an older form', '{"preset":"urovo","actions":["a"],"extras":["b"],"configVersion":1}', { preset: 'common', actions: 12, extras: 12 }],
  ['something else', 'true', { preset: 'common', actions: 12, extras: 12 }],
  ['empty lists', '{"preset":"sunmi","actions":[],"extras":[],"configVersion":2}', { preset: 'sunmi', actions: 12, extras: 12 }],
  ['own lists', '{"preset":"","actions":["a"],"extras":["b","c"],"configVersion":2}', { preset: '', actions: 1, extras: 2 }],
])('broadcast settings: %s', (_, stored, expected) => {
  writeStorage('warehousePdaBroadcast', stored);
  const { preset, actions, extras } = readPdaBroadcastConfig();
  expect({ preset, actions: actions.length, extras: extras.length }).toEqual(expected);
});

test('broadcast settings are stored in the form that phones already hold', () => {
  savePdaBroadcastConfig({ preset: 'sunmi', actions: [' a ', ''], extras: ['b'] });
  // Compared as text, so the order of the keys and the version count as well.
  expect(readStorage('warehousePdaBroadcast')).toBe('{"preset":"sunmi","actions":["a"],"extras":["b"],"configVersion":2}');
});
