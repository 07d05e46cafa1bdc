/*
 * Pins down how waybill codes are normalized, told from other barcodes, and tidied while an
 * order's numbers are typed or pasted.
 */
import { expect, test } from 'vitest';
import { isShipmentCode, normalizeWaybillCode, waybillList } from './waybill';

// Only exactly eighteen digits behind "KY" are cut to the first nine; the rows with 17 and 19 stay
// whole.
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
  // Without the filter any code that is not blank passes, so every row gives true.
  expect(isShipmentCode(code, false)).toBe(true);
});

// In 'sf 1234 5678 9012 3' no single word passes as a number, so the groups are joined; in
// 'sf1234567890123 5678' the first word does, so 5678 stays a note.
test.each([
  ['Sf1234567890123，yt1234567890', 'SF1234567890123,YT1234567890'],
  // The next one is still to come.
  ['sf1234567890123,', 'SF1234567890123,'],
  ['sf1234567890123 ', 'SF1234567890123 '],
  // A note stays as it was typed.
  ['sf1234567890123 5678', 'SF1234567890123 5678'],
  ['sf1234567890123 2件a,自提 b', 'SF1234567890123 2件a,自提 b'],
  ['SF1234567890123 sf1234567890123 YT1234567890', 'SF1234567890123,YT1234567890'],
  ['sf 1234567890123', 'SF1234567890123'],
  ['sf 1234 5678 9012 3,ky300012345678901234', 'SF1234567890123,300012345'],
  [' ， ', ''],
])('of %j an order has %s', (typed, kept) => {
  expect(waybillList(typed)).toBe(kept);
});
