/*
 * Follows a label photo from the start of its upload to the save that asks for its address.
 * Uploads of this run are found in memory, while entries written straight to storage play the part
 * of an earlier run. Each test starts with both cleared for SF1.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { readStorage, writeStorage } from '@/platform/storage';
import { attachScanPhotos, clearScanPhoto, registerScanPhoto, waitScanPhotoUrl } from './scan-photo-cache';

/** An upload that ends when the test says so. */
function upload(): { promise: Promise<string>; end: (address: string) => void } {
  let end!: (address: string) => void;
  const promise = new Promise<string>((resolve) => (end = resolve));
  return { promise, end };
}

const stored = 'warehouse_scan_photo:SF1';
beforeEach(() => clearScanPhoto('SF1'));

test('whoever saves the waybill gets the photo that is still on its way', async () => {
  const { promise, end } = upload();
  void registerScanPhoto('sf 1', promise);
  const address = waitScanPhotoUrl('SF1');
  end('temp/a.jpg');
  expect(await address).toBe('temp/a.jpg');
  expect(JSON.parse(readStorage(stored))).toMatchObject({ url: 'temp/a.jpg' });
});

test('of two photos for one waybill the newer counts, whichever upload ends last', async () => {
  const older = upload();
  void registerScanPhoto('SF1', older.promise);
  await registerScanPhoto('SF1', Promise.resolve('new.jpg'));
  // Ends after the newer one has been stored. Its result is discarded because the upload
  // remembered for SF1 is no longer this one.
  older.end('old.jpg');
  await older.promise;
  expect(await waitScanPhotoUrl('SF1')).toBe('new.jpg');
  expect(readStorage(stored)).toContain('new.jpg');
});

test('a save waits no longer than it wants, and goes on without a photo that failed', async () => {
  vi.useFakeTimers();
  void registerScanPhoto('SF1', new Promise(() => undefined));
  const items = attachScanPhotos<{ barcode?: string; scanPhoto?: string }>([{ barcode: 'SF1' }, {}]);
  // 1500 ms is the default wait of attachScanPhotos. The item without a barcode asks for nothing,
  // and neither gets a scanPhoto key.
  await vi.advanceTimersByTimeAsync(1500);
  expect(await items).toEqual([{ barcode: 'SF1' }, {}]);

  // The caller gets the upload itself back, so its failure has to be caught here too.
  registerScanPhoto('SF1', Promise.reject(new Error('offline'))).catch(() => undefined);
  expect(await waitScanPhotoUrl('SF1')).toBe('');
  expect(readStorage(stored)).toBe('');
});

// The age limit is inclusive: 3,600,000 ms still counts, one more does not. The fake clock keeps
// the age exact to the millisecond.
test.each([
  ['an address of an hour ago', { url: 'a.jpg', age: 3_600_000 }, 'a.jpg'],
  ['an older one', { url: 'a.jpg', age: 3_600_001 }, ''],
  ['an upload that died with an earlier run of the app', { pending: true, age: 0 }, ''],
])('left behind: %s', async (_, { age, ...entry }, address) => {
  vi.useFakeTimers();
  writeStorage(stored, JSON.stringify({ ...entry, ts: Date.now() - age }));
  // With no time to wait, a pending entry gives an empty text at once; otherwise the loop would
  // sleep on a clock that nobody moves.
  expect(await waitScanPhotoUrl('SF1', { timeout: 0 })).toBe(address);
});
