import { compactCode } from '@/utils/waybill';

/** With the filter on, a waybill is told from other barcodes by its form. */
export function isShipmentCode(text: string, filterEnabled: boolean): boolean {
  const code = compactCode(text);
  return filterEnabled ? /^(?=.*\d)[A-Z\d-]{8,40}$/.test(code) : code !== '';
}
