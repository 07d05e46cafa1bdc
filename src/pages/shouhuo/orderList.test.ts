/*
 * Works the forwarding order list in a browser as a user would, and checks both what the page
 * shows and what was sent. Each test begins with open, which signs in, reads the first orders and
 * then starts the page, so the records it returns are those from before any tap. Colleagues and
 * other windows are played by calling the API directly, behind the page's back. Those direct calls
 * are recorded next to the page's own, which matters wherever requests are counted.
 */
import { expect, test, vi } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { changeForwardingOrders, listForwardingOrders, listForwardingProducts, type ForwardingOrder } from '@/api/forwarding';
import { coverPages } from '@/platform/pages';
import { recordsOf } from '@/utils/records';
import { apiPut } from '@/utils/request';
import { freshPhone, nextRequest, requests, signIn, startAt, tellServer } from '../../../test/app';

const root = '/quenta/shouhuoOrder';
/**
 * Locators are looked up anew at each use, so these constants can stand here before a page exists
 * and serve for one dialog after another.
 */
const dialog = page.getByRole('dialog');
const question = page.getByRole('alertdialog');
const bar = page.getByRole('region', { name: '已选项' });
/**
 * A button is searched for on the whole page unless a narrower place is given, which keeps a
 * card's 结算 apart from those of other cards.
 */
const button = (name: string | RegExp, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });
/**
 * A card is found by its order number, so this works as long as the number on the page is the one
 * in the record.
 */
const card = ({ orderNo }: ForwardingOrder) => page.getByRole('article', { name: orderNo, exact: true });
/**
 * Bodies come in the order of the calls. Calls that a test makes itself count too, hence the
 * at(-1) in tests that use the same path directly.
 */
const sent = async (path: string) => (await requests(`${root}/${path}`)).map(({ body }) => body as Record<string, unknown>);

/**
 * The list is read before the page starts. Later changes don't reach the returned records, so they
 * keep the former prices and amounts to compare with.
 */
async function open(address = '', as = 'owner'): Promise<ForwardingOrder[]> {
  freshPhone();
  await signIn(as);
  const orders = recordsOf((await listForwardingOrders({ pageNo: 1, pageSize: 20 })).result);
  startAt(`/pages/shouhuo/orderList${address}`);
  return orders;
}
/**
 * Needs at least one ticked order, as the bar with this menu is gone once nothing is selected.
 */
const chooseEntry = async (entry: string): Promise<void> => {
  await button('批量操作 ▾', bar).click();
  await button(entry, dialog).click();
};

test('one order is signed for and settled; its form begins with the order as it stands', async () => {
  const [order] = await open();
  await button('签收', card(order!)).click();
  // Two quick taps must sign once: the array below has one element, and toMatchObject compares the
  // length of arrays.
  await button('提交', dialog).dblClick();
  await expect.element(card(order!).getByText('已签收', { exact: true })).toBeVisible();
  expect(await sent('sign')).toMatchObject([{ id: order!.id, signImg: '', signTime: expect.stringMatching(/^\d{4}-/) as string }]);
  await expect.element(button('签收', card(order!))).not.toBeInTheDocument();

  await button('结算', card(order!)).click();
  await dialog.getByRole('textbox', { name: '问题扣减' }).fill('12.5');
  // Price times pieces plus shipping. At 100 for each of 2 pieces and 8 for shipping that is 208,
  // so with 12.5 taken off the dialog has to show 195.50.
  const gross = Number(order!.receivePrice) * Number(order!.mcount) + Number(order!.shippingFee);
  await expect.element(dialog.getByText((gross - 12.5).toFixed(2))).toBeVisible();
  // The next settlement is answered with a refusal. The form must stay open with its input, since
  // the second 提交 is tapped without filling anything in again.
  await nextRequest({ path: `${root}/settle`, body: { success: false, message: '余额不足' } });
  await button('提交', dialog).click();
  await expect.element(page.getByText('余额不足')).toBeVisible();
  await button('提交', dialog).click();
  await expect.element(card(order!).getByText('已结算', { exact: true })).toBeVisible();
  // Both attempts are recorded, the refused one first, and the deduction is the same in each.
  expect(await sent('settle')).toMatchObject([{ deductAmount: 12.5 }, { id: order!.id, deductAmount: 12.5, settlePayWay: '1' }]);
});

test('what a colleague has settled meanwhile shows so when the page is back at the front, with the ticks as they were', async () => {
  const [order, other] = await open();
  await card(other!).getByRole('checkbox').click();
  await changeForwardingOrders('batchSettle', { ids: [order!.id], deductAmount: 0, settlePayWay: '1', settleNote: '', settleTime: '2026-01-01 10:00:00' });
  // The first call covers the page and the function it returns uncovers it, so the page comes back
  // to the front. The order settled above must then show so without a search.
  coverPages()();
  await expect.element(card(order!).getByText('已结算', { exact: true })).toBeVisible();
  // The tick set before the reload must survive it.
  await expect.element(bar).toHaveTextContent('已选 1 项');
});

test('what another window changes meanwhile is neither undone nor paid by an old amount', async () => {
  const [order, other] = await open();
  // Waiting for the card makes sure that the page has loaded the order as it was before the change
  // that follows.
  await expect.element(card(order!)).toBeVisible();
  const problem = { ids: [order!.id], isProblem: 1, problemReason: '破损' };
  await changeForwardingOrders('batchUpdateProblem', { ...problem, deductAmount: 3 });
  await button('结算', card(order!)).click();
  const deduction = dialog.getByRole('textbox', { name: '问题扣减' });
  // The list was loaded before the deduction of 3 was recorded, so the form can show it only by
  // reading the order afresh.
  await expect.element(deduction).toHaveValue('3');
  await deduction.fill('-3');
  await button('提交', dialog).click();
  await expect.element(page.getByText('问题扣减不能小于 0')).toBeVisible();
  await deduction.fill('3');
  // This time the price changes while the form is open. The amount on screen is out of date, so
  // submitting has to be refused.
  await changeForwardingOrders('batchUpdatePrice', { ids: [order!.id], receivePrice: 999 });
  await button('提交', dialog).click();
  await expect.element(page.getByText('订单已有变化，请关闭后重新操作')).toBeVisible();
  // Neither the negative deduction nor the outdated amount got as far as a request.
  expect(await sent('settle')).toEqual([]);
  await button('取消', dialog).click();

  const settled = { ids: [other!.id], deductAmount: 0, settlePayWay: '1', settleNote: '', settleTime: '2026-01-01 10:00:00' };
  // Now the order is settled before its form is opened. The tap must bring a message and an
  // up-to-date card in place of the dialog.
  await changeForwardingOrders('batchSettle', settled);
  await button('结算', card(other!)).click();
  await expect.element(page.getByText('订单状态已变化，不能结算')).toBeVisible();
  await expect.element(card(other!).getByText('已结算', { exact: true })).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
});

test('selected orders are changed together; one taken out of "all" is left alone', async () => {
  const [one, two] = await open();
  for (const order of [one!, two!]) await card(order).getByRole('checkbox').click();
  const ids = [one!.id, two!.id];
  await chooseEntry('改收货价');
  // An empty price is refused while 0, filled in next, is a valid one and is sent as the number 0.
  await button('确定', dialog).click();
  await expect.element(page.getByText('请填写收货价')).toBeVisible();
  await dialog.getByRole('textbox', { name: '收货价' }).fill('0');
  await button('确定', dialog).click();
  // The bar disappears after a successful change, which shows that the selection was cleared.
  await expect.element(bar).not.toBeInTheDocument();
  expect(await sent('batchUpdatePrice')).toEqual([{ ids, receivePrice: 0 }]);

  await card(one!).getByRole('checkbox').click();
  // The first card is ticked already and belongs to the page, so the count becomes 20 and not 21.
  await bar.getByRole('checkbox', { name: '选中本页' }).click();
  // What loads later is not paid with what was selected.
  page.getByRole('article').last().element().scrollIntoView();
  // More cards than the 20 of the first page prove that the next page has arrived before the count
  // is checked again.
  await expect.poll(() => page.getByRole('article').elements().length).toBeGreaterThan(20);
  await expect.element(bar).toHaveTextContent('已选 20 项');
  await button('选中查询出的全部', bar).click();
  await expect.element(bar).toHaveTextContent('已选 360 项');
  // Taking one out of the 360 leaves 359; the batch entries below must respect that exception.
  await card(two!).getByRole('checkbox').click();
  await expect.element(bar).toHaveTextContent('已选 359 项');
  await chooseEntry('复制单号');
  // One number a line, so the count of lines is the count of orders, including those whose cards
  // aren't loaded.
  await expect.poll(async () => (await navigator.clipboard.readText()).split('\n').length).toBe(359);
  expect(await navigator.clipboard.readText()).not.toContain(two!.orderNo!);
  await chooseEntry('删除');
  await button('确定', question).click();
  await expect.element(card(one!)).not.toBeInTheDocument();
  await expect.element(card(two!)).toBeVisible();
  await button('已删除').click();
  await button('恢复', dialog).first().click();
  // One order was spared and one is restored out of the 359 deleted, which makes two cards.
  await expect.poll(() => page.getByRole('article').elements().length).toBe(2);
});

test('of selected orders each keeps what nobody has filled in', async () => {
  const [one, two] = await open();
  const ids = [one!.id, two!.id];
  const own = { deductAmount: 12, problemReason: '破损', problemImg: 'temp/box.jpg' };
  // The first order alone gets a reason, an image and a deduction of 12. Later checks look for
  // what is left of them.
  await changeForwardingOrders('batchUpdateProblem', { ids: [one!.id], isProblem: 1, ...own });
  const select = async () => {
    for (const order of [one!, two!]) await card(order).getByRole('checkbox').click();
  };
  // Reads both orders back from the server, so that the final check doesn't rest on what the page
  // shows.
  const now = async () => recordsOf((await listForwardingOrders({ orderNos: `${one!.orderNo},${two!.orderNo}`, pageNo: 1, pageSize: 2 })).result);

  await select();
  await chooseEntry('问题');
  const mark = dialog.getByRole('switch');
  // One order is marked and the other isn't, so the switch begins unmarked.
  await expect.element(mark).not.toBeChecked();
  await dialog.getByRole('textbox', { name: '扣减' }).fill('3');
  // Filling in a deduction turns the mark on, and clearing it again turns it off.
  await expect.element(mark).toBeChecked();
  await dialog.getByRole('textbox', { name: '扣减' }).clear();
  await expect.element(mark).not.toBeChecked();
  await dialog.getByRole('textbox', { name: '扣减' }).fill('3');
  await mark.click();
  // It works the other way round as well: switching the mark off empties the deduction.
  await expect.element(dialog.getByRole('textbox', { name: '扣减' })).toHaveValue('');
  await button('确定', dialog).click();
  // Confirming with the mark off would remove it from the orders, so it is asked about first.
  // Declining leaves the form open to go on with.
  await expect.element(question).toHaveTextContent('取消问题标记');
  await button('取消', question).click();
  // Turned on again it brings back what it has emptied.
  await mark.click();
  await button('确定', dialog).click();
  await expect.element(bar).not.toBeInTheDocument();
  // Reason and image were not filled in, so they are absent from the body and the first order
  // keeps its own. The last call is taken because the setup used this path too.
  expect((await sent('batchUpdateProblem')).at(-1)).toEqual({ ids, isProblem: 1, deductAmount: 3 });

  await select();
  await chooseEntry('问题');
  // By now both orders are marked, so the switch begins turned on; but nothing has been filled in
  // yet, and confirming is refused.
  await expect.element(mark).toBeChecked();
  await button('确定', dialog).click();
  await expect.element(page.getByText('请至少填写一项')).toBeVisible();
  await button('取消', dialog).click();

  // Cancelling the dialog left the ticks alone, so the menu can be opened again without selecting
  // anew.
  await chooseEntry('结算');
  await dialog.getByRole('textbox', { name: '结算备注' }).fill('七月');
  await button('确定', dialog).click();
  await expect.element(bar).not.toBeInTheDocument();
  const settled = { ids, settleNote: '七月', settleTime: expect.stringMatching(/^\d{4}-/) as string };
  // No deductAmount is sent, as nobody touched it. The check below therefore still finds the 3
  // from before on both orders.
  expect(await sent('batchSettle')).toEqual([{ ...settled, settlePayWay: '1' }]);
  expect(await now()).toMatchObject([{ ...own, deductAmount: 3, settleNote: '七月' }, { deductAmount: 3, settleNote: '七月' }]);
});

test('selected orders are settled by the way that all of them have, or each by its own', async () => {
  const [one, two] = await open();
  // Gives the second order another way of payment. The 77 pieces are there to be seen on its card,
  // which tells when the page has loaded the change.
  await apiPut(`${root}/edit`, { ...two, settlePayWay: '3', mcount: 77 });
  await button('查询').click();
  await expect.element(card(two!)).toHaveTextContent('77 件');
  // Different ways give 不修改, so that each order keeps its own; a way that the chosen orders share
  // is preselected.
  for (const [chosen, way] of [[[one, two], '不修改'], [[two], '银行卡'], [[one], '支付宝']] as const) {
    for (const order of chosen) await card(order!).getByRole('checkbox').click();
    await chooseEntry('结算');
    await expect.element(dialog.getByRole('radio', { name: way })).toBeChecked();
    await button('取消', dialog).click();
    // Clears the ticks, so that the next round starts with none.
    await button('取消', bar).click();
  }
});

test('a payout goes by what the list was asked for, and tells of a refusal', async () => {
  // This mode stands for 散货 and goods type '1', which shows in the heading, in the filter chip and
  // in the query checked at the end.
  await open('?mode=3');
  await expect.element(page.getByRole('heading', { name: '散货转寄订单' })).toBeVisible();
  await expect.element(button('移除筛选：商品类型 单品')).toBeVisible();
  await expect.element(page.getByRole('article').first()).toBeVisible();
  // Typed but not submitted. The exact query below has no place for it, so a payout that used this
  // text would fail the test.
  await page.getByRole('searchbox').fill('typed, and not yet searched for');
  // The first loading of the payment list fails, so the dialog has to offer a retry that works.
  await nextRequest({ path: `${root}/payExportList`, status: 500 });
  await button('银行卡').click();
  await expect.element(dialog.getByText('加载失败')).toBeVisible();
  await button('重试', dialog).click();
  await expect.element(dialog.getByText(/^本次打款 [1-9]\d* 条$/)).toBeVisible();
  await dialog.getByText('用户-活动').click();
  await expect.element(dialog.getByText(/^本次打款/)).toBeVisible();
  await button('导出', dialog).dblClick();
  // The export request follows the taps with some delay, so the checks are repeated until they
  // pass.
  await vi.waitFor(async () => {
    const [call, ...more] = await requests(`${root}/exportBankPayXls`);
    // The double tap above must have made one export.
    expect(more).toEqual([]);
    expect(call!.query).toEqual({ goodsType: '1', hasUserMerge: '0', groupWay: '1' });
    // The last list shown and the exported sheet were asked for by the same conditions, with type
    // '3' added for the list.
    expect((await requests(`${root}/payExportList`)).at(-1)!.query).toEqual({ ...call!.query, type: '3' });
  });
});

test('nobody is paid unseen: what became due or another amount meanwhile is shown before the sheet is made', async () => {
  const [order] = await open();
  await button('支付宝').click();
  const payments = dialog.getByRole('listitem');
  await expect.element(payments.first()).toBeVisible();
  // The count is taken now, as a number, because the locator would later find the longer list.
  const { length: before } = payments.elements();
  // Signing makes one more order due after the list was shown, hence before + 1 below.
  await changeForwardingOrders('sign', { id: order!.id, signImg: '', signTime: '2026-01-01 10:00:00' });
  await button('导出', dialog).click();
  await expect.element(page.getByText('打款名单、金额或收款账号已变化，请核对后再导出')).toBeVisible();
  expect(payments.elements()).toHaveLength(before + 1);

  await changeForwardingOrders('batchUpdatePrice', { ids: [order!.id], receivePrice: 7777 });
  await button('导出', dialog).click();
  // The changed amount has to appear in the dialog: 2 pieces at 7777 with 8 for shipping would
  // read 15562.00.
  await expect.element(payments.filter({ hasText: (7777 * Number(order!.mcount) + Number(order!.shippingFee)).toFixed(2) })).toBeVisible();
  // Both taps so far met a changed list, so neither may have made a sheet.
  expect(await requests(`${root}/exportAlipayXls`)).toEqual([]);
  // Nothing has changed since the list was last shown, so this third tap goes through.
  await button('导出', dialog).click();
  await expect.element(page.getByText('导出任务已提交')).toBeVisible();
  expect(await requests(`${root}/exportAlipayXls`)).toHaveLength(1);
});

test('an order is edited as it stands; what is no number is refused', async () => {
  const [order] = await open();
  await button('编辑', card(order!)).click();
  await dialog.getByRole('textbox', { name: '收货价' }).fill('一百');
  await button('保存', dialog).click();
  await expect.element(page.getByText('收货价格式错误')).toBeVisible();
  await dialog.getByRole('textbox', { name: '收货价' }).fill('100');
  await dialog.getByRole('textbox', { name: '件数' }).fill('2');
  await button('保存', dialog).click();
  await expect.element(dialog).not.toBeInTheDocument();
  const [body] = await sent('edit');
  // Fields that weren't edited go out with the values they had, while price and pieces become
  // numbers.
  expect(body).toMatchObject({ id: order!.id, receivePrice: 100, mcount: 2, orderStatus: 1, isProblem: 0, shippingImg: order!.shippingImg, trafficOrderNo: order!.trafficOrderNo });
  // toMatchObject overlooks additional keys, so the count is what notices a field that is added to
  // the body or lost from it.
  expect(Object.keys(body!)).toHaveLength(28);
});

test('another activity brings its prices along, the former one its own back; a typed price stays', async () => {
  const [order] = await open();
  await button('编辑', card(order!)).click();
  // Found by its title, while the activity search below is looked up on the page, outside this
  // form.
  const edit = page.getByRole('dialog', { name: '编辑收货订单' });
  const price = edit.getByRole('textbox', { name: '收货价' });
  const choose = async (name: string) => {
    await edit.getByRole('button', { name: /^活动/ }).click();
    await page.getByRole('searchbox', { name: '搜索商品名称' }).fill(name);
    await page.getByRole('option', { name }).first().click();
  };
  const other = recordsOf((await listForwardingProducts({ goodsType: 2, pageNo: 1, pageSize: 1 })).result)[0]!;
  await choose(other.goodsName!);
  await expect.element(price).toHaveValue(String(other.receivePrice));
  await choose(order!.activityName!);
  // Going back to the former activity gives the order's own price, as it was before the first
  // choice.
  await expect.element(price).toHaveValue(String(order!.receivePrice));
  // From here on the price is typed by hand, so the next choice of an activity must leave it at
  // 99.
  await price.fill('99');
  await choose(other.goodsName!);
  await button('保存', edit).click();
  await expect.element(edit).not.toBeInTheDocument();
  const { id: productId, goodsType, outPrice } = other;
  // Product, goods type and outgoing price follow the chosen activity; the receiving price is the
  // typed one.
  expect(await sent('edit')).toMatchObject([{ productId, goodsType, outPrice, receivePrice: 99 }]);
});

test('another status takes the settlement along, the former one brings it back; an order that becomes settled gets one', async () => {
  const [order] = await open();
  // Starts from an order already settled by way '3', so that there is something to take away and
  // to bring back.
  await changeForwardingOrders('settle', { id: order!.id, deductAmount: 0, settlePayWay: '3', settleNote: '七月', settleTime: '2026-07-01 10:00:00' });
  await button('编辑', card(order!)).click();
  const status = dialog.getByRole('combobox', { name: '状态' });
  const [way, note] = ['打款方式', '结算备注'].map((name) => dialog.getByRole('textbox', { name }));
  const day = dialog.getByRole('group', { name: '结算时间' }).getByLabelText('结算时间 日期', { exact: true });
  await status.selectOptions('已签收');
  // Leaving 已结算 empties the settlement in the form. Returning to it before saving restores way and
  // day.
  await expect.element(way!).toHaveValue('');
  await status.selectOptions('已结算');
  await expect.element(way!).toHaveValue('3');
  await expect.element(day).toHaveValue('2026-07-01');
  await status.selectOptions('已签收');
  await button('保存', dialog).click();
  await expect.element(dialog).not.toBeInTheDocument();
  // Emptied fields are sent as empty strings and not left out, so the saved order loses its
  // settlement.
  expect((await sent('edit')).at(-1)).toMatchObject({ orderStatus: '2', settleTime: '', settlePayWay: '', settleNote: '' });

  await button('编辑', card(order!)).click();
  await status.selectOptions('已结算');
  // After the save there is no former settlement to bring back, so the form begins a new one with
  // way '1', the current time and no note.
  await expect.element(way!).toHaveValue('1');
  await expect.element(note!).toHaveValue('');
  await button('保存', dialog).click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect((await sent('edit')).at(-1)).toMatchObject({ orderStatus: '5', settleTime: expect.stringMatching(/^\d{4}-/) as string, settlePayWay: '1' });
});

test('several numbers are told apart by either comma, in the search box, in the drawer and on an order', async () => {
  const [one, two, three] = await open();
  const cards = page.getByRole('article');
  // A full-width comma with a space after it; both numbers must still be found.
  await page.getByRole('searchbox').fill(`${one!.trafficOrderNo}， ${two!.trafficOrderNo}`);
  await button('查询').click();
  await expect.element(cards).toHaveLength(2);
  await button('清空').click();
  await button('筛选').click();
  // The comma at the end must not count as a third, empty number.
  await dialog.getByRole('textbox', { name: '订单号' }).fill(`${one!.orderNo}，${two!.orderNo}，`);
  await button('确定', dialog).click();
  await expect.element(cards).toHaveLength(2);
  await button('清空').click();
  await button('编辑', card(three!)).click();
  // The order keeps its number and gets a second one after a full-width comma. The loop below
  // finds it by either.
  await dialog.getByRole('textbox', { name: '物流单号' }).fill(`${three!.trafficOrderNo}，YT7000000000001`);
  await button('保存', dialog).click();
  await expect.element(dialog).not.toBeInTheDocument();
  // From before, when they were kept as typed.
  await tellServer('record', { list: 'forwardingOrders', id: two!.id, change: { trafficOrderNo: 'yt7000000000002' } });
  // Letter case must not matter, neither for the number just saved nor for one stored in small
  // letters. Each search has to give exactly one card.
  for (const number of ['Yt7000000000001', 'yt7000000000002', three!.trafficOrderNo!]) {
    await page.getByRole('searchbox').fill(number);
    await button('查询').click();
    await expect.element(cards).toHaveLength(1);
  }
});

test('an edit and what a colleague changes meanwhile both stay, also of an order whose number has changed', async () => {
  const [order] = await open();
  await button('编辑', card(order!)).click();
  await dialog.getByRole('textbox', { name: '备注', exact: true }).fill('加急');
  const colleagues = { orderNo: 'SH-CORRECTED', receivePrice: 77, problemReason: '破损' };
  // Saved while the form is open with the former values. The order number changes too, so saving
  // can't rely on finding the order by the number that the form began with.
  await apiPut(`${root}/edit`, { ...order, ...colleagues });
  await button('保存', dialog).click();
  await expect.element(dialog).not.toBeInTheDocument();
  const [now] = recordsOf((await listForwardingOrders({ orderNos: colleagues.orderNo, pageNo: 1, pageSize: 1 })).result);
  // The remark is the user's, the rest the colleague's. Sending the form's old price or number
  // would undo the colleague's change.
  expect(now).toMatchObject({ ...colleagues, remark: '加急' });
});

test('whoever may not see orders is led away', async () => {
  await open('', 'packer');
  await expect.element(page.getByText('暂无权限')).toBeVisible();
  // The one recorded request is the one that open makes itself, so the page asked for no orders.
  expect(await requests(`${root}/list`)).toHaveLength(1);
});
