/** The list of forwarding orders, and the steps that they take. */
import type { ForwardingOrder } from '../../src/api/forwarding.ts';
import { roundDouble } from '../../src/utils/decimal.ts';
import { parsePasted } from '../../src/utils/pasted.ts';
import { idList, newArea, ok, refuse, text, type Params } from '../area.ts';
import { customers } from '../customers/customers.ts';
import { queueExport } from '../exports.ts';
import { given, id, idsArray, maybe, number, string, takes, time, type Form } from '../forms.ts';
import { pageOf, selectFrom } from '../list.ts';
import { alipayOf, paidCard, payeeOf } from '../orders/cards.ts';
import { moment, seeded, type DataSet } from '../store.ts';
import { forwardingOrders, reckon, type StoredOrder } from './orders.ts';

/**
 * Orders taken out by batchDelete, until recover moves them back. It starts empty, and select and
 * find don't look here.
 */
const deleted = seeded((): StoredOrder[] => []);

/**
 * Joins the customer and payment details at reading time, so the stored orders hold no copies that
 * could grow stale. The userId of an order must name an existing customer, since the lookup is
 * taken as found. A payee without a card gets empty texts in the bank fields.
 */
function toRecords(data: DataSet, list: readonly StoredOrder[]): ForwardingOrder[] {
  // One map for the whole call spares a search through the customers for each order.
  const people = new Map(customers(data).map((customer) => [customer.id, customer]));
  return list.map((order) => {
    const customer = people.get(order.userId)!;
    const card = paidCard(payeeOf(data, order.userId));
    const alipay = alipayOf(customer);
    return {
      ...order,
      sourceAccount: customer.account,
      sourceWechatName: customer.wechatName,
      sourceWechatNickname: customer.wechatNickName,
      sourceUserName: customer.realname,
      alipayName: alipay.name,
      alipayAccount: alipay.account,
      bankCardName: card?.realName ?? '',
      bankCardNumber: card?.bankCardNumber ?? '',
      bankName: card?.bankName ?? '',
      bankBranchName: card?.bankBranchName ?? '',
    };
  });
}

/**
 * The filter value is a list, and the order matches when its field equals one entry as a whole; a
 * part of an order number finds nothing.
 */
const anyOf = (field: 'orderNo' | 'userId') => (order: StoredOrder, value: string) => idList(value).includes(text(order[field]));
/**
 * Shared by the pages, the statistics and the exports, so that the same query picks orders by the
 * same rules in each.
 */
const rules = {
  orderNos: anyOf('orderNo'),
  /** Goods may come in several parcels, and each finds its order. */
  trafficOrderNos: (order: StoredOrder, value: string) => parsePasted(order.trafficOrderNo).list.some((number) => idList(value).includes(number)),
  reportUserIds: anyOf('userId'),
};

/**
 * Unpaged, and from the live orders alone.
 */
const select = (data: DataSet, params: Params): StoredOrder[] => selectFrom(forwardingOrders(data), params, rules);

/** All that the ids name, or nothing when one of them names none. */
function find(data: DataSet, ids: unknown): StoredOrder[] | undefined {
  // As a set, since an id given twice would otherwise make the count below too high: a, a, b must
  // find two orders, not three.
  const wanted = new Set(idList(ids));
  const found = forwardingOrders(data).filter((order) => wanted.has(order.id));
  // Equal counts mean that no id was left without an order. The second test is for an empty list,
  // where 0 equals 0. The result holds the stored objects themselves, so change writes straight
  // into the store.
  return found.length === wanted.size && found.length > 0 ? found : undefined;
}
const noOrder = (): Response => refuse('订单不存在或已删除');

/**
 * A cleared amount may arrive as an empty text; picked turns it into 0 before it is stored.
 */
const amountOrEmpty: Form = { name: '数字或空文本', fits: (value) => value === '' || typeof value === 'number' };

/**
 * One move of an order: the statuses it may start from, the one it ends in, the word for the
 * refusal, and the fields that may come with it.
 */
interface Step {
  from: readonly number[];
  to: number;
  name: string;
  values: Record<string, Form>;
}
/**
 * The keys become paths in the loop at the end: sign gives /sign and /batchSign. Goods may be
 * settled or returned straight from status 1, without being signed for. No step starts from 3, 4
 * or 5, or leads to 4; edit can set these directly.
 */
const steps: Readonly<Record<string, Step>> = {
  sign: { from: [1], to: 2, name: '签收', values: { signImg: maybe(string), signTime: time } },
  return: { from: [1, 2], to: 3, name: '退货', values: { problemImg: maybe(string), problemReason: maybe(string), returnTime: time } },
  settle: {
    from: [1, 2],
    to: 5,
    name: '结算',
    values: { deductAmount: maybe(amountOrEmpty), settlePayWay: maybe(string), settleNote: maybe(string), settleTime: time },
  },
};

/**
 * Used twice by batchUpdateProblem: to check the request, and to name the fields that picked takes
 * from it.
 */
const problem = { isProblem: number, deductAmount: maybe(amountOrEmpty), problemReason: maybe(string), problemImg: maybe(string) };

/**
 * Writes into the given orders, so they must come from find and be checked beforehand. reckon runs
 * after the values are assigned, because the amounts follow from them.
 */
function change(orders: readonly StoredOrder[], values: object): Response {
  for (const order of orders) reckon(Object.assign(order, values, { updateTime: moment() }));
  return ok(null, '操作成功');
}

/**
 * Takes the fields named by the forms. A deductAmount that was sent as empty text or null becomes
 * 0, while one that was not sent stays out, so the stored amount is kept.
 */
const picked = (params: Params, forms: object): Params => {
  const values = given(params, Object.keys(forms));
  return { ...values, ...('deductAmount' in values && { deductAmount: Number(values.deductAmount) || 0 }) };
};

/**
 * What edit may replace. The status and goods type are missing because the handler turns them into
 * numbers itself; the expected amount, outgoing total and profit are missing because reckon
 * derives them.
 */
const editable = {
  orderNo: string, productId: id, activityName: string, barcode: string, goodsName: string, mcount: number, receivePrice: number, outPrice: number,
  shippingFee: number, outOtherCost: number, deductAmount: number, trafficOrderNo: string, forwardingAddress: string, isProblem: number,
  reportTime: time, signTime: time, returnTime: time, settleTime: time, problemReason: string, remark: string, settlePayWay: string,
  settleNote: string, shippingImg: string, signImg: string, problemImg: string,
};

/** Those that can be paid: signed for, and not yet settled. */
function payments(data: DataSet, params: Params) {
  // These three steer the grouping and the payee, and are kept out of the query that filters the
  // orders.
  const { hasUserMerge, groupWay, type, ...query } = params;
  const due = toRecords(data, select(data, query).filter(({ orderStatus }) => orderStatus === 2));
  // A map keeps the order in which groups first appear, so the rows follow the order list.
  const groups = new Map<string, { group: string; payInfo: string; payee: string[]; amount: number }>();
  for (const order of due) {
    // With groupWay 1 the activity becomes part of both key and label, so one customer gets a row
    // for each activity.
    const way = text(groupWay) === '1' ? ` - ${order.activityName}` : '';
    // Without hasUserMerge the key is the order's id, and each order stays a row of its own.
    const key = text(hasUserMerge) === '1' ? `${order.sourceAccount}${way}` : `${order.id}`;
    const name = order.sourceUserName || order.sourceAccount || '';
    // Type 3 gives three cells, name, bank and card number; otherwise there are two, the Alipay
    // name and account. The titles in sheets must match these in number and order.
    const payee = text(type) === '3' ? [order.bankCardName || name, order.bankName!, order.bankCardNumber!] : [order.alipayName!, order.alipayAccount!];
    // The first order of a group fixes its label and payee; later ones only add to the amount.
    const known = groups.get(key) ?? {
      group: `${name}${way}`,
      payInfo: payee.at(-1) ? payee.slice(-2).join(' ') : '未绑定银行卡',
      payee,
      amount: 0,
    };
    // Rounded at each addition, so that floating point errors don't gather over a long group.
    groups.set(key, { ...known, amount: roundDouble(known.amount + Number(order.expectedSettleAmount)) });
  }
  return [...groups.values()];
}

const root = '/quenta/shouhuoOrder';

export const forwardingOrderArea = newArea()
  .get(`${root}/list`, (c) => {
    // Paged first, so that only the records of this page are joined with their customers.
    const page = pageOf(forwardingOrders(c.var.data), c.var.params, rules);
    return ok({ ...page, records: toRecords(c.var.data, page.records) });
  })
  .get(`${root}/stats`, (c) => {
    // The counts by status leave the chosen status out of the query, so they stay the same
    // whichever status is being looked at. The totals below do keep it.
    const { orderStatus: _, ...query } = c.var.params;
    const found = select(c.var.data, c.var.params);
    // Returned orders count as orders and pieces but not as money. With 100 at status 2, 50 at
    // status 3 and 80 at status 5, the total is 180, settled 80 and unsettled 100.
    const money = (list: readonly StoredOrder[]) => roundDouble(list.reduce((sum, order) => sum + order.expectedSettleAmount, 0));
    const counts = [1, 2, 3, 4, 5].map((status) => ({ status, count: select(c.var.data, query).filter((order) => order.orderStatus === status).length }));
    return ok({
      status: counts,
      total: {
        orderCount: found.length,
        totalCount: found.reduce((sum, { mcount }) => sum + mcount, 0),
        totalAmount: money(found.filter((order) => order.orderStatus !== 3)),
        settledAmount: money(found.filter((order) => order.orderStatus >= 4)),
        unsettledAmount: money(found.filter((order) => order.orderStatus < 3)),
      },
    });
  })
  .get(`${root}/queryAllIds`, (c) => ok(select(c.var.data, c.var.params).map((order) => order.id)))
  .get(`${root}/listDel`, (c) => {
    const page = pageOf(deleted(c.var.data), c.var.params, rules);
    return ok({ ...page, records: toRecords(c.var.data, page.records) });
  })
  .post(`${root}/recover`, takes({ ids: idsArray }), (c) => {
    const ids = idList(c.var.params.ids);
    const bin = deleted(c.var.data);
    // Ids that are not in the bin are passed over, and the request is refused only when none is
    // there. find, in contrast, wants them all.
    const back = bin.filter((order) => ids.includes(order.id));
    if (back.length === 0) return noOrder();
    // Changes the array in place, because the store hands out this same one. The filter has run
    // before splice empties it.
    bin.splice(0, Infinity, ...bin.filter((order) => !ids.includes(order.id)));
    forwardingOrders(c.var.data).unshift(...back);
    return ok(null, `已恢复 ${back.length} 条订单`);
  })
  .post(`${root}/batchDelete`, takes({ ids: idsArray }), (c) => {
    const found = find(c.var.data, c.var.params.ids);
    if (!found) return noOrder();
    const all = forwardingOrders(c.var.data);
    // The bin gets copies that bear the time of deletion as their updateTime.
    deleted(c.var.data).unshift(...found.map((order) => ({ ...order, updateTime: moment() })));
    // Compares by object, which works because find returns the stored orders and not copies.
    all.splice(0, Infinity, ...all.filter((order) => !found.includes(order)));
    return ok(null, '操作成功');
  })
  .post(`${root}/batchUpdatePrice`, takes({ ids: idsArray, receivePrice: number }), (c) => {
    const found = find(c.var.data, c.var.params.ids);
    return found ? change(found, { receivePrice: c.var.params.receivePrice }) : noOrder();
  })
  .post(`${root}/batchUpdateCount`, takes({ ids: idsArray, mcount: number }), (c) => {
    const found = find(c.var.data, c.var.params.ids);
    return found ? change(found, { mcount: c.var.params.mcount }) : noOrder();
  })
  .post(`${root}/batchUpdateProblem`, takes({ ids: idsArray, ...problem }), (c) => {
    const found = find(c.var.data, c.var.params.ids);
    return found ? change(found, picked(c.var.params, problem)) : noOrder();
  })
  .put(`${root}/edit`, takes({ ...editable, id }), (c) => {
    const found = find(c.var.data, c.var.params.id);
    if (!found) return noOrder();
    // Takes 2 as well as the text "2". A missing status becomes NaN, which is not in the list and
    // is refused.
    const orderStatus = Number(c.var.params.orderStatus);
    if (![1, 2, 3, 4, 5].includes(orderStatus)) return refuse('订单状态不存在');
    // Not bound by the steps: any of the five statuses may follow any other here.
    return change(found, { ...picked(c.var.params, editable), orderStatus, goodsType: Number(c.var.params.goodsType) });
  })
  .get(`${root}/exportXls`, (c) => {
    const rows = select(c.var.data, c.var.params).map((order) => [order.orderNo, order.activityName, order.mcount, order.expectedSettleAmount, order.trafficOrderNo]);
    return queueExport(c.var.data, '收货订单导出', [['订单号', '活动', '件数', '应结算', '物流单号'], ...rows]);
  })
  .get(`${root}/payExportList`, (c) => ok(payments(c.var.data, c.var.params).map(({ group, payInfo, amount }) => ({ group, payInfo, amount }))));

// Gives each step two routes, for one order and for many, with the same checks behind both.
for (const [action, { from, to, name, values }] of Object.entries(steps)) {
  const step = (data: DataSet, params: Params, ids: unknown): Response => {
    const found = find(data, ids);
    if (!found) return noOrder();
    // Looks through all the orders before any is changed, so a batch moves as a whole or not at
    // all. The refusal names the first order that stands in the way.
    const wrong = found.find((order) => !from.includes(order.orderStatus));
    if (wrong) return refuse(`订单 ${wrong.orderNo} 当前状态不能${name}`);
    // The new status comes last and wins over the fields of the request.
    return change(found, { ...picked(params, values), orderStatus: to });
  };
  forwardingOrderArea
    .post(`${root}/${action}`, takes({ id, ...values }), (c) => step(c.var.data, c.var.params, c.var.params.id))
    .post(`${root}/batch${action[0]!.toUpperCase()}${action.slice(1)}`, takes({ ids: idsArray, ...values }), (c) =>
      step(c.var.data, c.var.params, c.var.params.ids),
    );
}
/**
 * Path, export name, payment type and titles of the payee cells. The amount column is added when
 * the rows are written.
 */
const sheets = [
  ['exportAlipayXls', '支付宝打款', '2', ['收款人', '账号']],
  ['exportBankPayXls', '银行卡打款', '3', ['收款人', '银行', '账号']],
] as const;
for (const [path, name, type, titles] of sheets) {
  forwardingOrderArea.get(`${root}/${path}`, (c) => {
    // The sheet's own type comes after the query's and overrides it, so the payee cells fit the
    // titles.
    const rows = payments(c.var.data, { ...c.var.params, type }).map(({ payee, amount }) => [...payee, amount]);
    return rows.length > 0 ? queueExport(c.var.data, name, [[...titles, '金额'], ...rows]) : refuse('没有可打款的订单');
  });
}
