/** What an order's customer gets back, and what its upstream pays: one formula for each of the nine refund ways. */
import { roundDouble } from '../utils/decimal.ts';

/** The key of every table that has something for each way: a way without its row doesn't compile. */
export type RefundWay = '1' | '2' | '3' | '4' | '5' | '6' | '7' | '8' | '9';
/** As records hold it; what is no way at all finds nothing. */
export type WayCode = string | number | null | undefined;
export const ofWay = <Row>(table: Readonly<Record<RefundWay, Row>>, way: WayCode): Row | undefined => table[String(way) as RefundWay];

export interface RefundTerms {
  /** The amount paid. */
  pay: number;
  /** Discount, rate or amount, whatever the way asks for; without it nothing is paid back. */
  value: number | null;
  way: WayCode;
  count: number;
  /** 0.06 for 6 %. */
  tax?: number;
  afterSale?: number;
  cashback?: number;
  salePrice?: number | null;
  couponRebateRate?: number | null;
  /** Only upstreams pay it. */
  freight?: number;
}

type Base = (terms: RefundTerms & { value: number; tax: number }) => number;

const byDiscount: Base = ({ pay, tax, value }) => roundDouble(pay * (1 - tax) * (1 - value));

const bases: Readonly<Record<RefundWay, Base>> = {
  1: byDiscount,
  2: ({ pay, tax, value, count }) => pay * (1 - tax) - value * count,
  3: ({ value, count }) => value * count,
  4: ({ pay, tax, value }) => roundDouble(pay * value * (1 + tax)),
  5: ({ pay, tax, value }) => roundDouble(pay * (1 - tax) + value),
  6: ({ pay, cashback = 0, ...terms }) => byDiscount({ ...terms, pay: pay - cashback }),
  7: ({ pay, value, ...terms }) => roundDouble(pay + value + couponRebate({ pay, ...terms })),
  8: ({ pay, value, count }) => roundDouble(pay + value * count),
  9: ({ value }) => roundDouble(value),
};

/** In what a way takes its value. Two take a discount; the amounts of the others are paid by the order or by the piece, with or without what was paid. */
export const refundUnit = (way: WayCode): string => (String(way) === '6' ? '1' : String(way));

/** Part of what a purchase cost less than the sale price. */
export function couponRebate({ pay, salePrice, couponRebateRate }: Pick<RefundTerms, 'pay' | 'salePrice' | 'couponRebateRate'>): number {
  if (typeof salePrice !== 'number' || typeof couponRebateRate !== 'number' || pay > salePrice) return 0;
  return ((salePrice - pay) * couponRebateRate) / 100;
}

export function calculateRefund(terms: RefundTerms): number {
  const { value, way, tax = 0, afterSale = 0, freight = 0 } = terms;
  if (value === null || Number.isNaN(value)) return 0;
  const base = ofWay(bases, way) ?? byDiscount;
  return roundDouble(base({ ...terms, value, tax }) - afterSale + freight);
}

/** The refund with the tax that whoever sends an invoice gets on top of it, in percent. */
export const withTaxTopUp = (refund: number, percent: number): number => roundDouble((refund * (percent + 100)) / 100);

export const profitOf = (upperRefund: number, refund: number, recyclePrice: number): number => roundDouble(upperRefund - refund + recyclePrice);
