/** Orders that staff report or edit as a whole. */
import { isFlagOn } from '../../src/utils/format.ts';
import { idList, needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import { closedCustomer, customers, openCustomers } from '../customers/customers.ts';
import { hasDictValue } from '../dictionaries.ts';
import { giveNotice } from '../notices.ts';
import { termsFor } from '../products/discounts.ts';
import { findProduct, noProduct } from '../products/products.ts';
import { moment, newId, type DataSet } from '../store.ts';
import { change, writeDown } from './log.ts';
import { reckon, type Order } from './order.ts';
import { findOrder, firstOrders, noOrder, numberTaken, orders, takenNumber } from './orders.ts';
import { toRecords } from './record.ts';
import { lockOf } from './setters.ts';
import { countFault, setOrderSkus } from './skus.ts';
import { fieldsOf } from './status.ts';
import { settleFailures } from './upstream.ts';
import { claimParcels } from '../settlement/claims.ts';
import { newNumbers, setNumbers } from './waybills.ts';

/**
 * Takes in the form of an order, for an edit or for a new one. A table gives each field that may
 * be sent a function that turns the sent value into the one to keep, and changesOf runs the form
 * through it. The edit makes all its refusals first, then writes waybill numbers, fields,
 * specifications and a typed refund, in this order. A new order starts as a blank one, is filled
 * and reckoned, and joins the others only when nothing can refuse it any more.
 */
type Field = keyof Order;
/** The value to keep; undefined for one that isn't taken. */
type Take = (value: unknown, data: DataSet) => unknown;

/**
 * Trims first, because the line break at the start of a block would otherwise give an empty name.
 * The cast is not checked: the compiler doesn't notice a misspelt field.
 */
const names = (list: string): Field[] => list.trim().split(/\s+/) as Field[];

/**
 * Empty gives null, which emptied replaces later; "12.5" gives 12.5; "abc" gives undefined and so
 * refuses the form.
 */
const amount: Take = (value) => (text(value) === '' ? null : Number.isFinite(Number(value)) ? Number(value) : undefined);
/**
 * Takes a full time or nothing: an empty text clears the field, a date without its time of day is
 * refused.
 */
const time: Take = (value) => (/^(\d{4}-\d\d-\d\d \d\d:\d\d:\d\d)?$/.test(text(value)) ? text(value) : undefined);
/**
 * The code has to be in the dictionary and is kept as a number; empty gives null.
 */
const codeOf =
  (dictionary: string): Take =>
  (value, data) =>
    text(value) === '' ? null : hasDictValue(data, dictionary, value) ? Number(value) : undefined;

/**
 * changesOf goes through this table and not through the parameters, so a field missing here is
 * ignored when sent. Status, product, customer, waybill numbers and refund are missing on purpose
 * of their own handling in the routes below. The order of entries decides which faulty field is
 * named first.
 */
const takes = new Map<Field, Take>([
  ...names(`
    orderNo auditFailReason exceptionReason lostOrderReason customerNote note jdAccount receiveGoodCity goodName
    alipayName agentNote agentSecondNote expressCompanyName receiverInfo receiverPhone afterSaleDeductionReason
    refundAdjustReason refundNote inRefundNote imgPath orderCompleteImg finalPayImg commentImg guangGuangImg
    shippingAddressId forwardingAddressId customerInfoId belongAssistantId belongGroupId
    extendField1 extendField2 extendField3 extendField4 extendField5
    completeExtendField1 completeExtendField2 completeExtendField3 completeExtendField4 completeExtendField5
    hasOrderImgAudit hasCompleteImgAudit hasReportUpper hasRefundUpper`).map((field): [Field, Take] => [field, text]),
  ['labelIds', (ids) => idList(ids).join()],
  ...names(`
    price mcount taoGiftMoney approveBeforeMoney discount customerServiceCashback afterSaleDeduction freightFee
    refundAdjustAmount bossRecyclePrice inDiscount platPrice requestAmount hasToLedger maxSettlePrice salePrice couponRebateRate
    taxRate`).map((field): [Field, Take] => [field, amount]),
  ['hasFaxCalProfit', isFlagOn],
  ...names(`
    gmtCreate payTime receiptTime confirmRefundTime refundSubmitTime refundAuditTime estimatePaymentTime
    financialAuditTime reportUpperTime refundUpperTime inRefundTime`).map((field): [Field, Take] => [field, time]),
  ['refundCalWay', codeOf('all_refund_cal_way')],
  ['inRefundCalWay', codeOf('all_refund_cal_way')],
  ['platMatchStatus', codeOf('plat_match_status')],
  ['exceptionStatus', codeOf('exception_status')],
  ['financialTag', codeOf('financial_tag')],
  ['bossSettlementStatus', codeOf('boss_settlement_status')],
  ['refundPayWay', codeOf('refund_pay_way')],
  ['inRefundPayWay', codeOf('refund_pay_way')],
  ['upperChannelStatus', codeOf('upper_channel_status')],
  ['parentRefundStatus', codeOf('parent_refund_status')],
]);

/** Columns that are never empty. */
const zeros = new Set(names('price afterSaleDeduction refundAdjustAmount customerServiceCashback salePrice taxRate freightFee bossRecyclePrice platPrice'));
/**
 * An emptied price becomes 0, an emptied mcount 1, and an emptied discount null.
 */
const emptied = (field: Field): number | null => (field === 'mcount' ? 1 : zeros.has(field) ? 0 : null);

/** What differs from the order as it was sent, or the name of a field whose value isn't taken. What the server works out itself is left alone. */
function changesOf(order: Order, params: Params, data: DataSet): Partial<Order> | string {
  // The comparison is with the record that toRecords makes, not with the order itself, so a form
  // that comes back untouched changes nothing.
  const [record] = toRecords(data, [order]);
  const changes: Record<string, unknown> = {};
  for (const [field, take] of takes) {
    // Compares as text, so "5" from an input equals a stored 5.
    if (params[field] === undefined || text(params[field]) === text(record![field])) continue;
    const taken = take(params[field], data);
    // A text as the result means a fault; callers tell it from the changes by its type.
    if (taken === undefined) return field;
    // Only null is replaced: a 0 or an empty text that was taken stays.
    changes[field] = taken ?? emptied(field);
  }
  return changes;
}

/** A refund that somebody has typed comes as a text, or is another one than before; any other follows from the order's terms. */
function typedRefund({ refundMoney: sent }: Params, before: number): number | undefined {
  // Number('') is 0, so an empty field needs NaN here, or it would count as a typed refund of 0.
  const refund = text(sent) === '' ? Number.NaN : Number(sent);
  // With 100 before, the text "100" counts as typed, the number 100 doesn't, and the number 90
  // does.
  return Number.isFinite(refund) && (typeof sent === 'string' || refund !== before) ? refund : undefined;
}

/** A field of each kind, without a value. */
const blank = (like: Order): Order =>
  Object.fromEntries(Object.entries(like).map(([field, value]) => [field, typeof value === 'number' ? 0 : typeof value === 'string' ? '' : value])) as unknown as Order;

export const orderFormArea = newArea()
  .put('/quenta/qntOrder/edit', needs('order:edit'), (c) => {
    const { data, params, user } = c.var;
    const order = findOrder(data, params.id);
    if (!order) return noOrder();
    const lock = lockOf(c.var, [order]);
    if (lock) return lock;
    if (params.orderNo !== undefined && !text(params.orderNo)) return refuse('订单号不能为空');
    const orderNo = params.orderNo !== undefined && takenNumber(data, [{ id: order.id, orderNo: text(params.orderNo) }]);
    if (orderNo) return numberTaken(orderNo);

    const status = Number(params.orderStatus);
    // A form that sends the present status back moves nothing, so an order can be edited even
    // while its status is not among those to choose from.
    const moved = params.orderStatus !== undefined && status !== order.orderStatus;
    if (moved && !hasDictValue(data, 'query_can_update_order_status', status)) return refuse('订单状态不存在');
    if (moved && status === 10 && !user.permissions.has('order:confirmRefund')) return refuse('没有权限将订单改为已返款');

    const given = findProduct(data, params.productId);
    // Set only when the product changes, whereas given is the product in either case, as the terms
    // need it.
    const product = text(params.productId) === order.productId ? undefined : given;
    // An order that keeps its product passes even if that product can no longer be found.
    if (text(params.productId) !== order.productId && !product) return noProduct();
    // An order may keep a customer whose account is not open; a new customer has to be among the
    // open ones.
    const isTaken = text(params.userId) === order.userId || openCustomers(data).some(({ id }) => id === text(params.userId));
    if (!isTaken) return refuse(closedCustomer);

    const customer = customers(data).find(({ id }) => id === text(params.userId))!;
    // Asked for once more, they are the same.
    const terms = given && params.hasUpdateDiscount === 1 ? termsFor(data, given, customer) : {};
    const another: Partial<Order> = { ...(product && { productId: String(product.id), productName: product.name }), ...terms };
    // Compares with the order as the new product and terms would leave it. Say the terms give a
    // discount of 0.8: a form with 0.8 changes nothing, one with 0.9 is an override.
    const changes = changesOf({ ...order, ...another }, params, data);
    if (typeof changes === 'string') return refuse(`参数 ${changes} 不能是 ${JSON.stringify(params[changes])}`);
    // Whoever doesn't see its specifications sends none.
    const fault = !product && changes.mcount !== undefined && !Array.isArray(params.orderSkuList) && countFault(data, [order], changes.mcount);
    // The last refusal. The order is written from here on, so any further check belongs above.
    if (fault) return refuse(fault);
    // What was left empty is what the product says.
    for (const field of Object.keys(terms) as Field[]) if (text(params[field]) === '') delete changes[field];

    if (params.trafficOrderNo !== undefined && text(params.trafficOrderNo) !== order.trafficOrderNo) {
      setNumbers(c.var, order, text(params.trafficOrderNo), '编辑订单');
    }
    // Compared with the refund as it stood before the form, so this has to come ahead of the
    // writes below.
    const refundMoney = typedRefund(params, order.refundMoney);
    // Later parts win: the form's own fields override the customer, the terms and what the new
    // status brings.
    change(
      c.var,
      [order],
      {
        ...(moved && fieldsOf(status, { reason: text(params.auditFailReason || params.lostOrderReason) })),
        ...another,
        userId: customer.id,
        ...changes,
      },
      '编辑订单',
    );
    setOrderSkus(data, order, params.orderSkuList);
    // Comes after the fields from which a refund would otherwise follow, so that the typed one
    // stands.
    if (refundMoney !== undefined) change(c.var, [order], { refundMoney }, '编辑订单');
    // Emptied: it follows from the terms again.
    if (params.refundMoney === null) reckon(Object.assign(order, { reckonedRefund: undefined }));
    // Reads the numbers from the order, so it has to follow setNumbers.
    claimParcels(data, idList(order.trafficOrderNo));
    if (moved) giveNotice(data, [order]);
    settleFailures(c.var, [order]);
    return ok(null, '编辑成功');
  })
  .post('/quenta/qntOrder/add', needs('order:edit'), (c) => {
    const { data, params } = c.var;
    if (!text(params.orderNo)) return refuse('订单号不能为空');
    const product = findProduct(data, params.productId);
    if (!product) return refuse('请选择产品');
    const customer = openCustomers(data).find(({ id }) => id === text(params.userId));
    if (!customer) return refuse(closedCustomer);
    // The id is empty because the new order has none yet.
    const taken = takenNumber(data, [{ id: '', orderNo: text(params.orderNo) }]);
    if (taken) return numberTaken(taken);
    // Written as a negation so that a missing or unreadable price is refused too: NaN > 0 is
    // false, but so is NaN <= 0.
    if (!(Number(params.price) > 0)) return refuse('请填写金额');

    // The blank supplies each field that the model order has, and the lines after it replace what
    // a new order needs. Fields that are neither number nor text keep the model's value. The terms
    // come after the plain defaults and override them.
    const order: Order = {
      ...blank(firstOrders(data)[0]!),
      id: newId(),
      gmtCreate: moment(),
      payTime: moment(),
      productId: String(product.id),
      productName: product.name,
      sourceProductName: product.name,
      userId: customer.id,
      mcount: 1,
      orderStatus: 1,
      ...termsFor(data, product, customer),
      upperOrderStatus: product.upperProductId ? 0 : null,
      upperChannelStatus: 1,
      hasReportUpper: 'N',
      hasRefundUpper: 'N',
      hasOrderImgAudit: 'N',
      hasCompleteImgAudit: 'N',
      refundFixTaxRate: customer.hasSupportInvoice ? 3 : 0,
      orderSource: 2,
      payChannel: 1,
      companyId: String(product.companies[0]?.companyId ?? ''),
    };
    // The comparison is with the defaults above, so only fields that differ from them count as
    // sent.
    const changes = changesOf(order, params, data);
    if (typeof changes === 'string') return refuse(`参数 ${changes} 不能是 ${JSON.stringify(params[changes])}`);
    reckon(Object.assign(order, changes, newNumbers(data, order, params.trafficOrderNo)));
    // With 0 before, the number 0 counts as not typed, while the text "0" sets a refund of 0.
    const refundMoney = typedRefund(params, 0);
    if (refundMoney !== undefined) reckon(Object.assign(order, { refundMoney }));
    // Goes to the front, as the list is kept newest first. No refusal follows, so a refused order
    // never shows up.
    orders(data).unshift(order);
    setOrderSkus(data, order, params.orderSkuList ?? []);
    writeDown(c.var, order, 'CREATE', '新增订单');
    claimParcels(data, idList(order.trafficOrderNo));
    return ok(null, '添加成功');
  });
