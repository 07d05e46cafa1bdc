/*
 * Sets two ways of rounding side by side, one as on paper and one by what the double holds, and
 * then checks amounts as they are shown.
 */
import { expect, test } from 'vitest';
import { fixedDecimal, roundDecimal, roundDouble } from './decimal';
import { formatMoney } from './format';

test.each([
  // value, digits, on paper, as the double holds it
  [1.005, 2, 1.01, 1],
  [-1.005, 2, -1.01, -1],
  [0.125, 2, 0.13, 0.13],
  [-0.125, 2, -0.13, -0.13],
  [1.1 * (1 - 0.05), 2, 1.05, 1.04],
  [199 * 0.05 * 1.06, 2, 10.55, 10.55],
  [1.0005, 3, 1.001, 1],
  [0.0004, 3, 0, 0],
  [0.1 + 0.2, 6, 0.3, 0.3],
  [100 - 99.9, 2, 0.1, 0.1],
  [-0.001, 2, 0, 0],
  [1e-7, 6, 0, 0],
  [2.5, 0, 3, 3],
  [98_765_432.105, 2, 98_765_432.11, 98_765_432.11],
])('%d to %i places is %d on paper and %d as stored', (value, digits, onPaper, asStored) => {
  // `toBe` tells 0 from -0, so the row with -0.001 also checks that no negative zero comes out.
  expect(roundDecimal(value, digits)).toBe(onPaper);
  expect(roundDouble(value, digits)).toBe(asStored);
});

test('amounts are shown with all digits and never as "-0.00"', () => {
  expect(fixedDecimal(12.5, 3)).toBe('12.500');
  expect([1.005, '8.035', -0.001, 0, '', null, true, 'abc'].map(formatMoney)).toEqual(['1.01', '8.04', '0.00', '0.00', '-', '-', '-', 'abc']);
});
