/** All that the order list can be asked for, by the names of its parameters. */
import { idList, namesNone, refuse, text, type Params } from '../area.ts';
import type { DataSet } from '../store.ts';
import { factsOf, markedMatch, shippingAddress, upperMismatch, waybillsCollected, type Facts } from './facts.ts';
import type { Order } from './order.ts';
import { orders } from './orders.ts';

/**
 * Turns the parameters of a request into tests and picks the orders that pass. A table maps each
 * parameter name to a filter; most filters are put together from a reader, which takes one value
 * from the order or from the facts belonging to it, and a builder that says how to compare.
 * selectOrders checks the names first, builds the tests once, runs them over the orders and sorts
 * last, if a column is asked for. Instead of orders it can answer with a name it doesn't know,
 * which unknownFilter makes into a refusal.
 */
type Test = (order: Order) => boolean;
/** Reads the parameter once, and then tests thousands of orders. */
type Filter = (value: unknown, facts: Facts) => Test;
/**
 * Gets the facts as well, so that a value kept with the product, customer or channel is read just
 * like one of the order's own.
 */
type Read = (order: Order, facts: Facts) => unknown;

const field =
  (name: keyof Order): Read =>
  (order) =>
    order[name];

/** Any of the values named. */
const among =
  (read: Read): Filter =>
  (value, facts) => {
    // Both sides are compared as text, so a status kept as the number 6 matches a 6 that came as
    // text.
    const wanted = new Set(idList(value));
    return (order) => wanted.has(text(read(order, facts)));
  };

/**
 * One matching read is enough, in any mix of upper and lower case. With several reads, as for
 * userLikeKey, the part may stand in any of these names.
 */
const contains =
  (...reads: Read[]): Filter =>
  (value, facts) => {
    const part = text(value).toLowerCase();
    return (order) => reads.some((read) => text(read(order, facts)).toLowerCase().includes(part));
  };

/** 1 or "Y" for those that have it, 0 or "N" for the others. */
const having =
  (read: Read): Filter =>
  (value, facts) => {
    // Any value other than 1 or Y asks for the orders without it. On the order's side 0, null and
    // an empty text count as not having it, while a text such as "N" would count as having it.
    const wanted = ['1', 'Y'].includes(text(value));
    return (order) => Boolean(read(order, facts)) === wanted;
  };

/**
 * Only the boolean true switches the test on; with any other value each order passes.
 */
const is =
  (wanted: Test): Filter =>
  (value) =>
    value === true ? wanted : () => true;

/**
 * Serves twice: for the _begin and _end filters, and for the columns that may be sorted by. A name
 * added here gets both.
 */
const times = [
  'gmtCreate',
  'confirmRefundTime',
  'upperConfirmRefundTime',
  'inRefundTime',
  'companyChangeTime',
  'financialAuditTime',
  'payTime',
  'receiptTime',
  'refundSubmitTime',
  'refundAuditTime',
  'estimatePaymentTime',
  'platPaymentTime',
  'settleTime',
] as const;

/**
 * The times compare correctly as text because they run from year to second with fixed widths. Both
 * ends are included. An order without the time fails _begin by itself, since an empty text sorts
 * before any other, but it would pass _end, hence the extra check there.
 */
const ranges: Record<string, Filter> = Object.fromEntries(
  times.flatMap((name): [string, Filter][] => [
    [`${name}_begin`, (value) => (order) => order[name] >= text(value)],
    [`${name}_end`, (value) => (order) => order[name] !== '' && order[name] <= text(value)],
  ]),
);

const product =
  (name: string): Read =>
  (order, facts) =>
    facts.product(order)[name];
const customer =
  (name: 'account' | 'realname' | 'wechatName' | 'wechatNickName' | 'userType' | 'hasSupportInvoice'): Read =>
  (order, facts) =>
    facts.customer(order)[name];

const byId = among(field('id'));

/**
 * Filters narrow each other, while the values within one list are alternatives: orderStatuses 1,6
 * with payChannel 1 finds orders in status 1 or 6 that also have pay channel 1.
 */
const filters: Record<string, Filter> = {
  ...ranges,
  ids: byId,
  idList: byId,
  selections: byId,
  orderNos: among(field('orderNo')),
  orderStatuses: among(field('orderStatus')),
  productIds: among(field('productId')),
  projectIds: among(product('projectId')),
  upperOrderStatus: among(field('upperOrderStatus')),
  upperOrderStatuses: among(field('upperOrderStatus')),
  upperOrderStatusNull: is((order) => order.upperOrderStatus === null),
  upperOrderStatusNotNull: is((order) => order.upperOrderStatus !== null),
  upperChannelStatuses: among(field('upperChannelStatus')),
  userIds: among(field('userId')),
  roleIds: among(customer('userType')),
  upperConfigIds: among(product('upperConfigId')),

  account: contains(customer('account')),
  registerWechatNickName: contains(customer('wechatNickName')),
  note: contains(field('note')),
  userLikeKey: contains(customer('account'), customer('realname'), customer('wechatName'), customer('wechatNickName')),
  agentNote: contains(field('agentNote')),
  thirdPartyUid: contains(field('thirdPartyUid')),
  sourceProductName: contains(field('sourceProductName')),
  productCode: contains(product('productCode')),
  barcode: contains(product('barcode')),
  upperProductIds: among(product('upperProductId')),
  platformName: contains((order, facts) => facts.channel(order)?.platformName),
  trafficOrderNo: contains(field('trafficOrderNo')),
  shippingAddressInfo: contains(shippingAddress),

  hasOrderImg: having(field('imgPath')),
  hasFinalPayImg: having(field('finalPayImg')),
  hasCommentImg: having(field('commentImg')),
  hasGuangGuangImg: having(field('guangGuangImg')),
  hasCompleteImage: having(field('orderCompleteImg')),
  hasUploadGuangGuangImg: having(field('guangGuangImg')),

  projectPlatSourceList: among((order, facts) => facts.project(order)?.platSource),
  invoiceStatuses: among(field('hasNeedInvoice')),
  payChannel: among(field('payChannel')),
  hasShelf: among(product('hasShelf')),
  hasSettlement: among(product('hasSettlement')),
  bossSettlementStatus: among(field('bossSettlementStatus')),
  hasSupportInvoice: among(customer('hasSupportInvoice')),
  financialTag: among(field('financialTag')),
  platOrderStatusDesc: among(field('platOrderStatusDesc')),
  settleStatus: among(field('settleStatus')),
  exceptionStatus: among(field('exceptionStatus')),
  platMatchStatuses: among(markedMatch),
  orderSourceList: among(field('orderSource')),
  parentRefundStatus: among(field('parentRefundStatus')),
  hasOrderImgAudit: among(field('hasOrderImgAudit')),
  hasCompleteImgAudit: among(field('hasCompleteImgAudit')),
  hasToLedger: among(field('hasToLedger')),
  hasReportUpper: among(field('hasReportUpper')),
  failProcessStatus: among(field('failProcessStatus')),
  hasRefundUpper: among(field('hasRefundUpper')),
  hasAfterSaleDeduction: having(field('afterSaleDeduction')),
  hasRefundAdjust: having(field('refundAdjustAmount')),
  hasShuahuo: having(product('hasShuahuo')),
  trafficOrderNoCollectStatus: among(waybillsCollected),
  combinedTrafficStatuses: among(field('combinedTrafficStatus')),
  refundPayWay: among(field('refundPayWay')),
  refundCalWay: among(field('refundCalWay')),
  // 1 asks for orders with a card, any other value for those without.
  receiveMoneyType: (value, facts) => {
    const withCard = text(value) === '1';
    return (order) => Boolean(facts.card(order)) === withCard;
  },
  hasChangedCompany: having(field('sourceCompanyId')),
  disMatchUpperDataType: among((order, facts) => upperMismatch(order, facts.product(order))),
  discountApproveStatus: among(field('discountApproveStatus')),
  receiveMode: among((order, facts) => facts.product(order).receiveMode ?? 1),
  orderImgAiAuditStatus: among(field('orderImgAiAuditStatus')),
  completeImgAiAuditStatus: among(field('completeImgAiAuditStatus')),
  forwardingAddressId: among(field('forwardingAddressId')),
  companyIds: among(field('companyId')),
  beforeCompanyId: among(field('sourceCompanyId')),
  belongChannelBossId: among(field('belongChannelBossId')),
  belongAssistantId: among(field('belongAssistantId')),
  belongEmployeeIds: among(field('belongEmployeeId')),
  belongGroupId: among(field('belongGroupId')),
  invoiceId: among(field('invoiceId')),
  expressCompanyName: among(field('expressCompanyName')),
  customerInfoIds: among(field('customerInfoId')),
  // Compares whole ids, so label 1 doesn't find an order that has only label 11.
  labelId: (value) => (order) => idList(order.labelIds).includes(text(value)),
};

/**
 * These are no filters; if they were not left out, selectOrders would report them as unknown.
 */
const paging = new Set(['pageNo', 'pageSize', 'column', 'order']);

/**
 * An empty list has to count as not given: among would make an empty set of it and let no order
 * through.
 */
const isEmpty = (value: unknown): boolean => (Array.isArray(value) ? value.length === 0 : text(value) === '');

/** The filters that say something. */
export const filtersIn = (params: Params): string[] => Object.keys(params).filter((name) => !paging.has(name) && !isEmpty(params[name]));

/**
 * The orders that are asked for, newest first. A name that no filter has would silently filter
 * nothing, and a change would reach every order: the name is the answer then.
 */
export function selectOrders(data: DataSet, params: Params, from: readonly Order[] = orders(data)): Order[] | { unknown: string } {
  const names = filtersIn(params);
  // Looks at own names only, as a name like "constructor" would otherwise be found on the
  // prototype.
  const unknown = names.find((name) => !Object.hasOwn(filters, name));
  if (unknown !== undefined) return { unknown };
  const facts = factsOf(data);
  // When the parameters name none, one test that always fails gives an empty result. Without that,
  // an empty list of tests would let each order pass.
  const tests = namesNone(params) ? [() => false] : names.map((name) => filters[name]!(params[name], facts));
  // Makes a new array, so the sort below, which works in place, leaves the stored order alone.
  const found = from.filter((order) => tests.every((test) => test(order)));

  const column = text(params.column);
  if (column === '') return found;
  // A column that isn't one of the times is reported just like an unknown filter.
  if (!isTime(column)) return { unknown: column };
  const direction = params.order === 'asc' ? 1 : -1;
  // Equal times give 0 and keep their former order. Orders without the time come last by default,
  // and first with "asc".
  return found.sort((a, b) => (a[column] < b[column] ? -direction : a[column] > b[column] ? direction : 0));
}

/**
 * The cast is needed because includes on the constant list would accept only its own names; the
 * predicate then lets the caller index an order by the column.
 */
const isTime = (name: string): name is (typeof times)[number] => (times as readonly string[]).includes(name);

export const unknownFilter = ({ unknown }: { unknown: string }): Response => refuse(`不支持的筛选条件：${unknown}`);
