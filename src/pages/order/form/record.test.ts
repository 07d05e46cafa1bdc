import { beforeEach, expect, test } from 'vitest';
import type { Order } from '@/api/order';
import { clearAllStorage } from '@/utils/session';
import { changedOrder, newOrder, orderChanges, toOrderForm, withoutHidden } from './record';
import { chosenFrom, pieceCount, skuQuotaText } from './skus';

beforeEach(() => clearAllStorage());

const loaded: Order = {
  id: '7',
  userId: 3,
  productId: 9,
  productName: '米',
  price: 12.5,
  mcount: 2,
  actualPayMoney: 12.5,
  publicRefundMoney: 4,
  refundMoney: 4,
  requestAmount: 4,
  note: '旧备注',
  orderNo: '007',
  freightFee: 8,
  financialTag: 2,
  payTime: '2026-01-02 03:04:05',
};

test.each<[string, Partial<Order>, Record<string, unknown>]>([
  ['nothing touched', {}, {}],
  ['the same amount, written otherwise', { price: '12.50', mcount: '2.0' }, {}],
  ['a refund that was typed, also the same one', { refundMoney: '4' }, { refundMoney: '4' }],
  ['one piece where the count was emptied', { mcount: '' }, { mcount: 1 }],
  ['a number, and one that travels as typed', { price: '13.50', freightFee: '9.0' }, { price: 13.5, freightFee: '9.0' }],
  ['an order number keeps its zeros', { orderNo: '7' }, { orderNo: '7' }],
  ['what was cleared is stored as cleared', { note: '', financialTag: '', payTime: '', freightFee: '' }, { note: '', financialTag: null, payTime: null, freightFee: null }],
  ['a refund that was emptied is to be calculated', { refundMoney: '' }, { refundMoney: null }],
  ['an order is never without them', { price: '', userId: '', productId: '', productName: '' }, {}],
])('%s', (_, change, changes) => {
  expect(orderChanges({ ...toOrderForm(loaded), ...change }, loaded)).toEqual(changes);
});

test('a new order sends what it starts with and what was filled in', () => {
  expect(orderChanges({ ...newOrder(), orderNo: '1', note: '' }, {})).toEqual({
    orderNo: '1',
    orderStatus: '0',
    refundCalWay: '1',
    inRefundCalWay: '1',
    refundMoney: 0,
    inRefundMoney: 0,
    hasFaxCalProfit: 0,
    hasCollectFreightFee: 0,
  });
});

test('what loading fills in is saved along, but no amount to be asked for that nobody has typed', () => {
  const bare = { ...loaded, actualPayMoney: 0, requestAmount: null, userId: undefined, userIds: [3] };
  expect(orderChanges(toOrderForm(bare), bare)).toEqual({ actualPayMoney: 12.5, userId: 3 });
});

test.each<[string, Partial<Order>, Partial<Order>, Partial<Order>]>([
  ['nothing, while others changed the refund', {}, { refundMoney: 9, publicRefundMoney: 10 }, { refundMoney: 9, publicRefundMoney: 10, requestAmount: null }],
  ['nothing, while others changed the price', {}, { price: 20 }, { price: 20, actualPayMoney: 20 }],
  ['nothing of an order without refund and payment', {}, { refundMoney: 0, publicRefundMoney: 0, actualPayMoney: 0, requestAmount: 0 }, { refundMoney: 0, publicRefundMoney: 0, actualPayMoney: 0, requestAmount: 0 }],
  ['the amount', { price: '100', actualPayMoney: '100' }, {}, { refundMoney: 40, publicRefundMoney: 44, requestAmount: null }],
  ['the amount, while others changed the discount', { price: '100', actualPayMoney: '100' }, { discount: 0.5 }, { refundMoney: 50, requestAmount: null }],
  ['the amount of an order that asks for another than the refund', { price: '100', actualPayMoney: '100' }, { requestAmount: 7 }, { refundMoney: 40, requestAmount: 7 }],
  ['the amount, where an earlier save has stored the refund as what is asked for', { price: '100', actualPayMoney: '100' }, { requestAmount: 4 }, { refundMoney: 40, requestAmount: null }],
  ['the amount, and typed what is asked for', { price: '100', actualPayMoney: '100', requestAmount: '4' }, {}, { refundMoney: 40, requestAmount: 4 }],
  ['the adjustment of a refund that somebody had typed', { refundAdjustAmount: '-1' }, { refundMoney: 9 }, { refundMoney: 8, publicRefundMoney: 8.8 }],
  ['the refund', { refundMoney: '5' }, {}, { refundMoney: '5', publicRefundMoney: 5.5, requestAmount: null }],
  ['the refund to nothing', { refundMoney: '0' }, {}, { refundMoney: '0', publicRefundMoney: 0 }],
  ['the refund to none: it is the calculated one again', { refundMoney: '' }, { refundMoney: 9 }, { refundMoney: 5, publicRefundMoney: 5.5 }],
  ['the adjustment, and emptied the refund', { refundMoney: '', refundAdjustAmount: '-1' }, {}, { refundMoney: 4, publicRefundMoney: 4.4 }],
  ['the discount to what the new product gives the customer', { discount: '', hasUpdateDiscount: 1 }, {}, { refundMoney: null, publicRefundMoney: 4, discount: null, requestAmount: null }],
])('saved amounts fit each other when the user changed %s', (_, change, meanwhile, saved) => {
  const order = { ...loaded, discount: 0.6, actualPayMoney: null, requestAmount: null, refundFixTaxRate: 10 };
  const opened = toOrderForm(order);
  expect(changedOrder({ ...order, ...meanwhile }, orderChanges({ ...opened, ...change }, opened))).toMatchObject(saved);
});

test('a typed 0 takes the place of a refund that was only calculated', () => {
  const order = { ...loaded, refundMoney: 0, publicRefundMoney: null, discount: 0.6 };
  const opened = toOrderForm(order);
  expect(opened.publicRefundMoney).toBe(5);
  expect(changedOrder(order, orderChanges({ ...opened, refundMoney: '0' }, opened))).toMatchObject({ refundMoney: '0', publicRefundMoney: 0 });
});

test('what a condition hides is not stored, and what it showed goes with it', () => {
  const rows = [
    { key: 'payWay', label: '', shown: ({ orderStatus }: Order) => Number(orderStatus) === 10 },
    { key: 'reason', label: '', shown: ({ orderStatus }: Order) => Number(orderStatus) === 21 },
  ];
  const saved = (before: Partial<Order>, change: Partial<Order>) => {
    const opened = { ...loaded, ...before };
    return orderChanges(withoutHidden({ ...opened, ...change }, opened, rows), opened);
  };
  expect(saved({ orderStatus: 9 }, { orderStatus: '10', payWay: '2' })).toEqual({ orderStatus: '10', payWay: '2' });
  expect(saved({ orderStatus: 9 }, { orderStatus: '9', payWay: '2' })).toEqual({});
  expect(saved({ orderStatus: 21, reason: '模糊' }, { orderStatus: '9' })).toEqual({ orderStatus: '9', reason: '' });
  expect(saved({ orderStatus: 9, reason: '旧' }, { note: 'x' })).toEqual({ note: 'x' });
});

test('specifications are found by id, else by name; counts are whole and at least one', () => {
  const skus = ['红', '蓝'].map((skuName, index) => ({ id: index + 1, skuName, limitCount: index * 5, leftLimitCount: index * 3 }));
  const rows = [{ skuId: '1', count: 0 }, { sku_id: 99, skuName: '蓝', sku_count: '3' }, { skuId: 5, skuName: '绿', count: 1 }, { skuName: '红' }];
  expect(chosenFrom(rows, skus)).toEqual({ 1: '1', 2: '3' });
  expect(['0', '文', '-4', '2.7', ''].map(pieceCount)).toEqual([1, 1, 1, 2, 1]);
  expect(skus.map(skuQuotaText)).toEqual(['不限', '剩 3 件']);
});
