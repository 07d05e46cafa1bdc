/*
 * Runs the app's own scan window in a browser, above an open page. The tests open it through the
 * index module and then look at the dialog, the sounds, the uploads and the calls that the page
 * gets. Where a test needs to choose the label, it takes the test camera and waits until that is
 * on before it shows one.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openApp, requests } from '../../../test/app';
import { testCamera } from '../../../test/camera';
import { listen } from '../../../test/sounds';
import { readPicture } from '@/platform/barcode/reader';
import { keptFile } from '@/platform/files';
import { pressBack } from '@/platform/pages';
import { closeContinuousScan, closeScanWindow, openContinuousScan, openSingleScan, updateScanPanel } from '.';

/**
 * Locators search anew at each use, so this one finds whichever window is open at the time.
 */
const scanner = page.getByRole('dialog', { name: '扫码' });
const button = (name: string) => scanner.getByRole('button', { name });

/**
 * The click counts as a user's gesture, which browsers can demand before a page may play sound.
 */
async function openAnyPage(): Promise<void> {
  await openApp('/pages/agreement/index', { as: 'owner' });
  await userEvent.click(document.body);
}

test("a label before the phone's camera gives its number, its picture and a sound", async () => {
  await openAnyPage();
  const heard = listen();
  const scan = await openSingleScan();
  if (scan.cancelled) throw new Error('cancelled');
  expect(scan.code).toBe('SF1234567890123');
  // Read before the address is awaited: the local file is dropped three seconds after its upload.
  const picture = await createImageBitmap(await keptFile(scan.photoPath));
  expect(picture.height).toBeGreaterThan(700);
  // Waiting for the address also waits for the upload, so the count of requests below is final.
  expect(await scan.photoUrl).toMatch(/^temp\/.*\.jpg$/);
  expect(await requests('/sys/common/upload')).toHaveLength(1);
  expect(await heard()).toEqual(['read']);
});

test('a run of waybills waits after each one and takes each once', async () => {
  await openAnyPage();
  const camera = testCamera();
  const onMarked = vi.fn();
  await openContinuousScan({ pauseAfterMark: true, captureSnapshot: false, onMarked });
  await expect.element(scanner).toHaveTextContent('已扫 0 单 · 共 0 件');
  await vi.waitUntil(camera.isOn);

  camera.show('SF1234567890123');
  await expect.element(scanner.getByRole('status')).toHaveTextContent('已暂停');
  updateScanPanel({ scanned: 1, totalCount: 3, rows: [{ barcode: 'SF1234567890123', status: '待入库', count: 3 }] });
  // The texts run together: a leading 1, the barcode SF1234567890123, "3 件" and the status.
  await expect.element(scanner.getByRole('listitem')).toHaveTextContent('1SF12345678901233 件待入库');
  // Nine rows, so that the list has to scroll to bring the newest one into view.
  const rows = Array.from({ length: 9 }, (_, index) => ({ barcode: `第${index + 1}单`, status: '待入库', count: 1 }));
  updateScanPanel({ scanned: 9, totalCount: 9, rows });
  await expect.element(scanner.getByText('第9单')).toBeInViewport();

  // The same label is still before the camera, so going on reads it again. A duplicate pauses the
  // window too.
  await button('继续扫码').click();
  await expect.element(page.getByText('该物流单已扫过，请勿重复扫描')).toBeVisible();

  // Changed while the window still waits after the duplicate, so the old label can't be read a
  // third time.
  camera.show('YT8812345678901');
  await button('继续扫码').click();
  await vi.waitUntil(() => onMarked.mock.calls.length === 2);
  // The duplicate never got to the page: three reads, two calls.
  expect(onMarked.mock.calls.map(([code]) => code as string)).toEqual(['SF1234567890123', 'YT8812345678901']);
});

test('"连扫中" shows only with a camera', async () => {
  await openAnyPage();
  const status = scanner.getByRole('status');
  const refusal = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new DOMException('', 'NotFoundError'));
  await openContinuousScan({});
  await expect.element(scanner.getByRole('alert')).toBeVisible();
  // A pattern, since an empty string would be found in any text.
  await expect.element(status).toHaveTextContent(/^$/);
  closeContinuousScan();
  refusal.mockRestore();
  const camera = testCamera();
  await openContinuousScan({ captureSnapshot: false });
  await vi.waitUntil(camera.isOn);
  camera.show('SF1234567890123');
  await expect.element(status).toHaveTextContent('连扫中');
});

test('a code that the page refuses is offered again', async () => {
  await openAnyPage();
  // Only the first call refuses. The later ones give undefined, which counts as taken. If the
  // refused code stayed marked as scanned, the second read would be a duplicate and the page would
  // not hear of it.
  const onMarked = vi.fn().mockReturnValueOnce(false);
  await openContinuousScan({ captureSnapshot: false, onMarked });
  await vi.waitUntil(() => onMarked.mock.calls.length === 2);
});

test('a finger on the list holds the camera', async () => {
  await openAnyPage();
  const onMarked = vi.fn();
  const camera = testCamera();
  await openContinuousScan({ captureSnapshot: false, onMarked });
  await vi.waitUntil(camera.isOn);
  const list = scanner.getByRole('list').element();
  list.dispatchEvent(new Event('touchstart'));
  await expect.element(scanner.getByRole('status')).toHaveTextContent('暂停扫码');
  const video = scanner.element().querySelector('video')!;
  // Once the video has moved past this time, it has played on since the new label was shown.
  // Without that wait the test could pass before the camera had anything to read.
  const before = video.currentTime;
  camera.show('SF1234567890123');
  await vi.waitUntil(() => video.currentTime > before);
  // The reader has got to all that it was given by then.
  for (let turn = 0; turn < 3; turn++) {
    await new Promise(requestAnimationFrame);
    await readPicture(new ImageData(400, 300), ['CODE128']);
  }
  expect(onMarked).not.toHaveBeenCalled();
  list.dispatchEvent(new Event('touchend'));
  // Reading starts 880 ms after the finger leaves at the earliest: 600 for a finger that may
  // return, then 280 before the restart.
  await vi.waitUntil(() => onMarked.mock.calls.length === 1);
});

test('the page hears when the user finishes or closes, not of a window that it closes itself', async () => {
  await openAnyPage();
  testCamera();
  const onFinish = vi.fn();
  const onClosed = vi.fn();
  await openContinuousScan({ onFinish, onClosed });
  await button('结束扫码并入库').click();
  expect(onFinish).toHaveBeenCalledTimes(1);
  // Finishing leaves the window open, so the page can show its progress there until it closes it.
  updateScanPanel({ scanned: 0, totalCount: 0, rows: [], busy: true });
  await expect.element(scanner).toHaveTextContent('正在统一入库，请稍候…');
  closeContinuousScan();
  await expect.element(scanner).not.toBeInTheDocument();
  expect(onClosed).not.toHaveBeenCalled();

  await openContinuousScan({ onClosed });
  pressBack();
  expect(onClosed).toHaveBeenCalledTimes(1);

  await openContinuousScan({ onClosed });
  // Unlike closeContinuousScan, this ends the window as the back button does, so the page hears of
  // it.
  closeScanWindow();
  expect(onClosed).toHaveBeenCalledTimes(2);
});
