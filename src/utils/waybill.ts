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

/** The letters of a carrier, and the number behind them. */
const spacedNumber = /\b([a-z]{2,4})\s+(?=\d{8})/gi;

/** A blank parts two numbers; without a whole one, one was written in groups. All else is a note, and stays as it was typed. */
function tidyWaybills(piece: string): string {
  const isNumber = (text = ''): boolean => isShipmentCode(text, true);
  const words = piece.replaceAll(spacedNumber, '$1').split(/(\s+)/);
  if (!words.some(isNumber)) return isNumber(piece) ? normalizeWaybillCode(piece) : piece;
  return words
    .map((word, index) => {
      if (isNumber(word)) return normalizeWaybillCode(word);
      return !word.trim() && isNumber(words[index - 1]) && isNumber(words[index + 1]) ? ',' : word;
    })
    .join('');
}

/** Typed waybill numbers without what parts them from the next one. */
export const withoutEnds = (text: string): string => text.replaceAll(/^[\s+,，]+|[\s+,，]+$/g, '');

/** All that an order has, as they were typed or pasted, with room for the next one where it was made. */
export function waybillList(text: string): string {
  const typed = withoutEnds(text);
  const numbers = parsePasted(typed).list.flatMap((piece) => tidyWaybills(piece).split(','));
  return typed && text.replace(typed, () => [...new Set(numbers)].join());
}
