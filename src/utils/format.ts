/** How values read on the screen. A missing value is "-". */
type Value = unknown;

const isMissing = (value: Value): boolean => value === null || value === undefined || value === '';
const isNumeric = (value: Value): boolean => typeof value !== 'boolean' && !Number.isNaN(Number(value));

export const formatText = (value: Value): string => (isMissing(value) ? '-' : String(value));

/** Two decimals; what is no number stays as it came. */
export function formatMoney(value: Value): string {
  if (isMissing(value) || typeof value === 'boolean') return '-';
  return isNumeric(value) ? Number(value).toFixed(2) : String(value);
}

/** A quota in short: 12.5w from ten thousand up, else without decimals. */
export function formatQuotaAmount(value: Value): string {
  if (isMissing(value)) return '-';
  if (!isNumeric(value)) return String(value);
  const amount = Number(value);
  return amount >= 10_000 ? `${(amount / 10_000).toFixed(1)}w` : amount.toFixed(0);
}

/** "YYYY-MM-DD HH:mm:ss", or its first characters: 10 for the day, 16 to the minute. */
export function formatDateTime(value: Value, length: 10 | 16 | 19 = 19): string {
  return isMissing(value) ? '-' : String(value).replace('T', ' ').slice(0, length);
}

/** The server wants whole days as times. */
export const dayStart = (day: string): string => (day ? `${day} 00:00:00` : '');
export const dayEnd = (day: string): string => (day ? `${day} 23:59:59` : '');

/** Today on this phone, "YYYY-MM-DD". */
export function today(now = new Date()): string {
  const two = (part: number) => String(part).padStart(2, '0');
  return `${now.getFullYear()}-${two(now.getMonth() + 1)}-${two(now.getDate())}`;
}

/** Flags arrive as 1, "1", true, "Y" or "是", depending on the field. */
export const isFlagOn = (value: Value): boolean => [true, 'true', 1, '1', 'Y', '是'].includes(value as never);

/** The label of an option by its value; an unknown value stands for itself. */
export function optionLabelOf(options: readonly { label: string; value: string }[], value: Value): string {
  const text = String(value ?? '');
  return options.find((option) => option.value === text)?.label ?? text;
}
