/*
 * Feeds `calculateRefund` a table of refund terms and compares each result with a worked amount,
 * edge cases such as a missing value or an unknown way among them.
 */
import { expect, test } from 'vitest';
import { calculateRefund, type RefundTerms } from './order-refund';

// With way 4, 199 * 0.05 * 1.06 = 10.547 rounds to 10.55; with way 7, the coupon adds 10 % of the
// 20 saved, so 80 + 5 + 2 = 87.
test.each<[string, RefundTerms, number]>([
  ['a discount', { way: '1', pay: 100, value: 0.58, count: 1 }, 42],
  ['after-sale less, freight more', { way: 1, pay: 100, value: 0.58, count: 1, afterSale: 3, freight: 10 }, 49],
  ['a price in hand for each piece', { way: '2', pay: 100, value: 20, count: 3 }, 40],
  ['the same after tax', { way: '2', pay: 100, value: 20, count: 3, tax: 0.06 }, 34],
  ['more in hand than paid', { way: '2', pay: 50, value: 20, count: 3 }, -10],
  ['a service fee with tax', { way: '4', pay: 199, value: 0.05, count: 1, tax: 0.06 }, 10.55],
  ['cashback first', { way: '6', pay: 105, value: 0.58, count: 1, cashback: 5 }, 42],
  ['a coupon on what was saved', { way: '7', pay: 80, value: 5, count: 1, salePrice: 100, couponRebateRate: 10 }, 87],
  ['no coupon above the sale price', { way: '7', pay: 120, value: 5, count: 1, salePrice: 100, couponRebateRate: 10 }, 125],
  ['a fixed amount, whatever the count', { way: '9', pay: 80, value: 7, count: 4 }, 7],
  ['nothing without a value', { way: '3', pay: 80, value: null, count: 2 }, 0],
  ['an unknown way as a discount', { way: '', pay: 100, value: 0.5, count: 1 }, 50],
])('%s', (_, terms, refund) => {
  // Exact equality holds because the refund is rounded last.
  expect(calculateRefund(terms)).toBe(refund);
});
