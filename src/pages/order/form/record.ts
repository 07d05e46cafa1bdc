/** What the user changes of an order, on the way from the loaded record to the one that is saved. */
import type { Order } from '@/api/order';
import { isMissing } from '@/utils/format';
import { exactNumber } from '@/utils/numbers';
import { hasPermission } from '@/utils/permissions';
import { asText } from '@/utils/records';
import { publicRefund } from './figures';

export const column = (field: string): string => `ordercolumn:${field}`;

export const newOrder = (): Order => ({
  id: '',
  orderStatus: '0',
  refundCalWay: '1',
  inRefundCalWay: '1',
  refundMoney: 0,
  inRefundMoney: 0,
  hasFaxCalProfit: false,
  hasCollectFreightFee: 0,
});

const firstOf = (value: unknown): unknown => (Array.isArray(value) ? value[0] : value);

/** A stored order as the form shows it: where it holds no amount yet, one is filled in. */
export function toOrderForm(order: Order): Order {
  const form: Order = {
    ...order,
    userId: (order.userId ?? firstOf(order.userIds)) as Order['userId'],
    productId: (order.productId ?? firstOf(order.productIds)) as Order['productId'],
    productName: order.productName || order.productId_dictText,
    actualPayMoney: Number(order.actualPayMoney) ? order.actualPayMoney : order.price,
  };
  if (isMissing(form.publicRefundMoney)) form.publicRefundMoney = publicRefund(form);
  if (hasPermission(column('requestAmount')) && isMissing(form.requestAmount) && Number(form.refundMoney)) {
    form.requestAmount = form.refundMoney;
  }
  return form;
}

/** The paid amount follows the price until somebody has given it another value. */
export function followPrice(form: Order, before: unknown): void {
  if (!Number(form.actualPayMoney) || asText(form.actualPayMoney) === asText(before)) form.actualPayMoney = form.price;
}

/** The amount after tax follows the refund. One that was emptied stays as it is stored, and so does this. */
export function followRefund(form: Order, { publicRefundMoney }: Order): void {
  const isStored = isMissing(form.refundMoney) && !isMissing(publicRefundMoney);
  form.publicRefundMoney = isStored ? publicRefundMoney : publicRefund(form);
}

/** An order is never without them: one that was emptied stays as it is stored. */
const neverEmpty = new Set(['price', 'actualPayMoney', 'mcount', 'refundMoney', 'userId', 'productId', 'productName']);

/** Travel as numbers; other amounts as they were typed. */
const numbers = new Set([
  'price',
  'taoGiftMoney',
  'maxSettlePrice',
  'approveBeforeMoney',
  'discount',
  'customerServiceCashback',
  'afterSaleDeduction',
  'refundAdjustAmount',
  'mcount',
  'bossRecyclePrice',
  'inDiscount',
  'platPrice',
  'requestAmount',
]);

const isSame = (now: unknown, before: unknown): boolean =>
  asText(now) === asText(before) || (typeof before === 'number' && !isMissing(now) && Number(now) === before);

/** Typed in the place of a refund that was only calculated. */
const isRefundOfNothing = (field: string, now: unknown, before: unknown): boolean =>
  field === 'refundMoney' && before === 0 && typeof now === 'string' && !isMissing(now) && Number(now) === 0;

const isDate = (value: unknown): boolean => /^\d{4}-\d\d-\d\d/.test(asText(value));

function sentValue(field: string, now: unknown, before: unknown): unknown {
  if (isMissing(now)) return isMissing(before) || typeof before === 'number' || isDate(before) ? null : '';
  if (typeof now === 'boolean') return Number(now);
  return numbers.has(field) ? exactNumber(asText(now)) : now;
}

type Fields = Record<string, unknown>;

/** The fields that the form holds otherwise than before, or that were `sent` already, as the server takes them. */
export const orderChanges = (form: Order, before: Partial<Order>, sent: ReadonlySet<string> = new Set()): Fields =>
  Object.fromEntries(
    Object.entries(form)
      .filter(([field, now]) => (sent.has(field) || !isSame(now, before[field]) || isRefundOfNothing(field, now, before[field])) && !(neverEmpty.has(field) && isMissing(now)))
      .map(([field, now]) => [field, sentValue(field, now, before[field])]),
  );

/**
 * The order as it stands by now, with what the user has changed. What the form fills in is saved along, but never over a
 * stored amount: 0 is one.
 */
export function changedOrder(current: Order, changes: Fields): Fields {
  const filled = toOrderForm(current);
  const added = Object.entries(orderChanges(filled, current)).filter(([field]) => isMissing(current[field]));
  const order: Fields = { ...current, ...Object.fromEntries(added), ...changes };
  if ('refundMoney' in changes) order.publicRefundMoney = publicRefund({ ...filled, refundMoney: changes.refundMoney as Order['refundMoney'] });
  return order;
}
