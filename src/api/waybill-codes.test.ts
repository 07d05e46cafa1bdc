/*
 * Runs scanned codes through the classifier and the courier lookups; in each row of the table the
 * second text also decides which status is expected.
 */
import { expect, test } from 'vitest';
import { classifyWaybillCode, courierNameOfWhole, courierNumberLabel } from './waybill-codes';

test.each([
  ['sf 139 028 5500', '顺丰速运'],
  ['SF1390285500302-1-2', '顺丰速运'],
  ['5012345678901', '邮政/EMS'],
  ['ANE12345678', '安能物流'],
  ['ABC12345678', 'DHL'],
  ['621234567', ''],
  ['12345678901', ''],
  ['JD12345', ''],
  ['6901234567890', '疑似商品条码，已忽略'],
  ['123456789', '疑似订单号，已忽略'],
  ['https://a.example', '疑似链接码，已忽略'],
  ['www.a.example', '疑似链接码，已忽略'],
  ['ABCD1234', '疑似非运单号，已忽略'],
  [' \t', '未识别到有效条码'],
])('%s: %s', (code, expected) => {
  // A reason is there only for a reject; without one the courier's name is compared, and "" stands
  // for a pass with no courier known.
  const { status, reason, companyName = '' } = classifyWaybillCode(code);
  expect([status, reason ?? companyName]).toEqual([/，已忽略|未识别/.test(expected) ? 'reject' : 'pass', expected]);
});

test('one parcel of several is known by the number of all, where that is wanted', () => {
  expect([courierNumberLabel('YT1234567890'), courierNumberLabel('1'), courierNameOfWhole('SF1390285500302-1')]).toEqual(['圆通速递单号', '', '']);
});
