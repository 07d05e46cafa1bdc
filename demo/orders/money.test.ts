/*
 * Drives the money side of orders through the API as the owner: auditing and paying refunds,
 * choosing bank cards, exporting, importing and the AI audit. Each test looks up named sample
 * orders, posts to the endpoints, then reads the orders or the newest export back and compares.
 * The steps within a test build on each other, because a call that succeeds changes what the next
 * one meets; moving one changes the expected results.
 */
import { beforeEach, expect, test } from 'vitest';
import { listOrders, type Order } from '@/api/order';
import { apiGet, apiPost, type PageResult } from '@/utils/request';
import { today } from '@/utils/format';
import { sessionHeaders } from '@/utils/session';
import { freshPhone, signIn } from '../../test/app';
import { sampleOrders, type SampleOrder } from './samples';

beforeEach(async () => {
  freshPhone();
  await signIn('owner');
});

/**
 * The query is spread last and may override the paging. The large page size is there to get all
 * matches in one answer, as the sums below need.
 */
const find = async (query: object): Promise<Order[]> => ((await listOrders({ pageNo: 1, pageSize: 5000, ...query })).result as PageResult<Order>).records;
/**
 * The non-null mark hides a miss: if the sample is not found, the failure shows up later, where
 * the order is used.
 */
const sample = async (name: SampleOrder): Promise<Order> => (await find({ orderNos: sampleOrders[name] }))[0]!;
/**
 * Adds first and rounds once, so that float noise cannot break a comparison of sums.
 */
const cents = (values: readonly number[]) => Math.round(values.reduce((sum, value) => sum + value, 0) * 100) / 100;

/** The newest export as rows of texts. */
async function lastExport(): Promise<string[][]> {
  const list = async () => (await apiGet<PageResult<{ id: string; status: number }>>('/sys/sysExport/list', { pageNo: 1, pageSize: 20 })).result!;
  // The export must show status 1 before its file is fetched. Each call of list asks the server
  // anew.
  expect((await list()).records[0]!.status).toBe(1);
  const { id } = (await list()).records[0]!;
  const file = await fetch(`/jeecg-boot/sys/sysExport/downloadFile?id=${id}&proxy=1`, { headers: sessionHeaders() });
  const bytes = await file.arrayBuffer();
  // Behind its name in the archive, whose header tells how long it is.
  const name = 'xl/worksheets/sheet1.xml';
  // A local file header in a zip archive has 30 fixed bytes before the name. Decoding as latin1
  // gives one character per byte, so the text index is also the byte offset. The first hit is the
  // local header, since the central directory stands at the end.
  const header = new TextDecoder('latin1').decode(bytes).indexOf(name) - 30;
  // Counts on the header having no extra field, as the data would otherwise begin later.
  const start = header + 30 + name.length;
  // Offset 18 of the header holds the compressed size as a little-endian 32-bit number, hence the
  // true.
  const sheet = new Blob([bytes.slice(start, start + new DataView(bytes).getUint32(header + 18, true))]);
  // Zip entries hold bare deflate data without the zlib wrapper, so plain deflate would reject
  // them.
  const text = await new Response(sheet.stream().pipeThrough(new DecompressionStream('deflate-raw'))).text();
  const rows = [...text.matchAll(/<row>(.*?)<\/row>/gs)];
  // Takes the text of each t or v element in order. A cell written without either would shift
  // those after it to the left, and escaped characters stay escaped.
  return rows.map(([, row]) => [...row!.matchAll(/<(?:t|v)>(.*?)<\/(?:t|v)>/gs)].map(([, value]) => value!));
}

// The order refundAsked goes through refused calls, an approval for a far day, an approval for
// today and the payment; each stage checks who can be paid.
test('a refund is audited in one sense only, and paid once, never before its day', async () => {
  const { id } = await sample('refundAsked');
  // The defaults are a plain approval due today; each call overrides just what it is about.
  const audit = (more: object) =>
    apiPost('/quenta/qntRefundOrder/auditRefund', {
      idList: [id],
      auditRefundIds: String(id),
      auditStatus: '1',
      note: '',
      afterPayment: false,
      estimatePaymentTime: today(),
      hasConfirmRefund: '0',
      auditRefundPayWay: '1',
      auditActionDate: '2026-12-01 12:00:00',
      refundNote: '',
      recordCount: 1,
      userBankInfos: [],
      ...more,
    });
  // Refusing a refund and confirming its payment in one call contradict each other.
  expect(await audit({ auditStatus: '2', note: '不符', estimatePaymentTime: null, hasConfirmRefund: '1' })).toMatchObject({ success: false });
  // So do paying later and confirming the payment now. Neither call may change the order, which
  // the later approvals still need.
  expect(await audit({ afterPayment: true, hasConfirmRefund: '1' })).toMatchObject({ success: false });
  const ids = [id, (await sample('refunded')).id, (await sample('financeApproved')).id];
  const payable = async () => (await apiPost<Order[]>('/order/condition/queryBatchRefundCandidates', { idList: ids })).result!.map((order) => String(order.id));
  const payees = async () => (await apiPost<object[]>('/quenta/qntUserBankInfo/listSelectionByOrderParams', { exportType: '3', groupWay: '0', idList: [id] })).result;
  // The approval succeeds, but its payment day is far off, so the order must not be payable yet.
  expect(await audit({ afterPayment: true, estimatePaymentTime: '2999-12-31' })).toMatchObject({ success: true });
  // Of the three orders just financeApproved is left: refunded has been paid already and
  // refundAsked is not due. That is why its own list of payees is empty.
  expect([(await payable()).length, await payees()]).toEqual([1, []]);
  const sheet = await apiPost('/order/exportXlsByEasy', { selections: String(id), exportType: 2, inclusions: '订单号', imgType: 2 });
  expect(sheet).toMatchObject({ success: false, message: '没有需要打款的客户' });
  // The same order can be approved again while unpaid, and the new day replaces the far one.
  expect(await audit({})).toMatchObject({ success: true });
  // The day was sent without a time and comes back as midnight.
  expect(await sample('refundAsked')).toMatchObject({ orderStatus: 9, estimatePaymentTime: `${today()} 00:00:00` });
  expect(await payees()).toHaveLength(1);

  const candidates = await payable();
  // Now refundAsked has joined financeApproved; refunded stays out.
  expect(candidates).toHaveLength(2);
  const pay = () =>
    apiPost('/quenta/qntRefundOrder/batchConfirmRefund', {
      orderIds: candidates.join(','),
      totalRecordCount: 2,
      status: '10',
      refundPayWay: '2',
      refundNote: '十二月',
      actionDate: '2026-12-02 09:00:00',
      hasNeedInvoice: 0,
      businessPayType: 1,
      invoiceAddTaxRate: 1,
      queryParams: { idList: candidates },
      userBankInfos: [],
    });
  expect(await pay()).toMatchObject({ success: true });
  // The time of payment is the actionDate sent, not the time of the call.
  expect(await sample('financeApproved')).toMatchObject({ orderStatus: 10, confirmRefundTime: '2026-12-02 09:00:00', refundPayWay_dictText: '支付宝' });
  // Both orders are at 10 now, so the same request must not pay them a second time.
  expect(await pay()).toMatchObject({ success: false });
});

interface PayeeRow {
  id: string;
  refundMoney: number;
  options: { value: string; text: string }[];
  currentBankId: string;
}
/**
 * The empty idList is a default that a condition may replace, so payees can be asked for by filter
 * or by id.
 */
const payeesOf = async (condition: object) =>
  (await apiPost<PayeeRow[]>('/quenta/qntUserBankInfo/listSelectionByOrderParams', { exportType: '3', idList: [], ...condition })).result!;
const saveCards = (forms: object[]) => apiPost('/quenta/qntUserBankInfo/updateUserSelectBank', { forms, condition: {} });
/**
 * merge can override the grouping flags but not what stands after it. Each refundMoney is sent as
 * 0 while the tests expect real amounts in the sheet, so the sums cannot come from the form.
 */
const bankSheet = (query: object, forms: readonly PayeeRow[], merge: object) =>
  apiPost('/order/exportXlsByEasy', {
    ...query,
    exportType: 3,
    hasUserMerge: 1,
    hasProductGroup: 0,
    hasCompanyGroup: 0,
    hasCompanySplitExcel: 0,
    ...merge,
    adminBankIds: ['0', '1', '3', '0', '0', '0', '0'],
    userBankSelections: forms.map(({ id, currentBankId }) => ({ id, currentBankId, label: '', refundMoney: 0 })),
    inclusions: '订单号',
    imgType: 2,
  });

test('payees get what their approved orders say, on the card that was looked at', async () => {
  const query = { orderStatuses: '9,24,6' };
  // The query also asks for status 6, but what is owed counts 9 and 24 alone: refunds not yet
  // approved must add nothing to the payees.
  const owed = cents((await find({ orderStatuses: '9,24' })).map((order) => Number(order.publicRefundMoney)));
  const rows = await payeesOf({ ...query, groupWay: '2', productIds: '' });
  expect(cents(rows.map((row) => row.refundMoney))).toBe(owed);

  // Picks the last card of each payee; one without cards gets an empty id.
  const forms = rows.map((row) => ({ ...row, currentBankId: row.options.at(-1)?.value ?? '' }));
  const sheet = () => bankSheet(query, forms, { hasCompanyGroup: 1 });
  // Refused because the cards in the form have not been saved yet. The same call succeeds after
  // saveCards.
  expect(await sheet()).toMatchObject({ success: false });
  // A card id that is not accepted for these payees fails the whole save.
  expect(await saveCards(forms.map((row) => ({ ...row, currentBankId: '1' })))).toMatchObject({ success: false });
  expect(await saveCards(forms)).toMatchObject({ success: true });
  expect(await sheet()).toMatchObject({ success: true });
  // The first row holds the titles. The fourth column is the money, summed below.
  const [, ...paid] = await lastExport();
  expect(cents(paid.map((row) => Number(row.at(3))))).toBe(owed);
});

test('two payments of one customer go to two cards, merged or not', async () => {
  const passed = await find({ orderStatuses: '9' });
  // The second order must have another product than the first, so that one customer ends up with
  // two payments.
  const query = { idList: [passed[0]!.id, passed.find(({ productId }) => productId !== passed[0]!.productId)!.id] };
  // Both orders are given to the same user, since the samples may belong to different customers.
  expect(await apiPost('/quenta/qntOrder/batchUpdateUserId', { ids: query.idList, userId: '2' })).toMatchObject({ success: true });
  const rows = await payeesOf({ ...query, groupWay: '1' });
  // The first payment takes the first card and the second takes the next, so the customer needs at
  // least two.
  const forms = rows.map((row, place) => ({ ...row, currentBankId: row.options[place]!.value }));
  await saveCards(forms);
  // Reads the saved choice back. Comparing with all options of the first row also means that the
  // customer has exactly as many cards as payments.
  expect((await payeesOf({ ...query, groupWay: '1' })).map(({ currentBankId }) => currentBankId)).toEqual(rows[0]!.options.map(({ value }) => value));
  // Merging by customer must not join the two payments, because they go to different cards.
  for (const hasUserMerge of [1, 0]) {
    expect(await bankSheet(query, forms, { hasUserMerge, hasProductGroup: 1 })).toMatchObject({ success: true });
    const [, ...paid] = await lastExport();
    // The second word of an option's text is compared with the last four characters of the card
    // number in the sheet.
    const seen = forms.map(({ options, refundMoney }, place) => [options[place]!.text.split(' ')[1], refundMoney]);
    expect(paid.map(([, , card, money]) => [card!.slice(-4), Number(money)])).toEqual(seen);
  }
});

test('an export holds the columns that were chosen, for the orders that were asked for', async () => {
  const numbers = [sampleOrders.lost, sampleOrders.refunded];
  const body = { orderNos: numbers.join(','), inclusions: '序号,订单号,状态', imgType: 2, exportSuffixFormat: 'xlsx', fileName: '对账' };
  // An unknown column refuses the export instead of being left out.
  expect(await apiPost('/order/exportXlsByEasy', { ...body, inclusions: '密码' })).toMatchObject({ success: false });
  const ids = [(await sample('lost')).id, (await sample('refunded')).id];
  const titles = ['序号', '订单号', '状态'];
  const both = [titles, ['1', sampleOrders.lost, '已丢单'], ['2', sampleOrders.refunded, '已返款']];
  // Orders can be named by number or by id with the same result. When both are empty the sheet
  // holds its titles alone, not all orders.
  for (const [named, rows] of [[{}, both], [{ orderNos: '', selections: ids.join() }, both], [{ orderNos: '', selections: '' }, [titles]]] as const) {
    await apiPost('/order/exportXlsByEasy', { ...body, ...named });
    expect(await lastExport()).toEqual(rows);
  }
});

/**
 * Sends plain comma-separated text under a spreadsheet name with a capital ending. FormData lets
 * fetch set the multipart boundary itself. The result is null when there is nothing to report per
 * order.
 */
async function upload(path: string, content: string, updateColumns = '') {
  const body = new FormData();
  body.append('file', new File([content], '订单.XLSX'));
  body.append('updateColumns', updateColumns);
  const reply = await fetch(`/jeecg-boot${path}`, { method: 'POST', body, headers: sessionHeaders() });
  return (await reply.json()) as { success: boolean; message: string; result: { failOrderNos: object[] } | null };
}

test('a spreadsheet changes the chosen columns and names the orders that it could not change', async () => {
  const { reportable, refundAsked, refunded } = sampleOrders;
  const sheet = `订单号,金额,状态,备注\n${reportable},188,已丢单,x\n${refundAsked},很多,已跟单,x\n${refunded},5,已跟单,x\n1,5,已跟单,x`;
  // Rows are judged one by one: the first is applied although the other three fail, each for its
  // own reason. The column for notes is in the sheet but not among the chosen ones.
  expect((await upload('/order/importExcel', sheet, 'price,orderStatus')).result!.failOrderNos).toEqual([
    { orderNo: refundAsked, reason: '金额“很多”有误' },
    { orderNo: refunded, reason: '已返款订单不能改为其他状态' },
    { orderNo: '1', reason: '订单不存在' },
  ]);
  // The lost state has code 3, and the note stays empty because its column was not chosen.
  expect(await sample('reportable')).toMatchObject({ price: 188, orderStatus: 3, note: '' });

  const states = '物流单号,物流状态\nSF13902855003021,已签收';
  expect(await upload('/quenta/qntOrderTrafficNo/importExcel', states)).toMatchObject({ success: true });
  expect(await sample('partialKit')).toMatchObject({ combinedTrafficStatus: 3 });
  // The first line alone would do.
  const undone = '物流单号,物流状态\nSF13902855003021,运输中\nSF1390285500302,运输中';
  expect(await upload('/quenta/qntOrderTrafficNo/importExcel', undone)).toMatchObject({ success: false, message: expect.stringContaining('第 3 行') as string });
  expect(await sample('partialKit')).toMatchObject({ combinedTrafficStatus: 3 });
});

test('an export can be corrected and imported: what was not corrected stays', async () => {
  const query = { orderNos: Object.values(sampleOrders).join() };
  // The order number comes first because rows are matched by it; the other 13 titles stand in the
  // same order as the fields below.
  const titles = ['订单号', '折扣', '状态', '金额', '后台金额', '请款金额', '件数', '物流单号', '淘礼金', '平台结算状态', '成本折扣', '财务标签', '所属渠道总', '账号'];
  const fields = 'discount,orderStatus,price,platPrice,requestAmount,mcount,trafficOrderNo,taoGiftMoney,settleStatus,inDiscount,financialTag,belongChannelBossId,userId';
  await apiPost('/order/exportXlsByEasy', { ...query, inclusions: titles.join(), imgType: 2 });
  const sheet = await lastExport();
  const before = await find(query);
  // Each cell is quoted, since several parcel numbers in one cell are joined by commas.
  const importRows = (rows: readonly string[][], columns = fields) => upload('/order/importExcel', rows.map((row) => row.map((cell) => `"${cell}"`).join()).join('\n'), columns);
  // Imitates the float noise of a spreadsheet program: 12.5 is filled up with zeros to 17
  // characters and gets a 1 behind. Whole numbers do not match and stay as they are.
  const resaved = sheet.map((row) => row.map((cell) => (/^\d+\.\d+$/.test(cell) ? `${cell.padEnd(17, '0')}1` : cell)));
  // Neither version may count as a change, so both report 0 changed and 0 failed.
  for (const rows of [sheet, resaved]) expect(await importRows(rows)).toMatchObject({ message: '成功修改 0 单，失败 0 单' });
  expect(await find(query)).toEqual(before);

  // An entry without its fourth part must be refused. An empty object there means accepted without
  // a check of single fields, as for the empty cells, which change nothing.
  const cells: [name: SampleOrder, title: string, cell: string, after?: object][] = [
    ['wrongAmount', '金额', '199', { price: 199, failProcessStatus: 0 }],
    ['refunded', '金额', '', {}],
    ['partialKit', '物流单号', '', {}],
    ['financeApproved', '财务标签', '公司垫付', { financialTag: 2 }],
    ['own', '账号', '13800000000'],
    ['fullKit', '件数', '0'],
    ['problemParcel', '成本折扣', '-1'],
  ];
  // Changes the rows of sheet in place; title and order number together find the cell.
  for (const [name, title, cell] of cells) sheet.find(([orderNo]) => orderNo === sampleOrders[name])![titles.indexOf(title)] = cell;
  const reply = await importRows(sheet);
  // Two rows bring a change and three are refused. The two emptied cells count as neither.
  expect(reply.message).toBe('成功修改 2 单，失败 3 单');
  expect(reply.result!.failOrderNos).toHaveLength(3);
  const now = await find(query);
  // Compares by position, so both searches must return the orders in the same order.
  const changed = now.filter((order, index) => JSON.stringify(order) !== JSON.stringify(before[index])).map(({ orderNo }) => orderNo);
  // The result is sorted by number, so the expected pair must be written in that order too.
  expect(changed.sort()).toEqual([sampleOrders.wrongAmount, sampleOrders.financeApproved]);
  for (const [name, , , after] of cells) expect(now.find(({ orderNo }) => orderNo === sampleOrders[name]), name).toMatchObject(after ?? {});
  // The refund follows from other fields and cannot be imported; the refusal names the field.
  expect(await importRows(sheet, 'refundMoney')).toMatchObject({ success: false, message: '不支持修改的字段：refundMoney' });
});

test('the AI goes through the orders from poll to poll; a corrected result passes its order', async () => {
  // Promise.all keeps the order of the names, and the failures are later expected in that order.
  const orders = await Promise.all((['reportable', 'wrongAmount', 'missingImage', 'lost'] as const).map(sample));
  interface Task {
    taskId: string;
    status: string;
    fail: number;
    failDetails: { orderNo: string }[];
  }
  const start = () =>
    apiPost<Task>('/quenta/aiAudit/batchAudit', {
      orderIds: orders.map(({ id }) => id),
      forceAudit: false,
      auditConditions: ['ORDER_NO', 'AMOUNT'],
      extractOptions: [],
      auditRemarkCondition: '',
    });
  const { taskId, status } = (await start()).result!;
  expect(status).toBe('QUEUED');
  // While the first task is unfinished, the same orders cannot be started again.
  expect(await start()).toMatchObject({ success: false });
  const seen: string[] = [];
  let task: Task;
  do {
    task = (await apiGet<Task>('/quenta/aiAudit/getAuditProgress', { taskId })).result!;
    // The cap of nine polls ends the loop if the task never completes, and the comparison below
    // then fails.
    seen.push(task.status);
  } while (task.status !== 'COMPLETED' && seen.length < 9);
  // The task moves on with the polls, so no waiting is needed: one queued, three running, then
  // completed.
  expect(seen).toEqual(['QUEUED', 'RUNNING', 'RUNNING', 'RUNNING', 'COMPLETED']);
  // The other two, lost among them, do not appear as failures.
  expect(task.failDetails.map(({ orderNo }) => orderNo)).toEqual([sampleOrders.wrongAmount, sampleOrders.missingImage]);
  const doubtful = await sample('wrongAmount');
  expect(doubtful).toMatchObject({ orderImgAiAuditStatus: 2, orderImgAiAuditFailReason: expect.stringContaining('金额') as string });

  const [result] = (await apiGet<{ id: string; orderNo: string }[]>('/quenta/aiImageParseResult/queryByOrderId', { orderId: doubtful.id, imgType: 0 })).result!;
  // Keeps the id and number of the parsed result and corrects the amounts to 219, the cause of the
  // failure.
  const fix = { id: result!.id, orderNo: result!.orderNo, amount: 219, actualAmount: 219, shoppingGold: null, shoppingGoldPrincipal: null, quantity: 1 };
  expect((await apiPost('/quenta/aiImageParseResult/updateAndRevalidate', { ...fix, auditConditions: ['ORDER_NO', 'AMOUNT'] })).result).toMatchObject({ passed: true });
  // Passing must also clear the old reason, not just set the status.
  expect(await sample('wrongAmount')).toMatchObject({ orderImgAiAuditStatus: 1, orderImgAiAuditFailReason: '' });
});
