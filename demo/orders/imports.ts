/** Changes from spreadsheets: the states of parcels, and chosen columns of orders. */
import { idList, needs, newArea, ok, refuse, text } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { activeCustomers } from '../customers/customers.ts';
import { dictItems } from '../dictionaries.ts';
import { download } from '../exports.ts';
import { readSheet, recordsIn } from '../sheets.ts';
import type { DataSet } from '../store.ts';
import { change } from './log.ts';
import type { Order } from './order.ts';
import { orders } from './orders.ts';
import { sampleOrders } from './samples.ts';
import { moveTo } from './status.ts';
import { ordersIn, setNumbers, setState } from './waybills.ts';

interface Column {
  title: string;
  /** The value as the order keeps it; undefined for one that isn't taken. */
  take: (value: string, data: DataSet) => string | number | undefined;
}

const amount: Column['take'] = (value) => (value !== '' && !Number.isNaN(Number(value)) ? Number(value) : undefined);
/** A code, or its text. */
const coded =
  (code: string): Column['take'] =>
  (value, data) => {
    const item = dictItems(data, code).find((one) => one.value === value || one.text === value);
    return item && (Number.isSafeInteger(Number(item.value)) ? Number(item.value) : String(item.value));
  };

/** By the names under which the app chooses them. */
const columns = {
  discount: { title: '折扣', take: amount },
  orderStatus: { title: '订单状态', take: coded('query_can_update_order_status') },
  price: { title: '金额', take: amount },
  platPrice: { title: '后台金额', take: amount },
  requestAmount: { title: '请款金额', take: amount },
  mcount: { title: '件数', take: (value) => (/^[1-9]\d*$/.test(value) ? Number(value) : undefined) },
  trafficOrderNo: { title: '物流单号', take: (value) => value },
  taoGiftMoney: { title: '淘礼金', take: amount },
  settleStatus: { title: '结算状态', take: coded('settle_status') },
  inDiscount: { title: '成本折扣', take: amount },
  financialTag: { title: '财务标签', take: coded('financial_tag') },
  belongChannelBossId: { title: '所属渠道总', take: coded('all_channel_boss') },
  userId: { title: '所属用户', take: (value, data) => activeCustomers(data).find((customer) => customer.account === value)?.id },
} satisfies Partial<Record<keyof Order, Column>>;

type ColumnName = keyof typeof columns;
const isColumn = (name: string): name is ColumnName => Object.hasOwn(columns, name);

/** Gives the order the values of its row, or says what is wrong with it. */
function update(asker: Asker, row: Partial<Record<ColumnName | 'orderNo', string>>, names: readonly ColumnName[]): string | undefined {
  const order = orders(asker.data).find((one) => one.orderNo === row.orderNo);
  if (!order) return '订单不存在';
  const values: Partial<Record<ColumnName, string | number>> = {};
  for (const name of names) {
    const value = columns[name].take(text(row[name]), asker.data);
    if (value === undefined) return `${columns[name].title}“${row[name] ?? ''}”有误`;
    values[name] = value;
  }
  const { orderStatus, trafficOrderNo, ...others } = values;
  if (order.orderStatus === 10 && orderStatus !== undefined && orderStatus !== 10) return '已返款订单不能改为其他状态';
  if (orderStatus !== undefined && orderStatus !== order.orderStatus) moveTo(asker, [order], Number(orderStatus), '导入修改');
  if (trafficOrderNo !== undefined) setNumbers(asker, order, String(trafficOrderNo), '导入修改');
  change(asker, [order], others as Partial<Order>, '导入修改');
  return undefined;
}

async function sheetFrom(file: unknown): Promise<string[][] | Response> {
  if (!(file instanceof File) || !/\.xlsx?$/i.test(file.name)) return refuse('请上传 xls 或 xlsx 文件');
  return (await readSheet(file)) ?? refuse('无法读取文件，请使用导入模板');
}

const updateTemplate = (names: readonly ColumnName[]): Response =>
  download('订单修改模板.xlsx', [['订单号', ...names.map((name) => columns[name].title)], [sampleOrders.reportable, ...names.map(() => '')]]);
const allColumns = Object.keys(columns).filter(isColumn);

/** Open to everybody, as on a host for static files. */
export const orderTemplates = newArea()
  .get('/templates/订单修改模板.xlsx', () => updateTemplate(allColumns.filter((name) => name !== 'settleStatus')))
  .get('/templates/订单修改模板2.xlsx', () => updateTemplate(allColumns));

const waybillColumns = { 物流单号: 'trafficOrderNo', 物流状态: 'trafficStatus' } as const;
const waybillRoot = '/quenta/qntOrderTrafficNo';

export const orderImports = newArea()
  .get(`${waybillRoot}/downloadStatusImportTemplate`, () =>
    download('物流状态导入模板.xlsx', [Object.keys(waybillColumns), ['SF1390285500302', '已签收']]),
  )
  .post(`${waybillRoot}/importExcel`, async (c) => {
    const sheet = await sheetFrom(c.var.params.file);
    if (sheet instanceof Response) return sheet;
    const rows = recordsIn(sheet, waybillColumns);
    if (rows.length === 0) return refuse('表格中没有数据');
    const readState = coded('traffic_status');
    const wanted = rows.map((row) => ({ ...row, state: readState(text(row.trafficStatus), c.var.data), orders: ordersIn(c.var.data, text(row.trafficOrderNo)) }));
    const wrong = wanted.findIndex((row) => row.state === undefined || row.orders.length === 0);
    if (wrong >= 0) return refuse(`第 ${wrong + 2} 行有误：${wanted[wrong]!.state === undefined ? '物流状态不存在' : '物流单号不存在'}`);
    for (const row of wanted) for (const order of row.orders) setState(c.var, order, text(row.state), '导入物流状态', text(row.trafficOrderNo));
    return ok(null, `成功导入 ${rows.length} 条物流状态`);
  })
  .post('/order/importExcel', needs('order:importUpdate'), async (c) => {
    const { file, updateColumns } = c.var.params;
    const names = idList(updateColumns);
    if (names.length === 0 || !names.every(isColumn)) return refuse('请选择修改字段');
    const sheet = await sheetFrom(file);
    if (sheet instanceof Response) return sheet;
    const titles = Object.fromEntries([['订单号', 'orderNo'], ...names.map((name) => [columns[name].title, name])]) as Record<string, ColumnName | 'orderNo'>;
    const missing = Object.keys(titles).find((title) => !sheet[0]?.includes(title));
    if (missing) return refuse(`表格中没有“${missing}”列`);
    const rows = recordsIn(sheet, titles);
    const failOrderNos = rows.flatMap((row) => {
      const reason = update(c.var, row, names);
      return reason ? [{ orderNo: row.orderNo ?? '', reason }] : [];
    });
    return ok({ failOrderNos }, `成功修改 ${rows.length - failOrderNos.length} 单，失败 ${failOrderNos.length} 单`);
  });
