/** What the user changes of an order, on the way from the loaded record to the one that is saved. */
import type { Order } from '@/api/order';
import { valueOf, type FormRow } from '@/components/form/rows';
import { isMissing } from '@/utils/format';
import { exactNumber } from '@/utils/numbers';
import { asText } from '@/utils/records';
import { changedRefund, publicRefund } from './figures';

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
/** A text is an amount that the user has typed. */
const storedAmount = (value: unknown) => (isMissing(value) ? (value as null) : Number(value));

/** A stored order as the form shows it: where it holds no amount yet, one is filled in. */
export function toOrderForm(order: Order): Order {
  const form: Order = {
    ...order,
    userId: (order.userId ?? firstOf(order.userIds)) as Order['userId'],
    productId: (order.productId ?? firstOf(order.productIds)) as Order['productId'],
    productName: order.productName || order.productId_dictText,
    actualPayMoney: Number(order.actualPayMoney) ? order.actualPayMoney : order.price,
    refundMoney: storedAmount(order.refundMoney),
    requestAmount: storedAmount(order.requestAmount),
  };
  if (isMissing(form.publicRefundMoney)) form.publicRefundMoney = publicRefund(form);
  return form;
}

/** What a condition hides is not stored by this edit, and what it showed before goes with it. */
export function withoutHidden(form: Order, opened: Partial<Order>, rows: readonly FormRow<Order>[]): Order {
  const isShown = ({ shown = true }: FormRow<Order>, order: Partial<Order>): boolean => valueOf(shown, order as Order);
  const hidden = rows.filter((row) => row.kind !== 'value' && !isShown(row, form) && !isMissing(form[row.key]));
  return { ...form, ...Object.fromEntries(hidden.map((row) => [row.key, isShown(row, opened) ? '' : opened[row.key]])) };
}

/** An order is never without them: one that was emptied stays as it is stored. */
const neverEmpty = new Set(['price', 'actualPayMoney', 'userId', 'productId', 'productName']);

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

/** Typed in the place of an amount that follows from others: it stands from now on, also when it reads the same. */
const isTypedOver = (field: string, now: unknown, before: unknown): boolean =>
  ['refundMoney', 'requestAmount'].includes(field) && typeof now === 'string' && typeof before === 'number';

const isDate = (value: unknown): boolean => /^\d{4}-\d\d-\d\d/.test(asText(value));

function sentValue(field: string, now: unknown, before: unknown): unknown {
  if (field === 'mcount' && isMissing(now)) return 1;
  if (isMissing(now)) return isMissing(before) || typeof before === 'number' || isDate(before) ? null : '';
  if (typeof now === 'boolean') return Number(now);
  return numbers.has(field) ? exactNumber(asText(now)) : now;
}

type Fields = Record<string, unknown>;

/** The fields that the form holds otherwise than before, or that were `sent` already, as the server takes them. */
export const orderChanges = (form: Order, before: Partial<Order>, sent: ReadonlySet<string> = new Set()): Fields =>
  Object.fromEntries(
    Object.entries(form)
      .filter(([field, now]) => (sent.has(field) || !isSame(now, before[field]) || isTypedOver(field, now, before[field])) && !(neverEmpty.has(field) && isMissing(now)))
      .map(([field, now]) => [field, sentValue(field, now, before[field])]),
  );

/**
 * The order as it stands by now, with what the user has changed. What the form fills in is saved along, but never over a
 * stored amount: 0 is one. After a lost reply `current` may hold what this edit has sent: it began with `opened`.
 */
export function changedOrder(current: Order, changes: Fields, opened = current): Fields {
  const filled = toOrderForm(current);
  const added = Object.entries(orderChanges(filled, current)).filter(([field]) => isMissing(current[field]));
  const refund = changedRefund({ ...filled, ...changes }, toOrderForm(opened), (field) => field in changes);
  // One that only the server can reckon is asked for: what was typed for another product would stand.
  if ('refundMoney' in refund) refund.refundMoney ??= null;
  const known = Object.entries(refund).filter(([, value]) => value !== undefined);
  return { ...current, ...Object.fromEntries(added), ...changes, ...Object.fromEntries(known) };
}
