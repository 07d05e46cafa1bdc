import { h } from 'vue';
import { barcodeFormats, type BarcodeFormat } from './barcode/formats';
import type { BarcodeRead } from './barcode/reader';
import ScanWindow from './view/ScanWindow.vue';
import { openWindow } from './windows';

/**
 * Reads one barcode with the camera, together with the picture in which it was read. Resolves with
 * nothing when the user closes the scan window, which itself tells why it can't read.
 */
export function scanLabel(formats: readonly BarcodeFormat[], snapshot = true): Promise<BarcodeRead | undefined> {
  return new Promise((resolve) => {
    function onRead(read: BarcodeRead): void {
      close();
      resolve(read);
    }
    const close = openWindow(
      () => h(ScanWindow, { formats, snapshot, reading: true, onRead }),
      () => resolve(undefined),
    );
  });
}

/** The text of one barcode of any kind, or nothing when the user closes the scan window. */
export async function scanBarcode(): Promise<string | undefined> {
  return (await scanLabel(Object.keys(barcodeFormats) as BarcodeFormat[], false))?.text;
}
