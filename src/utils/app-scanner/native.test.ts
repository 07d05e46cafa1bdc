/*
 * Tests scanning through the shell's plugin, with a fake plugin in its place. Opening a scan
 * stores the options that the app passed, and the tests then call their callbacks as the plugin
 * would: a read, a failure, a closed window. What the app sends back is checked on the fake's
 * calls, above all the panel, which travels as JSON text.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { NativeScanOptions } from '@/platform/shell';
import { closeContinuousScan, closeScanWindow, openContinuousScan, openSingleScan, updateScanPanel } from '.';

/** A scan plugin whose camera window does what the test says. */
let camera: NativeScanOptions;
/**
 * The panel as last sent to the plugin.
 */
const panel = () => JSON.parse(plugin.updateScanPanelByJs.mock.lastCall![0]) as Record<string, unknown>;
const plugin = {
  openScanByJs: vi.fn((options: NativeScanOptions): void => void (camera = options)),
  closeScanByJs: vi.fn(() => camera.closed()),
  resumeScanByJs: vi.fn(),
  updateScanPanelByJs: vi.fn<(panel: string) => void>(),
  showScanToastByJs: vi.fn(),
};

// mockClear forgets the calls but keeps the implementations, so opening still stores the options.
beforeEach(() => {
  for (const operation of Object.values(plugin)) operation.mockClear();
  window.velquoShell = { quentaScan: plugin };
});
// The module remembers an open scan from one test to the next. It has to be closed while the
// plugin is still there, since closing calls it.
afterEach(() => {
  closeScanWindow();
  delete window.velquoShell;
});

test('one waybill', async () => {
  const scan = openSingleScan();
  camera.success({ content: 'ky 300012345 678901234' });
  // The window also reports its closing after a read. The scan has ended by then, so this must
  // change nothing.
  camera.closed();
  expect(await scan).toMatchObject({ code: '300012345', photoPath: '' });
});

test('a new scan cancels the one before, whose window can no longer end it', async () => {
  const first = openSingleScan();
  // Kept because opening the second scan overwrites `camera`.
  const firstWindow = camera;
  const second = openSingleScan();
  expect(await first).toEqual({ cancelled: true });
  firstWindow.closed();
  camera.success({ content: 'SF1' });
  expect(await second).toMatchObject({ code: 'SF1' });
});

test.each([
  ['with the reason of the plugin', new Error('no camera'), 'no camera'],
  ['without one', undefined, '扫码失败'],
])('a failed scan rejects %s', async (_, error, message) => {
  const scan = openSingleScan();
  camera.fail(error);
  await expect(scan).rejects.toThrow(message);
});

test('a run of waybills: each taken once, refused ones can come again', async () => {
  let busy = false;
  const taken: string[] = [];
  // Gives false while busy, else the new length of the list. Only false itself refuses a code.
  const onMarked = (code: string) => !busy && taken.push(code);
  expect(await openContinuousScan({ pauseAfterMark: true, captureSnapshot: false, onMarked })).toEqual({ driver: 'quenta' });

  camera.success({ content: ' sf1 ' });
  expect(panel()).toMatchObject({ status: '已暂停', paused: true });
  camera.resume!();
  expect(panel()).toMatchObject({ status: '连扫中', paused: false });
  // The same code as " sf1 " above, once both are normalized.
  camera.success({ content: 'SF1' });
  expect(plugin.showScanToastByJs).toHaveBeenCalledWith('该物流单已扫过，请勿重复扫描');

  busy = true;
  camera.success({ content: 'SF2' });
  // A refused code doesn't wait for the user, even with `pauseAfterMark`.
  expect(panel()).toMatchObject({ paused: false });
  busy = false;
  camera.success({ content: 'SF2' });
  expect(taken).toEqual(['SF1', 'SF2']);
});

test('the list panel', async () => {
  await openContinuousScan({});
  updateScanPanel({ scanned: 2, totalCount: 5, rows: [{ barcode: 'SF1', status: '待入库', count: 3 }], busy: true });
  // Compared as text, so the order of the keys counts too. Header and status are filled in, as the
  // page gave neither.
  expect(plugin.updateScanPanelByJs.mock.lastCall![0]).toBe(
    '{"header":"已扫 2 单 · 共 5 件","status":"提交中","rows":[{"barcode":"SF1","status":"待入库","count":3}],"busy":true,"paused":false}',
  );
});

test('the page hears of a window that the user closes or that fails, not of one that it closes itself', async () => {
  const onClosed = vi.fn();
  const onError = vi.fn();
  await openContinuousScan({ onClosed });
  // The fake reports the closing at once, yet the page must not hear of it.
  closeContinuousScan();
  expect(plugin.closeScanByJs).toHaveBeenCalled();
  expect(onClosed).not.toHaveBeenCalled();

  await openContinuousScan({ onClosed });
  camera.closed();
  expect(onClosed).toHaveBeenCalledTimes(1);

  // Fails while the window is still being opened, so the page gets the error both ways: through
  // `onError` and as a rejection. `onClosed` is called as well, which makes two with the call
  // above.
  plugin.openScanByJs.mockImplementationOnce((options) => void options.fail());
  await expect(openContinuousScan({ onClosed, onError })).rejects.toThrow('扫码窗口打开失败');
  expect(onError).toHaveBeenCalledTimes(1);
  expect(onClosed).toHaveBeenCalledTimes(2);
});
