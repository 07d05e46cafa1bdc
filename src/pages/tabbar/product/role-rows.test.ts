/*
 * Runs tables of typed texts through the discount and quota helpers and compares what comes back.
 * The cases centre on the edges: other spellings of one number, empty fields, rows without an id,
 * and ids beyond the exact range of numbers.
 */
import { expect, test } from 'vitest';
import { numberIfExact } from '@/api/values';
import { addToAmount, discountChanged, parseAmount, type RoleRow } from './role-rows';

/**
 * Builds rows from pairs, so that a case shows only id and discount.
 */
const roles = (...discounts: [roleId: number | undefined, discount: string][]): RoleRow[] =>
  discounts.map(([roleId, discount]) => ({ roleId, discount }));

test.each<[string, boolean, { discount: string; roles: RoleRow[] }]>([
  ['nothing', false, { discount: '0.5', roles: roles([1, '0.6']) }],
  ['another spelling', false, { discount: '0.50', roles: roles([1, '.6']) }],
  ['the product', true, { discount: '', roles: roles([1, '0.6']) }],
  ['a role', true, { discount: '0.5', roles: roles([1, '0.7']) }],
  ['a role that had none', true, { discount: '0.5', roles: roles([1, '0.6'], [2, '0.1']) }],
  ['a new role without a discount', false, { discount: '0.5', roles: roles([1, '0.6'], [2, '']) }],
  ['a role without an id', false, { discount: '0.5', roles: roles([1, '0.6'], [undefined, '9']) }],
])('orders may follow when this changes: %s → %s', (_, expected, now) => {
  // The state before is the same for each case; only the state after varies.
  expect(discountChanged({ discount: '0.5', roles: roles([1, '0.6']) }, now)).toBe(expected);
});

test.each([
  ['', false, {}],
  ['  ', true, { error: '请填写客户额度' }],
  ['0', true, { value: 0 }],
  ['1200.5', true, { value: 1200.5 }],
  ['-1', false, { error: '客户额度格式错误' }],
  ['12万', false, { error: '客户额度格式错误' }],
  ['1e999', false, { error: '客户额度格式错误' }],
])('amount "%s", required: %s', (text, required, expected) => {
  // A blank text is an error only when required; otherwise the result has neither value nor error.
  // '1e999' fails because Number makes it Infinity.
  expect(parseAmount(text, '客户额度', required)).toEqual(expected);
});

test.each([
  ['129.36', '1129.36'],
  ['', '1000'],
  ['五千', '1000'],
])('"%s" and 1000 make %s', (text, sum) => {
  expect(addToAmount(text, 1000)).toBe(sum);
});

// 1760000000000000205 lies above 2^53, where a number can no longer hold each integer.
test('an id too long for a number stays a text', () => {
  expect(['42', '1760000000000000205'].map(numberIfExact)).toEqual([42, '1760000000000000205']);
});
