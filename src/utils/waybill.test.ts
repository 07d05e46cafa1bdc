import { expect, test } from 'vitest';
import { isShipmentCode, normalizeWaybillCode } from './waybill';

test.each([
  [' sf 123\t4567890123 ', 'SF1234567890123'],
  ['ky 300012345 678901234', '300012345'],
  ['KY30001234567890123', 'KY30001234567890123'],
  ['KY3000123456789012345', 'KY3000123456789012345'],
  [undefined, ''],
])('%j is known as %s', (code, waybill) => {
  expect(normalizeWaybillCode(code)).toBe(waybill);
});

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
