import { expect, test } from 'vitest';
import { renewedUntil } from './renewal';

const now = new Date(2027, 7, 31, 14, 5, 9, 700);

test.each([
  // What lies ahead goes on from its end, in a month that is too short until its last day.
  ['2028-01-31 23:59:59', 1, '2028-02-29 23:59:59'],
  ['2029-01-31 08:30:00', 1, '2029-02-28 08:30:00'],
  ['2029-01-31 08:30:00', 6, '2029-07-31 08:30:00'],
  ['2028-02-29 12:00:00', 12, '2029-02-28 12:00:00'],
  ['2027-08-31 23:59:59', 6, '2028-02-29 23:59:59'],
  ['2027-12-15T10:00:00', 24, '2029-12-15 10:00:00'],
  // All else starts now.
  ['2027-08-31 14:05:09', 1, '2027-09-30 14:05:09'],
  ['2020-01-31 00:00:00', 6, '2028-02-29 14:05:09'],
  ['', 12, '2028-08-31 14:05:09'],
  [null, 12, '2028-08-31 14:05:09'],
  ['长期', 12, '2028-08-31 14:05:09'],
])('%s and %i months more', (expireTime, months, expected) => {
  expect(renewedUntil(expireTime, months, now)).toBe(expected);
});
