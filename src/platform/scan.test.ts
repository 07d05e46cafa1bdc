/*
 * Runs barcode scans through the real scan window, with camera streams or failures put in place of
 * a phone's. Each scan promise settles either with the text read or with undefined once the window
 * closes. The tests also follow the camera itself, which has to be released after a read, in the
 * background and when the page changes.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { testCamera } from '../../test/camera';
import { openPhone, tinyPage } from '../../test/phone';
import { navigateTo, pressBack, topRoute } from './pages';
import { scanBarcode } from './scan';

const scanner = page.getByRole('dialog', { name: '扫码' });

test("a label before the phone's camera is read, and the camera let go", async () => {
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  openPhone([tinyPage('/home')]);
  expect(await scanBarcode()).toBe('SF1234567890123');
  await expect.element(scanner).not.toBeInTheDocument();
  // The spy recorded the promise that getUserMedia returned, hence the await. A stream is inactive
  // once all its tracks have ended.
  expect((await open.mock.results[0]!.value as MediaStream).active).toBe(false);
});

test.each([
  ['NotAllowedError', '没有相机权限'],
  ['NotFoundError', '没有找到可用的相机'],
  ['NotReadableError', '相机正被其他应用占用'],
])('%s is told in the window', async (name, text) => {
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new DOMException('', name));
  openPhone([tinyPage('/home')]);
  const scan = scanBarcode();
  await expect.element(page.getByRole('alert')).toHaveTextContent(text);
  // The failure leaves the window open with its message, so the scan stays pending until it is
  // closed.
  await scanner.getByRole('button', { name: '关闭' }).click();
  expect(await scan).toBeUndefined();
});

test('an address that is not secure is told in the window', async () => {
  // Browsers leave mediaDevices undefined on insecure origins.
  vi.spyOn(navigator, 'mediaDevices', 'get').mockReturnValue(undefined as never);
  openPhone([tinyPage('/home')]);
  void scanBarcode();
  await expect.element(page.getByRole('alert')).toHaveTextContent('https');
});

test('the camera is let go in the background and comes back with the app', async () => {
  const camera = testCamera();
  openPhone([tinyPage('/home')]);
  const scan = scanBarcode();
  // Without this wait, the check for a camera that is off could pass before it was ever on.
  await vi.waitUntil(camera.isOn);

  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  document.dispatchEvent(new Event('visibilitychange'));
  await vi.waitUntil(() => !camera.isOn());

  // The real state must be back before the event, since listeners read it then.
  visibility.mockRestore();
  document.dispatchEvent(new Event('visibilitychange'));
  await vi.waitUntil(camera.isOn);
  camera.show('YT8812345678901');
  expect(await scan).toBe('YT8812345678901');
});

test('going back closes the window and not the page', async () => {
  // With two pages on the stack, a back that reached the page would leave "home" on top.
  openPhone([tinyPage('/home'), tinyPage('/list')]);
  navigateTo('/list');
  const scan = scanBarcode();
  await expect.element(scanner).toBeVisible();
  pressBack();
  expect(await scan).toBeUndefined();
  expect(topRoute()).toBe('list');
});

test('a page that is left while the camera opens takes the camera with it', async () => {
  const camera = testCamera();
  openPhone([tinyPage('/home'), tinyPage('/list')]);
  const scan = scanBarcode();
  // Waits for the window only, not the camera, so that the page can change while the camera is
  // still opening.
  await expect.element(scanner).toBeVisible();
  navigateTo('/list');
  expect(await scan).toBeUndefined();
  await expect.element(scanner).not.toBeInTheDocument();
  await vi.waitUntil(() => !camera.isOn());
});
