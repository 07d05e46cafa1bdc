/** How the dashboard writes its figures. */
import type { Figure } from '@/api/values';
import { groupedNumber } from '@/utils/format';
import type { DashboardStats } from './calls';

/** Undefined when there is none. */
export function numberOf(value?: Figure): number | undefined {
  const number = value === null || value === '' ? Number.NaN : Number(value);
  return Number.isNaN(number) ? undefined : number;
}

type Unit = readonly [size: number, name: string];
const hundredMillion: Unit = [100_000_000, '亿'];
const tenThousand: Unit = [10_000, 'w'];
const thousand: Unit = [1_000, 'k'];

/** Writes a figure in the first unit that it reaches, else as a whole number. */
const writtenIn =
  (units: readonly Unit[], missing: string) =>
  (value?: Figure): string => {
    const number = numberOf(value);
    if (number === undefined) return missing;
    const unit = units.find(([size]) => Math.abs(number) >= size);
    return unit ? (number / unit[0]).toFixed(1) + unit[1] : groupedNumber(number);
  };

export const countText = writtenIn([], '--');
export const moneyShort = writtenIn([hundredMillion, tenThousand], '--');
export const counterValue = writtenIn([tenThousand], '0');
export const barValue = writtenIn([hundredMillion, tenThousand, thousand], '0');

/** The large figure, with all its digits below a million. */
export function todayAmount(value?: Figure): { text: string; unit?: string } {
  const number = numberOf(value);
  if (number === undefined) return { text: '--' };
  if (Math.abs(number) >= 100_000_000) return { text: (number / 100_000_000).toFixed(2), unit: '亿' };
  if (Math.abs(number) >= 1_000_000) return { text: (number / 10_000).toFixed(1), unit: '万' };
  return { text: groupedNumber(number, 2) };
}

interface Delta {
  readonly direction: 'up' | 'down' | 'even';
  readonly text: string;
}

/** Today against the month's daily average so far; none without both. */
export function dailyDelta({ todayOrderPrice, monthOrderPrice }: DashboardStats, now: Date): Delta | undefined {
  const today = numberOf(todayOrderPrice);
  const month = numberOf(monthOrderPrice);
  if (!today || !month || month < 0) return undefined;
  const average = month / now.getDate();
  const percent = (100 * (today - average)) / average;
  if (Math.abs(percent) < 0.05) return { direction: 'even', text: '· 持平' };
  return percent > 0
    ? { direction: 'up', text: `↑ ${percent.toFixed(1)}%` }
    : { direction: 'down', text: `↓ ${(-percent).toFixed(1)}%` };
}
