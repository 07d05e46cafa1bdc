import { h, ref } from 'vue';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openPhone, tinyPage } from '../../../test/phone';
import ScanCapture from '@/components/ScanCapture.vue';
import { navigateBack, navigateTo } from '@/platform/pages';
import type { NativeShell } from '@/platform/shell';
import { clearStorage, readStorage, writeStorage } from '@/platform/storage';
import { useScanInput } from '.';
import { readPdaBroadcastConfig, savePdaBroadcastConfig, saveScanSource } from './settings';
import { createKeyboardWedge } from './wedge';

beforeEach(clearStorage);
afterEach(() => {
  delete window.velquoShell;
});

/** A page that notes the codes it gets, with a search field and a box to tick. */
function scanningPage(path: string) {
  const codes: string[] = [];
  const blocked = ref(false);
  const route = tinyPage(path, () => {
    const scan = useScanInput({ onCode: (code) => codes.push(code), isBlocked: () => blocked.value, blockedText: '请稍候' });
    return () => [h(ScanCapture, { scan }), h('input', { 'aria-label': '搜索' }), h('input', { 'aria-label': '全选', type: 'checkbox' })];
  });
  return { codes, blocked, route };
}

/** A gun types faster than a test can: no time passes meanwhile. */
async function typeAsGun(keys: string): Promise<void> {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await userEvent.keyboard(keys);
  vi.useRealTimers();
}

const captured = page.getByRole('textbox', { name: '扫码输入' });

test('codes of a scanner gun arrive wherever the last tap was, except in another field', async () => {
  saveScanSource('bluetooth');
  const { codes, route } = scanningPage('/list');
  openPhone([route]);
  await expect.element(captured).toHaveFocus();
  await typeAsGun('SF1{Enter}YT2{Enter}');
  await page.getByRole('checkbox', { name: '全选' }).click();
  await typeAsGun('JT3{Enter}');
  expect(codes).toEqual(['SF1', 'YT2', 'JT3']);

  await page.getByRole('textbox', { name: '搜索' }).click();
  await userEvent.keyboard('abc');
  await new Promise((resolve) => setTimeout(resolve, 400));
  await expect.element(page.getByRole('textbox', { name: '搜索' })).toHaveFocus();
  (document.activeElement as HTMLElement).blur();
  await expect.element(captured).toHaveFocus();
  expect(codes).toHaveLength(3);
});

test('equally long codes that each come in one piece, without Enter', async () => {
  saveScanSource('keyboard');
  const { codes, route } = scanningPage('/list');
  openPhone([route]);
  for (const code of ['SF1234567890123', 'YT8812345678901']) {
    await captured.fill(code);
    await vi.waitUntil(() => codes.includes(code));
  }
  expect(codes).toEqual(['SF1234567890123', 'YT8812345678901']);
});

test('a code that comes while the page is busy is told of, and can be scanned again at once', async () => {
  saveScanSource('keyboard');
  const { codes, blocked, route } = scanningPage('/list');
  openPhone([route]);
  await expect.element(captured).toHaveFocus();
  blocked.value = true;
  await typeAsGun('SF1{Enter}');
  await expect.element(page.getByText('请稍候')).toBeVisible();
  expect(codes).toEqual([]);
  blocked.value = false;
  await new Promise((resolve) => setTimeout(resolve, 300));
  await typeAsGun('SF1{Enter}');
  expect(codes).toEqual(['SF1']);
});

/** A PDA whose scan head sends what the test says. */
function pda() {
  const waiting: string[] = [];
  let current = '';
  const quentaScan: NonNullable<NativeShell['quentaScan']> = {
    startPdaBroadcastByJs: vi.fn(() => ''),
    stopPdaBroadcastByJs: vi.fn(),
    pollPdaBroadcastByJs: () => (current = waiting.shift() ?? '') !== '',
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
  quentaScan.startPdaBroadcastByJs = () => '没有权限';
  openPhone([scanningPage('/list').route]);
  await expect.element(page.getByRole('alert')).toHaveTextContent('广播扫码未就绪：广播注册失败：没有权限');

  const { send } = pda();
  const route = tinyPage('/list', () => {
    const scan = useScanInput({
      onCode() {
        throw new Error('坏了');
      },
    });
    return () => h(ScanCapture, { scan });
  });
  openPhone([route]);
  send('SF1');
  await expect.element(page.getByRole('alert')).toHaveTextContent('广播扫码未就绪：坏了');
});

test('a repeat within 300 ms is one scan, and a pause of 120 ms ends a code', () => {
  vi.useFakeTimers();
  const codes: string[] = [];
  const wedge = createKeyboardWedge((code) => codes.push(code));
  wedge.feed('S');
  vi.advanceTimersByTime(100);
  wedge.feed('SF1');
  vi.advanceTimersByTime(119);
  expect(codes).toEqual([]);
  vi.advanceTimersByTime(1);
  wedge.reset();
  wedge.submit('SF1\r\n');
  wedge.reset();
  vi.advanceTimersByTime(300);
  wedge.submit('SF1');
  expect(codes).toEqual(['SF1', 'SF1']);
});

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
  expect(readStorage('warehousePdaBroadcast')).toBe('{"preset":"sunmi","actions":["a"],"extras":["b"],"configVersion":2}');
});
