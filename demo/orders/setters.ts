/** Setting one value on many orders: each call has a form of its own for the same ids. */
import { idList, needs, newArea, noRight, ok, refuse, text, type Params } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { companies } from '../companies.ts';
import { closedCustomer, openCustomers } from '../customers/customers.ts';
import { hasDictValue } from '../dictionaries.ts';
import { given, idsArray, idsText, maybe, number, numeric, oneOf, string, takes, truth, yn, type Form } from '../forms.ts';
import { forwardingAddresses } from '../forwarding/addresses.ts';
import { valuesToClear } from '../products/custom-fields.ts';
import { termsFor } from '../products/discounts.ts';
import { findProduct, noProduct } from '../products/products.ts';
import { claimParcels } from '../settlement/claims.ts';
import { moment, type DataSet } from '../store.ts';
import { orderLabels } from './choices.ts';
import { factsOf } from './facts.ts';
import { orderColumns } from './fields.ts';
import { change, writeDown } from './log.ts';
import type { Order } from './order.ts';
import { deleteOrders, findOrders, noOrder, numberTaken, takenNumber } from './orders.ts';
import { countFault } from './skus.ts';
import { conditioned, conditionForm } from './status.ts';
import { settleFailures } from './upstream.ts';
import { restriction, setNumbers, setState, stateFault } from './waybills.ts';

/** Keeps those under the restriction from changing what was paid out. */
export function lockOf({ user }: Asker, found: readonly Order[]): Response | undefined {
  // The restriction is a permission that takes something away. A single order with status 10
  // blocks the whole batch, so callers ask before they change anything.
  const isLocked = user.permissions.has(restriction) && found.some((order) => order.orderStatus === 10);
  return isLocked ? refuse('已返款订单禁止修改') : undefined;
}

/** Only what the upstream has paid has a time of payment; one that is known stays. */
export function setUpperPayment(asker: Asker, found: readonly Order[], payment: Partial<Order>, where: string): void {
  // Goes order by order, because the time to keep differs between them.
  for (const order of found) {
    // A payment that brings no status leaves the order's own to decide.
    const isPaid = (payment.parentRefundStatus ?? order.parentRefundStatus) > 0;
    // The given time comes first, then the known one, then now. An empty text means no time, hence
    // || and not ??. An order that is not paid loses its time.
    change(asker, [order], { ...payment, inRefundTime: isPaid ? payment.inRefundTime || order.inRefundTime || moment() : '' }, where);
  }
}

/**
 * The right to a column carries the column's name: discount becomes ordercolumn:discount.
 */
const column = (name: string): string => `ordercolumn:${name}`;
/**
 * For values where an empty text must not pass as a choice.
 */
const filled: Form = { name: '非空文本', fits: (value) => typeof value === 'string' && value !== '' };

/**
 * One simple call as data: the loop at the end of the file turns each entry into a route with the
 * same checks in the same order.
 */
interface Setter {
  path: string;
  /**
   * One right or a list; the loop flattens both into arguments for needs().
   */
  right: string | readonly string[];
  /**
   * Handed to change() as the place the change came from.
   */
  where: string;
  /**
   * Holds exactly one key, since the loop takes the first as the name of the parameter with the
   * ids.
   */
  ids: Record<string, Form>;
  /**
   * The forms of the remaining parameters, checked together with the ids before take runs.
   */
  values: Record<string, Form>;
  /** What the orders get, or what is wrong. */
  take: (params: Params, data: DataSet) => Partial<Order> | string;
}

/**
 * Compares ids as text, so the id from a request goes through text() first.
 */
const known = (list: readonly { id: string }[], id: unknown): boolean => list.some((item) => item.id === text(id));
const root = '/quenta/qntOrder';

/**
 * Each take runs before the orders are looked up and must change nothing itself. A text as its
 * result is the refusal shown to the user.
 */
const setters: readonly Setter[] = [
  {
    path: `${root}/batchUpdateDiscount`,
    right: column('discount'),
    where: '修改折扣',
    ids: { orderIds: idsText },
    values: { discount: numeric },
    take: ({ discount }) => ({ discount: Number(discount) }),
  },
  {
    path: `${root}/batchUpdateInDiscount`,
    right: column('inDiscount'),
    where: '修改成本折扣',
    ids: { orderIds: idsText },
    values: { discount: numeric },
    // The request calls the value discount, as in the call above, but here it goes into the cost
    // discount.
    take: ({ discount }) => ({ inDiscount: Number(discount) }),
  },
  {
    path: `${root}/batchUpdateHasReportUpper`,
    right: column('hasReportUpper_dictText'),
    where: '标记是否报单给上级',
    ids: { orderIds: idsText },
    values: { hasReportUpper: yn },
    // Flag and time change together: Y stamps the present time, even over an earlier one, and N
    // empties it. The cast only satisfies the type, as the value may be N.
    take: ({ hasReportUpper }) => ({ hasReportUpper: hasReportUpper as 'Y', reportUpperTime: hasReportUpper === 'Y' ? moment() : '' }),
  },
  {
    path: `${root}/batchUpdateHasRefundUpper`,
    right: column('hasRefundUpper_dictText'),
    where: '标记是否已申请返款',
    ids: { orderIds: idsText },
    values: { hasRefundUpper: yn },
    // Keeps the flag and its time in step in the same way.
    take: ({ hasRefundUpper }) => ({ hasRefundUpper: hasRefundUpper as 'Y', refundUpperTime: hasRefundUpper === 'Y' ? moment() : '' }),
  },
  {
    path: `${root}/batchUpdateAssistantId`,
    right: column('belongAssistantId_dictText'),
    where: '修改所属助手',
    ids: { orderIdList: idsArray },
    values: { belongAssistantId: filled },
    take: ({ belongAssistantId }, data) =>
      hasDictValue(data, 'sys_user,realname,id,org_code=_sys_org_code_', belongAssistantId)
        ? { belongAssistantId: text(belongAssistantId) }
        : '助手不存在',
  },
  {
    path: `${root}/updateBelongGroupOwner`,
    right: column('belongGroupOwner'),
    where: '修改所属群主',
    ids: { orderIdList: idsArray },
    values: { belongGroupOwnerId: filled },
    // Only open customers who are group owners qualify. The order stores the id under another name
    // than the request uses.
    take: ({ belongGroupOwnerId }, data) =>
      known(openCustomers(data).filter((customer) => customer.hasGroupOwner), belongGroupOwnerId)
        ? { belongGroupId: text(belongGroupOwnerId) }
        : '群主不存在',
  },
  {
    path: `${root}/batchUpdateUserId`,
    right: 'order:batchUpdateBelongUser',
    where: '修改所属用户',
    ids: { ids: idsArray },
    values: { userId: filled },
    // The one entry that sets userId, which makes the loop claim the parcels again.
    take: ({ userId }, data) => (known(openCustomers(data), userId) ? { userId: text(userId) } : closedCustomer),
  },
  {
    path: `${root}/batchSetLabels`,
    right: column('labelIds'),
    where: '修改标签',
    ids: { ids: idsArray },
    values: { labelIds: idsArray },
    // One unknown label refuses the whole list. With no ids at all every() holds, and the joined
    // text is empty.
    take: ({ labelIds }, data) => (idList(labelIds).every((id) => known(orderLabels(data), id)) ? { labelIds: idList(labelIds).join() } : '标签不存在'),
  },
  {
    path: `${root}/batchUpdateAfterSaleDeduction`,
    right: column('afterSaleDeduction'),
    where: '修改售后扣减',
    ids: { ids: idsArray },
    values: { afterSaleDeduction: numeric, afterSaleDeductionReason: maybe(string) },
    take: (params) => ({ ...given(params, ['afterSaleDeductionReason']), afterSaleDeduction: Number(params.afterSaleDeduction) }),
  },
  {
    path: `${root}/batchUpdateForwardingAddress`,
    right: column('forwardingAddressInfo'),
    where: '修改转寄地址',
    ids: { orderIds: idsArray },
    values: { forwardingAddressId: filled },
    take: ({ forwardingAddressId }, data) =>
      known(forwardingAddresses(data), forwardingAddressId) ? { forwardingAddressId: text(forwardingAddressId) } : '转寄地址不存在',
  },
  {
    path: `${root}/batchFixCompany`,
    right: 'order:batchFixCompany',
    where: '批量修公司',
    ids: { orderIds: idsArray },
    values: { targetCompanyId: filled },
    // Sets the company alone. The adjustCompany call, by contrast, also keeps the earlier company
    // and the time of the change.
    take: ({ targetCompanyId }) => (companies[text(targetCompanyId)] ? { companyId: text(targetCompanyId) } : '公司不存在'),
  },
  {
    path: `${root}/batchAudiCommonStatus`,
    right: [column('hasOrderImgAudit_dictText'), column('hasCompleteImgAudit_dictText')],
    where: '图片审核',
    ids: { orderIds: idsText },
    values: { columnName: oneOf('has_order_img_audit', 'has_complete_img_audit'), status: yn, title: string },
    // The form admits just two column names, so whatever is not the order image is the completion
    // image.
    take: ({ columnName, status }) => ({ [columnName === 'has_order_img_audit' ? 'hasOrderImgAudit' : 'hasCompleteImgAudit']: status }),
  },
];

/**
 * Calls that need more than a look at their values are written out here; the loop below adds the
 * simple ones to the same area.
 */
export const orderSetters = newArea()
  .post(`${root}/batchUpdateField`, takes({ ids: idsArray, fieldName: string, fieldValue: string }), (c) => {
    const { data, params, user } = c.var;
    // The right depends on the field named in the request, so it is checked inside the handler and
    // not by needs().
    const [name, value] = [text(params.fieldName), String(params.fieldValue)];
    // Looked up early, but missing orders are reported only after the field, the right and the
    // value have been checked.
    const found = findOrders(data, params.ids);

    // Parcels have a state each; the field sets all of them.
    if (name === 'traffic_status') {
      if (!user.permissions.has(column('trafficStatusText'))) return noRight();
      if (!hasDictValue(data, 'traffic_status', value)) return refuse('物流状态不存在');
      if (!found) return noOrder();
      // Checks all orders before the first is touched, so that a fault leaves none of them
      // changed.
      const fault = stateFault(data, found, value);
      if (fault) return refuse(fault);
      for (const order of found) setState(c.var, order, value, '修改物流状态');
      return ok(null, '修改成功');
    }
    // A plain lookup would also find inherited members, such as toString, and take them for a
    // column.
    const target = Object.hasOwn(orderColumns, name) ? orderColumns[name]! : undefined;
    if (!target) return refuse(`不支持的字段：${name}`);
    if (target.right && !user.permissions.has(target.right)) return noRight();
    const taken = target.take(value.trim(), data);
    // Only undefined means an unfit value; 0, null or an empty text can be valid results of take.
    if (taken === undefined) return refuse(`字段 ${name} 不能是 ${JSON.stringify(value)}`);
    if (!found) return noOrder();
    // Waybill numbers go through setNumbers() order by order and not through the plain change()
    // below.
    if (target.field === 'trafficOrderNo') {
      for (const order of found) setNumbers(c.var, order, value, '修改物流单号');
      return ok(null, '修改成功');
    }
    const lock = lockOf(c.var, found);
    if (lock) return lock;
    // For fields other than mcount this is false and the check falls away.
    const fault = target.field === 'mcount' && countFault(data, found, taken);
    if (fault) return refuse(fault);
    const orderNo = target.field === 'orderNo' && takenNumber(data, found.map(({ id }) => ({ id, orderNo: value })));
    if (orderNo) return numberTaken(orderNo);
    change(c.var, found, { [target.field]: taken }, '修改字段');
    // Comes after change(), so that failures are judged by the new values.
    settleFailures(c.var, found);
    return ok(null, '修改成功');
  })
  .post(
    '/quenta/qntRefundOrder/batchUpdateParentRefundStatus',
    needs(column('parentRefundStatus_dictText')),
    takes({ orderIds: idsText, parentRefundStatus: oneOf('0', '1', '2') }),
    (c) => {
      const found = findOrders(c.var.data, c.var.params.orderIds);
      if (!found) return noOrder();
      const lock = lockOf(c.var, found);
      if (lock) return lock;
      // Status 0 empties the time of payment; 1 and 2 keep the known one or set the present time.
      setUpperPayment(c.var, found, { parentRefundStatus: Number(c.var.params.parentRefundStatus) }, '修改上级返款状态');
      return ok(null, '修改成功');
    },
  )
  // The company before the first change stays known.
  .post(`${root}/adjustCompany`, needs(column('sourceCompanyName')), takes({ orderIds: idsArray, targetCompanyId: filled }), (c) => {
    const companyId = text(c.var.params.targetCompanyId);
    if (!companies[companyId]) return refuse('公司不存在');
    const found = findOrders(c.var.data, c.var.params.orderIds);
    if (!found) return noOrder();
    for (const order of found) {
      // An order that went from 301 to 302 and now goes to 303 keeps 301 as its source, as the
      // first source wins over the present company.
      const values = { companyId, sourceCompanyId: order.sourceCompanyId || order.companyId, companyChangeTime: moment() };
      // An order already at the target is passed over, otherwise it would get a time of change
      // without a change.
      if (order.companyId !== companyId) change(c.var, [order], values, '调整公司');
    }
    return ok(null, '修改成功');
  })
  .post(
    '/order/updateOrderProduct',
    needs(column('productId_dictText')),
    takes({ ids: idsArray, productId: filled, hasUpdateDiscount: truth, updateOrderCompanyToProductCompany: truth }),
    (c) => {
      const { ids, productId, hasUpdateDiscount, updateOrderCompanyToProductCompany } = c.var.params;
      const product = findProduct(c.var.data, productId);
      if (!product) return noProduct();
      const found = findOrders(c.var.data, ids);
      if (!found) return noOrder();
      const lock = lockOf(c.var, found);
      if (lock) return lock;
      // Undefined for a product without companies; the orders then keep theirs even if the request
      // asks for the change.
      const company = product.companies[0];
      const facts = factsOf(c.var.data);
      for (const order of found) {
        // Worked out per order, since the values to clear depend on its old product and the terms
        // on its customer. Spreading false or undefined adds nothing, so options that are off
        // leave their fields alone.
        const values = {
          productId: String(product.id),
          productName: product.name,
          ...valuesToClear(c.var.data, facts.product(order), product),
          ...(hasUpdateDiscount === true && termsFor(c.var.data, product, facts.customer(order))),
          ...(updateOrderCompanyToProductCompany === true && company && { companyId: String(company.companyId) }),
        };
        change(c.var, [order], values, '修改所属产品');
      }
      return ok(null, '修改成功');
    },
  )
  .post(
    '/order/condition/updateInvoiceStatus',
    needs(column('hasNeedInvoice_dictText')),
    takes({ ...conditionForm, hasNeedInvoice: oneOf('0', '1', '2'), businessPayType: number, invoiceAddTaxRate: number }),
    (c) => {
      const found = conditioned(c.var);
      // The search yields either the orders or a finished refusal, which goes out as it is.
      if (found instanceof Response) return found;
      change(c.var, found, { hasNeedInvoice: Number(c.var.params.hasNeedInvoice) }, '修改发票状态');
      return ok(null, '修改成功');
    },
  )
  .post(`${root}/deleteBatchByBody`, needs('order:delete'), takes({ ids: idsArray, deleteReason: filled }), (c) => {
    const { data, params, user } = c.var;
    const found = findOrders(data, params.ids);
    if (!found) return noOrder();
    // Stricter than lockOf(): status 9 blocks the deletion too, and one such order is enough.
    if (user.permissions.has(restriction) && found.some(({ orderStatus }) => [9, 10].includes(orderStatus))) {
      return refuse('所选订单包含返款审核通过或已返款，禁止删除');
    }
    // Written to the log while the orders are still there.
    for (const order of found) writeDown(c.var, order, 'DELETE', '删除订单');
    // Compares the order objects themselves, and a set spares a search through the list for each
    // order.
    const doomed = new Set(found);
    deleteOrders(data, (order) => doomed.has(order), text(params.deleteReason));
    // Follows the deletion, so that the waybill numbers are claimed anew without the deleted
    // orders. One order can bring several numbers.
    claimParcels(data, found.flatMap(({ trafficOrderNo }) => idList(trafficOrderNo)));
    return ok(null, `已删除 ${found.length} 条订单`);
  });

for (const { path, right, where, ids, values, take } of setters) {
  orderSetters.post(path, needs(...[right].flat()), takes({ ...ids, ...values }), (c) => {
    // An unfit value is refused before the orders are looked up or the lock is checked.
    const taken = take(c.var.params, c.var.data);
    if (typeof taken === 'string') return refuse(taken);
    // The calls name their ids orderIds, orderIdList or ids; the single key of the entry tells
    // which.
    const found = findOrders(c.var.data, c.var.params[Object.keys(ids)[0]!]);
    if (!found) return noOrder();
    const lock = lockOf(c.var, found);
    if (lock) return lock;
    change(c.var, found, taken, where);
    // Only a change of customer touches who the parcels belong to.
    if (taken.userId) claimParcels(c.var.data, found.flatMap(({ trafficOrderNo }) => idList(trafficOrderNo)));
    settleFailures(c.var, found);
    return ok(null, '修改成功');
  });
}
