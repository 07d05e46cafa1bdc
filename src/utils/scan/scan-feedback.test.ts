/*
 * Plays the real sounds in a browser and compares what was heard, in order, with the signals
 * given. The setup plays one sound in real time and then stops the clock, so that passTime alone
 * decides which delays and repeat windows have run out. Toasts, vibration and the shell's own
 * sounds are checked beside the files.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { currentToast } from '@/platform/notices';
import { passTime, stopClock } from '../../../test/hold';
import { forgetFeedback, listen } from '../../../test/sounds';
import {
  attendScan,
  playScanFeedback,
  preloadScanSounds,
  preloadWaybillSounds,
  signalCountBad,
  signalCountOk,
  signalDuplicateScan,
  signalWaybillAccepted,
  signalWaybillRejected,
} from './scan-feedback';

beforeEach(async () => {
  await forgetFeedback();
  // Browsers stay silent until the screen is touched.
  await userEvent.click(document.body);
  preloadScanSounds();
  preloadWaybillSounds();
  // The loudspeaker takes its time to wake.
  const heard = listen();
  playScanFeedback('read');
  await expect.poll(heard).toEqual(['read']);
  stopClock();
});

test('each outcome has a sound of its own', async () => {
  const heard = listen();
  for (const type of ['logisticsOk', 'logisticsFail', 'duplicate', 'countOk', 'countBad'] as const) {
    playScanFeedback(type);
    // Outlasts the 450 ms that a waybill sound waits; otherwise logisticsFail would drop the
    // logisticsOk before it.
    await passTime(500);
  }
  await expect.poll(heard).toEqual(['logistics-success', 'logistics-fail', 'duplicate', 'count-ok', 'count-bad']);
});

test('a verdict that is corrected at once is not heard, but both are felt', async () => {
  const heard = listen();
  const vibrate = vi.spyOn(navigator, 'vibrate');
  signalWaybillAccepted();
  await passTime(100);
  // The first sound was due at 450 ms and is dropped at 100; this one sounds at 550. Vibration has
  // no delay, so it can't be taken back.
  signalWaybillRejected();
  expect(vibrate).toHaveBeenCalledTimes(2);
  await passTime(1000);
  await expect.poll(heard).toEqual(['logistics-fail']);
});

test('refusals before and after a parcel that is taken are heard, however quick the scans are', async () => {
  const heard = listen();
  signalWaybillRejected();
  await passTime(100);
  signalWaybillAccepted();
  await passTime(500);
  // Forgets the last signals. Without it the second refusal, 600 ms after the first, would fall
  // within the 1200 ms in which a repeated one is held back.
  attendScan('SF3');
  signalWaybillRejected();
  await passTime(1000);
  await expect.poll(heard).toEqual(['logistics-fail', 'logistics-success', 'logistics-fail']);
});

test('a verdict that the server had to give is heard half a second after the scan', async () => {
  const heard = listen();
  attendScan('SF1');
  await passTime(300);
  // The 300 ms since the scan count towards the delay: 450 - 300 leaves 150, so the sound comes
  // before the 200 ms below are over.
  signalWaybillAccepted();
  await passTime(200);
  await expect.poll(heard).toEqual(['logistics-success']);
});

test('each of many quick scans is heard', async () => {
  const heard = listen();
  for (let scan = 0; scan < 5; scan++) {
    signalWaybillAccepted();
    await passTime(100);
  }
  await passTime(1000);
  await expect.poll(heard).toEqual(Array(5).fill('logistics-success'));
});

// The pauses are 1200, 1500 and 1000 ms. Only duplicates compare their text, so 乙 gets through at
// once after 甲 there, while an uncounted piece is held back despite its new text.
test.each([
  ['a rejected code again after 1100 ms', () => signalWaybillRejected(), 1100, 1],
  ['a rejected code again after 1300 ms', () => signalWaybillRejected(), 1300, 2],
  ['the same duplicate after 1400 ms', () => signalDuplicateScan(), 1400, 1],
  ['another duplicate at once', (message: string) => signalDuplicateScan(message), 0, 2],
  ['an uncounted piece again after 900 ms', (message: string) => signalCountBad(message), 900, 1],
])('%s', async (_, signal, gap, toasts) => {
  signal('甲');
  const first = currentToast.value!.id;
  await passTime(gap);
  signal('乙');
  // Counts toasts by their ids: the same id, or a toast that is gone by now, makes 1, the next id
  // makes 2.
  expect((currentToast.value?.id ?? first) - first + 1).toBe(toasts);
});

test("the shell's own voice and tones come before the app's sounds", async () => {
  const heard = listen();
  const playLogisticsVoiceByJs = vi.fn(() => true);
  const playTone = vi.fn();
  window.velquoShell = { quentaScan: { playLogisticsVoiceByJs }, playTone };
  try {
    signalWaybillAccepted();
    signalCountOk();
  } finally {
    delete window.velquoShell;
  }
  await passTime(500);
  // Has no delay and no counterpart in the shell, so it marks the end: a file played for the two
  // signals would be heard before it.
  playScanFeedback('read');
  expect(playLogisticsVoiceByJs).toHaveBeenCalledWith(true);
  expect(playTone).toHaveBeenCalledWith({ stream: 3, volume: 100, tone: 25, duration: 220 });
  await expect.poll(heard).toEqual(['read']);
});
