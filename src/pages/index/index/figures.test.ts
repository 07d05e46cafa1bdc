/*
 * Checks the dashboard's arithmetic without opening a page: how figures are written, today against
 * the month, chart periods, counter filters and trend bars. Most tests are tables whose rows sit
 * at the edges where a result changes. Functions that depend on the date get the same fixed day
 * passed in, so the expected values hold whenever the tests run.
 */
import { expect, test } from 'vitest';
import { chartPeriod, trendOf } from './charts';
import { filterOf, orderTaskCounters, taskQueryDays } from './counters';
import { barValue, counterValue, countText, dailyDelta, moneyShort, todayAmount } from './figures';

// The writers differ in the units they know: 250,000,000 is 2.5亿 as money but 25000.0w as a
// counter, which has no larger unit. What rounds to zero must lose its minus sign.
test.each([
  [countText, undefined, '--'],
  [countText, '', '--'],
  [countText, 'x', '--'],
  [countText, '1234567', '1,234,567'],
  [moneyShort, 0, '0'],
  [moneyShort, 9999, '9,999'],
  [moneyShort, -12_345, '-1.2w'],
  [moneyShort, 250_000_000, '2.5亿'],
  [counterValue, null, '0'],
  [counterValue, 250_000_000, '25000.0w'],
  [countText, -0.4, '0'],
  [barValue, 999, '999'],
  [barValue, 1500, '1.5k'],
])('%o writes %o as %s', (write, value, text) => {
  expect(write(value)).toBe(text);
});

test.each([
  [null, '--', undefined],
  [999_999.99, '999,999.99', undefined],
  ['1000000', '100.0', '万'],
  [250_000_000, '2.50', '亿'],
])('the large figure for %o is %s %s', (value, text, unit) => {
  expect(todayAmount(value)).toEqual({ text, unit });
});

/**
 * Months count from 0, so this is 10 January 2026, at nine in the morning.
 */
const tenth = new Date(2026, 0, 10, 9);

// Ten days into the month, 3000 makes a daily average of 300, so 360 is 20% above it and 150 is
// 50% below.
test.each([
  [300, 3000, '· 持平'],
  [360, '3000', '↑ 20.0%'],
  [150, 3000, '↓ 50.0%'],
  [0, 3000, undefined],
  [300, 0, undefined],
  [300, -5, undefined],
  [300, undefined, undefined],
])('today %o in a month of %o reads %s', (todayOrderPrice, monthOrderPrice, text) => {
  expect(dailyDelta({ todayOrderPrice, monthOrderPrice }, tenth)?.text).toBe(text);
});

test.each([
  ['day', '20260110000000'],
  ['week', '20260104000000'],
  ['month', '20251211000000'],
  ['all', '20200101000000'],
] as const)('the range "%s" begins at %s', (range, startTime) => {
  expect(chartPeriod(range, tenth)).toEqual({ startTime, endTime: '20260110235959' });
});

// Today is one of the 90 days, so the range begins 89 days before 10 January.
test.each([
  [90, '2025-10-13 00:00:00'],
  [1, '2026-01-10 00:00:00'],
  [0, undefined],
])('a counter over %i days hands over orders since %s', (days, begin) => {
  const [today, audit] = orderTaskCounters;
  expect(filterOf(audit!, days, tenth)).toEqual({
    orderStatuses: '6',
    ...(begin && { gmtCreate_begin: begin, gmtCreate_end: '2026-01-10 23:59:59' }),
  });
  // This counter's own single day is laid over the common range and wins, whatever the span.
  expect(filterOf(today!, days, tenth).gmtCreate_begin).toBe('2026-01-10 00:00:00');
});

test('without a setting the counters span 90 days, and 0 is one', () => {
  expect([undefined, {}, { miniOrderTaskQueryDays: '0' }].map(taskQueryDays)).toEqual([90, 90, 0]);
});

/**
 * Beyond 22 points the days run past the end of January; that does no harm, as the dates serve
 * only as labels.
 */
const points = (...values: number[]) => values.map((y, index) => ({ x: `2026-01-${10 + index}`, y }));
const datesShown = (count: number) =>
  trendOf(points(...Array<number>(count).fill(1))).bars.flatMap((bar, index) => (bar.dateShown ? index : []));

test('bars are measured against the peak; losses have no height', () => {
  const { bars, sum, average, peak } = trendOf([...points(50, 200, -40), { y: 'x' }]);
  expect({ sum, average, peak }).toEqual({ sum: 210, average: 52.5, peak: 200 });
  expect(bars.map((bar) => [bar.date, bar.height, bar.isPeak])).toEqual([
    ['26-01-10', 25, false],
    ['26-01-11', 100, true],
    ['26-01-12', 0, false],
    ['', 0, false],
  ]);
  expect(trendOf(points(0, 0)).bars.map((bar) => [bar.height, bar.isPeak])).toEqual([[0, false], [0, false]]);
});

test('many bars name only some dates, and only the peak its value', () => {
  expect([8, 10, 13, 50].map(datesShown)).toEqual([
    [0, 1, 2, 3, 4, 5, 6, 7],
    [0, 2, 4, 6, 8, 9],
    [0, 3, 6, 9, 12],
    [0, 7, 14, 21, 28, 35, 42, 49],
  ]);
  // Thirteen bars are one too many for a caption on each, so the joined captions are the peak's
  // alone.
  const { bars } = trendOf(points(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 1300));
  expect(bars.map((bar) => bar.caption).join('')).toBe('1.3k');
});
