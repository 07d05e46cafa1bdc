import { expect, test } from 'vitest';
import { normalizeWaybillCode } from './waybill';

test.each([
  [' sf 123\t4567890123 ', 'SF1234567890123'],
  ['ky 300012345 678901234', '300012345'],
  ['KY30001234567890123', 'KY30001234567890123'],
  ['KY3000123456789012345', 'KY3000123456789012345'],
  [undefined, ''],
])('%j is known as %s', (code, waybill) => {
  expect(normalizeWaybillCode(code)).toBe(waybill);
});
