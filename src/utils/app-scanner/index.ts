/**
 * Reads barcodes with the camera: one code, or code after code with a list below. The shell's
 * scan plugin does it where there is one, else a window of our own. Pages give their own feedback.
 */
import { hasCamera } from '@/platform/barcode/camera';
import { writeLog } from '@/platform/log';
import { scanBarcode, scanLabel } from '@/platform/scan';
import { systemInfo } from '@/platform/system';
import { closeWindow } from '@/platform/windows';
import { hasNativeScanner } from '../scan/scan-quenta';
import { normalizeWaybillCode } from '../waybill';
import { drawnScan, openDrawnContinuousScan } from './drawn';
import { barcodeViewWaybillFormats, checkScanFormats } from './formats';
import {
  closeNativeContinuousScan,
  closeNativeWindow,
  openNativeContinuousScan,
  openNativeSingleScan,
  setNativePaused,
  updateNativeScanPanel,
} from './native';
import { keepSnapshot, snapshotPath } from './snapshot';
import type { ContinuousScanOptions, ScanPanelState, ScanResult } from './types';

export type { ContinuousScanOptions, ScanPanelRow, ScanPanelState, ScanResult } from './types';

let engineLogged = false;

function shouldUseNativeScanner(): boolean {
  const native = hasNativeScanner();
  if (!engineLogged) {
    engineLogged = true;
    checkScanFormats();
    const reader = systemInfo().platform === 'ios' ? 'AVFoundation + Vision' : 'CameraX + ML Kit';
    writeLog('log', __here__, `[扫码] 引擎 = ${native ? `quenta-scan（${reader}）` : '内置扫码窗口'}`);
  }
  return native;
}

/** Whether a camera window can be opened; else only the scan dialog remains, which tells why. */
export const hasCameraScanner = (): boolean => shouldUseNativeScanner() || hasCamera();

/** Reads one waybill. */
export async function openSingleScan(): Promise<ScanResult> {
  if (shouldUseNativeScanner()) return openNativeSingleScan();
  if (!hasCamera()) return scanWithSystemDialog();
  const read = await scanLabel(barcodeViewWaybillFormats);
  if (!read) return { cancelled: true };
  const code = normalizeWaybillCode(read.text);
  const photoPath = snapshotPath(read.snapshot);
  writeLog('log', __here__, `[扫码] 识别成功 code=${code} 截图=${photoPath || '(无)'}`);
  return { code, photoPath, photoUrl: keepSnapshot(code, photoPath) };
}

/** Reads one waybill without a picture of its label. */
export async function scanWithSystemDialog(): Promise<ScanResult> {
  const text = await scanBarcode();
  if (text === undefined) return { cancelled: true };
  return { code: normalizeWaybillCode(text), photoPath: '', photoUrl: Promise.resolve('') };
}

/** Opens the window that reads code after code. `driver` is "quenta" for the scan plugin's window. */
export async function openContinuousScan(options: ContinuousScanOptions): Promise<{ driver: 'quenta' | 'drawn' }> {
  if (shouldUseNativeScanner()) return openNativeContinuousScan(options);
  if (!hasCamera()) throw new Error('当前端不支持连续扫码');
  return openDrawnContinuousScan(options);
}

/** Redraws the list of the open window. */
export function updateScanPanel(panel: ScanPanelState): void {
  drawnScan()?.updatePanel(panel);
  updateNativeScanPanel(panel);
}

/** The plugin's camera goes on reading while paused: a page that can't take codes refuses them in `onMarked`. */
export function setContinuousScanPaused(paused: boolean): void {
  drawnScan()?.setPaused(paused);
  setNativePaused(paused);
}

/** Closes the window without calling `onClosed`. */
export function closeContinuousScan(): void {
  if (!closeNativeContinuousScan()) drawnScan()?.close();
}

/** Closes whatever scan window is open; a single scan ends as cancelled. */
export function closeScanWindow(): void {
  if (!closeNativeWindow()) closeWindow();
}
