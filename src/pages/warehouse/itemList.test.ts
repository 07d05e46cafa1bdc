/*
 * Drives the list of goods lines in a real browser, signed in as the owner, and checks both what
 * the screen tells and which requests leave for the server. show() swaps the list for made-up
 * lines: it opens the page, queues a reply with nextRequest and searches, so that the next list
 * request takes it. Replies queued this way wait for a request to their path, so each has to be
 * queued before the tap that sends the request. What was sent is read back with requests(), often
 * with expect.poll, since a request leaves some time after the tap.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { freshPhone, nextRequest, openApp, requests, signIn, startAt } from '../../../test/app';

const api = '/quenta/warehouse/barcode';
const open = () => openApp('/pages/warehouse/itemList', { as: 'owner' });
/**
 * Exact, because 查询 is also a part of 选中查询出的全部.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const cards = page.getByRole('article');
/**
 * A total of its own lets one record stand for a large result, such as 5001 lines.
 */
const answer = (records: object[], total = records.length) => ({ path: `${api}/itemList`, body: { success: true, result: { records, total } } });
/** A first page of the test's own in place of the server's. */
async function show(...reply: Parameters<typeof answer>): Promise<void> {
  await open();
  // The page's own first request has to be answered by now; otherwise it would take the reply
  // queued on the next line.
  await expect.element(cards.first()).toBeVisible();
  await nextRequest(answer(...reply));
  await button('查询').click();
}

test('the drawer and the search box make one query, for the list and for its export', async () => {
  await open();
  // The blanks around the number must be gone from the query, see below.
  await page.getByPlaceholder('物流单号（支持子单/前缀）').fill(' SF13902855 ');
  await button('查询').click();
  await button('筛选1').click();
  const drawer = page.getByRole('dialog', { name: '筛选入库明细' });
  await drawer.getByText('价格缺失').click();
  // Blanks alone come to nothing once trimmed, so goodsName must be missing from the query.
  await drawer.getByPlaceholder('商品名称关键字').fill('   ');
  await drawer.getByRole('button', { name: '确定' }).click();
  // The choice 价格缺失 has the value '1' and goes out as the number 1.
  const query = { barcodes: 'SF13902855', priceMissing: 1 };
  // The last request counts, since opening the page and searching have sent lists of their own.
  await expect.poll(async () => (await requests(`${api}/itemList`)).at(-1)?.body).toEqual({ ...query, pageNo: 1, pageSize: 20 });
  // The export is tapped only after the list has answered and its total is on screen.
  await expect.element(page.getByText(/^共 \d{1,2} 条明细$/)).toBeVisible();
  await button('导出').click();
  // The same query without its paging, and a single export.
  await expect.poll(async () => (await requests(`${api}/itemExport`)).map(({ body }) => body)).toEqual([query]);
});

// Blank numbers are dropped and the others trimmed: the first line has three orders, shows two of
// them and offers 全部 3. An empty list falls back to orderNo. Where only a count is known, the
// count is told.
test.each([
  [{ orderNos: ['A1', ' A2 ', '', 'A3'] }, '订单号 A1、A2', '全部 3'],
  [{ orderNos: [], orderNo: ' B1 ' }, '订单号 B1', '复制订单号'],
  [{ relatedOrderCount: 4 }, '关联订单 4 单', undefined],
])('orders of a line: %o', async (orders, text, action) => {
  await show([{ id: 1, goodsName: '保温杯', ...orders }]);
  await expect.element(page.getByRole('article', { name: '保温杯' })).toHaveTextContent(text);
  if (action) await expect.element(button(action)).toBeVisible();
});

test('problem details that do not come are no facts, and can be asked for again', async () => {
  // isProblem is what makes the card offer 问题详情.
  await show([{ id: 7, goodsName: '保温杯', barcode: 'SF7', isProblem: 1 }]);
  await nextRequest({ path: `${api}/itemProblem`, body: { success: false, message: '系统繁忙' } });
  await button('问题详情').click();
  const dialog = page.getByRole('dialog', { name: '问题详情' });
  await expect.element(dialog).toHaveTextContent('问题详情加载失败');
  await expect.element(dialog).not.toHaveTextContent('暂无问题凭证');
  await nextRequest({ path: `${api}/itemProblem`, body: { success: true, result: { count: 5, remark: '少一件', autoRemark: '少一件' } } });
  await dialog.getByRole('button', { name: '重试' }).click();
  // Remark and automatic remark are the same text and stand there once: 问题凭证 follows directly on
  // 少一件. The reply has no number of missing pieces, which reads as 0.
  await expect.element(dialog).toHaveTextContent(/SF7.*签收件数5少货件数0问题说明少一件问题凭证/);
});

test('sums that have not come are told as none, not as 0', async () => {
  freshPhone();
  await signIn('owner');
  // Queued before the page starts, so that its very first list fails and there are no earlier sums
  // to show. That is why this test can't use show().
  await nextRequest({ path: `${api}/itemList`, body: { success: false } });
  startAt('/pages/warehouse/itemList');
  await expect.element(button('重试')).toBeVisible();
  await expect.element(page.getByLabelText('合计')).toHaveTextContent('总单数-总商品数-');
  await button('重试').click();
  await expect.element(page.getByLabelText('合计')).toHaveTextContent('总单数5000');
});

test('the whole result can be selected up to 5000 lines', async () => {
  // One line more than itemBatchLimit allows.
  await show([{ id: 1, goodsName: '保温杯' }], 5001);
  await expect.element(page.getByText('共 5001 条明细')).toBeVisible();
  await button('批量确认结算价').click();
  await button('选中查询出的全部').click();
  await expect.element(page.getByText('单次全选最多 5000 条，请先缩小查询范围')).toBeVisible();
  // The limit is checked against the total of the list before any ids are asked for.
  expect(await requests(`${api}/itemIds`)).toHaveLength(0);

  // The prices of lines that the screen doesn't show are nobody's wish.
  await nextRequest({ path: `${api}/itemList`, status: 500 });
  // The failed search leaves the former lines on screen, while the filter already belongs to the
  // new query.
  await button('查询').click();
  await expect.element(page.getByText('加载失败，以下是之前的结果')).toBeVisible();
  await button('选中查询出的全部').click();
  await expect.element(page.getByText('列表加载失败，请重新查询')).toBeVisible();

  // Exactly 5000 passes, as only more than the limit is refused.
  await nextRequest(answer([{ id: 1, goodsName: '保温杯' }], 5000));
  await button('查询').click();
  await expect.element(page.getByText('共 5000 条明细')).toBeVisible();
  await nextRequest({ path: `${api}/itemIds`, body: { success: true, result: [1, 2, 3] } });
  await button('选中查询出的全部').click();
  await button('确认结算价（3）').click();
  // The ids came as numbers and go out as strings. They are named one by one with selectAll false,
  // although the whole result was chosen.
  await expect.poll(async () => (await requests(`${api}/settlePrice/groups`)).map(({ body }) => body)).toEqual([{ selectAll: false, itemIds: ['1', '2', '3'] }]);
});

test('a settle price goes to the server as its amount was shown, once; what is none stops at its field', async () => {
  await show([{ id: 7, goodsName: '保温杯' }]);
  // The first item has several prices, from 9 to 12, and must be filled in anew. The second has
  // one price, which is kept, and no componentGoodsId.
  const items = [
    { componentGoodsId: 5, componentBarcode: '69', goodsName: '保温杯', itemCount: 3, unitPrice: 12, minUnitPrice: 9, mixedPrice: true },
    { componentBarcode: '70', goodsName: '杯盖', itemCount: 2, unitPrice: 2.5 },
  ];
  // Twice, because the prices are asked for when the dialog opens and again on saving.
  await nextRequest({ path: `${api}/settlePrice/groups`, body: { success: true, result: [{ schemeGoodsId: 4, schemeGoodsName: '杯具', items }] }, times: 2 });
  await button('修改单价').click();
  const dialog = page.getByRole('dialog', { name: '批量确认结算价' });
  const price = dialog.getByRole('textbox', { name: '修改单价 保温杯' });
  const save = dialog.getByRole('button', { name: '保存', exact: true });
  await expect.element(dialog).toHaveTextContent('当前多价 9.000 ~ 12.000，请重新填写');
  // Prices have three decimals, so 0.0004 becomes 0.000 and counts as not filled in. 9999999.5 is
  // just above the highest price.
  for (const [typed, told] of [
    ['0.0004', '还有 1 个单品未填单价，全部填写后才能保存'],
    ['9999999.5', '单价不能超过 9999999 元'],
  ] as const) {
    await price.fill(typed);
    await save.click();
    await expect.element(page.getByText(told)).toBeVisible();
  }
  await price.fill('1.23456');
  // The price is rounded before it is multiplied: 1.235 × 3 + 2.5 × 2 = 8.705, shown as 8.71. With
  // 1.23456 it would come to 8.70.
  await expect.element(dialog).toHaveTextContent('确认后金额 8.71 元');
  const path = '/quenta/warehouse/settleConfirm/confirm';
  await nextRequest({ path, body: { success: true, result: { message: '已确认 2 条' } } });
  // The second tap must not send a second confirmation; the list of one body below proves it.
  await save.dblClick();
  await expect.element(dialog.getByText('已确认 2 条')).toBeVisible();
  // An item without a componentGoodsId is sent with null, not without the key.
  const entry = { schemeGoodsId: 4, componentGoodsId: null };
  expect((await requests(path)).map(({ body }) => body)).toEqual([
    {
      selectAll: false,
      itemIds: ['7'],
      prices: [
        { ...entry, componentGoodsId: 5, componentBarcode: '69', unitPrice: 1.235 },
        { ...entry, componentBarcode: '70', unitPrice: 2.5 },
      ],
    },
  ]);
});

test('a price that a colleague has confirmed meanwhile is shown, not undone; the own one stays', async () => {
  await show([{ id: 7, goodsName: '保温杯' }]);
  // Queues the prices of two items, two pieces each; only that of 杯盖 varies.
  const prices = (unitPrice: number, times = 1) => {
    const items = [['69', '保温杯', 12], ['70', '杯盖', unitPrice]].map(([componentBarcode, goodsName, price]) => ({ componentBarcode, goodsName, itemCount: 2, unitPrice: price }));
    return nextRequest({ path: `${api}/settlePrice/groups`, body: { success: true, result: [{ schemeGoodsId: 4, items }] }, times });
  };
  await prices(2.5);
  await button('修改单价').click();
  const dialog = page.getByRole('dialog');
  const save = dialog.getByRole('button', { name: '保存', exact: true });
  await dialog.getByRole('textbox', { name: '修改单价 保温杯' }).fill('11');
  // Once for the save that finds the change, once for the save that goes through.
  await prices(3, 2);
  await save.click();
  await expect.element(page.getByText('单价或件数已变化，请核对后再保存')).toBeVisible();
  // The own 11 and the colleague's 3: 11 × 2 + 3 × 2 = 28.
  await expect.element(dialog).toHaveTextContent('确认后金额 28.00 元');
  const path = '/quenta/warehouse/settleConfirm/confirm';
  // The first save has only compared prices; the user has to save again after seeing the new one.
  expect(await requests(path)).toEqual([]);
  await save.click();
  await expect.poll(async () => (await requests(path)).map(({ body }) => body)).toMatchObject([{ prices: [{ unitPrice: 11 }, { unitPrice: 3 }] }]);
});
