/** What an order's own card changes and shows. */
import { expect, test, vi } from 'vitest';
import { page, userEvent, type Locator } from 'vitest/browser';
import { getOrderById, type Order } from '@/api/order';
import { imageSize } from '@/platform/images';
import { resetDictCache } from '@/utils/dict';
import { staticFileUrl } from '@/utils/files/static-file';
import { apiPost } from '@/utils/request';
import { nextRequest, requests } from '../../../../../test/app';
import { answerFileChooser, pictureFile } from '../../../../../test/files';
import { holdReply } from '../../../../../test/hold';
import { openOrders, openSamples, orderCard, sentOrders } from '../../../../../test/orders';

/**
 * A locator is looked up anew at each use, so this one constant serves every dialog that the tests
 * open in turn.
 */
const dialog = page.getByRole('dialog');
const save = dialog.getByRole('button', { name: '保存' });
/**
 * One endpoint for several fields; `fieldName` in the body tells price, boss settlement, pictures
 * and waybill numbers apart.
 */
const write = '/quenta/qntOrder/batchUpdateField';
const refusal = { success: false, message: '订单正在结算' };
/**
 * Counts all list requests so far, so a test has to compare it with an earlier count.
 */
const listed = async () => (await requests('/quenta/qntOrder/list')).length;

/**
 * Waits for the dialog by its title, so that a button which opens the wrong one fails here and not
 * at a later step.
 */
async function open(order: Order, button: string | RegExp, title: string): Promise<Locator> {
  await orderCard(order).getByRole('button', { name: button }).click();
  await expect.element(page.getByRole('dialog', { name: title })).toBeVisible();
  return dialog;
}

// What is sent and what is shown may differ: "88.5" goes out as typed, but the card reads "88.50".
// The "0" proves that a zero discount isn't taken for an empty field.
test.each([
  { button: /^金额/, title: '修改订单金额', typed: '88.5', shown: '88.50', path: write, body: { fieldName: 'price', fieldValue: '88.5' } },
  { button: /^折扣/, title: '修改折扣', typed: '0', shown: '折扣0', path: '/quenta/qntOrder/batchUpdateDiscount', body: { discount: '0' } },
  { button: /^成本折扣/, title: '修改成本折扣', typed: '0.7', shown: '成本折扣0.7', path: '/quenta/qntOrder/batchUpdateInDiscount', body: { discount: '0.7' } },
])('$title: a refusal keeps what was typed, two quick taps send once, only this card is new', async ({ button, title, typed, shown, path, body }) => {
  // Uses the second card, so a change that lands on the first one is noticed.
  const [, order] = (await openOrders({ orderStatuses: '4' })) as [Order, Order];
  await open(order, button, title);
  const field = dialog.getByRole('textbox');
  // Not a number, below zero, and empty: each has its own message. None of them may reach the
  // server, which the count of sent bodies further down confirms.
  for (const [wrong, told] of [['12元', /格式错误$/], ['-1', /不能小于 0$/], ['', /^请填写/]] as const) {
    await field.fill(wrong);
    await save.click();
    await expect.element(page.getByText(told)).toBeVisible();
  }
  await field.fill(typed);
  await nextRequest({ path, body: refusal });
  await save.click();
  await expect.element(page.getByText(refusal.message)).toBeVisible();
  // The dialog is still open after the refusal and holds the typed value, so the next save needs
  // no new input.
  await expect.element(field).toHaveValue(typed);

  // Counted after the refusal, so that the difference at the end belongs to the successful save
  // alone.
  const before = await listed();
  // With the reply held back, the second click arrives while the first save is still waiting.
  const reply = holdReply(path);
  await save.dblClick();
  await reply.release();
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(orderCard(order)).toHaveTextContent(shown);
  // The field endpoint takes a list of ids, the discount endpoints take them as text under
  // `orderIds`.
  const ids = path === write ? { ids: [order.id] } : { orderIds: String(order.id) };
  // Two bodies: the refused attempt and one for the double click.
  expect(await sentOrders(path)).toEqual([{ ...ids, ...body }, { ...ids, ...body }]);
  // The refresh follows the save, so it has to be waited for. It asks for this one order with a
  // page size of 1.
  await vi.waitFor(async () => expect((await requests('/quenta/qntOrder/list')).at(-1)!.body).toMatchObject({ ids: String(order.id), pageSize: 1 }));
  // Exactly one more list request: the card was fetched again, the list around it wasn't.
  expect(await listed()).toBe(before + 1);
});

// Three chips, three endpoints. The order status goes as a number with a condition, the other two
// as text with a list of ids.
test.each([
  ['渠道', '已返款', '/order/updateChannelStatus', (id: unknown) => ({ ids: [id], upperChannelStatus: '4' })],
  ['老板', '已结算', write, (id: unknown) => ({ ids: [id], fieldName: 'boss_settlement_status', fieldValue: '1' })],
  ['订单状态', '已跟单', '/order/condition/updateOrderStatus', (id: unknown) => ({ orderStatus: 2, totalRecordCount: 1, queryParams: { idList: [id] } })],
])('%s → %s', async (chip, status, path, body) => {
  const [order] = (await openOrders({ orderStatuses: '4' })) as [Order];
  await orderCard(order).getByRole('button', { name: chip }).click();
  await dialog.getByText(status, { exact: true }).click();
  await save.click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(await sentOrders(path)).toEqual([body(order.id)]);
  await expect.element(orderCard(order)).toHaveTextContent(status);
});

test('a refunded order leaves its status only after a question, and some may not touch its money and pictures', async () => {
  const [order] = (await openOrders({ orderStatuses: '10' })) as [Order];
  await open(order, '订单状态', '修改订单状态');
  await dialog.getByText('已跟单', { exact: true }).click();
  await save.click();
  await page.getByRole('alertdialog', { name: '重要提示' }).getByRole('button', { name: '取消' }).click();
  // Cancelling the question must leave the server without any request for the change.
  expect(await sentOrders('/order/condition/updateOrderStatus')).toEqual([]);

  // The same orders again for a user with fewer rights. The refusal comes from the guard before a
  // dialog is opened, hence the check that none is there.
  await openOrders({ as: 'clerk', orderStatuses: '10' });
  for (const button of [/^金额/, /^折扣/, /^订单图/]) {
    await orderCard(order).getByRole('button', { name: button }).click();
    await expect.element(page.getByText('已返款订单禁止修改')).toBeVisible();
    await expect.element(dialog).not.toBeInTheDocument();
  }
});

test('pictures: taken away without an upload, added as one picture of all, never none', async () => {
  const [order] = (await openOrders({ orderStatuses: '4' })) as [Order];
  const uploads = async () => (await requests('/sys/common/upload')).length;
  await open(order, /^订单图/, '修改订单图');
  await dialog.getByRole('button', { name: '上传' }).click();
  await answerFileChooser(await pictureFile(40, 30));
  // Two previews: the picture the order had and the one just added.
  await expect.element(dialog.getByRole('button', { name: /^预览/ })).toHaveLength(2);
  await nextRequest({ path: write, body: refusal });
  await save.click();
  await expect.element(page.getByText(refusal.message)).toBeVisible();
  // The second save follows the refusal without choosing the file again.
  await save.click();
  await expect.element(dialog).not.toBeInTheDocument();
  // Still one upload after two saves: the retry uses the picture that was already uploaded.
  expect(await uploads()).toBe(1);
  const { fieldName, fieldValue } = (await sentOrders(write)).at(-1) as { fieldName: string; fieldValue: string };
  expect(fieldName).toBe('img_path');
  // The added picture is 40 wide. A stored picture wider than that can't be the added one alone.
  expect((await imageSize(staticFileUrl(fieldValue))).width).toBeGreaterThan(40);

  await open(order, /^订单图/, '修改订单图');
  await dialog.getByRole('button', { name: /^删除/ }).click();
  await save.click();
  await expect.element(page.getByText('请先上传图片')).toBeVisible();
  // The two writes are from the first half, one refused and one accepted. The save without a
  // picture added none.
  expect(await sentOrders(write)).toHaveLength(2);
});

test('what a colleague adds while a dialog is open stays: pictures and waybill numbers', async () => {
  const [order] = (await openSamples(['fullKit'])) as [Order];
  const { imgPath, trafficOrderNo } = order;
  // Writes to the server past the open page, as a colleague on another device would; the dialog
  // isn't told.
  const add = (fieldName: string, fieldValue: string) => apiPost(write, { ids: [order.id], fieldName, fieldValue });
  // Reads from the server, because the card could show a value that was never stored.
  const stored = async () => (await getOrderById(order.id)).result!;
  await open(order, /^订单图/, '修改订单图');
  // Comes after the dialog was opened, so the dialog started from a value without `temp/b.jpg`.
  await add('img_path', `${imgPath},temp/b.jpg`);
  await dialog.getByRole('button', { name: '上传' }).click();
  await answerFileChooser(await pictureFile(40, 30));
  await expect.element(dialog.getByRole('button', { name: /^预览/ })).toHaveLength(2);
  await save.click();
  await expect.element(dialog).not.toBeInTheDocument();
  // The colleague's picture stands first, followed by exactly one more: the pattern allows a
  // single comma.
  expect((await stored()).imgPath).toMatch(/^temp\/b\.jpg,[^,]+$/);

  await open(order, trafficOrderNo!, '修改物流单号');
  await add('traffic_order_no', `${trafficOrderNo},SF2`);
  // Typed with a full-width comma, which has to be stored as a plain one.
  await dialog.getByRole('textbox').fill('SF9，SF3');
  await save.click();
  await expect.element(dialog).not.toBeInTheDocument();
  // The old number was replaced by the input, SF2 was added meanwhile and stays: SF2 first, then
  // SF9 and SF3.
  expect((await stored()).trafficOrderNo).toBe('SF2,SF9,SF3');
});

test('the change log reads codes as people do, and goes on where it ends', async () => {
  await openOrders();
  await page.getByRole('searchbox').fill('2610000000000400');
  await userEvent.keyboard('{Enter}');
  const card = page.getByRole('article', { name: '2610000000000400' });
  // Waits until the search has narrowed the list to one card; before that the button of another
  // order might be meant.
  await expect.element(page.getByRole('article')).toHaveLength(1);
  await card.getByRole('button', { name: '轨迹' }).click();
  await expect.element(dialog.getByRole('article')).toHaveLength(20);
  // Bringing the last entry into view is what loads more: 20 entries become 40, and the next
  // scroll goes on from there.
  dialog.getByRole('article').last().element().scrollIntoView();
  await expect.element(dialog.getByRole('article')).toHaveLength(40);
  dialog.getByRole('article').last().element().scrollIntoView();
  await expect.element(dialog).toHaveTextContent('订单状态: 待跟单 -> 已跟单');
});

test('a tap on a status is answered while its options are on their way; where there are none the user is told', async () => {
  const [order] = (await openOrders({ orderStatuses: '4' })) as [Order];
  // Holds back the options, so the dialog has to open without them and show that it is loading.
  const options = holdReply('/sys/dict/getDictItems/query_can_update_order_status');
  await open(order, '订单状态', '修改订单状态');
  await expect.element(dialog).toHaveTextContent('加载中');
  await options.release();
  await dialog.getByText('已跟单', { exact: true }).click();
  await save.click();
  await expect.element(orderCard(order)).toHaveTextContent('已跟单');

  // Without this the dictionaries read earlier could be used again, and the empty replies prepared
  // below would never be asked for.
  resetDictCache();
  // Both sources have to be empty, the one with all dictionaries and the one for this dictionary,
  // or the options could still come from the other.
  await nextRequest({ path: '/sys/dict/queryAllDictItems', body: { success: true, result: {} } });
  await nextRequest({ path: '/sys/dict/getDictItems/boss_settlement_status', body: { success: true, result: [] } });
  await orderCard(order).getByRole('button', { name: '老板' }).click();
  await expect.element(page.getByText('老板结算状态字典为空')).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
});
