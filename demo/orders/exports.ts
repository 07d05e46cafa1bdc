/** Order exports as tasks: columns, pictures, waybill numbers and payout sheets. */
import { idList, newArea, noRight, ok, refuse, text, type DemoEnv, type Params } from '../area.ts';
import { queueExport } from '../exports.ts';
import { maybe, oneOf, string, takes, type Form } from '../forms.ts';
import { pageOf } from '../list.ts';
import type { Sheet } from '../sheets.ts';
import { newId, seeded, type DataSet } from '../store.ts';
import { adminBanks, alipayOf, payeeOf } from './cards.ts';
import { cellOf, isExportColumn } from './export-columns.ts';
import { factsOf } from './facts.ts';
import { selectOrders, unknownFilter } from './filters.ts';
import type { Order } from './order.ts';
import { paymentId, paymentsOf, toBePaid } from './payouts.ts';
import { selectDeletedOrders } from './recycled.ts';
import { toRecords } from './record.ts';

/** What an export's body says besides the query. */
const optionNames = new Set([
  'exportType',
  'inclusions',
  'imgType',
  'exportDateFormat',
  'fileName',
  'exportSuffixFormat',
  'containLostOrder',
  'trafficNoTemplateType',
  'hasUserMerge',
  'hasProductGroup',
  'hasCompanyGroup',
  'hasCompanySplitExcel',
  'adminBankIds',
  'userBankSelections',
  'hasDelete',
]);

/**
 * What is left is taken as filters, and an unknown filter ends the export in queue. A new option
 * therefore has to be added to optionNames, or requests that carry it are refused.
 */
function queryIn(params: Params): Params {
  return Object.fromEntries(Object.entries(params).filter(([name]) => !optionNames.has(name)));
}

/**
 * Gives the rows with the titles as the first one, or a text that says why there is no sheet.
 * queue tells the two apart by their type alone.
 */
type Make = (data: DataSet, found: readonly Order[], options: Params) => Sheet | string;

/**
 * The columns follow the order in which the titles were asked for. One unknown title refuses the
 * whole export, before any record is built.
 */
const byColumns: Make = (data, found, { inclusions }) => {
  const titles = idList(inclusions);
  const unknown = titles.find((title) => !isExportColumn(title));
  if (unknown) return `不支持的导出字段：${unknown}`;
  return [titles, ...toRecords(data, found).map((order, index) => titles.map((title) => cellOf(title, order, index)))];
};

/** Merged by customer, and if wanted by product or company; else a line for each order. */
function paymentsIn(found: readonly Order[], { hasUserMerge, hasProductGroup, hasCompanyGroup }: Params) {
  // Only the number 1 switches an option on. Product goes before company when both are set, and
  // neither counts unless payments are merged by customer.
  const way = hasUserMerge !== 1 ? 'order' : hasProductGroup === 1 ? 'product' : hasCompanyGroup === 1 ? 'company' : 'user';
  return paymentsOf(toBePaid(found), way);
}

const nobodyToPay = '没有需要打款的客户';

/**
 * One row for each payment, with the Alipay account of the customer of its first order.
 */
const alipaySheet: Make = (data, found, options) => {
  const facts = factsOf(data);
  const rows = paymentsIn(found, options).map(({ first, money }) => {
    const { account, name } = alipayOf(facts.customer(first));
    return [account, name, money];
  });
  // Checked before the titles are added, since afterwards the sheet would never be empty.
  if (rows.length === 0) return nobodyToPay;
  return [['支付宝账号', '支付宝姓名', '金额'], ...rows];
};

/**
 * Checks the shape of the parameters, then the paying cards, then that the receiving cards are
 * still the ones confirmed, and only then builds rows. hasUserMerge and the grouping options stay
 * in the rest object, which paymentsIn needs.
 */
const bankSheet: Make = (data, found, { userBankSelections, adminBankIds, ...options }) => {
  const payers = Array.isArray(adminBankIds) && adminBankIds.length === 7 && adminBankIds.every((id) => typeof id === 'string') ? adminBankIds : undefined;
  if (!payers) return '参数 adminBankIds 应为 7 个 ID 文本';
  if (!Array.isArray(userBankSelections)) return '参数 userBankSelections 应为数组';
  // The id "0" passes without a card behind it.
  const unknownPayer = payers.find((id) => id !== '0' && !adminBanks(data).some((bank) => bank.id === id));
  if (unknownPayer) return `付款卡 ${unknownPayer} 不存在`;
  const facts = factsOf(data);
  // Maps a payment's id to the card that was shown for it. If an id is sent twice, the last entry
  // counts.
  const lookedAt = new Map((userBankSelections as Params[]).map(({ id, currentBankId }) => [text(id), text(currentBankId)]));
  // Cards were chosen by these payments, also where each order is paid by itself.
  const way = options.hasProductGroup === 1 ? 'product' : options.hasCompanyGroup === 1 ? 'company' : 'user';
  const payments = paymentsIn(found, options).map(({ first, money }) => {
    const { cards, chosen, chosenFor } = payeeOf(data, first.userId);
    const id = paymentId(first, way);
    // A card chosen for this very payment goes before the customer's general choice.
    const cardId = chosenFor.get(id) ?? chosen;
    return { first, money, isChosen: lookedAt.get(id) === cardId, card: cards.find((one) => one.id === cardId) };
  });
  // Nobody is paid to another card than the one that was looked at.
  if (!payments.every(({ isChosen }) => isChosen)) return '收款卡已变化，请重新确认';
  // every also holds for an empty list, so having no payments ends here and not in the message
  // about changed cards.
  if (payments.length === 0) return nobodyToPay;
  const rows = payments.map(({ first, money, card }) => {
    // The amount picks the paying card: 500 still takes the third id, 500.01 the second. When no
    // card has that id, the last column stays blank.
    const payer = adminBanks(data).find((bank) => bank.id === payers[money <= 500 ? 2 : 1]);
    const { realname, account } = facts.customer(first);
    return [card?.realName || realname || account, card?.bankName ?? '', card?.bankCardNumber ?? '', money, payer?.bankName ?? ''];
  });
  return [['收款人', '银行', '卡号', '金额', '付款卡'], ...rows];
};

/**
 * Template 3 lists distinct waybill numbers, 1 gives a row for each product and number, and 2
 * gives each product a column of its own. Any other value is refused.
 */
const waybillSheet: Make = (_, found, { trafficNoTemplateType: template }) => {
  // An order with two waybill numbers yields two pairs, both with its product.
  const parcels = found.flatMap((order) => idList(order.trafficOrderNo).map((number) => [order.productName, number] as const));
  if (template === 3) return [['物流单号'], ...[...new Set(parcels.map(([, number]) => number))].map((number) => [number])];
  if (template === 1) return [['产品', '物流单号'], ...parcels.map((row) => [...row])];
  if (template !== 2) return '参数 trafficNoTemplateType 应为 1、2、3';
  const columns = new Map<string, string[]>();
  // The map keeps products in the order they first turn up, and titles and cells both rely on that
  // order to stay aligned.
  for (const [product, number] of parcels) columns.set(product, [...(columns.get(product) ?? []), number]);
  // The 0 is there for an empty map, where Math.max would otherwise give -Infinity.
  const height = Math.max(0, ...[...columns.values()].map((numbers) => numbers.length));
  // Turns columns into rows. With numbers a1 and a2 for product A and b1 for B, the height is 2
  // and the rows are A B, a1 b1, a2 and a blank.
  return [[...columns.keys()], ...Array.from({ length: height }, (__, row) => [...columns.values()].map((numbers) => numbers[row] ?? ''))];
};

interface Kind {
  category: string;
  right?: string;
  make: Make;
}

/**
 * The keys are the values of exportType.
 */
const kinds: Readonly<Record<string, Kind>> = {
  1: { category: '订单导出', right: 'order:export', make: byColumns },
  2: { category: '支付宝打款', right: 'order:alipayBatch', make: alipaySheet },
  3: { category: '银行卡打款', right: 'ordercolumn:bankCardNumber', make: bankSheet },
  4: { category: '物流单号导出', make: waybillSheet },
};

/**
 * The position is the code that requests use: 1 is imgPath and 5 is guangGuangImg. Reordering the
 * list would export other pictures for the same code.
 */
const imageFields = ['imgPath', 'orderCompleteImg', 'finalPayImg', 'commentImg', 'guangGuangImg'] as const;

/**
 * The common path of all exports: right, file type, selection, sheet, task. Each step can end it
 * with a refusal, so a task is queued only for a finished sheet.
 */
function queue({ data, params, user }: DemoEnv['Variables'], { category, right, make }: Kind): Response {
  if (right && !user.permissions.has(right)) return noRight();
  const { fileName, exportSuffixFormat = 'xls', hasDelete } = params;
  if (!['xls', 'xlsx'].includes(text(exportSuffixFormat))) return refuse('参数 exportSuffixFormat 应为 "xls" 或 "xlsx"');
  // Both selections take the same filters; hasDelete only decides whether they run over the
  // recycle bin or the standing orders.
  const found = (hasDelete === 1 ? selectDeletedOrders : selectOrders)(data, queryIn(params));
  if ('unknown' in found) return unknownFilter(found);
  const sheet = make(data, found, params);
  if (typeof sheet === 'string') return refuse(sheet);
  return queueExport(data, category, sheet, { name: text(fileName), type: text(exportSuffixFormat) });
}

interface Preset {
  id: string;
  name: string;
  /** JSON of the titles. */
  content: string;
  classify: number;
}

const presets = seeded((): Preset[] => [
  { id: newId(), name: '对账用', content: JSON.stringify(['订单号', '产品', '金额', '返款额', '上级返款', '利润']), classify: 1 },
  { id: newId(), name: '发货用', content: JSON.stringify(['订单号', '产品', '件数', '物流单号']), classify: 1 },
]);

const titleList: Form = {
  name: '字段标题的 JSON 数组',
  // An empty array or a single unknown title fails, so a stored preset names only columns that an
  // export accepts.
  fits(value) {
    try {
      const titles: unknown = JSON.parse(String(value));
      return Array.isArray(titles) && titles.length > 0 && titles.every((title) => isExportColumn(String(title)));
    } catch {
      // Text that isn't JSON makes the parse throw, which counts as not fitting.
      return false;
    }
  },
};
const presetRoot = '/quenta/orderExportFieldStorage';

/**
 * A missing exportType counts as 1, the export by columns. The form admits only 1 to 4 otherwise,
 * so the lookup in kinds finds an entry.
 */
export const orderExports = newArea()
  .post('/order/exportXlsByEasy', takes({ exportType: maybe(oneOf(1, 2, 3, 4)), inclusions: string, imgType: oneOf(1, 2) }), (c) =>
    queue(c.var, kinds[Number(c.var.params.exportType ?? 1)]!),
  )
  .post('/quenta/qntOrder/exportImg', takes({ inclusions: string, imgType: oneOf(1) }), (c) =>
    queue(c.var, {
      category: '订单图片导出',
      make(_, found, { inclusions }) {
        // Code 1 becomes index 0. A code outside 1 to 5, or one that isn't a number, gives
        // undefined and is refused on the next line.
        const fields = idList(inclusions).map((code) => imageFields[Number(code) - 1]);
        if (fields.length === 0 || fields.includes(undefined)) return '参数 inclusions 应为图片类型 1 至 5';
        // Each picture has a row of its own, so an order number repeats when several pictures
        // belong to it.
        return [['订单号', '图片'], ...found.flatMap((order) => fields.flatMap((field) => idList(order[field!]).map((path) => [order.orderNo, path])))];
      },
    }),
  )
  .get(`${presetRoot}/list`, (c) => ok(pageOf(presets(c.var.data), c.var.params)))
  .post(`${presetRoot}/add`, takes({ name: string, content: titleList, classify: oneOf(1) }), (c) => {
    const { name, content } = c.var.params;
    if (!text(name) || text(name).length > 20) return refuse('预设名称应为 1 至 20 个字');
    if (presets(c.var.data).some((preset) => preset.name === text(name))) return refuse('预设名称已存在');
    // New presets go to the front of the list.
    presets(c.var.data).unshift({ id: newId(), name: text(name), content: String(content), classify: 1 });
    return ok(null, '保存成功');
  })
  .delete(`${presetRoot}/delete`, (c) => {
    const index = presets(c.var.data).findIndex((preset) => preset.id === text(c.var.params.id));
    // Needed before the splice, which would take -1 as the last preset and remove that one.
    if (index < 0) return refuse('预设不存在');
    presets(c.var.data).splice(index, 1);
    return ok(null, '删除成功');
  });
