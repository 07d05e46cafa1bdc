/** What goes to the upstream channels, and what they say to it. */
import { orderApi, type Order } from '@/api/order';
import type { Figure, Id } from '@/api/values';
import { apiPost, type ResponseEnvelope } from '@/utils/request';

/**
 * One kind of push: its words, who may send it and where it goes. `action` and `pushType` identify
 * it only together, as the same `pushType` occurs under both actions.
 */
export interface UpperPush {
  /** In the batch menu. */
  readonly label: string;
  readonly title: string;
  readonly permission: string;
  /**
   * Used as the last part of the request's path by `sendPush`.
   */
  readonly action: 'pushOrder2Parent' | 'pushRefund2Parent';
  readonly pushType: number;
  readonly hint: (count: number) => string;
}

/**
 * Puts what is pushed behind the count: `ofOrders('的尾款图')(2)` gives 将推送当前选中的 2 个订单的尾款图给上级.
 */
const ofOrders = (what: string) => (count: number) => `将推送当前选中的 ${count} 个订单${what}给上级`;

/**
 * Stands apart from the list because a single order is reported from its card with it too.
 */
export const orderPush: UpperPush = {
  label: '推单给上级',
  title: '批量报单给上级',
  permission: 'order:pushOrder2Parent',
  action: 'pushOrder2Parent',
  pushType: 1,
  hint: ofOrders(''),
};

/**
 * The batch menu's entries are mapped from this list, in this order.
 */
export const upperPushes: readonly UpperPush[] = [
  orderPush,
  {
    label: '推送尾款图',
    title: '批量推送尾款图',
    permission: 'order:pushFinalPayImg',
    action: 'pushOrder2Parent',
    pushType: 2,
    hint: ofOrders('的尾款图'),
  },
  {
    label: '推送评价图',
    title: '批量推送评价图',
    permission: 'order:pushCommentImg',
    action: 'pushOrder2Parent',
    pushType: 3,
    hint: ofOrders('的评价图'),
  },
  {
    label: '推送完成图',
    title: '批量推送完成图',
    permission: 'order:pushCompleteImg',
    action: 'pushRefund2Parent',
    pushType: 1,
    hint: ofOrders('的完成图'),
  },
  {
    label: '申请上级返款',
    title: '批量申请上级返款',
    permission: 'order:pushRefund2Parent',
    action: 'pushRefund2Parent',
    pushType: 2,
    hint: (count) => `将当前选中的 ${count} 个订单向上级申请返款`,
  },
];

/**
 * The product's name may come under either key; `nameOf` prefers `productName` and gives an empty
 * string when both are empty.
 */
interface Reason {
  productId?: Id | null;
  productName?: string;
  productName_dictText?: string;
  message?: string;
}

interface OrderFailure extends Reason {
  id?: Id | null;
  orderNo?: string;
  failReasonType?: Figure;
  /**
   * The words for the type come in one of two spellings; `toPushResult` folds them into
   * `failReasonTypeText`, this one first.
   */
  failReasonType_dictText?: string;
  failReasonTypeDictText?: string;
}

/**
 * Any part may be absent, and the lists may be null. `toPushResult` makes empty lists of those, so
 * what it returns needs no such checks.
 */
export interface PushReply {
  message?: string;
  failResultView?: readonly OrderFailure[] | null;
  productFailResultView?: readonly (Reason & { orderCount?: Figure })[] | null;
  failReasons?: readonly string[] | null;
}

/**
 * A successful envelope may still carry orders that were refused; pass its result to
 * `toPushResult` to learn of them.
 */
export const sendPush = ({ action, pushType }: UpperPush, idList: readonly Id[]): Promise<ResponseEnvelope<PushReply>> =>
  apiPost(`${orderApi}/${action}`, { idList, pushType });

/** An order that the upstream didn't take. */
export interface PushFailRow {
  readonly id?: Id | null;
  readonly orderNo?: string;
  readonly productId?: Id | null;
  readonly productName?: string;
  readonly message?: string;
  readonly failReasonType?: Figure;
  readonly failReasonTypeText?: string;
}

/** Why nothing went out for a product, or for no product in particular. */
interface ProductFailReason {
  readonly productId?: Id | null;
  readonly productName: string;
  readonly orderCount?: Figure;
  readonly message: string;
}

export interface PushResult {
  readonly message: string;
  readonly productReasons: readonly ProductFailReason[];
  readonly failures: readonly PushFailRow[];
}

const nameOf = ({ productName, productName_dictText }: Reason): string => productName || productName_dictText || '';

/**
 * The default covers a reply without a result, which then reads as success. It applies to
 * undefined only, not to null.
 */
export function toPushResult({ message, failResultView, productFailResultView, failReasons }: PushReply = {}): PushResult {
  // The spread comes first so that the resolved name and type text replace the raw ones. Failures
  // with neither id nor name of a product get the same placeholder and so fall into one group
  // later.
  const failures = (failResultView ?? []).map((failure): PushFailRow => ({
    ...failure,
    productName: nameOf(failure) || '未识别产品',
    failReasonTypeText: failure.failReasonType_dictText || failure.failReasonTypeDictText,
  }));
  // The name stays empty here, without a placeholder, because the filter below looks for it within
  // the loose reasons.
  const products = (productFailResultView ?? []).map((reason): ProductFailReason => ({
    ...reason,
    productName: nameOf(reason),
    message: reason.message || '-',
  }));
  // What is told of a product stands with the product already.
  const loose = (failReasons ?? []).filter((text) => !products.some(({ productName }) => productName && text.includes(productName)));
  const productReasons = [...products, ...loose.map((text) => ({ productName: '', message: text }))];
  // One refused order or one product reason is enough to lose the default success text. A message
  // from the server is shown either way.
  const allWent = failures.length + productReasons.length === 0;
  return { message: message || (allWent ? '推送成功' : '有订单推送失败'), productReasons, failures };
}

interface FailedProduct {
  readonly productName: string;
  readonly failures: readonly PushFailRow[];
}

/** By product, or by its name where the product is unknown, in the order in which they were told. */
export function groupPushFailures(failures: readonly PushFailRow[]): FailedProduct[] {
  // A Map keeps the order in which keys were first set, and setting a key again doesn't move it;
  // that gives the groups their order.
  const groups = new Map<string, { productName: string; failures: PushFailRow[] }>();
  for (const failure of failures) {
    const { productId, productName = '' } = failure;
    // As text, 5 and '5' make the same key. An order told with an id and another told with only
    // the name stay in separate groups, even if the names agree.
    const key = String(productId || productName);
    // The first failure names the group: 冰箱 followed by 冰箱（新） under the same id stays 冰箱.
    const group = groups.get(key) ?? { productName, failures: [] };
    group.failures.push(failure);
    groups.set(key, group);
  }
  return [...groups.values()];
}

/** Each number once, one a line. */
export const failedOrderNos = (failures: readonly PushFailRow[]): string =>
  [...new Set(failures.map(({ orderNo }) => orderNo).filter(Boolean))].join('\n');

/** What the order's own last push failed for. */
export const orderFailAsPushFailRow = (order: Order): PushFailRow => ({
  id: order.id,
  orderNo: order.orderNo,
  message: order.reportFailReason,
  failReasonType: order.reportFailReasonType,
  failReasonTypeText: String(order.reportFailReasonType_dictText || order.reportFailReasonTypeDictText || ''),
});

/** `types` are the words for the kinds of failure. */
export function formatPushFailReason(
  { message = '', failReasonType, failReasonTypeText }: PushFailRow,
  types: readonly { label: string; value: string }[],
): string {
  // The server's own words win over the dictionary. Type 扩展字段缺失 with the message 扩展字段[付款方式]缺失
  // gives 【扩展字段缺失】扩展字段[付款方式]缺失; without a known type the message stands bare.
  const type = failReasonTypeText || types.find(({ value }) => value === String(failReasonType))?.label;
  return type ? `【${type}】${message}` : message;
}
