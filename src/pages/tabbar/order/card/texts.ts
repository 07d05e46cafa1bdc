/** What a card reads in an order's fields. */
import type { Order } from '@/api/order';
import { combinedWaybillState, createTimeOf, hasPushFailed, isBrickOrder, orderProductName } from '@/api/order-rules';
import { formatDateTime, formatText, isMissing } from '@/utils/format';
import { listFrom } from '@/utils/records';
import type { Tone } from '@/utils/tone';
import type { CardRights } from './rights';

/**
 * The first of price and amount that isn't missing wins; `orderMoney` is the last resort and is
 * returned even when it is missing itself.
 */
const amountOf = ({ price, amount, orderMoney }: Order): unknown => [price, amount].find((value) => !isMissing(value)) ?? orderMoney;

/**
 * Empty parts are dropped before joining, so a nickname "Li" and an account "li01" without an
 * alias give "Li/li01", with no doubled slash.
 */
const userTextOf = ({ registerWechatNickName, userAlias, account }: Order): string =>
  formatText([registerWechatNickName, userAlias, account].filter(Boolean).join('/'));

/**
 * Name and count may each come under either of two keys; `skuName` and `count` go first.
 */
interface Sku {
  skuName?: string;
  name?: string;
  count?: number;
  mcount?: number;
}

/**
 * The order's own text wins unless it is blank. Otherwise the list is spelled out: `[{ name: 'A',
 * mcount: 2 }, { skuName: 'B' }]` becomes "A×2，B×1". Entries without a name are left out, a count
 * of 0 stays 0, and no list gives an empty string.
 */
export function skuTextOf(order: Order): string {
  const text = order.skuText?.trim();
  if (text) return text;
  // `??` passes over null and undefined only: an empty `orderSkuList` still keeps `orderSkus` from
  // being read.
  return (listFrom<Sku>(order.orderSkuList ?? order.orderSkus) ?? [])
    .filter(({ skuName, name }) => skuName || name)
    .map(({ skuName, name, count, mcount }) => `${skuName || name}×${count ?? mcount ?? 1}`)
    .join('，');
}

/**
 * Text and tone are found separately, so a record with only the code or only the text still gets
 * its colour.
 */
function bossSettlement(order: Order): { text: string; tone: Tone } {
  const { bossSettlementStatus: status, bossSettlementStatus_dictText: dictText, bossSettlementStatusText } = order;
  // The server's texts come first, then the code's own; a missing status becomes the key
  // "undefined", finds nothing and ends as "-".
  const text = String(dictText || bossSettlementStatusText || { 0: '未结算', 1: '已结算' }[String(status)] || '-');
  if (String(status) === '1' || text === '已结算') return { text, tone: 'green' };
  return { text, tone: String(status) === '0' || text === '未结算' ? 'amber' : 'plain' };
}

/**
 * Keyed by audit code; a code that isn't here reads as not audited in `aiStates`.
 */
const aiTexts: Readonly<Record<string, { readonly text: string; readonly tone: Tone }>> = {
  1: { text: '通过', tone: 'green' },
  2: { text: '需人工', tone: 'amber' },
  3: { text: '失败', tone: 'red' },
};

/** What the AI said about the pictures that this user may know of. */
function aiStates(order: Order, can: CardRights) {
  // `Number(undefined)` is NaN, so a missing status counts as not audited. A reason is passed on
  // for codes 2 and 3 alone; one left on a passed order stays hidden.
  const state = (label: string, images: 'order' | 'complete', status: unknown, reason: string | undefined) => ({
    label,
    images,
    ...(aiTexts[String(status)] ?? { text: '未审核', tone: 'plain' as const }),
    audited: Number(status) > 0,
    reason: [2, 3].includes(Number(status)) ? reason : '',
  });
  // Order pictures come before finished ones, and without either right the list is empty.
  return [
    ...(can.orderImgAiAudit ? [state('AI订单图', 'order', order.orderImgAiAuditStatus, order.orderImgAiAuditFailReason)] : []),
    ...(can.completeImgAiAudit ? [state('AI完成图', 'complete', order.completeImgAiAuditStatus, order.completeImgAiAuditFailReason)] : []),
  ];
}

/** All of it at once: a value of its own for each would cost more than it saves. */
export const cardView = (order: Order, can: CardRights, aiAuditAvailable: boolean) => ({
  createdAt: formatDateTime(createTimeOf(order)),
  isBrick: isBrickOrder(order),
  pushFailed: hasPushFailed(order),
  product: orderProductName(order),
  productId: order.productId || order.product_id,
  user: userTextOf(order),
  sku: can.sku && skuTextOf(order),
  boss: bossSettlement(order),
  waybills: combinedWaybillState(order),
  ai: aiAuditAvailable ? aiStates(order, can) : [],
  amount: amountOf(order),
  images: can.imageKinds.filter(({ shown }) => shown?.(order) ?? true),
});
