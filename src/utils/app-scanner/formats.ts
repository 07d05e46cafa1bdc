import { barcodeFormats, type BarcodeFormat } from '@/platform/barcode/formats';
import { writeLog } from '@/platform/log';

export const waybillFormats = ['CODE_128', 'CODE_39', 'CODE_93', 'ITF', 'EAN_13'];
export const goodsFormats = ['EAN_13', 'EAN_8', 'CODE_128'];
/** Every name that the scan plugin knows. */
// prettier-ignore
const nativeSupportedFormats = new Set([
  'QR_CODE', 'EAN_13', 'EAN_8', 'CODE_128', 'CODE_39', 'CODE_93', 'CODABAR', 'DATA_MATRIX', 'UPC_A', 'UPC_E', 'ITF', 'PDF417', 'AZTEC',
]);

/** The same for the app's own barcode view. */
export const barcodeViewWaybillFormats: readonly BarcodeFormat[] = ['CODE128', 'CODE39', 'CODE93', 'ITF', 'EAN13'];
export const barcodeViewGoodsFormats: readonly BarcodeFormat[] = ['EAN13', 'EAN8', 'CODE128'];

let reported = '';

/**
 * Whether everything that reads waybills knows the formats they come in: an unknown one is left
 * out silently, and scanning such a label does nothing. Each new outcome is logged once.
 */
export function checkScanFormats(): boolean {
  const foreign = waybillFormats.filter((format) => !nativeSupportedFormats.has(format));
  const missing = barcodeViewWaybillFormats.filter((format) => !(format in barcodeFormats));
  const passed = foreign.length + missing.length === 0;
  const outcome = passed
    ? `码制自检通过：插件 ${waybillFormats.join(' / ')}；降级 ${barcodeViewWaybillFormats.join(' / ')}`
    : `码制自检未通过：${foreign.length > 0 ? `插件不认识的码制 ${foreign.join(',')}；` : ''}` +
      `${missing.length > 0 ? `扫码控件缺少的码制 ${missing.join(',')}；` : ''}这些码制会被静默忽略，表现为「扫了没反应」`;
  if (outcome !== reported) writeLog(passed ? 'log' : 'warn', __here__, `[扫码] ${outcome}`);
  reported = outcome;
  return passed;
}
