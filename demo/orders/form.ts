/** Orders that staff report or edit as a whole. */
import { idList, needs, newArea, ok, refuse, text, type Params } from '../area.ts';
import { closedCustomer, openCustomers } from '../customers/customers.ts';
import { hasDictValue } from '../dictionaries.ts';
import { giveNotice } from '../notices.ts';
import { findProduct, noProduct } from '../products/products.ts';
import { moment, newId, type DataSet } from '../store.ts';
import { change, writeDown } from './log.ts';
import { reckon, type Order } from './order.ts';
import { findOrder, noOrder, orders } from './orders.ts';
import { lockOf } from './setters.ts';
import { setOrderSkus } from './skus.ts';
import { fieldsOf } from './status.ts';
import { settleFailures } from './upstream.ts';
import { claimParcels } from '../settlement/claims.ts';
import { newNumbers, setNumbers } from './waybills.ts';

type Field = keyof Order;
/** The value to keep; undefined for one that isn't taken. */
type Take = (value: unknown, data: DataSet) => unknown;

const names = (list: string): Field[] => list.trim().split(/\s+/) as Field[];

const amount: Take = (value) => (text(value) === '' ? null : Number.isFinite(Number(value)) ? Number(value) : undefined);
const time: Take = (value) => (/^(\d{4}-\d\d-\d\d \d\d:\d\d:\d\d)?$/.test(text(value)) ? text(value) : undefined);
const codeOf =
  (dictionary: string): Take =>
  (value, data) =>
    text(value) === '' ? null : hasDictValue(data, dictionary, value) ? Number(value) : undefined;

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
    refundAdjustAmount bossRecyclePrice inDiscount platPrice requestAmount hasToLedger`).map((field): [Field, Take] => [field, amount]),
  ...names(`
    gmtCreate payTime receiptTime confirmRefundTime refundSubmitTime refundAuditTime estimatePaymentTime
    financialAuditTime reportUpperTime refundUpperTime inRefundTime`).map((field): [Field, Take] => [field, time]),
  ['exceptionStatus', codeOf('exception_status')],
  ['financialTag', codeOf('financial_tag')],
  ['bossSettlementStatus', codeOf('boss_settlement_status')],
  ['refundPayWay', codeOf('refund_pay_way')],
  ['inRefundPayWay', codeOf('refund_pay_way')],
  ['upperChannelStatus', codeOf('upper_channel_status')],
  ['parentRefundStatus', codeOf('parent_refund_status')],
]);

/** What differs from the stored order, or the name of a field whose value isn't taken. What the server works out itself is left alone. */
function changesOf(order: Order, params: Params, data: DataSet): Partial<Order> | string {
  const changes: Record<string, unknown> = {};
  for (const [field, take] of takes) {
    if (params[field] === undefined || text(params[field]) === text(order[field])) continue;
    const taken = take(params[field], data);
    if (taken === undefined) return field;
    // Columns that are never empty.
    changes[field] = taken === null && order[field] !== null && ['price', 'mcount', 'afterSaleDeduction', 'refundAdjustAmount'].includes(field) ? 0 : taken;
  }
  return changes;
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
    const changes = changesOf(order, params, data);
    if (typeof changes === 'string') return refuse(`参数 ${changes} 不能是 ${JSON.stringify(params[changes])}`);
    if (changes.orderNo === '') return refuse('订单号不能为空');

    const status = Number(params.orderStatus);
    const moved = params.orderStatus !== undefined && status !== order.orderStatus;
    if (moved && !hasDictValue(data, 'query_can_update_order_status', status)) return refuse('订单状态不存在');
    if (moved && status === 10 && !user.permissions.has('order:confirmRefund')) return refuse('没有权限将订单改为已返款');

    const product = text(params.productId) === order.productId ? undefined : findProduct(data, params.productId);
    if (text(params.productId) !== order.productId && !product) return noProduct();
    const isTaken = text(params.userId) === order.userId || openCustomers(data).some(({ id }) => id === text(params.userId));
    if (!isTaken) return refuse(closedCustomer);

    if (params.trafficOrderNo !== undefined && text(params.trafficOrderNo) !== order.trafficOrderNo) {
      setNumbers(c.var, order, text(params.trafficOrderNo), '编辑订单');
    }
    setOrderSkus(data, order, params.orderSkuList);
    change(
      c.var,
      [order],
      {
        ...(moved && fieldsOf(status, { reason: text(params.auditFailReason || params.lostOrderReason) })),
        ...(product && { productId: String(product.id), productName: product.name }),
        userId: text(params.userId),
        ...changes,
      },
      '编辑订单',
    );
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
    if (orders(data).some(({ orderNo }) => orderNo === text(params.orderNo))) return refuse('订单号已存在');
    if (!(Number(params.price) > 0)) return refuse('请填写金额');

    const order: Order = {
      ...blank(orders(data)[0]!),
      id: newId(),
      gmtCreate: moment(),
      payTime: moment(),
      productId: String(product.id),
      productName: product.name,
      sourceProductName: product.name,
      userId: customer.id,
      mcount: 1,
      orderStatus: 1,
      discount: product.roleDiscounts[customer.roleId] ?? Number(product.discount),
      refundCalWay: Number(product.refundCalWay),
      inDiscount: Number(product.inDiscount ?? product.discount),
      inRefundCalWay: Number(product.inRefundCalWay),
      salePrice: product.salePrice,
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
    const changes = changesOf(order, params, data);
    if (typeof changes === 'string') return refuse(`参数 ${changes} 不能是 ${JSON.stringify(params[changes])}`);
    orders(data).unshift(reckon(Object.assign(order, changes, newNumbers(params.trafficOrderNo, Boolean(product.hasCollectTrafficNo)))));
    setOrderSkus(data, order, params.orderSkuList ?? []);
    writeDown(c.var, order, 'CREATE', '新增订单');
    claimParcels(data, order);
    return ok(null, '添加成功');
  });
