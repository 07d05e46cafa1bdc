/** What the AI has read from an order's pictures, and what follows from it. */
import { newArea, ok, refuse, text } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { customers } from '../customers/customers.ts';
import { id, oneOf, string, takes, type Form } from '../forms.ts';
import { moment, newId, seeded, type DataSet } from '../store.ts';
import { change } from './log.ts';
import { cents, type Order } from './order.ts';
import { findOrder, noOrder } from './orders.ts';
import { sampleOrders } from './samples.ts';

/** 0 order pictures, 1 completion pictures. */
export type ImageKind = 0 | 1;

/**
 * One reading of one kind of picture. The objects kept in `known` are of this type, and the
 * handlers below change them in place, so a later query returns the changed values.
 */
interface ParseResult {
  id: string;
  orderId: string;
  imgType: ImageKind;
  /** 1 read, 2 unreadable. */
  parseStatus: number;
  parseFailReason: string;
  createTime: string;
  imgPath: string;
  /** Codes joined by commas. */
  auditRule: string;
  /** 1 passed, 2 for a person to look at, 3 unreadable, 4 passed by a person. */
  auditStatus: number;
  auditTime: string;
  auditFailReason: string;
  orderNo: string;
  amount: number | null;
  actualAmount: number | null;
  shoppingGold: number | null;
  shoppingGoldPrincipal: number | null;
  shoppingGoldCheck: number | null;
  quantity: number | null;
  /**
   * Lets extras such as `receiverName` ride along, and lets a handler assign a property whose name
   * it holds in a string. What is read this way is `unknown` until narrowed.
   */
  [detail: string]: unknown;
}

/**
 * Indexed by `ImageKind`, so the position counts: entry 0 names the order's columns for order
 * pictures, entry 1 those for completion pictures. Swapping them would write results to the wrong
 * columns.
 */
const fields = [
  { image: 'imgPath', status: 'orderImgAiAuditStatus', reason: 'orderImgAiAuditFailReason' },
  { image: 'orderCompleteImg', status: 'completeImgAiAuditStatus', reason: 'completeImgAiAuditFailReason' },
] as const;

const defaultRule = (kind: ImageKind): string => (kind === 1 ? 'ORDER_NO,AMOUNT,RECEIVED_CONFIRMED,SG_PRINCIPAL' : 'ORDER_NO,AMOUNT');

/** Reads the picture as the platform shows the order. */
export function readImage(data: DataSet, order: Order, kind: ImageKind, auditRule: string, createTime = moment()): ParseResult {
  // The column may hold several paths joined by commas, and the first is the one read. An empty
  // column splits into one empty string, which makes `isRead` false.
  const imgPath = order[fields[kind].image].split(',')[0]!;
  // The customer has to exist: name and account are taken from it below even when there is no
  // picture.
  const customer = customers(data).find((one) => one.id === order.userId)!;
  const isRead = imgPath !== '';
  // Nothing is stored or judged here. `auditStatus` 0 stands until `validate` or `pastOf` sets
  // another, and spreading `false` adds no receipt fields.
  return {
    id: newId(),
    orderId: order.id,
    imgType: kind,
    parseStatus: isRead ? 1 : 2,
    parseFailReason: isRead ? '' : '没有可识别的图片',
    createTime,
    imgPath,
    auditRule,
    auditStatus: 0,
    auditTime: createTime,
    auditFailReason: '',
    orderNo: isRead ? order.orderNo : '',
    amount: isRead ? order.platPrice : null,
    actualAmount: isRead ? order.platPrice : null,
    shoppingGold: null,
    shoppingGoldPrincipal: null,
    shoppingGoldCheck: null,
    quantity: isRead ? order.mcount : null,
    productName: order.productName,
    receiverName: customer.realname,
    receiverPhone: customer.account,
    receiverAddress: '上海市浦东新区样板路 88 号',
    trackingNumber: order.trafficOrderNo,
    payTime: order.payTime,
    ...(kind === 1 && isRead && { receivedConfirmed: 1, receivedConfirmText: '已签收', receiptTime: order.receiptTime.slice(0, 10) }),
  };
}

/** Of the shopping gold the rule says how much counts. */
function goldOf({ auditRule, shoppingGold, shoppingGoldPrincipal }: ParseResult): number {
  // Tested first, so SG_ALL wins where a rule names both. Under SG_PRINCIPAL a null principal
  // falls back to the whole gold, while a principal of 0 stays 0.
  if (auditRule.includes('SG_ALL')) return shoppingGold ?? 0;
  return auditRule.includes('SG_PRINCIPAL') ? (shoppingGoldPrincipal ?? shoppingGold ?? 0) : 0;
}

/** Holds what was read against the order. */
export function validate(result: ParseResult, order: Order): void {
  const rules = result.auditRule.split(',');
  result.shoppingGoldCheck = goldOf(result);
  // Needs `shoppingGoldCheck` from the line above. With 90 paid and 10 of gold counted, 100 is
  // held against the order's price; a null amount counts as 0.
  const paid = cents((result.actualAmount ?? 0) + result.shoppingGoldCheck);
  // An entry is `false` when its rule is not asked for or the values agree, otherwise the message
  // to show. The filter leaves the messages.
  const reasons = [
    rules.includes('ORDER_NO') && result.orderNo !== order.orderNo && `图中订单号 ${result.orderNo || '缺失'} 与系统不一致`,
    rules.includes('AMOUNT') && Math.abs(paid - order.price) > 0.01 && `图中金额 ${paid} 与系统金额 ${order.price} 不一致`,
    rules.includes('QUANTITY') && result.quantity !== order.mcount && `图中件数 ${result.quantity ?? '缺失'} 与系统件数 ${order.mcount} 不一致`,
  ].filter(Boolean);
  const isRead = result.parseStatus === 1;
  // Being unreadable outranks any mismatch: the empty fields would fail the rules too, but the
  // status becomes 3 and the reason is the parse failure.
  result.auditStatus = !isRead ? 3 : reasons.length > 0 ? 2 : 1;
  result.auditFailReason = isRead ? reasons.join('；') : result.parseFailReason;
  result.auditTime = moment();
}

/** The order keeps what its newest result says; for it, a person's word is as good as the AI's. */
export function tellOrder(asker: Asker, order: Order, { imgType, auditStatus, auditFailReason }: ParseResult): void {
  const { status, reason } = fields[imgType];
  // Only statuses 2 and 3 carry a reason to the order. With any other an empty text is written,
  // which clears the reason of an earlier result.
  const isOpen = auditStatus === 2 || auditStatus === 3;
  change(asker, [order], { [status]: auditStatus === 4 ? 1 : auditStatus, [reason]: isOpen ? auditFailReason : '' }, 'AI审核');
}

/** By order and kind, newest first, from the first time that somebody asks. */
const known = seeded(() => new Map<string, ParseResult[]>());

export function resultsOf(data: DataSet, order: Order, kind: ImageKind): ParseResult[] {
  const key = `${order.id} ${kind}`;
  const results = known(data).get(key) ?? pastOf(data, order, kind);
  // An empty list is stored as well, so an order first asked for at status 0 gets no past results
  // made up later. Callers receive the stored array, not a copy.
  known(data).set(key, results);
  return results;
}

/** What must have been read before, as the order's state tells. */
function pastOf(data: DataSet, order: Order, kind: ImageKind): ParseResult[] {
  const status = order[fields[kind].status];
  if (status === 0) return [];
  const count = order.orderNo === sampleOrders.aiReview && kind === 0 ? 3 : 1;
  return Array.from({ length: count }, (_, index) => {
    // Index 0 gets 12:00, index 1 gets 11:00 and index 2 gets 10:00, which keeps the list newest
    // first.
    const result = readImage(data, order, kind, defaultRule(kind), moment(-1, `1${2 - index}:00:00`));
    // Makes the picture disagree with the order, as status 2 implies: a price of 100 is shown as
    // read at 90.
    if (status === 2) Object.assign(result, { amount: order.price - 10, actualAmount: order.price - 10 });
    return Object.assign(result, { auditStatus: status, auditFailReason: order[fields[kind].reason] });
  });
}

const amountOrNull: Form = { name: '数字或 null', fits: (value) => value === null || typeof value === 'number' };
const rulesOrNull: Form = { name: '规则数组或 null', fits: (value) => value === null || Array.isArray(value) };

/**
 * Searches what `resultsOf` has stored so far, so an id is found once its order and kind have been
 * queried.
 */
const find = (data: DataSet, resultId: unknown): ParseResult | undefined =>
  [...known(data).values()].flat().find((result) => result.id === text(resultId));
const gone = (): Response => refuse('解析结果不存在');
const root = '/quenta/aiImageParseResult';

export const aiResultArea = newArea()
  .get(`${root}/queryByOrderId`, takes({ orderId: id, imgType: oneOf('0', '1') }), (c) => {
    const order = findOrder(c.var.data, c.var.params.orderId);
    return order ? ok(resultsOf(c.var.data, order, c.var.params.imgType === '1' ? 1 : 0)) : noOrder();
  })
  .post(`${root}/updateAuditStatus`, takes({ id, auditStatus: oneOf(0, 1, 2, 3, 4) }), (c) => {
    const result = find(c.var.data, c.var.params.id);
    const order = result && findOrder(c.var.data, result.orderId);
    // `order` is set only if the result was found too, so this one check covers both.
    if (!order) return gone();
    // The reason stays as it was: `tellOrder` passes it on for 2 and 3 and blanks it on the order
    // for the rest.
    result.auditStatus = Number(c.var.params.auditStatus);
    result.auditTime = moment();
    tellOrder(c.var, order, result);
    return ok(null, '更新成功');
  })
  .post(
    `${root}/updateAndRevalidate`,
    takes({
      id,
      orderNo: string,
      amount: amountOrNull,
      actualAmount: amountOrNull,
      shoppingGold: amountOrNull,
      shoppingGoldPrincipal: amountOrNull,
      quantity: amountOrNull,
      auditConditions: rulesOrNull,
    }),
    (c) => {
      const { data, params } = c.var;
      const result = find(data, params.id);
      const order = result && findOrder(data, result.orderId);
      if (!order) return gone();
      for (const name of ['orderNo', 'amount', 'actualAmount', 'shoppingGold', 'shoppingGoldPrincipal', 'quantity']) result[name] = params[name];
      // Figures typed by a person count as read. Without this, `validate` would keep an unreadable
      // picture at status 3 whatever was entered. It must also run before `tellOrder`, which
      // copies the new status.
      result.parseStatus = 1;
      validate(result, order);
      tellOrder(c.var, order, result);
      const { auditStatus, orderNo, amount, actualAmount, shoppingGold, shoppingGoldPrincipal, shoppingGoldCheck, quantity } = result;
      // A mismatch is still a successful call; the caller learns of it from `passed` and
      // `failReason`.
      return ok({
        passed: auditStatus === 1,
        failReason: result.auditFailReason,
        auditStatus,
        orderNo,
        amount,
        actualAmount,
        shoppingGold,
        shoppingGoldPrincipal,
        shoppingGoldCheck,
        quantity,
      });
    },
  );
