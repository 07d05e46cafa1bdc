import { h } from 'vue';
import { barcodeFormats, type BarcodeFormat } from './barcode/formats';
import type { BarcodeRead } from './barcode/worker';
import ScanWindow from './view/ScanWindow.vue';
import { openWindow } from './windows';

/**
 * Reads one barcode with the camera. Resolves with nothing when the user closes the scan window,
 * which itself tells why there is no picture.
 */
export function scanBarcode(): Promise<string | undefined> {
  return new Promise((resolve) => {
    const close = openWindow(
      () =>
        h(ScanWindow, {
          formats: Object.keys(barcodeFormats) as BarcodeFormat[],
          reading: true,
          onRead({ text }: BarcodeRead) {
            close();
            resolve(text);
          },
        }),
      () => resolve(undefined),
    );
  });
}
