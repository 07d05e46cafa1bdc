/*
 * Exercises the product calls as a client would: each test sends requests through the request
 * helpers or plain fetch, then reads the list, the single product, the orders or the change log
 * again to see what really changed. Most of the checks revolve around two products from the seeded
 * catalogue, one of its own and one from an upstream. Every test begins signed in as the owner; a
 * test that needs fewer rights signs in as somebody else halfway through.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import type { Product, UserProductLimit } from '@/api/product';
import { apiDelete, apiGet, apiPost, apiPut, type PageResult } from '@/utils/request';
import { sessionHeaders } from '@/utils/session';
import { freshPhone, signIn } from '../../test/app';

const root = '/quenta/qntProduct';
/** Of the first product, an own one; the second comes from an upstream. */
const [own, fromUpstream] = [10_482, 10_483];

// Signing in again matters because a test may end as the clerk, who lacks rights that the next one
// needs.
beforeEach(async () => {
  freshPhone();
  await signIn('owner');
});

/**
 * The page size of 999 is meant to bring all products in one page. The query is spread last, so a
 * test can ask for a smaller page.
 */
const list = async (query: object = {}) =>
  (await apiGet<PageResult<Product>>(`${root}/list`, { pageNo: 1, pageSize: 999, ...query })).result!;
const product = async (id: number) => (await apiGet<Product>(`${root}/findById`, { id })).result!;
/**
 * Reads the first record of the first page, which is the latest change because the log is sent
 * newest first.
 */
const lastChange = async (productId: number) =>
  (await apiPost<PageResult<Record<string, string>>>(`${root}/auditLogs`, { productId, pageNo: 1, pageSize: 20 })).result!.records[0]!;

test('a call in another form than its own changes nothing and says why', async () => {
  // Each entry holds the call, a body with one thing wrong, and the word that the refusal must
  // contain. Among the wrong things are an array where text is expected, '0' in place of 0, and 1
  // where the call wants another form.
  const wrong: [action: string, body: object, named: string][] = [
    ['batchOnOrOffShelf', { productIds: [own], hasShelf: 0 }, 'productIds'],
    ['batchOnOrOffShelf', { productIds: String(own), hasShelf: '0' }, 'hasShelf'],
    ['batchSetHasOver', { ids: String(own), hasOver: 1 }, 'hasOver'],
    ['batchUpdateField', { ids: String(own), fieldName: 'has_shuahuo', fieldValue: '1' }, 'ids'],
    ['batchUpdateField', { ids: [own], fieldName: 'has_shelf=0;', fieldValue: '1' }, 'has_shelf=0;'],
    ['batchUpdateField', { ids: [own], fieldName: 'report_hidden_fields', fieldValue: 'price,password' }, 'report_hidden_fields'],
    ['batchSetBlackWechatList', { idList: String(own), blackWechatList: 'x' }, 'idList'],
  ];
  const before = await product(own);
  for (const [action, body, named] of wrong) {
    const reply = await apiPost(`${root}/${action}`, body);
    expect(reply, action).toMatchObject({ success: false, message: expect.stringContaining(named) as string });
  }
  // Compares the whole product, so a call that was refused after changing some field would show up
  // here too.
  expect(await product(own)).toEqual(before);
  // No sort order of this name is in the table of the list, so the request is refused instead of
  // falling back to the usual order.
  expect(await apiGet(`${root}/list`, { sortWay: 'a.name desc' })).toMatchObject({ success: false });
});

test('a change shows in the list, in its texts and in the change log', async () => {
  // Both ids travel as one text with a comma, the form that this call takes. The product starts on
  // the shelf, so taking it down is a real change to log.
  await apiPost(`${root}/batchOnOrOffShelf`, { productIds: `${own},${fromUpstream}`, hasShelf: 0 });
  expect((await list({ id: own })).records).toMatchObject([{ hasShelf: 0, hasShelf_dictText: '已下架' }]);
  // changedFields is compared as JSON text, so the order of its keys and the Chinese labels for
  // before and after have to match exactly.
  expect(await lastChange(own)).toMatchObject({
    eventType: 'UPDATE',
    operatorName: '周岚',
    changedFields: '{"hasShelf":{"field_label":"上架状态","before":"已上架","after":"已下架"}}',
  });
  const shelf = (await list({ sortWay: 'a.has_shelf desc,a.gmt_create desc' })).records.map((one) => one.hasShelf);
  // Sorting a copy by shelf state must change nothing. This checks the first part of the order
  // only, not the creation times within each group.
  expect(shelf).toEqual([...shelf].sort((a, b) => Number(b) - Number(a)));
});

test('a discount and a quota of one customer live apart', async () => {
  const limits = async () =>
    (await apiGet<PageResult<UserProductLimit>>('/quenta/userProductLimitConfig/list', { productId: own })).result!.records;
  // Sends the quotas of customers along with that of the product itself, so each use also sets the
  // product's total to 9,000.
  const saveQuotas = (items: object[]) =>
    apiPost('/quenta/userProductLimitConfig/batchSaveLimit', { productId: own, totalLimitMoney: 9000, items });
  await saveQuotas([{ userId: 7, limitAmount: 300 }]);
  await apiPost(`${root}/saveDiscountSetting`, {
    productId: own,
    refundCalWay: 1,
    hasUpdateDiscount: 0,
    roleDiscounts: [{ roleId: '2', roleName: '代理', discount: '0.5' }],
    userDiscounts: [{ userId: 7, discount: 0.8 }],
  });
  // The discount was saved after the quota and both stand in one row: neither call wiped what the
  // other had written. The user id was sent as a number and comes back as text.
  expect(await limits()).toMatchObject([{ userId: '7', discount: 0.8, limitAmount: 300 }]);
  // The total comes from the quota call. The discount call named none for the product itself,
  // which leaves null, while '0.5' for role 2 comes back as the number 0.5 in agentDiscount.
  expect(await product(own)).toMatchObject({ totalLimitMoney: 9000, discount: null, agentDiscount: 0.5 });
  // An empty list takes the customer's quota away. The row has to stay, because it still carries
  // the discount.
  await saveQuotas([]);
  expect(await limits()).toMatchObject([{ userId: '7', discount: 0.8, limitAmount: null }]);
});

test('the link to the channel needs a right of its own', async () => {
  const current = await product(fromUpstream);
  // Repeats the current values for most fields; inDiscount is set to 0.7.
  const body = {
    id: fromUpstream,
    upperConfigId: current.upperConfigId,
    upperReportUrl: current.upperReportUrl,
    inDiscount: 0.7,
    hasValidUpperLimit: current.hasValidUpperLimit,
    hasFollowUpperExtendField: current.hasFollowUpperExtendField,
    hasCloseAutoPush: current.hasCloseAutoPush,
    hasCloseAutoRefund: current.hasCloseAutoRefund,
    hasAutoSyncUpperLink: true,
    hasExtendUpperBuyLink: 0,
  };
  // The owner may also move the product to another channel. The account checked next wasn't in the
  // request; it follows from the chosen channel.
  expect(await apiPut(`${root}/updateUpperInfo`, { ...body, upperConfigId: '5' })).toMatchObject({ success: true });
  expect(await product(fromUpstream)).toMatchObject({ inDiscount: 0.7, upperReportAccount: 'vk_report05' });
  await signIn('clerk');
  // The same kind of request is turned down for the clerk with code 510, so the refusal comes from
  // the missing right and not from the form of the body.
  expect(await apiPut(`${root}/updateUpperInfo`, body, { silentError: true })).toMatchObject({ success: false, code: 510 });
});

describe('deleting', () => {
  // Only the total is of interest, so one record per page is enough.
  const ordersOf = async (productIds: string) =>
    (await apiPost<PageResult<unknown>>('/quenta/qntOrder/list', { productIds, pageSize: 1 })).result!.total;

  test('takes the orders along only when told to', async () => {
    const [kept, taken] = [await ordersOf(`${own}`), await ordersOf(`${fromUpstream}`)];
    // Both products need orders to begin with; otherwise the counts after deleting would prove
    // nothing.
    expect(Math.min(kept, taken)).toBeGreaterThan(0);
    // The first product goes through the single call and keeps its orders, the second through the
    // batch call and loses them, so both calls and both choices are covered.
    await apiDelete(`${root}/delete?id=${own}&deleteOrders=0`);
    await apiDelete(`${root}/deleteBatch?ids=${fromUpstream}&deleteOrders=1`);
    expect((await list()).records.map(({ id }) => id)).not.toContain(own);
    // The orders of the deleted product can still be found by its id, in the same number as
    // before.
    expect([await ordersOf(`${own}`), await ordersOf(`${fromUpstream}`)]).toEqual([kept, 0]);
  });

  test('is refused for a product with more than 3000 orders', async () => {
    // The catalogue gives one product 3,260 archived orders, which puts it over the limit. It is
    // looked up by its count, so its id needn't be known here.
    const busiest = (await list()).records.find((one) => Number(one.orderTotalNum) > 3000)!;
    expect(await apiDelete(`${root}/delete?id=${busiest.id}&deleteOrders=0`)).toMatchObject({ success: false });
    expect(await product(Number(busiest.id))).toMatchObject({ name: busiest.name });
  });
});

test('orders that came meanwhile stop a change by condition', async () => {
  const queryParams = { productIds: String(own) };
  // The total that the client has seen is sent along with the change, and the server compares it
  // with what the condition matches now.
  const { total } = (await apiPost<PageResult<unknown>>('/quenta/qntOrder/list', queryParams)).result!;
  const change = (totalRecordCount: number) =>
    apiPost('/order/condition/updateOrderStatus', { queryParams, totalRecordCount, orderStatus: '2' });
  const followed = async () =>
    (await apiPost<PageResult<unknown>>('/quenta/qntOrder/list', { ...queryParams, orderStatuses: '2' })).result!.total;
  // One less than the real count stands for an order that came in after the client had counted.
  expect(await change(total - 1)).toMatchObject({ success: false });
  // Less than the total, not 0, because some orders may have had this status from the start.
  expect(await followed()).toBeLessThan(total);
  expect(await change(total)).toMatchObject({ success: true });
  expect(await followed()).toBe(total);
});

test('the template, filled in and sent back, makes products', async () => {
  // Uses fetch directly to send a form with a file. No content type is set: fetch has to write it
  // itself, together with the boundary between the parts.
  const upload = async (content: Blob | string, name: string) => {
    const body = new FormData();
    body.append('file', new File([content], name));
    const reply = await fetch(`/jeecg-boot${root}/importExcel`, { method: 'POST', body, headers: sessionHeaders() });
    return (await reply.json()) as { success: boolean; message: string };
  };
  // Asks without session headers, since the template is open to everybody. The version in the
  // query must not keep the route from matching.
  const template = await fetch('/jeecg-boot/templates/产品导入模板.xls?v=1');
  expect(await upload(await template.blob(), '产品.xls')).toMatchObject({ success: true });
  // The quoted comma belongs to the name and doesn't split the cell. The second record has text as
  // its quota; it has index 1, so the message speaks of row 3.
  expect(await upload('产品名,总额度\n"甲,乙",500\n丙,很多', '产品.xlsx')).toMatchObject({
    success: false,
    message: expect.stringContaining('第 3 行') as string,
  });
  // Content that would be accepted under the right name is refused for its ending alone.
  expect(await upload('产品名,总额度\n"甲,乙",500', '产品.pdf')).toMatchObject({ success: false });
  expect(await upload('产品名,总额度\n"甲,乙",500', '产品.xlsx')).toMatchObject({ success: true });
  // Two products made within the same second still come in this order, because new ones are put in
  // front and the sort keeps ties. The template's product in second place also shows that the
  // refused sheet added nothing, not even its good first row.
  expect((await list({ sortWay: 'a.gmt_create desc', pageSize: 2 })).records).toMatchObject([
    { name: '甲,乙', totalLimitMoney: 500, leftLimitMoney: 500 },
    { name: '苏打水 500ml*24 瓶' },
  ]);
});
