/** Goods that customers send in to be sent on: what is taken, at which price and up to which quota. */
import type { ForwardingProduct } from '../../src/api/forwarding.ts';
import { newArea, ok, refuse, text, type Params } from '../area.ts';
import { download } from '../exports.ts';
import { flag, id, idsArray, number, string, takes, timeOrNull, type Form } from '../forms.ts';
import { pageOf, selectFrom } from '../list.ts';
import { picture } from '../pictures.ts';
import { catalogue } from '../products/catalogue.ts';
import { readSheet, recordsIn } from '../sheets.ts';
import { moment, newId, seeded, type DataSet } from '../store.ts';
import { forwardingOrders } from './orders.ts';

/** Counts and sums follow from the orders. */
interface StoredForwardingProduct extends ForwardingProduct {
  id: string;
  goodsName: string;
  barcode: string;
  goodsType: number;
  receivePrice: number;
  outPrice: number;
  totalCount: number | null;
  dayCount: number | null;
  createTime: string;
}

export const forwardingProducts = seeded((): StoredForwardingProduct[] =>
  catalogue.slice(0, 42).map(({ name, price, barcode }, index) => {
    const isScheme = index % 4 === 1;
    return {
      id: newId(),
      goodsType: isScheme ? 2 : 1,
      code: `S${(index * 7919 + 10_007).toString(36).toUpperCase()}`,
      goodsName: isScheme ? `${name} 三件套` : name,
      barcode: `${barcode}${isScheme ? 'F' : ''}`,
      detail: isScheme ? `${name} ×2\n赠品 ×1` : '',
      note: index % 5 === 0 ? '外箱须完好' : '',
      img: index % 3 === 0 ? picture('goods', name) : '',
      receivePrice: Math.round(price * 0.93),
      outPrice: Math.round(price * 0.97),
      hasCollectFreightFee: Number(index % 3 === 1),
      totalCount: index % 7 === 6 ? null : 200 + 50 * (index % 9),
      dayCount: index % 4 === 0 ? 30 : null,
      hasShelf: Number(index % 6 !== 5),
      reportStartTime: moment(-60, '00:00:00'),
      reportEndTime: index % 5 === 4 ? moment(20, '23:59:59') : null,
      createTime: moment(-index * 2, '10:12:00'),
    };
  }),
);

const cents = (value: number): number => Math.round(value * 100) / 100;

function toRecords(data: DataSet, list: readonly StoredForwardingProduct[]) {
  const today = moment().slice(0, 10);
  return list.map((product) => {
    const own = forwardingOrders(data).filter((order) => order.productId === product.id && order.orderStatus !== 3);
    const count = (orders: typeof own) => orders.reduce((sum, { mcount }) => sum + mcount, 0);
    const money = (orders: typeof own) => cents(orders.reduce((sum, { expectedSettleAmount }) => sum + expectedSettleAmount, 0));
    const total = count(own);
    const todayCount = count(own.filter(({ reportTime }) => reportTime.startsWith(today)));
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

const countOrNull: Form = { name: '整数或 null', fits: (value) => value === null || Number.isInteger(value) };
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

const like = {
  goodsName: (product: StoredForwardingProduct, value: string) => product.goodsName.includes(value),
  barcode: (product: StoredForwardingProduct, value: string) => product.barcode.includes(value),
};

/** A new one is single goods, and gets its code here. */
const newProduct = (fields: Partial<StoredForwardingProduct>): StoredForwardingProduct => {
  const newest = newId();
  const start = { goodsType: 1, receivePrice: 0, outPrice: 0, totalCount: null, dayCount: null, hasShelf: 1, hasCollectFreightFee: 0 };
  return { ...start, ...fields, id: newest, code: `S${Number(newest.slice(-8)).toString(36).toUpperCase()}`, createTime: moment() } as StoredForwardingProduct;
};

interface ImportTask {
  rows: readonly Partial<Record<'goodsName' | 'barcode' | 'receivePrice', string>>[];
  asked: number;
}
const imports = seeded(() => ({ task: undefined as ImportTask | undefined }));

const columns = { 商品名称: 'goodsName', 商品条码: 'barcode', 收货价: 'receivePrice' } as const;
const root = '/quenta/shouhuoProduct';

export const forwardingProductArea = newArea()
  .get(`${root}/list`, (c) => {
    const page = pageOf(forwardingProducts(c.var.data), c.var.params, like);
    return ok({ ...page, records: toRecords(c.var.data, page.records) });
  })
  .post(`${root}/add`, takes(form), (c) => {
    const list = forwardingProducts(c.var.data);
    if (list.some(({ barcode }) => barcode === text(c.var.params.barcode))) return refuse('商品条码已存在');
    list.unshift(newProduct(fieldsOf(c.var.params)));
    return ok(null, '添加成功');
  })
  .put(`${root}/edit`, takes({ ...form, id }), (c) => {
    const list = forwardingProducts(c.var.data);
    const product = list.find((one) => one.id === text(c.var.params.id));
    if (!product) return refuse('商品不存在或已删除');
    if (list.some((other) => other !== product && other.barcode === text(c.var.params.barcode))) return refuse('商品条码已存在');
    Object.assign(product, fieldsOf(c.var.params));
    return ok(null, '编辑成功');
  })
  .delete(`${root}/delete`, takes({ id }), (c) => {
    const list = forwardingProducts(c.var.data);
    const place = list.findIndex((one) => one.id === text(c.var.params.id));
    if (place < 0) return refuse('商品不存在或已删除');
    if (forwardingOrders(c.var.data).some(({ productId, orderStatus }) => productId === list[place]!.id && orderStatus < 3)) {
      return refuse('该商品还有未结算的订单，不能删除');
    }
    list.splice(place, 1);
    return ok(null, '删除成功');
  })
  .post(`${root}/batchShelf`, takes({ ids: idsArray, hasShelf: flag }), (c) => {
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
    const rows = file instanceof File ? await readSheet(file) : undefined;
    if (!rows) return refuse('无法读取文件，请使用导入模板');
    imports(c.var.data).task = { rows: recordsIn(rows, columns), asked: 0 };
    return ok(null, '导入已提交');
  })
  .get(`${root}/import/result`, (c) => {
    const { task } = imports(c.var.data);
    if (!task) return ok({ status: 'none' });
    if (task.asked++ === 0) return ok({ status: 'running' });
    imports(c.var.data).task = undefined;
    const list = forwardingProducts(c.var.data);
    const fail: string[] = [];
    let success = 0;
    for (const [index, { goodsName = '', barcode = '', receivePrice }] of task.rows.entries()) {
      const reason = !goodsName || !barcode ? '商品名称和条码必填' : list.some((one) => one.barcode === barcode) ? `条码 ${barcode} 已存在` : '';
      if (reason) fail.push(`第 ${index + 2} 行：${reason}`);
      else {
        list.unshift(newProduct({ goodsName, barcode, receivePrice: Number(receivePrice) || 0 }));
        success++;
      }
    }
    return ok({ status: 'done', success, fail });
  });
