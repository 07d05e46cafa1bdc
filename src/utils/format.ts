/** How values read on the screen. A missing value is "-". */
import { fixedDecimal, roundDecimal } from './decimal.ts';

type Value = unknown;

export const isMissing = (value: Value): boolean => value === null || value === undefined || value === '';
const isNumeric = (value: Value): boolean => typeof value !== 'boolean' && !Number.isNaN(Number(value));

export const formatText = (value: Value): string => (isMissing(value) ? '-' : String(value));

/** Two decimals; what is no number stays as it came. */
export function formatMoney(value: Value): string {
  if (isMissing(value) || typeof value === 'boolean' || Number.isNaN(value)) return '-';
  return isNumeric(value) ? fixedDecimal(Number(value)) : String(value);
}

/** A price of one piece, with the decimals that it has, three at most: 12.5, 0.123. */
export const formatPrice = (value: Value): string =>
  isMissing(value) || !Number.isFinite(Number(value)) ? '-' : String(roundDecimal(Number(value), 3));

/** A quota in short: 12.5w from ten thousand up, else without decimals. */
export function formatQuotaAmount(value: Value): string {
  if (isMissing(value)) return '-';
  if (!isNumeric(value)) return String(value);
  const amount = Number(value);
  return amount >= 10_000 ? `${fixedDecimal(amount / 10_000, 1)}w` : fixedDecimal(amount, 0);
}

/** "YYYY-MM-DD HH:mm:ss", or its first characters: 10 for the day, 16 to the minute. Milliseconds are shown in this phone's time. */
export function formatDateTime(value: Value, length: 10 | 16 | 19 = 19): string {
  if (isMissing(value)) return '-';
  if (typeof value !== 'number') return String(value).trim().replace('T', ' ').slice(0, length);
  const date = new Date(value);
  return Number.isNaN(date.getTime()) ? '-' : dateTimeOf(date).slice(0, length);
}

/** The same for a time that may also come as epoch seconds (10 digits) or milliseconds (13). */
export function formatRecordTime(value: Value, length: 16 | 19 = 19): string {
  const text = String(value ?? '');
  if (!/^(\d{10}|\d{13})$/.test(text)) return formatDateTime(value, length);
  const date = new Date(text.length === 10 ? Number(text) * 1000 : Number(text));
  return `${dayOf(date)} ${timeOf(date)}:${twoDigits(date.getSeconds())}`.slice(0, length);
}

/** The server wants whole days as times. */
export const dayStart = (day: string): string => (day ? `${day} 00:00:00` : '');
export const dayEnd = (day: string): string => (day ? `${day} 23:59:59` : '');

const twoDigits = (part: number): string => String(part).padStart(2, '0');

/** "YYYY-MM-DD" on this phone. */
export const dayOf = (date: Date): string =>
  `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;

export const today = (): string => dayOf(new Date());

/** "HH:mm" on this phone. */
export const timeOf = (date: Date): string => `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;

const dateTimeOf = (date: Date): string => `${dayOf(date)} ${timeOf(date)}:${twoDigits(date.getSeconds())}`;

/** "YYYY-MM-DD HH:mm:ss" on this phone, now. */
export const currentDateTimeText = (): string => dateTimeOf(new Date());

/** A date-time as the server writes it, in this phone's time; NaN when it can't be read. */
export const parseDateTime = (value: Value): number =>
  Date.parse(String(value ?? '').replaceAll('-', '/').replace('T', ' '));

/** "MM-DD HH:mm:ss"; what can't be read stays as it came, and nothing stays nothing. */
export function formatShortTime(value: Value): string {
  const time = new Date(parseDateTime(value));
  if (Number.isNaN(time.getTime())) return String(value ?? '');
  return `${dayOf(time).slice(5)} ${timeOf(time)}:${twoDigits(time.getSeconds())}`;
}

/** 1234567.5 as "1,234,568", or with decimals. */
export function groupedNumber(value: number, decimals = 0): string {
  const [whole = '', fraction] = fixedDecimal(value, decimals).split('.');
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, ',');
  return fraction ? `${grouped}.${fraction}` : grouped;
}

/** Flags arrive as 1, "1", true, "Y" or "是", depending on the field. */
export const isFlagOn = (value: Value): boolean => [true, 'true', 1, '1', 'Y', '是'].includes(value as never);

/** The label of an option by its value; an unknown value stands for itself. */
export function optionLabelOf(options: readonly { label: string; value: string | number }[], value: Value): string {
  const text = String(value ?? '');
  return options.find((option) => String(option.value) === text)?.label ?? text;
}
