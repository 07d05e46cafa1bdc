/*
 * Checks which texts pass as a waybill, with the filter on and with it off.
 */
import { expect, test } from 'vitest';
import { isShipmentCode } from './waybill';

// The lengths lie just outside the range of 8 to 40: 7 and 41 characters.
test.each([
  ['SF1234567890123', true],
  ['jt 301-2345', true],
  ['1234567', false],
  ['ABCDEFGHIJ', false],
  ['SF12345678_', false],
  ['1'.repeat(41), false],
])('the filter on %s: %s', (code, expected) => {
  expect(isShipmentCode(code, true)).toBe(expected);
  expect(isShipmentCode(code, false)).toBe(true);
});
