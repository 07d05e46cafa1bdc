/** The list of forwarding products, with what orders have made of their quotas. */
import { newArea, ok, refuse, text, type Params } from '../area.ts';
import { download } from '../exports.ts';
import { flag, id, idsArray, number, string, takes, timeOrNull, type Form } from '../forms.ts';
import { pageOf, selectFrom } from '../list.ts';
import { readSheet, recordsIn } from '../sheets.ts';
import { moment, seeded, type DataSet } from '../store.ts';
import { forwardingOrders } from './orders.ts';
import { forwardingProducts, newProduct, type StoredForwardingProduct } from './products.ts';

/**
 * Rounds to two decimals, which removes the error of summing: 0.1 + 0.2 becomes 0.3.
 */
const cents = (value: number): number => Math.round(value * 100) / 100;

/**
 * Works out the counts, sums and what is left of the quotas from the orders at each reading, so a
 * change of an order needs no update of its product.
 */
function toRecords(data: DataSet, list: readonly StoredForwardingProduct[]) {
  const today = moment().slice(0, 10);
  return list.map((product) => {
    // Returned orders are left out, so their pieces go back to the quota.
    const own = forwardingOrders(data).filter((order) => order.productId === product.id && order.orderStatus !== 3);
    // Adds up pieces, not orders: two orders of 3 and 4 count as 7.
    const count = (orders: typeof own) => orders.reduce((sum, { mcount }) => sum + mcount, 0);
    const money = (orders: typeof own) => cents(orders.reduce((sum, { expectedSettleAmount }) => sum + expectedSettleAmount, 0));
    const total = count(own);
    // Compares the day at the start of both texts, so the daily quota begins anew when the date
    // changes.
    const todayCount = count(own.filter(({ reportTime }) => reportTime.startsWith(today)));
    // A quota of null has no limit, and what is left is null too. Otherwise it stops at 0: 210
    // received of 200 leaves 0, not −10. Settled and unsettled split the same orders at status 4,
    // so together they make the total.
    return {
      ...product,
      totalReceivedCount: total,
      todayReceivedCount: todayCount,
      leftCount: product.totalCount === null ? null : Math.max(0, product.totalCount - total),
      leftDayCount: product.dayCount === null ? null : Math.max(0, product.dayCount - todayCount),
      totalSettleAmount: money(own),
      settledAmount: money(own.filter(({ orderStatus }) => orderStatus >= 4)),
      unsettledAmount: money(own.filter(({ orderStatus }) => orderStatus < 4)),
    };
  });
}

/**
 * Null means no limit, as opposed to 0, which leaves no room.
 */
const countOrNull: Form = { name: '整数或 null', fits: (value) => value === null || Number.isInteger(value) };
/**
 * Checks add and edit, and its keys tell fieldsOf what to store, so a field added here is also
 * saved.
 */
const form = {
  goodsName: string,
  barcode: string,
  receivePrice: number,
  outPrice: number,
  totalCount: countOrNull,
  dayCount: countOrNull,
  hasShelf: flag,
  hasCollectFreightFee: flag,
  reportStartTime: timeOrNull,
  reportEndTime: timeOrNull,
};

const fieldsOf = (params: Params): Partial<StoredForwardingProduct> =>
  Object.fromEntries([...Object.keys(form), 'detail', 'note', 'img'].map((name) => [name, params[name] ?? null]));

/**
 * Finds parts of a name or barcode, and minds upper and lower case.
 */
const like = {
  goodsName: (product: StoredForwardingProduct, value: string) => product.goodsName.includes(value),
  barcode: (product: StoredForwardingProduct, value: string) => product.barcode.includes(value),
};

/**
 * Rows that have been read but not yet stored, and how often their result has been asked for.
 */
interface ImportTask {
  rows: readonly Partial<Record<'goodsName' | 'barcode' | 'receivePrice', string>>[];
  asked: number;
}
/**
 * One waiting import for each data set; a new upload replaces it. The object around it is there so
 * that the task can be set and cleared.
 */
const imports = seeded(() => ({ task: undefined as ImportTask | undefined }));

/**
 * From sheet titles to field names. The template takes its heading from the same keys, so a
 * filled-in template can be read back.
 */
const columns = { 商品名称: 'goodsName', 商品条码: 'barcode', 收货价: 'receivePrice' } as const;
const root = '/quenta/shouhuoProduct';

export const forwardingProductArea = newArea()
  .get(`${root}/list`, (c) => {
    const page = pageOf(forwardingProducts(c.var.data), c.var.params, like);
    return ok({ ...page, records: toRecords(c.var.data, page.records) });
  })
  .post(`${root}/add`, takes(form), (c) => {
    const list = forwardingProducts(c.var.data);
    // Barcodes are unique among the products; edit and the import keep the same rule.
    if (list.some(({ barcode }) => barcode === text(c.var.params.barcode))) return refuse('商品条码已存在');
    list.unshift(newProduct(fieldsOf(c.var.params)));
    return ok(null, '添加成功');
  })
  .put(`${root}/edit`, takes({ ...form, id }), (c) => {
    const list = forwardingProducts(c.var.data);
    const product = list.find((one) => one.id === text(c.var.params.id));
    if (!product) return refuse('商品不存在或已删除');
    // The product itself is passed over, or it could not be saved with its barcode unchanged.
    if (list.some((other) => other !== product && other.barcode === text(c.var.params.barcode))) return refuse('商品条码已存在');
    // Orders hold their own name, barcode and prices, so those already made keep the old ones.
    Object.assign(product, fieldsOf(c.var.params));
    return ok(null, '编辑成功');
  })
  .delete(`${root}/delete`, takes({ id }), (c) => {
    const list = forwardingProducts(c.var.data);
    const place = list.findIndex((one) => one.id === text(c.var.params.id));
    if (place < 0) return refuse('商品不存在或已删除');
    // Only orders at status 1 or 2 hold a product back; returned and settled ones do not.
    if (forwardingOrders(c.var.data).some(({ productId, orderStatus }) => productId === list[place]!.id && orderStatus < 3)) {
      return refuse('该商品还有未结算的订单，不能删除');
    }
    list.splice(place, 1);
    return ok(null, '删除成功');
  })
  .post(`${root}/batchShelf`, takes({ ids: idsArray, hasShelf: flag }), (c) => {
    // Ids without a product are passed over without an error.
    const ids = new Set((c.var.params.ids as unknown[]).map(text));
    for (const product of forwardingProducts(c.var.data)) if (ids.has(product.id)) product.hasShelf = c.var.params.hasShelf as number;
    return ok(null, '操作成功');
  })
  .get(`${root}/export`, (c) => {
    const found = toRecords(c.var.data, selectFrom(forwardingProducts(c.var.data), c.var.params, like));
    const rows = found.map((product) => [product.goodsName, product.barcode, product.receivePrice, product.outPrice, product.totalReceivedCount]);
    return download('收货产品.xlsx', [['商品名称', '商品条码', '收货价', '出货价', '已收件数'], ...rows]);
  })
  .get(`${root}/import/template`, () => download('收货产品导入模板.xlsx', [Object.keys(columns), ['示例商品', '6900000000001', 99]]))
  .post(`${root}/import`, async (c) => {
    const { file } = c.var.params;
    // Anything but an uploaded file leaves the rows undefined, and is refused below.
    const rows = file instanceof File ? await readSheet(file) : undefined;
    if (!rows) return refuse('无法读取文件，请使用导入模板');
    // Only puts the rows aside; the products are added when the result is asked for.
    imports(c.var.data).task = { rows: recordsIn(rows, columns), asked: 0 };
    return ok(null, '导入已提交');
  })
  .get(`${root}/import/result`, (c) => {
    const { task } = imports(c.var.data);
    if (!task) return ok({ status: 'none' });
    // The first question finds asked at 0 and is told to wait, the second does the work.
    if (task.asked++ === 0) return ok({ status: 'running' });
    // Cleared before the rows are added, so that they can't be added twice; the next question gets
    // none.
    imports(c.var.data).task = undefined;
    const list = forwardingProducts(c.var.data);
    const fail: string[] = [];
    let success = 0;
    // The row number in a message counts from 1 and includes the heading, so index 0 is row 2.
    for (const [index, { goodsName = '', barcode = '', receivePrice }] of task.rows.entries()) {
      // Looks at the list as it grows, so a barcode that appears twice in one sheet is taken once
      // and fails the second time.
      const reason = !goodsName || !barcode ? '商品名称和条码必填' : list.some((one) => one.barcode === barcode) ? `条码 ${barcode} 已存在` : '';
      if (reason) fail.push(`第 ${index + 2} 行：${reason}`);
      else {
        // A price that is missing or no number becomes 0 and does not fail the row.
        list.unshift(newProduct({ goodsName, barcode, receivePrice: Number(receivePrice) || 0 }));
        success++;
      }
    }
    return ok({ status: 'done', success, fail });
  });
