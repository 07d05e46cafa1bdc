/*
 * Checks how `laidOver` merges three versions of a product: the user's draft, the values as
 * opened, and the values that others have saved since. Each row changes the draft and the current
 * values from the same stored product and compares the merged form. The last test does this for
 * the roles' discounts.
 */
import { expect, test } from 'vitest';
import type { Product, RoleDiscountEntry } from '@/api/product';
import { toProductForm, type ProductForm } from '../record';
import { laidOver } from './current';

/**
 * The quota adds up: 1000 in total less 300 ordered leaves 700.
 */
const stored = { id: 7, name: '米', refundCalWay: 1, discount: 0.9, agentDiscount: 0.8, limitType: 0, totalLimitMoney: 1000, leftLimitMoney: 700, orderActualMoney: 300 };
const roles = (agent: number, boss: number): RoleDiscountEntry[] => [
  { roleId: '2', roleName: '代理', discount: agent },
  { roleId: '3', roleName: '老板', discount: boss },
];
const valuesOf = (change: Partial<Product>, roleDiscounts = roles(0.8, 0.7)) => ({ form: toProductForm({ ...stored, ...change }), roleDiscounts });

// The columns are the user's changes, those of others and the merged result. Under the new quota,
// 1700 was left when 300 had been ordered. Now it is 400, so 100 more is taken off and 1600
// remains.
test.each<[string, Partial<ProductForm>, Partial<Product>, Partial<ProductForm>]>([
  ['another field', { name: '新米' }, { discount: 0.95 }, { name: '新米', discount: '0.95' }],
  ['the same field', { discount: '0.85' }, { discount: 0.95 }, { discount: '0.85' }],
  ['what is left, by orders', { name: '新米' }, { leftLimitMoney: 600, orderActualMoney: 400 }, { totalLimitMoney: '1000', leftLimitMoney: '600' }],
  ['what is left, under a new quota', { totalLimitMoney: '2000', leftLimitMoney: '1700' }, { leftLimitMoney: 600, orderActualMoney: 400 }, { totalLimitMoney: '2000', leftLimitMoney: '1600' }],
  // 0.85 of the price and 85 a piece are not the same.
  ['what amounts mean', { discount: '0.85' }, { refundCalWay: 3, discount: 85, agentDiscount: 80 }, { refundCalWay: '1', discount: '0.85', agentDiscount: '0.8' }],
  ['what amounts mean, unseen', { name: '新米' }, { refundCalWay: 3, discount: 85 }, { refundCalWay: '3', discount: '85' }],
])('others have changed %s', (_, mine, theirs, saved) => {
  const before = valuesOf({});
  const draft = { form: { ...before.form, ...mine }, roleDiscounts: roles(0.8, 0.7), companiesLoaded: true };
  expect(laidOver(draft, before, valuesOf(theirs)).form).toMatchObject(saved);
});

test('each role keeps the discount that was given to it last', () => {
  // The user changed only the agent, from 0.8 to 0.75, and others only the boss, from 0.7 to 0.6.
  // Both changes survive.
  const draft = { form: valuesOf({}).form, roleDiscounts: roles(0.75, 0.7), companiesLoaded: true };
  expect(laidOver(draft, valuesOf({}), valuesOf({}, roles(0.8, 0.6))).roleDiscounts).toEqual(roles(0.75, 0.6));
});
