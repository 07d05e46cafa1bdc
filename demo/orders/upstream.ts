/** The upstream's copies of orders: reported, read, synced, deleted. */
import { needs, newArea, noRight, ok, refuse, text } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { dictText } from '../dictionaries.ts';
import { id, idsArray, oneOf, takes } from '../forms.ts';
import { groupBy } from '../list.ts';
import { customFieldsOf } from '../products/custom-fields.ts';
import type { StoredProduct } from '../products/products.ts';
import { moment, type DataSet } from '../store.ts';
import { factsOf, platMatch } from './facts.ts';
import { change } from './log.ts';
import { isLost, type Order } from './order.ts';
import { findOrder, findOrders, noOrder } from './orders.ts';
import { toRecords } from './record.ts';

/** Why an upstream doesn't take what it gets; the types that have a number can be mended at once. */
interface Objection {
  /**
   * With null, push lists the failure in its answer but leaves no mark on the order.
   */
  type: number | null;
  message: string;
}
/**
 * Undefined means that there is nothing to object to.
 */
type Check = (order: Order, product: StoredProduct, data: DataSet) => Objection | undefined;

/**
 * The message is built before the test is looked at, so its expression must hold up even when the
 * check doesn't apply.
 */
const when = (applies: boolean, type: number | null, message: string): Objection | undefined => (applies ? { type, message } : undefined);

/**
 * Names the first required field at location 1 that the order leaves empty. The `?.` in the
 * message is needed because the text is also built when nothing is missing.
 */
const missingField: Check = (order, product, data) => {
  const missing = customFieldsOf(data, product).find(
    ({ location, required, fieldName }) => location === 1 && required === 'Y' && !order[fieldName as keyof Order],
  );
  return when(missing !== undefined, 118, `扩展字段[${missing?.fieldLabel}]缺失`);
};

/**
 * The order counts, since objectionTo stops at the first objection: an order with a wrong number
 * and no image is told of the number alone. The report push and settleFailures share this list, so
 * an order is mended by the same measure that failed it.
 */
const orderChecks: readonly Check[] = [
  ({ orderNo }) => when(!/^\d{16}$/.test(orderNo), 119, '订单号应为 16 位数字'),
  (order) => when(platMatch(order) === 2, 117, `订单金额 ${order.price} 与平台实付 ${order.platPrice} 不符`),
  ({ payTime, gmtCreate }) => when(daysBetween(payTime, gmtCreate) > 60, 116, '付款时间早于活动开始时间'),
  missingField,
  ({ imgPath }) => when(!imgPath, 120, '缺少订单图'),
  ({ sourceProductName, productName }) => when(sourceProductName !== productName, 121, `链接名应为“${productName}”`),
];

/**
 * In days with fractions, negative if `to` is earlier. Paid on 1 January and created on 5 March of
 * a common year makes 63, over the limit of 60. A date that can't be parsed gives NaN, which is
 * never greater, so that check raises no objection.
 */
const daysBetween = (from: string, to: string): number => (Date.parse(to) - Date.parse(from)) / 86_400_000;

/**
 * Both 0, which a deletion leaves behind, and an empty state count as not reported.
 */
const isReported: Check = ({ upperOrderStatus }) => when(!upperOrderStatus, null, '订单尚未报给上级');
const hasImage =
  (field: 'finalPayImg' | 'commentImg' | 'orderCompleteImg', type: number, message: string): Check =>
  (order) =>
    when(!order[field], type, message);

/**
 * Later checks aren't run after an objection, so with isReported in front an unreported order
 * hears nothing of missing images.
 */
const objectionTo = (checks: readonly Check[], order: Order, product: StoredProduct, data: DataSet): Objection | undefined => {
  for (const check of checks) {
    const objection = check(order, product, data);
    if (objection) return objection;
  }
  return undefined;
};

/**
 * `done` is a function so that its times are taken at the push and not when the table is built.
 */
interface Push {
  checks: readonly Check[];
  /** What a successful push changes. */
  done: () => Partial<Order>;
}

/**
 * By the action in the path, then by pushType. An entry added here needs its counterpart in
 * rightOf.
 */
const pushes: Readonly<Record<string, Readonly<Record<number, Push>>>> = {
  pushOrder2Parent: {
    1: {
      checks: [({ upperOrderStatus }) => when(Boolean(upperOrderStatus), null, '上级已有该订单'), ...orderChecks],
      // The first two states agree with stateHere, where 4 means 1, so a sync right after the
      // report leaves upperOrderStatus alone. The last three fields wipe what an earlier failed
      // report has left.
      done: () => ({
        upperOrderStatus: 1,
        upperFinalStatus: 4,
        upperChannelStatus: 2,
        hasReportUpper: 'Y',
        reportUpperTime: moment(),
        failProcessStatus: 0,
        reportFailReason: '',
        reportFailReasonType: null,
      }),
    },
    2: { checks: [isReported, hasImage('finalPayImg', 128, '缺少尾款图')], done: () => ({}) },
    3: { checks: [isReported, hasImage('commentImg', 129, '缺少评价图')], done: () => ({}) },
  },
  pushRefund2Parent: {
    1: { checks: [isReported, hasImage('orderCompleteImg', 201, '缺少完成图')], done: () => ({}) },
    2: {
      checks: [isReported, hasImage('orderCompleteImg', 201, '缺少完成图')],
      // Here too the states agree with stateHere: 6 there is 2 here.
      done: () => ({ upperOrderStatus: 2, upperFinalStatus: 6, upperChannelStatus: 3, hasRefundUpper: 'Y', refundUpperTime: moment() }),
    },
  },
};

const rightOf: Readonly<Record<string, string>> = {
  'pushOrder2Parent 1': 'order:pushOrder2Parent',
  'pushOrder2Parent 2': 'order:pushFinalPayImg',
  'pushOrder2Parent 3': 'order:pushCommentImg',
  'pushRefund2Parent 1': 'order:pushCompleteImg',
  'pushRefund2Parent 2': 'order:pushRefund2Parent',
};

/**
 * Sorts the orders into lost ones, those whose product has no upstream, refused and taken ones,
 * and changes just the last two. Of 10 orders with 1 lost, 2 without upstream and 3 refused, 4 are
 * taken and the message counts 6 as failed.
 */
function push(asker: Asker, orders: readonly Order[], { checks, done }: Push, isReport: boolean) {
  const { data } = asker;
  const facts = factsOf(data);
  const live = orders.filter((order) => !isLost(order));
  // Products without an upstream are set apart before the checks, so their orders are reported by
  // product and get no failure mark.
  const [own, others] = [live.filter((order) => !facts.product(order).upperProductId), live.filter((order) => facts.product(order).upperProductId)];
  const failures = others.flatMap((order) => {
    const objection = objectionTo(checks, order, facts.product(order), data);
    return objection ? [{ order, objection }] : [];
  });
  const refused = new Set(failures.map(({ order }) => order));
  const taken = others.filter((order) => !refused.has(order));
  // done() runs once, so the orders taken together share one time. For image pushes it adds no
  // fields.
  change(asker, taken, done(), '推送上级');
  // A refused image or refund push shows in the answer alone; the failure fields speak of the
  // first report.
  if (isReport) {
    for (const { order, objection } of failures) {
      // What is known there already needs nobody's attention.
      if (objection.type === null) continue;
      // One change per order, as each has its own message and type.
      change(asker, [order], { failProcessStatus: 1, reportFailReason: objection.message, reportFailReasonType: objection.type }, '推送上级失败');
    }
  }

  // One row per product, however many orders it has. A group holds at least one order, so list[0]
  // is there.
  const withoutUpper = [...groupBy(own, (order) => order.productId)].map(([productId, list]) => ({
    productId,
    productName: list[0]!.productName,
    orderCount: list.length,
    message: '产品未配置上级',
    failReasonType: null,
  }));
  const lost = orders.length - live.length;
  return {
    message: `成功 ${taken.length} 单，失败 ${orders.length - taken.length} 单`,
    failResultView: failures.map(({ order, objection: { type, message } }) => ({
      id: order.id,
      productId: order.productId,
      productName: order.productName,
      orderNo: order.orderNo,
      message,
      failReasonType: type,
      failReasonType_dictText: type === null ? '' : dictText(data, 'order_push_fail_reason_type', type),
    })),
    productFailResultView: withoutUpper,
    failReasons: [
      ...withoutUpper.map(({ productName, orderCount }) => `产品“${productName}”未配置上级，${orderCount} 单未推送`),
      ...(lost > 0 ? [`${lost} 个已丢单的订单未推送`] : []),
    ],
  };
}

/** A failure is seen to as soon as the upstream has nothing more to object to. */
export function settleFailures(asker: Asker, orders: readonly Order[]): void {
  // Orders without a failure mark are left alone. The mended ones keep their old reason text; just
  // failProcessStatus goes back to 0.
  const failed = orders.filter((order) => order.failProcessStatus === 1);
  if (failed.length === 0) return;
  const facts = factsOf(asker.data);
  const mended = failed.filter((order) => !objectionTo(orderChecks, order, facts.product(order), asker.data));
  change(asker, mended, { failProcessStatus: 0 }, '处理推送失败');
}

/** What the upstream's own state means here. */
const stateHere: Readonly<Record<number, number>> = { 4: 1, 21: 1, 6: 2, 9: 2, 13: 2, 24: 2, 10: 3, 77: 0 };
/**
 * Both mean 1 in stateHere. getUpperOrder tells the app by this same set whether deleting is
 * possible, so the two agree.
 */
const deletable = new Set([4, 21]);
/**
 * A function, because a Response body can be sent just once and each request needs a new one.
 */
const noCopy = (): Response => refuse('上级没有该订单');
const root = '/quenta/qntOrder';

export const upstreamArea = newArea()
  .post(`${root}/:action{push(Order|Refund)2Parent}`, takes({ idList: idsArray, pushType: oneOf(1, 2, 3) }), (c) => {
    const { params, user, data } = c.var;
    const action = c.req.param('action');
    // The form lets 3 through for both actions, but pushRefund2Parent has no such entry, so kind
    // is undefined and the request is refused.
    const kind = pushes[action]?.[Number(params.pushType)];
    if (!kind) return refuse('参数 pushType 应为 1、2');
    // The right depends on the action and the type together, so it is looked up here and not by
    // `needs` on the route.
    if (!user.permissions.has(rightOf[`${action} ${Number(params.pushType)}`]!)) return noRight();
    const found = findOrders(data, params.idList);
    if (!found) return noOrder();
    // Being the very same object as the first entry marks the push as a report, which lets it
    // record failures.
    return ok(push(c.var, found, kind, kind === pushes.pushOrder2Parent![1]));
  })
  .get(`${root}/getUpperOrder`, takes({ id }), (c) => {
    const { data, params } = c.var;
    const order = findOrder(data, params.id);
    if (!order) return noOrder();
    // Null stands for no copy, here as in the sync and delete routes.
    const status = order.upperFinalStatus;
    if (status === null) return noCopy();
    const facts = factsOf(data);
    const channel = facts.channel(order);
    const { skuText } = toRecords(data, [order])[0]!;
    const { orderNo, price, trafficOrderNo, receiptTime, refundSubmitTime, refundAuditTime, customerNote } = order;
    const { imgPath, orderCompleteImg, finalPayImg, commentImg } = order;
    const copy = {
      upperConfigName: channel && `${channel.platformName}-${channel.upperName}`,
      productId_dictText: facts.product(order).upperProductName,
      orderNo,
      finalOrderStatus: status,
      finalOrderStatus_dictText: status === 77 ? '已删除' : dictText(data, 'query_order_status', status),
      account: facts.customer(order).account,
      price,
      skuText,
      discount: order.inDiscount,
      refundMoney: order.inRefundMoney,
      trafficOrderNo,
      gmtCreate: order.reportUpperTime,
      receiptTime,
      refundSubmitTime,
      refundAuditTime,
      confirmRefundTime: order.upperConfirmRefundTime,
      customerNote,
      auditFailReason: status === 21 ? '截图与订单号不符' : '',
      deleteReason: status === 77 ? '重复报单' : '',
      imgPath,
      orderCompleteImg,
      finalPayImg,
      commentImg,
      canDeleteUpperOrder: deletable.has(status),
    };
    return ok({ records: [copy], total: 1 });
  })
  .post(`${root}/syncUpperOrderInfo`, takes({ id }), (c) => {
    const order = findOrder(c.var.data, c.var.params.id);
    if (!order) return noOrder();
    const status = order.upperFinalStatus;
    if (status === null) return noCopy();
    const isPaid = status === 10;
    // Times that are already there are kept, so syncing a paid order twice doesn't move them.
    const payment = { parentRefundStatus: 1, inRefundTime: order.inRefundTime || moment(), upperConfirmRefundTime: order.upperConfirmRefundTime || moment() };
    // A deleted copy can be reported again.
    const gone = { upperFinalStatus: null, hasReportUpper: 'N' as const };
    // A status that stateHere doesn't list counts as 1. Spreading false adds nothing, so the two
    // extras apply to 10 and 77 alone.
    change(
      c.var,
      [order],
      { upperOrderStatus: stateHere[status] ?? 1, ...(isPaid && payment), ...(status === 77 && gone) },
      '同步上级',
    );
    return ok(null, '同步成功');
  })
  .post(`${root}/deleteUpperOrder`, needs('order:deleteUpperOrder'), takes({ id }), (c) => {
    const order = findOrder(c.var.data, c.var.params.id);
    if (!order) return noOrder();
    if (order.upperFinalStatus === null) return noCopy();
    if (!deletable.has(order.upperFinalStatus)) return refuse(`上级订单为“${text(dictText(c.var.data, 'query_order_status', order.upperFinalStatus))}”，不能删除`);
    // Takes back what the report set, so the order can be reported anew: with upperOrderStatus 0
    // the check for an existing copy no longer objects.
    change(c.var, [order], { upperOrderStatus: 0, upperFinalStatus: null, upperChannelStatus: 1, hasReportUpper: 'N', reportUpperTime: '' }, '删除上级订单');
    return ok(null, '删除成功');
  });
