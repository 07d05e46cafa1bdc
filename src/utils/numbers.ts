/** What users type into number fields. */

/** False for what would reach the server as nothing, or as another value than was typed. */
export const isNumberOrEmpty = (text: string): boolean => Number.isFinite(Number(text));

export const numberOrNone = (text: string): number | undefined =>
  text.trim() !== '' && isNumberOrEmpty(text) ? Number(text) : undefined;
