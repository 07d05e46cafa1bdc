/*
 * Tests what the user sees of questions, overlays and toasts, and the state behind them. Questions
 * and the blocking of taps are tried on the drawn phone with clicks and keys, while overlay titles
 * and toasts are read straight from their exported refs. That state belongs to the module and not
 * to a page, so it can reach from one test into the next.
 */
import { h } from 'vue';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { keyboard } from '../../test/scanner-gun';
import { openPhone, tinyPage } from '../../test/phone';
import { ask, currentToast, overlayTitle, showOverlay, toast } from './notices';

beforeEach(() => openPhone([tinyPage('/home')]));

test('questions wait for each other and take their own answers', async () => {
  const answers = [
    ask({ title: '删除？', danger: true }),
    ask({ title: '保存？' }),
    ask({ title: '发送？' }),
    ask({ content: '第一行\n第二行', noCancel: true, confirmText: '知道了' }),
  ];
  await page.getByRole('alertdialog', { name: '删除？' }).getByRole('button', { name: '取消' }).click();
  await page.getByRole('alertdialog', { name: '保存？' }).getByRole('button', { name: '确定' }).click();
  // Escape goes to whatever is on the screen, so the third question must have come up first.
  await expect.element(page.getByRole('alertdialog', { name: '发送？' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // The locator names no button and must match a single one, which holds because `noCancel` leaves
  // out the other.
  await expect.element(page.getByRole('button')).toHaveTextContent('知道了');
  await page.getByRole('button').click();
  expect(await Promise.all(answers)).toEqual([false, true, undefined, true]);
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
});

test('after a question the focus is back where it was', async () => {
  openPhone([tinyPage('/list', () => () => h('input', { onFocus: (event: FocusEvent) => (event.target as HTMLInputElement).select() }))]);
  await page.getByRole('textbox').fill('125');
  // The caret stands between 2 and 5. The field selects all its text on focus, so if that had the
  // last word after the question, typing 3 would leave just `3` instead of `1235`.
  (page.getByRole('textbox').element() as HTMLInputElement).setSelectionRange(2, 2);
  void ask({ title: '删除？' });
  await page.getByRole('button', { name: '确定' }).click();
  await expect.element(page.getByRole('textbox')).toHaveFocus();
  await userEvent.keyboard('3');
  await expect.element(page.getByRole('textbox')).toHaveValue('1235');
});

test.each([
  ['a quick gun', 'SF1{Enter}', 0],
  ['a slow gun', 'SF1{Enter}', 70],
  ['a code with a blank, and two keys at its end', 'SF 1{Enter}{Enter}', 0],
  ['a scan head whose text nothing takes, but for the Enter behind it,', '{Enter}', 0],
])('%s that goes off answers no question', async (_, keys, pace) => {
  const type = keyboard();
  const answered = vi.fn();
  void ask({ title: '删除？', danger: true }).then(answered);
  // The focus is on the dialog itself and not on a button, so an early Enter has nothing to press.
  await expect.element(page.getByRole('alertdialog')).toHaveFocus();
  await type(keys, pace);
  expect(answered).not.toHaveBeenCalled();
  // At this slower pace the keys count as the user's: two tabs lead past cancel to confirm, and
  // Enter answers.
  await type('{Tab}{Tab}{Enter}', 200);
  expect(answered).toHaveBeenCalledWith(true);
});

test('an overlay stays until its last holder lets go', () => {
  const hideFirst = showOverlay('上传中...');
  const hideSecond = showOverlay();
  expect(overlayTitle.value).toBe('加载中...');
  hideSecond();
  // Letting go twice must not take away the first holder's overlay; each holder deletes its own
  // key, and a second time finds nothing.
  hideSecond();
  expect(overlayTitle.value).toBe('上传中...');
  hideFirst();
  expect(overlayTitle.value).toBeUndefined();
});

test('taps pass an overlay that only tells, until another one blocks them', async () => {
  const tapped = vi.fn();
  // The button fills the window, so whatever takes taps above it is bound to be in the way.
  openPhone([tinyPage('/list', () => () => h('button', { style: { position: 'fixed', inset: 0 }, onClick: tapped }, '列表'))]);
  showOverlay('导出中...', { blocks: false });
  await expect.element(page.getByText('导出中...')).toBeVisible();
  await page.getByRole('button').click();
  expect(tapped).toHaveBeenCalledOnce();
  showOverlay('保存中...');
  await expect.element(page.getByText('保存中...')).toBeVisible();
  // A click waits until the button can be hit; the short timeout turns that wait into a rejection.
  await expect(page.getByRole('button').click({ timeout: 300 })).rejects.toThrow();
});

test('a newer toast replaces the older one for its own full time, unless that one holds', () => {
  vi.useFakeTimers();
  const text = () => currentToast.value?.text;
  toast('一');
  vi.advanceTimersByTime(1000);
  toast('二');
  vi.advanceTimersByTime(1000);
  // The first toast would have ended at 1500 ms. Its timer was cleared at 1000, so the second
  // stays until 2500.
  expect(text()).toBe('二');
  vi.advanceTimersByTime(500);
  expect(text()).toBeUndefined();

  toast('登录已过期', { duration: 2000, hold: true });
  // Dropped, not queued: nothing of it shows once the held toast is over.
  toast('请求失败');
  vi.advanceTimersByTime(1999);
  expect(text()).toBe('登录已过期');
  vi.advanceTimersByTime(1);
  toast('三');
  expect(text()).toBe('三');
  // Lets the last toast run out, since it would outlive this test.
  vi.advanceTimersByTime(1500);
});
