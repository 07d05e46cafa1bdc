import { parsePasted } from './pasted';

/** A code as it is compared: without whitespace, in capitals. */
export const compactCode = (code: unknown): string => String(code ?? '').replaceAll(/\s/g, '').toUpperCase();

/** This carrier prints its nine digits twice behind the "KY". */
const kyWaybillPattern = /^KY(\d{9})\d{9}$/;

/** The one form in which a waybill is known, however it was read or typed. */
export function normalizeWaybillCode(code: unknown): string {
  const text = compactCode(code);
  return kyWaybillPattern.exec(text)?.[1] ?? text;
}

/** With the filter on, a waybill is told from other barcodes by its form. */
export function isShipmentCode(text: string, filterEnabled: boolean): boolean {
  const code = compactCode(text);
  return filterEnabled ? /^(?=.*\d)[A-Z\d-]{8,40}$/.test(code) : code !== '';
}

/** All that an order has, as they were typed or pasted. A blank parts whole numbers; else one was written in groups. */
export function waybillList(text: string): string {
  const numbers = parsePasted(text).list.flatMap((piece) => {
    const parts = piece.split(/\s+/);
    return parts.every((part) => isShipmentCode(part, true)) ? parts : piece;
  });
  return [...new Set(numbers.map(normalizeWaybillCode))].join();
}
