/*
 * Runs actions made by `useAction` with spies for their calls, and checks when `run` sends, what
 * it tells the user and whether it resolves to true. Promises that the tests settle themselves
 * keep an action on its way for as long as needed. Toasts, questions and permission lists are
 * shared state outside the action, so the tests read, answer or reset them there.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { currentQuestion, currentToast } from '@/platform/notices';
import { UploadError } from '@/utils/files/upload';
import type { ResponseEnvelope } from '@/utils/request';
import { setAllPermissionList, setPermissionList } from '@/utils/session';
import { useAction } from './useAction';

afterEach(() => {
  setAllPermissionList([]);
  setPermissionList([]);
});

test('a second tap while the first is on its way sends nothing', async () => {
  // Set only once `call` has been made, so the reply can't be given before `run` has got that far.
  let answer!: (reply: ResponseEnvelope) => void;
  const call = vi.fn((_id: number) => new Promise<ResponseEnvelope>((resolve) => (answer = resolve)));
  const after = vi.fn();
  const pay = useAction({ call, after });
  const first = pay.run(7);
  expect(await pay.run(7)).toBe(false);
  answer({ success: true });
  expect(await first).toBe(true);
  expect(call).toHaveBeenCalledOnce();
  expect(after).toHaveBeenCalledWith({ success: true }, 7);
});

test.each([
  ['the server refuses with a reason', () => Promise.resolve({ success: false, message: '余额不足' }), '余额不足'],
  ['the server refuses without one', () => Promise.resolve({ success: false }), '打款失败'],
  ['a picture for it is not stored', () => Promise.reject(new UploadError('文件过大')), '文件过大'],
  ['no reply comes', () => Promise.reject(new Error('socket')), '请求失败'],
])('%s: the text is told, nothing follows, and the action is free again', async (_, call, text) => {
  const after = vi.fn();
  const lost = vi.fn();
  const pay = useAction({ call, refused: '打款失败', lost, after });
  expect(await pay.run()).toBe(false);
  expect(currentToast.value?.text).toBe(text);
  expect(after).not.toHaveBeenCalled();
  // Only an error that says nothing about its cause counts as a lost reply. A refusal or a failed
  // upload leaves no doubt about the outcome, so `lost` stays silent.
  expect(lost).toHaveBeenCalledTimes(text === '请求失败' ? 1 : 0);
  expect(pay.busy.value).toBe(false);
});

test('without the right, or without a yes to its question, nothing is sent', async () => {
  const call = vi.fn(() => Promise.resolve({ success: true }));
  const remove = useAction({ permission: 'order:delete', question: () => ({ title: '删除？' }), call });
  // The right is in the list of all permissions but not yet in the other one, and that is not
  // enough.
  setAllPermissionList(['order:delete']);
  expect(await remove.run()).toBe(false);
  expect(currentToast.value?.text).toBe('暂无权限');

  setPermissionList(['order:delete']);
  const asked = remove.run();
  // Read right after `run` without waiting, so the question has to be up before the action first
  // awaits anything.
  currentQuestion.value!.answer(false);
  expect(await asked).toBe(false);
  expect(call).not.toHaveBeenCalled();
});

test('what was added without a reply is added again only if the user wants it twice', async () => {
  const call = vi.fn(() => Promise.reject(new Error('socket')));
  // What `added` finds. While it is undefined, a repeated run sends without a question, which
  // gives the two calls below.
  let there: string | undefined;
  const add = useAction({ added: () => Promise.resolve(there), call });
  await add.run();
  await add.run();
  expect(call).toHaveBeenCalledTimes(2);

  there = '「岚石」';
  // The counts add up over the whole test: a no leaves them at 2, a yes makes the third call.
  for (const [wanted, calls] of [[false, 2], [true, 3]] as const) {
    const again = add.run();
    // The question comes only after `added` has answered, so it can't be read at once as in the
    // test above.
    await vi.waitUntil(() => currentQuestion.value?.content?.includes('「岚石」已在列表中'));
    expect(add.busy.value).toBe(false);
    currentQuestion.value!.answer(wanted);
    await again;
    expect(call).toHaveBeenCalledTimes(calls);
  }
});

test('while a check asks the server the action is busy, and what it finds stops it, told or not', async () => {
  const told = () => currentToast.value?.text;
  const answers: ((error?: string) => void)[] = [];
  const call = vi.fn(() => Promise.resolve({ success: true }));
  const pay = useAction({ check: () => new Promise<string | undefined>((resolve) => answers.push(resolve)), call });
  // Both texts stop the action, even the empty one; that one just shows no toast.
  for (const [error, text] of [['已返款', '已返款'], ['', undefined]] as const) {
    // Otherwise the toast of the first round would still be there in the second, where none is
    // expected.
    currentToast.value = undefined;
    const first = pay.run();
    expect(pay.busy.value).toBe(true);
    expect(await pay.run()).toBe(false);
    // The second tap was turned away before its check, so the one resolver waiting here belongs to
    // the first.
    answers.shift()!(error);
    expect(await first).toBe(false);
    expect(told()).toBe(text);
  }
  expect(call).not.toHaveBeenCalled();
});
