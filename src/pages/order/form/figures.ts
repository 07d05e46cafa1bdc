/** What an order's money comes to, as its form shows it while it is edited: amounts may still be texts. */
import type { Order } from '@/api/order';
import { calculateRefund, couponRebate, ofWay, profitOf, withTaxTopUp, type RefundTerms, type RefundWay, type WayCode } from '@/api/order-refund';
import { requestedAmount } from '@/api/order-rules';
import { refundWayWord } from '@/api/product-rules';
import { ask } from '@/platform/notices';
import { roundDouble } from '@/utils/decimal';
import { isFlagOn, isMissing } from '@/utils/format';

const amount = (value: unknown): number => Number(value) || 0;
const amountOrNull = (value: unknown): number | null => (value === null || value === undefined ? null : amount(value));

function sharedTerms(order: Order) {
  return {
    pay: amount(order.actualPayMoney),
    // An order is of one piece unless it says otherwise.
    count: isMissing(order.mcount) ? 1 : amount(order.mcount),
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
const adjustment = (order: Partial<Order>): number => amount(order.refundAdjustAmount);

/** Left empty, it is what the product gives this customer, which only the server knows. */
const isLeftToServer = ({ id, hasUpdateDiscount }: Order, discount: unknown): boolean =>
  isMissing(discount) && (id === '' || isFlagOn(hasUpdateDiscount));
export const hasOpenTerms = (order: Order): boolean => isLeftToServer(order, order.discount) || isLeftToServer(order, order.inDiscount);

/** Undefined while only the server can tell. */
const refundByTerms = (order: Order): number | undefined =>
  isLeftToServer(order, order.discount) ? undefined : calculateRefund(refundTerms(order));
export function calculatedRefund(order: Order): number | undefined {
  const refund = refundByTerms(order);
  return refund === undefined ? undefined : roundDouble(refund + adjustment(order));
}
export const calculatedUpperRefund = (order: Order): number | undefined =>
  isLeftToServer(order, order.inDiscount) ? undefined : calculateRefund({ ...upperRefundTerms(order), freight: amount(order.freightFee) });

export function calculatedProfit(order: Order): string | undefined {
  const [upper, refund] = [calculatedUpperRefund(order), order.refundMoney];
  return upper === undefined || refund === undefined ? undefined : profitOf(upper, amount(refund), amount(order.bossRecyclePrice)).toFixed(2);
}

/** The stored refund, or the calculated one, with the tax on top. The number 0 is no refund yet, a typed 0 is one. */
export const publicRefund = (order: Order): number =>
  withTaxTopUp(order.refundMoney ? amount(order.refundMoney) : amount(calculatedRefund(order)), amount(order.refundFixTaxRate));

/** A stored refund of 0 is one where nothing is paid after tax either. */
const hasRefund = ({ id, refundMoney, publicRefundMoney }: Partial<Order>): boolean =>
  id !== undefined && (amount(refundMoney) !== 0 || amount(publicRefundMoney) === 0);

/** The stored refund, whoever has typed it, stands until it is emptied or the terms come to another one; an adjustment adds to either. */
function refundAfter(order: Order, before: Partial<Order>): Order['refundMoney'] {
  if (isMissing(order.refundMoney) || !hasRefund(before) || refundByTerms(order) !== refundByTerms(before as Order)) return calculatedRefund(order);
  const more = adjustment(order) - adjustment(before);
  return more === 0 ? before.refundMoney : roundDouble(amount(before.refundMoney) + more);
}

/**
 * The refund, and what follows from it, where they are others than `before`. Without an amount of its own the refund is
 * what is asked of the platform; an equal one that an earlier save has stored would not follow it.
 */
export function changedRefund(order: Order, before: Partial<Order>, isTyped: (field: string) => boolean): Partial<Order> {
  const isOwn = isTyped('refundMoney') && !isMissing(order.refundMoney);
  const refundMoney = isOwn ? order.refundMoney : refundAfter(order, before);
  if (!isOwn && refundMoney === order.refundMoney) return {};
  const isAsked = !isTyped('requestAmount') && !isMissing(before.requestAmount) && amount(before.requestAmount) === amount(before.refundMoney);
  return {
    refundMoney,
    // Whether the customer of a new order gets tax on top only the server knows.
    publicRefundMoney: order.id === '' || refundMoney === undefined ? undefined : withTaxTopUp(amount(refundMoney), amount(order.refundFixTaxRate)),
    ...(isAsked && { requestAmount: null }),
  };
}

/** Share of the back-office amount that goes to the customer; nothing while one of the two is missing. */
export function serviceFeeRatio(order: Order): string | undefined {
  const refund = amount(requestedAmount(order));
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
const open = (way: unknown): string => `未填${refundWayWord(way as WayCode)}时按产品和客户的设置计算，保存后可见`;

export const showRefundFormula = (order: Order) =>
  explain('返款计算公式', calculatedRefund(order) === undefined ? open(order.refundCalWay) : refundFormula(refundTerms(order), adjustment(order)));
export const showUpperRefundFormula = (order: Order) =>
  explain('上级返款计算公式', calculatedUpperRefund(order) === undefined ? open(order.inRefundCalWay) : refundFormula(upperRefundTerms(order)));
export const showProfitFormula = () => explain('利润公式', '利润 = 上级返款 - 返款 + 老板回收价');
