/** Calls that set a value on one or several products. Each takes ids and flags in a form of its own. */
import type { MiddlewareHandler } from 'hono';
import type { Product } from '../../src/api/product.ts';
import { needs, newArea, ok, refuse, text, type DemoEnv, type Params } from '../area.ts';
import { hasDictValue } from '../dictionaries.ts';
import { flag, given, id, idsArray, idsText, maybe, oneOf, string, takes, time, yn, type Form } from '../forms.ts';
import { orders } from '../orders/orders.ts';
import { setUpperPayment } from '../orders/setters.ts';
import type { DataSet } from '../store.ts';
import { change } from './log.ts';
import { findProducts, noProduct } from './products.ts';

/**
 * One row of the table below. The loop at the end of the file turns each row into a POST route, so
 * a new setter needs a row and no handler.
 */
interface Setter {
  readonly action: string;
  /**
   * Handed to change as the place where the change was made.
   */
  readonly where: string;
  /**
   * Runs after the form check, so it may read the checked parameters.
   */
  readonly allowed: MiddlewareHandler<DemoEnv>;
  /**
   * Must hold exactly one key: the loop reads the product ids from the first one and looks at no
   * other.
   */
  readonly ids: Record<string, Form>;
  /**
   * The keys do double duty: they name the parameters to check and the product fields to write.
   */
  readonly values: Record<string, Form>;
}

/** Up and down are two rights; a product that already is where it should be asks for none. */
const mayMoveShelf: MiddlewareHandler<DemoEnv> = async (c, next) => {
  // Unknown ids make findProducts return undefined, so moves is undefined and the request passes
  // on; the handler then answers with noProduct. One product that has to move is enough to ask for
  // the right.
  const { productIds, hasShelf } = c.var.params;
  const moves = findProducts(c.var.data, productIds)?.some((product) => product.hasShelf !== hasShelf);
  return moves ? needs(hasShelf === 1 ? 'product:onShelf' : 'product:offShelf')(c, next) : next();
};

const needsColumn = (name: string) => needs(`productcolumn:${name}`);
const ids = { ids: idsText };

const setters: readonly Setter[] = [
  { action: 'batchOnOrOffShelf', where: '上下架', allowed: mayMoveShelf, ids: { productIds: idsText }, values: { hasShelf: flag } },
  { action: 'batchSetHasOver', where: '设置完结状态', allowed: needs('product:markFinished'), ids, values: { hasOver: yn } },
  { action: 'batchSetHasSettlement', where: '标记结算', allowed: needsColumn('hasSettlement_dictText'), ids, values: { hasSettlement: flag } },
  { action: 'batchSetShelfTime', where: '设置可报单时间', allowed: needsColumn('startTime'), ids, values: { startTime: maybe(time), endTime: maybe(time) } },
  { action: 'batchSetActShow', where: '设置活动显示', allowed: needsColumn('hasActShow_dictText'), ids, values: { hasActShow: yn } },
  { action: 'batchSetPresale', where: '设置预售', allowed: needsColumn('hasPresale_dictText'), ids, values: { hasPresale: yn } },
  { action: 'batchUpdateHasShowQuota', where: '设置显示额度', allowed: needsColumn('hasShowQuota_dictText'), ids, values: { hasShowQuota: yn } },
  {
    action: 'batchSettingRangeVisible',
    where: '设置可见范围',
    allowed: needsColumn('visibleRange_dictText'),
    ids: { idList: idsArray },
    values: {
      visibleRange: oneOf(1, 2, 3),
      whiteUserList: maybe(string),
      whiteRoleList: maybe(string),
      blackUserList: maybe(string),
      blackRoleList: maybe(string),
    },
  },
  {
    action: 'batchSetBlackWechatList',
    where: '设置微信号黑名单',
    allowed: needs('product:setBlackWechatList'),
    ids: { idList: idsArray },
    values: { blackWechatList: string },
  },
  {
    action: 'updateReportHiddenFields',
    where: '基础字段',
    allowed: needs('product:edit'),
    ids: { id },
    values: { reportHiddenFields: string },
  },
];

/**
 * What the generic setter knows of one column: the product field behind the column's name, the
 * right to write it, and the conversion from the text that was sent.
 */
interface Column {
  readonly field: string;
  readonly right: string;
  /** The value as the product keeps it, or undefined when it can't have it. */
  readonly take: (value: string, data: DataSet) => unknown;
}

const flagColumn = (field: string): Column => ({
  field,
  right: `productcolumn:${field}_dictText`,
  // '1' becomes the number 1 and '0' the number 0, while '2' finds nothing and gives undefined. A
  // 0 is a proper value, so callers must compare with undefined and not test for truth.
  take: (value) => ({ 1: 1, 0: 0 })[value],
});

/** Report fields that a product can hide from customers. */
export const hideable = new Set(['orderNo', 'customerNote', 'imgPath', 'mcount', 'price']);

/** The columns that the generic setter may write. Their names are keys of this table and never part of a statement. */
const columns: Record<string, Column> = {
  has_collect_complete_img: flagColumn('hasCollectCompleteImg'),
  has_collect_shipping_address: flagColumn('hasCollectShippingAddress'),
  has_collect_freight_fee: flagColumn('hasCollectFreightFee'),
  has_collect_traffic_no: flagColumn('hasCollectTrafficNo'),
  sync_traffic_no_to_upper: flagColumn('syncTrafficNoToUpper'),
  auto_sync_to_junior: flagColumn('autoSyncToJunior'),
  has_shuahuo: flagColumn('hasShuahuo'),
  has_collect_comment_img: {
    ...flagColumn('hasCollectCommentImg'),
    // Takes over the field and right of flagColumn but stores the text itself, not a number.
    take: (value) => (yn.fits(value) ? value : undefined),
  },
  project_id: {
    field: 'projectId',
    right: 'product:updateProject',
    // Only a value of the project dictionary is taken, so a product can't be moved to a project
    // that isn't listed there.
    take: (value, data) => (hasDictValue(data, 'qnt_project', value) ? value : undefined),
  },
  report_hidden_fields: {
    field: 'reportHiddenFields',
    right: 'product:batchUpdateHiddenFields',
    // One unknown name refuses the whole list: 'price,mcount' passes, 'price,name' doesn't. The
    // empty value needs its own test, since splitting it yields one empty name that isn't in the
    // set.
    take: (value) => (value === '' || value.split(',').every((name) => hideable.has(name)) ? value : undefined),
  },
};

/**
 * Looks at own keys only. A plain lookup of a name like 'constructor' would find what every object
 * inherits and take it for a column.
 */
const columnOf = ({ fieldName }: Params): Column | undefined =>
  Object.hasOwn(columns, text(fieldName)) ? columns[text(fieldName)] : undefined;

/**
 * The right depends on the column asked for, so it can't be fixed when the route is set up.
 * Unknown names end here, which the handler after it relies on.
 */
const mayWriteColumn: MiddlewareHandler<DemoEnv> = async (c, next) => {
  const known = columnOf(c.var.params);
  return known ? needs(known.right)(c, next) : refuse(`不支持修改的字段：${text(c.var.params.fieldName)}`);
};

export const productSetters = newArea()
  .post('/quenta/qntProduct/batchUpdateField', takes({ ids: idsArray }), mayWriteColumn, (c) => {
    const { params, data } = c.var;
    // The assertion holds because mayWriteColumn has already refused names without a column.
    const { field, take } = columnOf(params)!;
    const value = take(text(params.fieldValue), data);
    // Checked before the products are looked up, so a bad value changes nothing.
    if (value === undefined) return refuse(`字段 ${text(params.fieldName)} 不能是 ${JSON.stringify(params.fieldValue)}`);
    const products = findProducts(data, params.ids);
    if (!products) return noProduct();
    change(c.var, products, { [field]: value }, '批量修改字段');
    return ok(null, '修改成功');
  })
  .post(
    '/quenta/qntProduct/batchSetParentRefundStatus',
    needsColumn('parentRefundStatus_dictText'),
    takes({
      ids: idsText,
      parentRefundStatus: maybe(oneOf('0', '1', '2')),
      inRefundTime: maybe(time),
      inRefundPayWay: maybe(string),
      inRefundNote: maybe(string),
      hasUpdateParentRefundStatus: oneOf('1', '0'),
    }),
    (c) => {
      const { data, params } = c.var;
      const products = findProducts(data, params.ids);
      if (!products) return noProduct();
      // Has to come before the first change: the products are written ahead of the orders, and a
      // later refusal would leave them half done.
      if (params.inRefundPayWay && !hasDictValue(data, 'refund_pay_way', params.inRefundPayWay)) return refuse('打款方式不存在');
      const where = '设置上级返款状态';
      // The form delivers these two as text; '2' is stored as 2. Time and note are added further
      // down as they came.
      const numbers = Object.fromEntries(Object.entries(given(params, ['parentRefundStatus', 'inRefundPayWay'])).map(([name, value]) => [name, Number(value)]));
      const { parentRefundStatus } = numbers;
      // The products take only the status; pay way, time and note go to the orders. Comparing with
      // undefined lets a status of 0 through.
      if (parentRefundStatus !== undefined) change(c.var, products, { parentRefundStatus }, where);
      // Unless the flag is '1' the set is empty, so no order matches below and setUpperPayment
      // gets an empty list.
      const changed = new Set(params.hasUpdateParentRefundStatus === '1' ? products.map((product) => String(product.id)) : []);
      const own = orders(data).filter(({ productId }) => changed.has(productId));
      setUpperPayment(c.var, own, { ...numbers, ...given(params, ['inRefundTime', 'inRefundNote']) }, where);
      return ok(null, '操作成功');
    },
  );

// ids and values are those of the row here and hide the shared ids above. takes comes before
// allowed because mayMoveShelf compares the checked hasShelf with the products' own.
for (const { action, where, allowed, ids, values } of setters) {
  productSetters.post(`/quenta/qntProduct/${action}`, takes({ ...ids, ...values }), allowed, (c) => {
    const { params, data } = c.var;
    const products = findProducts(data, params[Object.keys(ids)[0]!]);
    if (!products) return noProduct();
    // Only the names in values are picked, so the parameter with the ids is never written into a
    // product.
    change(c.var, products, given(params, Object.keys(values)) as Partial<Product>, where);
    return ok(null, '操作成功');
  });
}
