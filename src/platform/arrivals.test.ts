/*
 * Opens a small page, lets something change in a dialog or uncovers what lay beneath, and taps at
 * once. A change that came by itself must swallow that tap, while one that the user brought, or
 * that is no news, must let it through. A later tap, after `rest`, has to count in either case.
 * `step` and `open` are shared by the tests, so each test sets the one it uses before it draws.
 */
import { h, nextTick, ref, type Ref, type VNodeChild } from 'vue';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import DialogFrame from '@/components/DialogFrame.vue';
import { holdChanges, tap } from '../../test/finger';
import { openPhone, tinyPage } from '../../test/phone';
import { navigateBack, navigateTo } from './pages';

const button = (name: string) => page.getByRole('button', { name, exact: true });

interface Scene {
  readonly body: (step: number) => VNodeChild;
  /** Told beside "确定", where it isn't the same in each step. */
  readonly label?: (step: number) => string;
  /** The user's own tap brings the step, not a reply. */
  readonly own?: boolean;
}
/**
 * `taken` says whether the tap right after the change counts. "另" sums such as 100 to 200 differ
 * in figures only, yet a first such change is still news.
 */
const scenes: Record<string, Scene & { taken: boolean }> = {
  'a new step': { body: (step) => h('p', { key: step }, step === 1 ? '选择' : '请再次确认'), taken: false },
  'another sum': { body: (step) => h('p', `共 ${step * 100} 元`), taken: false },
  'another button': { body: () => '说明', label: (step) => (step === 1 ? '查询' : '付款'), taken: false },
  'a next step that the user brought': { body: (step) => h('button', { onClick: next }, `第 ${step} 步`), own: true, taken: true },
  'more rows of a list': { body: (step) => Array.from({ length: step * 3 }, (_, row) => h('p', { key: row }, `第 ${row} 行`)), taken: true },
  'a list that has loaded': {
    // The text of a status is ignored, so the rows replace nothing that could have been read, and
    // nothing moves.
    body: (step) => (step === 1 ? h('p', { key: 0, role: 'status' }, '加载中') : [h('p', '甲'), h('p', '乙')]),
    taken: true,
  },
  'how far a task is': { body: (step) => h('p', { role: 'status' }, `已处理 ${step}`), taken: true },
};
const step: Ref<number> = ref(1);
const next = () => void step.value++;

test.each(Object.entries(scenes))('a tap on the button below right after %s', async (_, { body, label, own, taken }) => {
  step.value = 1;
  const pressed = vi.fn<() => void>();
  // The `aria-label` keeps the name "确定", so the button is still found when its text turns from
  // "查询" to "付款".
  const footer = () => h('button', { type: 'button', 'aria-label': '确定', onClick: pressed }, label?.(step.value) ?? '确定');
  openPhone([tinyPage('/home', () => () => h(DialogFrame, { title: '付款' }, { default: () => body(step.value), footer }))]);
  await expect.element(button('确定')).toBeVisible();
  const rest = holdChanges();
  if (own) await tap(button('第 1 步'));
  else next();
  // Vue draws after the current code, so without this wait the tap could meet the old step.
  await nextTick();
  await tap(button('确定'));
  expect(pressed).toHaveBeenCalledTimes(taken ? 1 : 0);
  rest();
  await tap(button('确定'), 1, { pause: 0.5 });
  expect(pressed).toHaveBeenCalledTimes(taken ? 2 : 1);
});

test('figures that go on counting are no news each time', async () => {
  step.value = 1;
  const pressed = vi.fn<() => void>();
  const footer = () => h('button', { type: 'button', onClick: pressed }, '关闭');
  openPhone([tinyPage('/home', () => () => h(DialogFrame, { title: '导入' }, { default: () => h('p', `已导入 ${step.value}`), footer }))]);
  await expect.element(button('关闭').last()).toBeVisible();
  const rest = holdChanges();
  // From 1 to 2 the place is noted for the first time, and the dialog moves. The change to 3 comes
  // within `counting` and differs in figures only, so the tap after it counts.
  next();
  await nextTick();
  rest();
  next();
  await nextTick();
  await tap(button('关闭').last());
  expect(pressed).toHaveBeenCalledOnce();
});

const open = ref(true);
const leaveDialog = () => void (open.value = false);
/**
 * Called directly, `leaveDialog` runs outside any event; through "取消" it runs in a click, which
 * marks the change as the user's.
 */
const ways: Record<string, { first?: () => void; leave: () => unknown; taken: boolean }> = {
  'a dialog closed by itself': { leave: leaveDialog, taken: false },
  'the user closed a dialog': { leave: () => tap(button('取消')), taken: true },
  'a page left by itself': { first: () => navigateTo('/next'), leave: () => navigateBack(), taken: false },
  'the user went back': { first: () => navigateTo('/next'), leave: () => tap(button('返回')), taken: true },
};
test.each(Object.entries(ways))('a tap on what came to light when %s', async (_, { first, leave, taken }) => {
  // The dialog is open only where no other page is opened first.
  open.value = !first;
  const pressed = vi.fn<() => void>();
  const footer = () => h('button', { type: 'button', onClick: leaveDialog }, '取消');
  const draw = () => [h('button', { type: 'button', onClick: pressed }, '删除'), open.value && h(DialogFrame, { title: '付款' }, { footer })];
  openPhone([tinyPage('/home', () => draw), tinyPage('/next')]);
  await expect.element(page.getByText('删除')).toBeVisible();
  first?.();
  await nextTick();
  const rest = holdChanges();
  await leave();
  await tap(button('删除'), 1, { pause: 0.5 });
  expect(pressed).toHaveBeenCalledTimes(taken ? 1 : 0);
  rest();
  await tap(button('删除'), 1, { pause: 0.5 });
  // One more than before: the early tap was either counted or dropped, never made up for later.
  expect(pressed).toHaveBeenCalledTimes(taken ? 2 : 1);
});
