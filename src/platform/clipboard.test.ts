/*
 * Makes both ways of copying fail and follows `writeClipboard` into its dialog, where the user's
 * answer decides whether it tries again.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openPhone, tinyPage } from '../../test/phone';
import { writeClipboard } from './clipboard';

beforeEach(() => openPhone([tinyPage('/home')]));

const dialog = () => page.getByRole('alertdialog', { name: '内容已准备好' });

test('a text that comes too long after the last tap is offered with a button', async () => {
  const write = vi
    .spyOn(navigator.clipboard, 'writeText')
    .mockRejectedValueOnce(new Error('no tap'))
    .mockResolvedValue();
  // Without this the fallback by selection might succeed, and no dialog would open.
  vi.spyOn(document, 'execCommand').mockReturnValue(false);
  const written = writeClipboard('SF1234567890123');
  await expect.element(dialog()).toHaveTextContent('SF1234567890123');
  expect(write).toHaveBeenCalledOnce();
  await dialog().getByRole('button', { name: '复制' }).click();
  await written;
  expect(write).toHaveBeenLastCalledWith('SF1234567890123');
});

test('nothing is claimed when the user declines, or the browser refuses again', async () => {
  vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new Error('refused'));
  vi.spyOn(document, 'execCommand').mockReturnValue(false);
  // Declining ends it without a second attempt; agreeing makes one, which fails as well. Both
  // reach the same rejection.
  for (const answer of ['取消', '复制']) {
    // Both outcomes are handled from the start, as the promise may reject while the click is still
    // awaited.
    const written = writeClipboard('x').then(
      () => 'written',
      () => 'refused',
    );
    await dialog().getByRole('button', { name: answer }).click();
    expect(await written).toBe('refused');
  }
});
