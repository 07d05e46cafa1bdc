/** A run of codes in the app's own window: the camera above, the list of what the page has taken below. */
import { h, ref, shallowRef } from 'vue';
import type { BarcodeRead } from '@/platform/barcode/reader';
import { toast } from '@/platform/notices';
import ScanWindow from '@/platform/view/ScanWindow.vue';
import { openWindow } from '@/platform/windows';
import { barcodeViewGoodsFormats, barcodeViewWaybillFormats } from './formats';
import ScanPanel from './ScanPanel.vue';
import { snapshotPath } from './snapshot';
import { codeTaker, duplicateText } from './take';
import { emptyPanel, type ContinuousScanOptions, type ScanPanelState } from './types';

/** Time to take the parcel away before the camera reads again. */
const restartDelay = 280;
/** A finger that has left the list may come back. */
const touchDelay = 600;

/**
 * The handle by which the page's calls reach the open window.
 */
interface DrawnScan {
  updatePanel(panel: ScanPanelState): void;
  setPaused(paused: boolean): void;
  /** Without a word to the page. */
  close(): void;
}

/**
 * The window opened last. A window clears this only while it is still its own.
 */
let scan: DrawnScan | undefined;

export const drawnScan = (): DrawnScan | undefined => scan;

/**
 * Returns as soon as the window is open; what happens later comes through the callbacks in the
 * options. The render function reads the refs below, so changing one redraws the window.
 */
export function openDrawnContinuousScan(options: ContinuousScanOptions): { driver: 'drawn' } {
  const { captureSnapshot = true, pauseAfterMark = false } = options;
  const take = codeTaker(options);
  // Shallow: a new panel object redraws the list, a change inside the old one does not.
  const panel = shallowRef(emptyPanel);
  /** The camera looks for a code. It stops after each one. */
  const reading = ref(true);
  const hasPicture = ref(false);
  /** The page or the user has to continue. */
  const paused = ref(false);
  // Set after a read that needs the user to continue. A pause by the page sets `paused` alone.
  const awaitingResume = ref(false);
  const touching = ref(false);
  let timer: ReturnType<typeof setTimeout> | undefined;

  // Drops the planned restart as well, which would otherwise switch reading on again later.
  function stop(): void {
    clearTimeout(timer);
    reading.value = false;
  }

  // `paused` is looked at when the timer fires, not when it is set.
  function restartSoon(): void {
    stop();
    timer = setTimeout(() => (reading.value = !paused.value), restartDelay);
  }

  // The timer that would have cleared `touching` is gone after stop(), so it is cleared here.
  function pauseUntilResume(): void {
    stop();
    touching.value = false;
    paused.value = true;
    awaitingResume.value = true;
  }

  function resume(): void {
    paused.value = false;
    awaitingResume.value = false;
    touching.value = false;
    restartSoon();
  }

  // Reading stops first, so the label isn't read again while its code is dealt with. A duplicate
  // waits for the user even without `pauseAfterMark`; a code that was passed over never does.
  function onRead({ text, snapshot }: BarcodeRead): void {
    stop();
    const outcome = take(text, () => snapshotPath(snapshot));
    if (outcome === 'duplicate') toast(duplicateText);
    if (outcome === 'duplicate' || (outcome === 'taken' && pauseAfterMark)) pauseUntilResume();
    // Unless the page has paused the scan meanwhile.
    else if (!paused.value) restartSoon();
  }

  function onTouch(isTouching: boolean): void {
    stop();
    if (isTouching) touching.value = true;
    else {
      // A new touch within this time cancels the timer through stop(). Otherwise reading returns
      // 600 + 280 = 880 ms after the finger left, unless the scan is paused or the panel busy.
      timer = setTimeout(() => {
        touching.value = false;
        if (!paused.value && !panel.value.busy) restartSoon();
      }, touchDelay);
    }
  }

  // Only the number counts: "60%" gives 60. A missing or unreadable text, and 0 too, gives 45.
  const cameraShare = Number.parseFloat(options.cameraHeight ?? '') || 45;
  const closeWindow = openWindow(
    () =>
      h(
        ScanWindow,
        {
          formats: options.barcodeType === 'goods' ? barcodeViewGoodsFormats : barcodeViewWaybillFormats,
          reading: reading.value,
          snapshot: captureSnapshot,
          silent: options.systemSound === 'none',
          cameraHeight: `max(160px, ${cameraShare}%)`,
          onRead,
          // A camera problem is only reported. The window stays open and `onClosed` is not called.
          onProblem: (message: string) => options.onError?.(new Error(message)),
          onPlaying: (isPlaying: boolean) => (hasPicture.value = isPlaying),
        },
        () =>
          h(ScanPanel, {
            panel: panel.value,
            hasPicture: hasPicture.value,
            awaitingResume: awaitingResume.value,
            touching: touching.value,
            pauseAfterMark,
            emptyText: options.emptyText,
            finishText: options.finishText,
            onTouch,
            onResume: resume,
            onFinish: () => options.onFinish?.(),
          }),
      ),
    () => {
      // Cleared before the page hears of it, so a run that the page opens from `onClosed` is not
      // touched.
      end();
      options.onClosed?.();
    },
  );

  function end(): void {
    stop();
    // A later window may have taken the place already, and must keep it.
    if (scan === opened) scan = undefined;
  }

  const opened: DrawnScan = {
    updatePanel: (state) => (panel.value = state),
    setPaused(pause) {
      if (!pause) return resume();
      stop();
      paused.value = true;
    },
    close() {
      end();
      closeWindow();
    },
  };
  scan = opened;
  return { driver: 'drawn' };
}
