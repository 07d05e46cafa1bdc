/** What users type into number fields. */

/** False for what would reach the server as nothing, or as another value than was typed. Nobody who types 1e3 means 1000. */
export const isNumberOrEmpty = (text: string): boolean => Number.isFinite(Number(text)) && !/[a-z]/i.test(text);

export const isMobileNumber = (text: string): boolean => /^1[3-9]\d{9}$/.test(text);

export const numberOrNone = (text: string): number | undefined =>
  text.trim() !== '' && isNumberOrEmpty(text) ? Number(text) : undefined;

/** A typed or stored amount as a number, or as the text that it is where a number would not keep all its digits. */
export function exactNumber(text: string): number | string | undefined {
  const digits = text.replace(/\D/g, '').replace(/^0+/, '');
  return digits.length > 15 || !isNumberOrEmpty(text) ? text : numberOrNone(text);
}

/** A count of a record: what is no number, or below 0, counts as 0. */
export function nonNegative(value: unknown): number {
  const number = Number(value);
  return Number.isFinite(number) && number > 0 ? number : 0;
}

/** Some keyboards type digits as wide as Chinese characters. */
export const plainDigits = (text: string): string => text.normalize('NFKC');

/** What a typed count says; 0 when it says none. */
export const wholeNumber = (text: string | number): number => Number.parseInt(plainDigits(String(text)), 10) || 0;

/** Nobody counts that far: a scanner gun has typed a barcode where a count belongs. Copied from a chat, "120 件（含赠品）" is one. */
export const isScannedCode = (text: string): boolean =>
  /^[a-z]+\d{3}/i.test(text.trim()) || (text.trim().length > 7 && !/^\d{1,7}\s*\p{Script=Han}\D*$/u.test(plainDigits(text).trim()));
