/*
 * Checks the copied table, the unique numbers and the sums on three small orders, without a
 * browser.
 */
import { expect, test } from 'vitest';
import { orderNumbers, orderTable, profitSummary } from './table';

/**
 * Orders 1 and 3 share a number, and order 3 is the lost one. Codes and prices come as numbers and
 * as strings.
 */
const orders = [
  { id: 1, orderNo: 'A1', price: '0.1', profit: 3, orderStatus: 4, note: '先\t发\n货', hasShuahuo: false },
  { id: 2, orderNo: 'A2', price: 0.2, profit: null, refundMoney: 5, orderStatus: '10', note: null, hasShuahuo: 0 },
  { id: 3, orderNo: 'A1', price: 100, profit: 9, orderStatus: 3 },
];

test('a value never leaves its cell', () => {
  const fields = [
    { value: 'orderNo', label: '订单号' },
    { value: 'note', label: '备注' },
    { value: 'hasShuahuo', label: '是否刷货单' },
    // The refund, where nobody has typed another amount.
    { value: 'requestAmount', label: '请款金额' },
  ];
  // Tab and line break become spaces and null an empty cell, but false and 0 stay readable.
  expect(orderTable(orders.slice(0, 2), fields)).toBe('订单号\t备注\t是否刷货单\t请款金额\nA1\t先 发 货\tfalse\t\nA2\t\t0\t5');
  expect(orderNumbers(orders)).toEqual(['A1', 'A2']);
});

test('lost orders count in no sum, and cents add up', () => {
  // 0.1 + 0.2 would be 0.30000000000000004 without rounding; the null profit adds 0.
  expect(profitSummary(orders)).toEqual({ orderCount: 2, totalPrice: 0.3, totalProfit: 3, totalRefundMoney: 5, totalInRefundMoney: 0 });
  expect(profitSummary(orders.slice(2))).toBeUndefined();
});
