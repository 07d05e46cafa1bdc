/** What an order's money comes to, as its form shows it while it is edited: amounts may still be texts. */
import type { Order } from '@/api/order';
import { calculateRefund, couponRebate, ofWay, profitOf, withTaxTopUp, type RefundTerms, type RefundWay } from '@/api/order-refund';
import { refundWayWord } from '@/api/product-rules';
import { ask } from '@/platform/notices';
import { roundDouble } from '@/utils/decimal';
import { isFlagOn, isMissing } from '@/utils/format';

const amount = (value: unknown): number => Number(value) || 0;
const amountOrNull = (value: unknown): number | null => (value === null || value === undefined ? null : amount(value));

function sharedTerms(order: Order) {
  return {
    pay: amount(order.actualPayMoney),
    count: amount(order.mcount),
    tax: isFlagOn(order.hasFaxCalProfit) ? amount(order.taxRate) / 100 : 0,
    afterSale: amount(order.afterSaleDeduction),
    cashback: amount(order.customerServiceCashback),
    salePrice: amountOrNull(order.salePrice),
    couponRebateRate: amountOrNull(order.couponRebateRate),
  };
}

const parameter = (value: unknown): number | null => (isMissing(value) ? null : Number(value));

const refundTerms = (order: Order): RefundTerms => ({
  ...sharedTerms(order),
  value: parameter(order.discount),
  way: order.refundCalWay as RefundTerms['way'],
});

/** Only the upstream pays the freight. */
const upperRefundTerms = (order: Order): RefundTerms => ({
  ...sharedTerms(order),
  value: parameter(order.inDiscount),
  way: order.inRefundCalWay as RefundTerms['way'],
});

/** What was agreed beside the terms is paid, too. */
const adjustment = (order: Order): number => amount(order.refundAdjustAmount);

export const calculatedRefund = (order: Order): number => roundDouble(calculateRefund(refundTerms(order)) + adjustment(order));
export const calculatedUpperRefund = (order: Order): number =>
  calculateRefund({ ...upperRefundTerms(order), freight: amount(order.freightFee) });
export const calculatedProfit = (order: Order): string =>
  profitOf(calculatedUpperRefund(order), calculatedRefund(order), amount(order.bossRecyclePrice)).toFixed(2);

/** The stored refund, or the calculated one, with the tax on top. The number 0 is no refund yet, a typed 0 is one. */
export const publicRefund = (order: Order): number =>
  withTaxTopUp(order.refundMoney ? amount(order.refundMoney) : calculatedRefund(order), amount(order.refundFixTaxRate));

/** Share of the back-office amount that goes to the customer; nothing while one of the two is missing. */
export function serviceFeeRatio(order: Order): string | undefined {
  const refund = isMissing(order.requestAmount) ? calculatedRefund(order) : amount(order.requestAmount);
  const total = amount(order.platPrice);
  return refund && total ? roundDouble(refund / total, 3).toFixed(3) : undefined;
}

type Formula = (terms: RefundTerms & { value: number; taxText: string; word: string }) => string;

const byDiscount: Formula = ({ pay, taxText, value, word }) => `${pay}(实付)×(1-${taxText}%(税率))×(1-${value}(${word}))`;

const formulas: Readonly<Record<RefundWay, Formula>> = {
  1: byDiscount,
  2: ({ pay, taxText, value, count, word }) => `${pay}(实付)×(1-${taxText}%(税率))-${value}×${count}(${word})`,
  3: ({ value, count }) => `${value}(每件固定金额)×${count}(件数)`,
  4: ({ pay, taxText, value, word }) => `${pay}(实付)×${value}(${word})×(1+${taxText}%(税率))`,
  5: ({ pay, taxText, value, word }) => `${pay}(实付)×(1-${taxText}%(税率))+${value}(${word})`,
  6: ({ pay, cashback, taxText, value, word }) => `(${pay}(实付)-${cashback})×(1-${taxText}%(税率))×(1-${value}(${word}))`,
  7: (terms) => {
    const coupon = couponRebate(terms);
    return `${terms.pay}(实付)+${terms.value}(佣金)${coupon > 0 ? `+${coupon.toFixed(2)}(券返)` : ''}`;
  },
  8: ({ pay, value, count, word }) => `${pay}(实付)+${value}(${word})×${count}(件数)`,
  9: ({ value, word }) => `${value}(${word}，与件数无关)`,
};

/** How a refund comes about, in the figures of the order. Freight is none of it. */
export function refundFormula({ value, ...terms }: RefundTerms, adjusted = 0): string {
  const known = { ...terms, value: value || 0 };
  const { way, tax = 0, afterSale = 0 } = terms;
  const text = (ofWay(formulas, way) ?? byDiscount)({ ...known, taxText: (tax * 100).toFixed(2), word: refundWayWord(way) });
  const others = `${afterSale > 0 ? `-${afterSale}(售后扣减)` : ''}${adjusted ? `${adjusted > 0 ? '+' : ''}${adjusted}(返款调整)` : ''}`;
  return `${text}${others} = ${roundDouble(calculateRefund(known) + adjusted)}`;
}

const explain = (title: string, content: string) => ask({ title, content, noCancel: true });

export const showRefundFormula = (order: Order) => explain('返款计算公式', refundFormula(refundTerms(order), adjustment(order)));
export const showUpperRefundFormula = (order: Order) => explain('上级返款计算公式', refundFormula(upperRefundTerms(order)));
export const showProfitFormula = () => explain('利润公式', '利润 = 上级返款 - 返款 + 老板回收价');
