/** Scanning in the window of the shell's scan plugin. */
import { closeNativeScan, openNativeScan, resumeNativeScan, showNativeScanToast, updateNativePanel } from '../scan/scan-quenta';
import { normalizeWaybillCode } from '../waybill';
import { goodsFormats, waybillFormats } from './formats';
import { keepSnapshot } from './snapshot';
import { codeTaker, duplicateText } from './take';
import { emptyPanel, panelHeader, type ContinuousScanOptions, type ScanPanelState, type ScanResult } from './types';

/** Ends the single scan that is waiting for its code. */
let cancelSingle: (() => void) | undefined;

/**
 * A read, a failure, a closing and a newer scan all go through end(), and the first one settles
 * the promise. `cancelSingle` also tells which scan is current, as each has its own `cancel`.
 */
export function openNativeSingleScan(): Promise<ScanResult> {
  cancelSingle?.();
  return new Promise((resolve, reject) => {
    /** False when the scan has ended before: what its window still reports is for nobody. */
    function end(): boolean {
      if (cancelSingle !== cancel) return false;
      cancelSingle = undefined;
      return true;
    }
    function cancel(): void {
      if (end()) resolve({ cancelled: true });
    }
    function fail(error?: unknown): void {
      if (end()) reject(error ?? new Error('扫码失败'));
    }
    cancelSingle = cancel;
    // A throw would reject the promise by itself, but leave `cancelSingle` set, and
    // closeNativeWindow would go on taking this scan for an open one.
    try {
      openNativeScan({
        formats: waybillFormats,
        continuous: false,
        vibrate: true,
        smartZoom: true,
        // Resolves without waiting for the upload, which goes on behind `photoUrl`.
        success({ content, photoPath = '' }) {
          if (!end()) return;
          const code = normalizeWaybillCode(content);
          resolve({ code, photoPath, photoUrl: keepSnapshot(code, photoPath) });
        },
        fail,
        closed: cancel,
      });
    } catch (error) {
      fail(error);
    }
  });
}

/**
 * The state of one run. The object also serves as its mark: callbacks compare it with `scan` to
 * see whether their run is still the open one.
 */
interface OpenScan {
  panel: ScanPanelState;
  paused: boolean;
}

let scan: OpenScan | undefined;

function pushPanel(): void {
  if (!scan) return;
  const { panel, paused } = scan;
  const busy = Boolean(panel.busy);
  // The page's own text comes first, then busy, then paused: a panel both busy and paused shows
  // "提交中".
  const status = panel.status || (busy ? '提交中' : paused ? '已暂停' : '连扫中');
  // Copies just these fields, so that nothing else in a page's rows gets into the JSON.
  const rows = panel.rows.map(({ barcode, status, count }) => ({ barcode, status, count }));
  updateNativePanel(JSON.stringify({ header: panelHeader(panel), status, rows, busy, paused }));
}

export function setNativePaused(paused: boolean): void {
  if (!scan) return;
  scan.paused = paused;
  if (!paused) resumeNativeScan();
  pushPanel();
}

export function updateNativeScanPanel(panel: ScanPanelState): void {
  if (scan) scan.panel = panel;
  pushPanel();
}

export async function openNativeContinuousScan(options: ContinuousScanOptions): Promise<{ driver: 'quenta' }> {
  const { pauseAfterMark = false, captureSnapshot = true, vibrate = true } = options;
  const take = codeTaker(options);
  const opened: OpenScan = { panel: emptyPanel, paused: false };
  // Set before the plugin is called, since it may report while it is still opening. A run that was
  // open before loses its place here, and its later reports are ignored.
  scan = opened;

  function show(paused: boolean): void {
    if (scan !== opened) return;
    opened.paused = paused;
    pushPanel();
  }

  // True just once for each run, so a failure followed by a closing calls `onClosed` a single
  // time.
  function end(): boolean {
    const wasOpen = scan === opened;
    if (wasOpen) scan = undefined;
    return wasOpen;
  }

  // Filled when the plugin fails during the call below. A later failure reaches the page through
  // the callbacks alone.
  let failure: Error | undefined;
  try {
    openNativeScan({
      formats: options.formats ?? (options.barcodeType === 'goods' ? goodsFormats : waybillFormats),
      continuous: true,
      pauseAfterMark,
      hintText: options.hintText ?? '',
      emptyText: options.emptyText ?? '',
      finishText: options.finishText ?? '',
      captureSnapshot,
      vibrate,
      smartZoom: true,
      success({ content = '', photoPath = '' }) {
        if (scan !== opened) return;
        const outcome = take(content, () => photoPath);
        // Asked again because take() runs the page's `onMarked`, which may have closed the window.
        if (scan !== opened) return;
        if (outcome === 'duplicate') showNativeScanToast(duplicateText);
        // The plugin has stopped after the read.
        const waits = pauseAfterMark && outcome !== 'passed over';
        // With `pauseAfterMark`, a taken code and a duplicate wait for the user. Without it even a
        // duplicate goes straight on, unlike in the app's own window.
        if (!waits) resumeNativeScan();
        show(waits);
      },
      resume: () => show(false),
      // The panel shows the pause before the page starts its work. The window stays open until it
      // is closed.
      finish() {
        if (scan !== opened) return;
        show(true);
        options.onFinish?.();
      },
      closed() {
        if (end()) options.onClosed?.();
      },
      fail(error) {
        if (!end()) return;
        failure = error ?? new Error('扫码窗口打开失败');
        options.onError?.(failure);
        options.onClosed?.();
      },
    });
  } catch (error) {
    // The caller learns of this by the rejection alone; neither `onError` nor `onClosed` is
    // called.
    end();
    throw error;
  }
  if (failure) throw failure;
  return { driver: 'quenta' };
}

/** Closes the plugin's window. False when none is open for a run of codes. */
export function closeNativeContinuousScan(): boolean {
  if (!scan) return false;
  // Cleared before the plugin closes, so that its report finds no open run and `onClosed` stays
  // silent.
  scan = undefined;
  closeNativeScan();
  return true;
}

/** Closes whatever window of the plugin is open; a single scan ends as cancelled. */
export function closeNativeWindow(): boolean {
  // A waiting single scan isn't ended here: the plugin's `closed` report does that.
  if (!cancelSingle) return closeNativeContinuousScan();
  closeNativeScan();
  return true;
}
