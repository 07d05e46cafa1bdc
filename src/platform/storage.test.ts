/*
 * Runs the storage functions against the browser's real localStorage, first with its methods made
 * to throw, then with an iframe of the same origin as the second window.
 */
import { expect, test, vi } from 'vitest';
import { clearStorage, onStoredElsewhere, readStorage, removeStorage, writeStorage } from './storage';

test('where the browser refuses to store, values live for this run', () => {
  writeStorage('token', 'old');
  const refused = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  // `setItem` throws before `unsaved.delete` is reached, so 'new' stays in memory and hides the
  // 'old' that localStorage still holds.
  writeStorage('token', 'new');
  expect(readStorage('token')).toBe('new');
  removeStorage('token');
  expect(readStorage('token')).toBe('');

  writeStorage('token', 'newer');
  refused.mockRestore();
  writeStorage('token', 'stored');
  expect([readStorage('token'), localStorage.getItem('token')]).toEqual(['stored', 'stored']);
  clearStorage();

  vi.spyOn(Storage.prototype, 'getItem').mockImplementation(() => {
    throw new DOMException('switched off', 'SecurityError');
  });
  expect(readStorage('token')).toBe('');
});

test('another window that writes a text or clears all is heard', async () => {
  const frame = document.body.appendChild(document.createElement('iframe'));
  const other = frame.contentWindow!.localStorage;
  const heard = vi.fn();
  const stop = onStoredElsewhere(heard);
  // Storage events skip the window that wrote, so this call shows up only as the old value of the
  // iframe's first event.
  writeStorage('token', 'own');
  other.setItem('token', 'other');
  other.clear();
  await expect.poll(() => heard.mock.calls).toEqual([
    ['token', 'own', 'other'],
    [null, '', ''],
  ]);
  stop();
});
