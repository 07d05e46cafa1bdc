import { dayOf } from './format';

/** A range of days that lists are often asked for, counted back from today. */
export interface DayPreset {
  readonly label: string;
  readonly first: number;
  readonly last: number;
}

export const dayPresets = {
  today: { label: '今天', first: 0, last: 0 },
  yesterday: { label: '昨天', first: 1, last: 1 },
  beforeYesterday: { label: '前天', first: 2, last: 2 },
  last3: { label: '近三天', first: 2, last: 0 },
  last7: { label: '近一周', first: 6, last: 0 },
} as const satisfies Record<string, DayPreset>;

function daysAgo(days: number): string {
  const date = new Date();
  date.setDate(date.getDate() - days);
  return dayOf(date);
}

/** Its first and last day, "YYYY-MM-DD" on this phone. */
export const daysOf = ({ first, last }: DayPreset): [begin: string, end: string] => [daysAgo(first), daysAgo(last)];
