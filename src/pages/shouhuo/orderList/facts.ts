/** An order as its card and its details tell it. */
import { orderSettleAmount, settlePayWayOptions, type ForwardingOrder } from '@/api/forwarding';
import { formatMoney, formatText, isMissing, optionLabelOf } from '@/utils/format';

export const money = (value: unknown): string => `¥ ${formatMoney(value)}`;
export const settleText = (order: ForwardingOrder): string => money(orderSettleAmount(order));
/**
 * A missing pay way shows as a dash and is not looked up among the options.
 */
export const payWayText = ({ settlePayWay }: ForwardingOrder): string =>
  isMissing(settlePayWay) ? '-' : optionLabelOf(settlePayWayOptions, settlePayWay);

/**
 * Empty parts are dropped before joining, so an order with an account but no name shows the
 * account alone, without a stray slash.
 */
const joined = (...values: (string | undefined)[]): string => formatText(values.filter(Boolean).join(' / '));
export const alipayText = ({ alipayName, alipayAccount }: ForwardingOrder): string => joined(alipayName, alipayAccount);
export const bankText = ({ bankCardName, bankCardNumber, bankName, bankBranchName }: ForwardingOrder): string =>
  joined(bankCardName, bankCardNumber, bankName, bankBranchName);

/**
 * `as const` keeps the field names literal, so they can index an order under type checking.
 */
export const pictureGroups = [
  { field: 'shippingImg', label: '发货图' },
  { field: 'signImg', label: '签收图' },
  { field: 'problemImg', label: '问题凭证' },
] as const;

/**
 * Follows the course of an order, from its report to its settlement.
 */
export const timeFields = [
  { field: 'reportTime', label: '报单' },
  { field: 'signTime', label: '签收' },
  { field: 'returnTime', label: '退货' },
  { field: 'settleTime', label: '结算' },
] as const;
