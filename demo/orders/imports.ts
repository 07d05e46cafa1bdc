/** Changes from spreadsheets: the states of parcels, and chosen columns of orders. */
import type { Order as OrderRecord } from '../../src/api/order.ts';
import { idList, needs, newArea, ok, refuse, text } from '../area.ts';
import type { Asker } from '../change-log.ts';
import { openCustomers } from '../customers/customers.ts';
import { dictItems } from '../dictionaries.ts';
import { download } from '../exports.ts';
import { claimParcels } from '../settlement/claims.ts';
import { readSheet, recordsIn } from '../sheets.ts';
import type { DataSet } from '../store.ts';
import { cellOf } from './export-columns.ts';
import { change } from './log.ts';
import type { Order } from './order.ts';
import { orders, ordersIn } from './orders.ts';
import { toRecords } from './record.ts';
import { sampleOrders } from './samples.ts';
import { countFault } from './skus.ts';
import { moveTo } from './status.ts';
import { settleFailures } from './upstream.ts';
import { setNumbers, setState, stateFault } from './waybills.ts';

/**
 * Reads uploaded spreadsheets and applies them to orders. The import of parcel states is all or
 * nothing: one faulty row refuses the sheet. The import of order columns goes row by row, so good
 * rows take effect and failed ones are listed in the answer. A table gives each column its title
 * and the way to read its cell, and the templates, the check of the title row and the update all
 * draw on it.
 */
interface Column {
  /** As an export has it: a corrected export can be imported. */
  title: string;
  /** The value as the order keeps it; undefined for one that isn't taken. */
  take: (value: string, data: DataSet) => string | number | undefined;
}

/**
 * Refuses negative amounts. The second check is there for "Infinity", which passes the first.
 */
const amount: Column['take'] = (value) => (Number(value) >= 0 && Number.isFinite(Number(value)) ? Number(value) : undefined);
/** A code, or its text. */
const coded =
  (code: string): Column['take'] =>
  (value, data) => {
    // Matches the code or its text, so a sheet may hold either.
    const item = dictItems(data, code).find((one) => one.value === value || one.text === value);
    // A whole number is kept as a number, any other code as text. Without a match the result is
    // undefined, which callers treat as a fault.
    return item && (Number.isSafeInteger(Number(item.value)) ? Number(item.value) : String(item.value));
  };

/** By the names under which the app chooses them. */
const columns = {
  discount: { title: '折扣', take: amount },
  orderStatus: { title: '状态', take: coded('query_can_update_order_status') },
  price: { title: '金额', take: amount },
  platPrice: { title: '后台金额', take: amount },
  requestAmount: { title: '请款金额', take: amount },
  mcount: { title: '件数', take: (value) => (/^[1-9]\d*$/.test(value) ? Number(value) : undefined) },
  trafficOrderNo: { title: '物流单号', take: (value) => value },
  taoGiftMoney: { title: '淘礼金', take: amount },
  settleStatus: { title: '平台结算状态', take: coded('settle_status') },
  inDiscount: { title: '成本折扣', take: amount },
  financialTag: { title: '财务标签', take: coded('financial_tag') },
  belongChannelBossId: { title: '所属渠道总', take: coded('all_channel_boss') },
  userId: { title: '账号', take: (value, data) => openCustomers(data).find((customer) => customer.account === value)?.id },
} satisfies Partial<Record<keyof Order, Column>>;

type ColumnName = keyof typeof columns;
type Row = Partial<Record<ColumnName | 'orderNo', string>>;
/**
 * The names come from the request, so only the table's own keys count and nothing inherited.
 */
const isColumn = (name: string): name is ColumnName => Object.hasOwn(columns, name);

/** Gives the order what its row says anew. Tells whether that was anything, or what is wrong. */
function update(asker: Asker, row: Row, names: readonly ColumnName[], before?: OrderRecord): boolean | string {
  const order = orders(asker.data).find((one) => one.orderNo === row.orderNo);
  // The record was made before the import began; a row whose order number matched nothing then has
  // none.
  if (!order || !before) return '订单不存在';
  const values: Partial<Record<ColumnName, string | number>> = {};
  for (const name of names) {
    const { title, take } = columns[name];
    // Compared with the record from before the import, not with the order as it stands. If two
    // rows name the same order, a cell left as exported in the second doesn't undo what the first
    // changed.
    const cell = text(row[name]);
    // Neither an empty cell nor one that stands as it was exported asks for a change.
    if (cell === '' || cell === text(cellOf(title, before, 0))) continue;
    const value = take(cell, asker.data);
    if (value === undefined) return `${title}“${cell}”有误`;
    values[name] = value;
  }
  // false means that there was nothing to do; such a row counts neither as changed nor as failed.
  if (Object.keys(values).length === 0) return false;
  // Status and waybill numbers have their own ways of being written; the other columns go into one
  // change.
  const { orderStatus, trafficOrderNo, ...others } = values;
  // An order in status 10 can't leave it by an import, and reaching it needs the same permission
  // as in the form.
  if (order.orderStatus === 10 && orderStatus !== undefined && orderStatus !== 10) return '已返款订单不能改为其他状态';
  if (orderStatus === 10 && order.orderStatus !== 10 && !asker.user.permissions.has('order:confirmRefund')) return '没有权限将订单改为已返款';
  const fault = others.mcount !== undefined && countFault(asker.data, [order], others.mcount);
  // The last check before the first write, so a refused row leaves its order as it was.
  if (fault) return fault;
  if (orderStatus !== undefined && orderStatus !== order.orderStatus) moveTo(asker, [order], Number(orderStatus), '导入修改');
  if (trafficOrderNo !== undefined) setNumbers(asker, order, String(trafficOrderNo), '导入修改');
  change(asker, [order], others as Partial<Order>, '导入修改');
  // Follows the change of customer and reads the numbers from the order, so it sees both as they
  // are now.
  if (others.userId !== undefined) claimParcels(asker.data, idList(order.trafficOrderNo));
  settleFailures(asker, [order]);
  return true;
}

/**
 * Gives the rows or a finished refusal; callers tell them apart with instanceof Response.
 */
async function sheetFrom(file: unknown): Promise<string[][] | Response> {
  if (!(file instanceof File) || !/\.xlsx?$/i.test(file.name)) return refuse('请上传 xls 或 xlsx 文件');
  return (await readSheet(file)) ?? refuse('无法读取文件，请使用导入模板');
}

/**
 * The second row shows a sample order number above empty cells. Since an empty cell asks for
 * nothing, the template sent back as it is changes no order.
 */
const updateTemplate = (names: readonly ColumnName[]): Response =>
  download('订单修改模板.xlsx', [['订单号', ...names.map((name) => columns[name].title)], [sampleOrders.reportable, ...names.map(() => '')]]);
const allColumns = Object.keys(columns).filter(isColumn);

/** Open to everybody, as on a host for static files. */
export const orderTemplates = newArea()
  .get('/templates/订单修改模板.xlsx', () => updateTemplate(allColumns.filter((name) => name !== 'settleStatus')))
  .get('/templates/订单修改模板2.xlsx', () => updateTemplate(allColumns));

/**
 * Maps titles to fields. The template takes its title row from the same keys, so the two can't
 * drift apart.
 */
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
    // Looks everything up before anything is written. One waybill number can lead to several
    // orders.
    const wanted = rows.map((row) => ({ ...row, state: readState(text(row.trafficStatus), c.var.data), orders: ordersIn(c.var.data, text(row.trafficOrderNo)) }));
    // Names the first thing wrong with a row; stateFault is asked only once the state and the
    // orders are known.
    const faults = wanted.map(({ state, orders, trafficOrderNo }) =>
      state === undefined ? '物流状态不存在' : orders.length === 0 ? '物流单号不存在' : stateFault(c.var.data, orders, text(state), text(trafficOrderNo)),
    );
    const wrong = faults.findIndex(Boolean);
    // Index 0 is row 2 of the sheet, below the titles.
    if (wrong >= 0) return refuse(`第 ${wrong + 2} 行有误：${faults[wrong]}`);
    // Reached only when no row has a fault. Each order that shares the number gets the state.
    for (const row of wanted) for (const order of row.orders) setState(c.var, order, text(row.state), '导入物流状态', text(row.trafficOrderNo));
    return ok(null, `成功导入 ${rows.length} 条物流状态`);
  })
  .post('/order/importExcel', needs('order:importUpdate'), async (c) => {
    const { data, params } = c.var;
    const { file, updateColumns } = params;
    const names = idList(updateColumns);
    if (names.length === 0) return refuse('请选择修改字段');
    // One unknown column refuses the whole import before the file is read, and the check also
    // narrows the names to those of the table.
    if (!names.every(isColumn)) return refuse(`不支持修改的字段：${names.filter((name) => !isColumn(name)).join('、')}`);
    const sheet = await sheetFrom(file);
    if (sheet instanceof Response) return sheet;
    const titles = Object.fromEntries([['订单号', 'orderNo'], ...names.map((name) => [columns[name].title, name])]) as Record<string, ColumnName | 'orderNo'>;
    // The first row holds the titles. In an empty sheet there is none, so the order number is
    // reported as missing.
    const missing = Object.keys(titles).find((title) => !sheet[0]?.includes(title));
    if (missing) return refuse(`表格中没有“${missing}”列`);
    const rows = recordsIn(sheet, titles);
    const wanted = new Set(rows.map(({ orderNo }) => orderNo));
    // All records are made before the first row is applied, and only for orders that the sheet
    // names.
    const before = new Map(toRecords(data, orders(data).filter(({ orderNo }) => wanted.has(orderNo))).map((record) => [record.orderNo, record]));
    // Rows are applied in turn, so a later row for the same order finds the earlier one already
    // written.
    const outcomes = rows.map((row) => ({ orderNo: row.orderNo ?? '', reason: update(c.var, row, names, before.get(row.orderNo)) }));
    const failOrderNos = outcomes.filter(({ reason }) => typeof reason === 'string');
    // Of five rows with three changed, one faulty and one untouched, the message counts three and
    // one.
    return ok({ failOrderNos }, `成功修改 ${outcomes.filter(({ reason }) => reason === true).length} 单，失败 ${failOrderNos.length} 单`);
  });
