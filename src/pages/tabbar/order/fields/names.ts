/** Names and options of fields as the server keeps them. */
import type { SelectOption } from '@/utils/dict';

/** "extend_field1" → "extendField1". */
export const toCamelFieldName = (name: string): string => name.replace(/_([a-z0-9])/g, (_, letter: string) => letter.toUpperCase());
/** "extendField1" → "extend_field1". */
export const toSnakeFieldName = (name: string): string => name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);

/** The options of a custom field: one text, separated by commas or lines. */
export const parseFieldOptions = (text: string): SelectOption[] =>
  text
    .split(/[,，\r\n]+/)
    .map((piece) => piece.trim())
    .filter(Boolean)
    .map((piece) => ({ label: piece, value: piece }));

/** A custom field that the customer fills in when he reports the order. */
export const isReportField = (name: string): boolean => /^extendField[1-5]$/.test(name);
