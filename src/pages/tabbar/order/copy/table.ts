/** Selected orders as text for other tools, and as sums. */
import type { Order } from '@/api/order';
import { hasStatus, requestedAmount } from '@/api/order-rules';
import { roundDecimal } from '@/utils/decimal';
import type { SelectOption } from '@/utils/dict';

/** Each number once. */
export const orderNumbers = (orders: readonly Order[]): string[] =>
  [...new Set(orders.map(({ orderNo }) => String(orderNo ?? '')).filter(Boolean))];

/** A tab or a line break inside a value would move all that follows into wrong cells. */
const cell = (value: unknown): string => String(value ?? '').replace(/[\t\r\n]+/g, ' ');

/** A header and a line an order, ready for a spreadsheet. */
export const orderTable = (orders: readonly Order[], fields: readonly SelectOption[]): string =>
  [fields.map(({ label }) => label), ...orders.map((order) => fields.map(({ value }) => cell(value === 'requestAmount' ? requestedAmount(order) : order[value])))]
    .map((cells) => cells.join('\t'))
    .join('\n');

export interface ProfitSummary {
  readonly orderCount: number;
  readonly totalPrice: number;
  readonly totalProfit: number;
  readonly totalRefundMoney: number;
  readonly totalInRefundMoney: number;
}

/** Lost orders don't count; nothing when no other is there. */
export function profitSummary(orders: readonly Order[]): ProfitSummary | undefined {
  const valid = orders.filter((order) => !hasStatus(order, 'lost'));
  if (valid.length === 0) return undefined;
  const sum = (key: string): number => roundDecimal(valid.reduce((total, order) => total + (Number(order[key]) || 0), 0));
  return {
    orderCount: valid.length,
    totalPrice: sum('price'),
    totalProfit: sum('profit'),
    totalRefundMoney: sum('refundMoney'),
    totalInRefundMoney: sum('inRefundMoney'),
  };
}
