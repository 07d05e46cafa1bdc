import { expect, test } from 'vitest';
import type { Order } from '@/api/order';
import { calculatedProfit, calculatedRefund, calculatedUpperRefund, publicRefund, refundFormula, serviceFeeRatio } from './figures';

/** What customer and upstream get for 100 paid, one piece, unless told otherwise; as a bookkeeper can check it. */
test.each<[string, Partial<Order>, refund: number, upper: number, profit: string]>([
  ['58 折', { discount: '0.58', inDiscount: 0.5 }, 42, 50, '8.00'],
  ['after-sale less for both, freight from the upstream only', { discount: 0.58, inDiscount: 0.58, afterSaleDeduction: 3, freightFee: '10' }, 39, 49, '10.00'],
  ['so much less by agreement', { discount: 0.58, refundAdjustAmount: '-2', inDiscount: 0.5 }, 40, 50, '10.00'],
  ['a price in hand above what was paid', { refundCalWay: 2, discount: 60, mcount: 2, inRefundCalWay: 9, inDiscount: 5 }, -20, 5, '25.00'],
  ['service fee with tax', { refundCalWay: 4, actualPayMoney: '199', discount: 0.05, taxRate: 6, hasFaxCalProfit: 1 }, 10.55, 0, '-10.55'],
  ['tax is not counted', { refundCalWay: 4, actualPayMoney: 199, discount: 0.05, taxRate: 6 }, 9.95, 0, '-9.95'],
  ['no parameter, no refund; a recycle price is profit', { refundCalWay: 9, discount: '', bossRecyclePrice: 12.5 }, 0, 0, '12.50'],
  ['no count is one piece', { refundCalWay: 3, discount: 60, mcount: '', inRefundCalWay: 2, inDiscount: 5 }, 60, 95, '35.00'],
  ['as the double holds it', { actualPayMoney: 1.1, discount: 0.05 }, 1.04, 0, '-1.04'],
])('%s', (_, change, refund, upper, profit) => {
  const order = { id: 1, actualPayMoney: 100, mcount: 1, refundCalWay: 1, inRefundCalWay: 1, ...change };
  expect([calculatedRefund(order), calculatedUpperRefund(order), calculatedProfit({ ...order, refundMoney: refund })]).toEqual([refund, upper, profit]);
});

const terms = { pay: 100, value: 0.58, count: 2 };
test.each([
  [refundFormula({ ...terms, way: 1, afterSale: 3 }), '100(实付)×(1-0.00%(税率))×(1-0.58(折扣))-3(售后扣减) = 39'],
  [refundFormula({ ...terms, way: 1 }, -1.5), '100(实付)×(1-0.00%(税率))×(1-0.58(折扣))-1.5(返款调整) = 40.5'],
  [refundFormula({ ...terms, way: 2, value: 20, tax: 0.06 }), '100(实付)×(1-6.00%(税率))-20×2(到手价) = 54'],
  [refundFormula({ ...terms, way: 3, value: null }), '0(每件固定金额)×2(件数) = 0'],
  [refundFormula({ ...terms, way: 4, value: 0.05 }), '100(实付)×0.05(服务费率)×(1+0.00%(税率)) = 5'],
  [refundFormula({ ...terms, way: 6, cashback: 10 }), '(100(实付)-10)×(1-0.00%(税率))×(1-0.58(折扣)) = 37.8'],
  [refundFormula({ ...terms, way: 7, value: 5, pay: 80, salePrice: 100, couponRebateRate: 10 }), '80(实付)+5(佣金)+2.00(券返) = 87'],
  [refundFormula({ ...terms, way: 9, value: 7 }), '7(固定金额，与件数无关) = 7'],
])('%s', (text, expected) => {
  expect(text).toBe(expected);
});

test('a stored refund gets the tax on top; the service fee is a share of the back-office amount', () => {
  const order = { id: 1, actualPayMoney: 100, mcount: 1, refundCalWay: 1, discount: 0.58, refundFixTaxRate: 3, refundMoney: 42, platPrice: 100 };
  expect([publicRefund({ ...order, refundMoney: 50 }), publicRefund({ ...order, refundMoney: '' })]).toEqual([51.5, 43.26]);
  expect([serviceFeeRatio(order), serviceFeeRatio({ ...order, requestAmount: 5 }), serviceFeeRatio({ ...order, requestAmount: -0.01 }), serviceFeeRatio({ ...order, platPrice: 0 })]).toEqual(['0.420', '0.050', '0.000', undefined]);
});
