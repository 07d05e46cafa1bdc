/** Metrics and ranges of the two charts, and the arithmetic of their bars. */
import { dayOf } from '@/utils/format';
import { hasPermission } from '@/utils/permissions';
import type { SalesChartData, TrendPoint } from './calls';
import { barValue, numberOf } from './figures';

export type MetricKey = 'price' | 'num' | 'profit';

interface Metric {
  readonly key: MetricKey;
  readonly label: string;
  readonly unit: '元' | '单';
  /**
   * Built from the keys of SalesChartData, so a metric can't name a series that the reply type
   * lacks.
   */
  readonly trend: keyof SalesChartData & `${string}Trend`;
  readonly rank: keyof SalesChartData & `${string}Rank`;
}

export const profitPermission = 'home:profit';

const metrics: readonly Metric[] = [
  { key: 'price', label: '报单额', unit: '元', trend: 'priceTrend', rank: 'productOrderPriceRank' },
  { key: 'num', label: '报单量', unit: '单', trend: 'numTrend', rank: 'productOrderNumRank' },
  { key: 'profit', label: '利润', unit: '元', trend: 'profitTrend', rank: 'productOrderProfitRank' },
];

/**
 * Asks for the permission on each call. The fallback in metricOf counts on 'price' staying the
 * first entry, since that one is never filtered out.
 */
export const shownMetrics = (): Metric[] =>
  metrics.filter(({ key }) => key !== 'profit' || hasPermission(profitPermission));

/** The first metric stands in for one that the user may no longer see. */
export const metricOf = (key: MetricKey): Metric => shownMetrics().find((metric) => metric.key === key) ?? metrics[0]!;

export type ChartRange = 'day' | 'week' | 'month' | 'all';

const day = 86_400_000;

/**
 * A first day may carry a time of day, which chartPeriod cuts off. The week goes back six days
 * because today is its seventh: on 10 January it begins on 4 January.
 */
export const chartRanges: readonly { key: ChartRange; label: string; firstDay: (now: Date) => Date }[] = [
  { key: 'day', label: '今天', firstDay: (now) => now },
  { key: 'week', label: '7天', firstDay: (now) => new Date(now.getTime() - 6 * day) },
  { key: 'month', label: '30天', firstDay: (now) => new Date(now.getTime() - 30 * day) },
  { key: 'all', label: '全部', firstDay: () => new Date(2020, 0, 1) },
];

/**
 * Widens both ends to whole days: at 9:00 on 10 January 2026, 'week' gives "20260104000000" to
 * "20260110235959". Each ChartRange needs its entry in chartRanges, because the lookup is asserted
 * and not checked.
 */
export function chartPeriod(key: ChartRange, now = new Date()): { startTime: string; endTime: string } {
  const { firstDay } = chartRanges.find((range) => range.key === key)!;
  const digits = (date: Date) => dayOf(date).replaceAll('-', '');
  return { startTime: `${digits(firstDay(now))}000000`, endTime: `${digits(now)}235959` };
}

/** "2025-06-01" as "25-06-01". */
const shortDate = (label: string): string => label.replace(/^\d\d(?=\d\d)/, '');

export const percentOf = (value: number, whole: number): number =>
  whole > 0 ? Math.min(100, Math.max(0, (value / whole) * 100)) : 0;

/** More bars than this scroll sideways. */
export const mostBarsInView = 10;

interface TrendBar {
  readonly date: string;
  readonly value: number;
  /** Percent of the peak. */
  readonly height: number;
  readonly isPeak: boolean;
  /** Above the bar, where there is room. */
  readonly caption: string;
  /** Below it. */
  readonly dateShown: boolean;
}

export interface Trend {
  readonly bars: TrendBar[];
  readonly sum: number;
  readonly average: number;
  readonly peak: number;
}

/**
 * A missing or unreadable y becomes 0 and still counts as a point: 50, 200, -40 and 'x' sum to 210
 * and average 210 / 4 = 52.5. Peak starts from 0, so neither an empty list nor one of losses alone
 * brings it below that.
 */
export function trendOf(points: readonly TrendPoint[]): Trend {
  const values = points.map(({ y }) => numberOf(y) ?? 0);
  const sum = values.reduce((total, value) => total + value, 0);
  const peak = Math.max(0, ...values);
  const count = values.length;
  const bars = values.map((value, index) => {
    // Bars that tie for the highest value are all peaks; a row of zeros has none.
    const isPeak = value > 0 && value === peak;
    return {
      date: shortDate(points[index]!.x ?? ''),
      value,
      height: percentOf(value, peak),
      isPeak,
      caption: count <= 12 || isPeak ? barValue(value) : '',
      dateShown: isDateShown(index, count),
    };
  });
  return { bars, sum, average: count ? sum / count : 0, peak };
}

function isDateShown(index: number, count: number): boolean {
  const last = count - 1;
  // Of a long row, too, some date is always in view.
  if (count > 42) return (last - index) % 7 === 0;
  // Up to 8 bars show every date, 9 or 10 every second, more about six in all: 13 bars give a step
  // of 3 and the indexes 0, 3, 6, 9, 12. The last bar is named even off the step, so 10 bars end
  // with 8 and 9.
  const step = count <= 8 ? 1 : count <= mostBarsInView ? 2 : Math.ceil(count / 6);
  return index % step === 0 || index === last;
}
