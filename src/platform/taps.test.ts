/*
 * Puts small pages on a test phone, taps them in quick runs and compares the clicks that reach the
 * buttons with those the user meant. The buttons report their names to one shared spy, which is
 * emptied before each test together with any open question. The refs behind the scenes are shared
 * too, so a test sets the ones it uses before it draws.
 */
import { h, ref, type VNodeChild } from 'vue';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { tap } from '../../test/finger';
import { openPhone, tinyPage } from '../../test/phone';
import { ask, cancelQuestions } from './notices';
import { navigateTo, topPage } from './pages';

const named = (name: string) => page.getByRole('button', { name, exact: true });

const pressed = vi.fn<(name: string) => void>();
beforeEach(() => {
  pressed.mockReset();
  cancelQuestions();
});

/**
 * Buttons drawn with this style cover the same spot, so whatever replaces a tapped one lies under
 * the next tap.
 */
const middle = 'position: fixed; inset: 40% 25%';
const button = (name: string, then?: () => void, key?: string) =>
  h('button', { type: 'button', key, style: middle, onClick: () => (pressed(name), then?.()) }, name);

const open = ref(true);
const step = ref(1);
const scenes: [string, first: string, () => VNodeChild][] = [
  ['a page that opened', '打开', () => button('打开', () => navigateTo('/next'))],
  ['a page under a closed dialog', '完成', () => [button('标签'), open.value && h('div', [button('完成', () => (open.value = false))])]],
  ['the next step of a dialog', '确定', () => button(step.value === 1 ? '确定' : '确认继续', () => step.value++)],
  ['a question', '删除', () => button('删除', () => void ask({ title: '删除？' }).then((yes) => yes && pressed('yes')))],
];
test.each(scenes)('a double tap does not press what has come up: %s', async (_, first, draw) => {
  open.value = true;
  step.value = 1;
  openPhone([tinyPage('/home', () => draw), tinyPage('/next', () => () => button('付款'))]);
  await tap(named(first), 3);
  expect(pressed.mock.calls).toEqual([[first]]);
});

test('whoever goes on tapping soon presses what stands there now', async () => {
  step.value = 1;
  openPhone([tinyPage('/home', () => scenes[2]![2])]);
  // Tap 1 presses the first step and tap 2 starts the clock of the new text. Tap 9 comes 7 × 150 =
  // 1050 ms after tap 2, past the limit of 1000, so taps 2 to 8 are dropped and 9 to 14 make the
  // six.
  await tap(named('确定'), 14, { pause: 0.15 });
  expect(pressed.mock.calls.map(([name]) => name)).toEqual(['确定', ...Array(6).fill('确认继续')]);
});

test('what comes up while earlier taps are still dropped has its own time', async () => {
  const text = ref('确定');
  let taps = 0;
  // Taps 2 to 5 meet '提交中'. The sixth brings a third text, which gets a `since` of its own from
  // tap 7 on instead of inheriting that of tap 2.
  const onPointerdown = () => void (++taps === 6 && (text.value = '确认继续'));
  const onClick = () => (pressed(text.value), text.value === '确定' && (text.value = '提交中'));
  openPhone([tinyPage('/home', () => () => h('button', { type: 'button', style: middle, onPointerdown, onClick }, text.value))]);
  await tap(named('确定'), 10);
  expect(pressed.mock.calls).toEqual([['确定']]);
  await tap(named('确认继续'), 1, { pause: 0.7 });
  expect(pressed).toHaveBeenLastCalledWith('确认继续');
});

test('a double tap on "back" goes back once', async () => {
  openPhone([tinyPage('/home'), tinyPage('/list'), tinyPage('/form')]);
  navigateTo('/list');
  navigateTo('/form');
  await tap(named('返回'), 2);
  expect(topPage.value?.route.path).toBe('/list');
  // Half a second is more than the 400 ms that join taps into a run, so this one counts.
  await tap(named('返回'), 1, { pause: 0.5 });
  expect(topPage.value?.route.path).toBe('/home');
});

test('quick taps on one button all count, also when it counts them', async () => {
  const count = ref(0);
  // `controlAt` strips digits, so '0 件' and '1 件' compare as the same control. The fixed label
  // lets the locator find the button while its text changes.
  openPhone([tinyPage('/home', () => () => h('button', { 'aria-label': '加', onClick: () => count.value++ }, `${count.value} 件`))]);
  await tap(named('加'), 4);
  expect(count.value).toBe(4);
});

test('keys and screen readers press what has just come up', async () => {
  openPhone([tinyPage('/home', () => () => button('打开', () => navigateTo('/next'))), tinyPage('/next', () => () => button('付款'))]);
  await tap(named('打开'));
  const pay = page.getByRole('button', { name: '付款' });
  await expect.element(pay).toBeVisible();
  (pay.element() as HTMLElement).click();
  expect(pressed).toHaveBeenLastCalledWith('付款');
});
