/** What particular changes of many orders guard against; menu.test.ts has what holds for all. */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { Order } from '@/api/order';
import { apiPost } from '@/utils/request';
import { getPermissionList, setPermissionList } from '@/utils/session';
import { nextRequest, startAt } from '../../../../../test/app';
import { holdReply } from '../../../../../test/hold';
import { chooseEntry, openOrders, orderCard, orderTab, selectionBar, sentOrders, tick } from '../../../../../test/orders';

/**
 * A locator searches the page each time it is used, so it can stand here before a page is open and
 * still finds whichever dialog is open later.
 */
const dialog = page.getByRole('dialog');
/**
 * Confirming questions have a role of their own, so the locator for dialogs doesn't find them.
 */
const question = page.getByRole('alertdialog');
/**
 * Exact, so that a button whose longer name merely contains this one isn't pressed by mistake.
 */
const press = (name: string) => dialog.getByRole('button', { name, exact: true }).click();
const told = (text: string) => expect.element(page.getByText(text)).toBeVisible();

/**
 * The path of the status dialog; setOrderStatus in actions.ts posts to another one.
 */
const changeStatus = '/order/condition/updateOrderStatus';

test('refunded orders in the whole result are warned of; a refusal stands in the dialog until the next try', async () => {
  await openOrders({ orderStatuses: '10' });
  // The selection bar, with its button for the whole result, is reached by ticking one order
  // first.
  await page.getByRole('article').first().getByRole('checkbox').click();
  await selectionBar.getByRole('button', { name: '选中查询出的全部' }).click();
  await expect.element(selectionBar).toHaveTextContent('（当前查询的全部结果）');
  await chooseEntry('修改订单状态');
  // Pressed before a status is chosen, to see that this brings only a hint.
  await press('确认修改');
  await told('请选择目标状态');
  await dialog.getByText('已提交', { exact: true }).click();
  await press('确认修改');
  await expect.element(dialog).toHaveTextContent('重要提示：选中订单包含已返款');
  await press('取消');
  // Neither the try without a status nor the warning that was cancelled has sent anything.
  expect(await sentOrders(changeStatus)).toEqual([]);

  // The chosen status has outlived the cancelled warning, so it isn't chosen again, and the
  // warning comes a second time.
  await press('确认修改');
  // The reply has to be prepared before the tap that sends the request.
  await nextRequest({ path: changeStatus, body: { success: false, message: '匹配的订单数量已变化' } });
  await press('我已知晓，继续操作');
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('匹配的订单数量已变化');
  await expect.element(dialog.getByRole('radio', { name: '已提交' })).toBeChecked();
  await dialog.getByText('关闭', { exact: true }).click();
  // Closing after the refusal drops the selection of the whole result.
  await expect.element(selectionBar).not.toBeInTheDocument();
});

test('whoever leaves a status change without a reply sees how the orders stand', async () => {
  const [order] = (await openOrders()) as [Order];
  await tick([order]);
  await chooseEntry('修改订单状态');
  await dialog.getByText('已丢单', { exact: true }).click();
  // The server carries out the change, but its reply gets lost: the dialog can only report a
  // failure, although the order has its new status.
  await nextRequest({ path: changeStatus, abort: 'afterwards' });
  await press('确认修改');
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('请求失败，请核对后再试');
  await dialog.getByText('✕').click();
  // Leaving the dialog has to refresh the list, or the card would still show the old status.
  await expect.element(orderCard(order)).toHaveTextContent('已丢单');
  // Unlike the whole result above, a ticked order stays selected.
  await expect.element(selectionBar).toHaveTextContent('已选 1 项');
});

test('no status is set while nobody knows whether refunded orders are among them', async () => {
  await openOrders();
  await page.getByRole('article').first().getByRole('checkbox').click();
  await selectionBar.getByRole('button', { name: '选中查询出的全部' }).click();
  await chooseEntry('修改订单状态');
  await dialog.getByText('已提交', { exact: true }).click();
  // Only the count of refunded orders fails. A dialog that took this for none would go on and set
  // the status.
  await nextRequest({ path: '/order/condition/countRefundedOrders', status: 500 });
  await press('确认修改');
  await told('校验订单状态失败，请稍后重试');
  expect(await sentOrders(changeStatus)).toEqual([]);
});

const pay = '/quenta/qntRefundOrder/batchConfirmRefund';

test('refunds are not paid without their tag, and neither paid nor offered twice after a reply that never came', async () => {
  const [first, second] = await openOrders({ orderStatuses: '9' });
  await tick([first!, second!]);
  await chooseEntry('确认返款');
  await dialog.getByRole('combobox', { name: '财务标签' }).selectOptions('公司垫付');
  // The tag is saved before the refund is paid, so a refusal here has to stop the payment.
  await nextRequest({ path: '/quenta/qntOrder/batchUpdateField', body: { success: false } });
  await press('确认返款');
  await told('财务标签更新失败，未确认返款');
  expect(await sentOrders(pay)).toEqual([]);

  // Replies as if the first order were no longer payable. Only the reply is made up; on the server
  // that order is unchanged.
  await nextRequest({ path: '/order/condition/queryBatchRefundCandidates', body: { success: true, result: [second] } });
  await press('确认返款');
  await told('部分订单已返款，请核对后再确认');
  // Down from the two ticked orders, and the user has to confirm again for the one that is left.
  await expect.element(dialog).toHaveTextContent('确认单数1');

  // Changes the price past the dialog, which still holds the old amount and has to notice before
  // it pays.
  await apiPost('/quenta/qntOrder/batchUpdateField', { ids: [second!.id], fieldName: 'price', fieldValue: '9999' });
  await press('确认返款');
  await told('返款金额已变化，请核对后再确认');
  // Three tries so far, each stopped before the payment request.
  expect(await sentOrders(pay)).toEqual([]);

  // The first try never arrives, the second one does.
  await nextRequest({ path: pay, abort: true });
  await press('确认返款');
  await told('请求失败');
  // The request never arrived, so the order is still payable and stays on offer.
  await expect.element(dialog).toHaveTextContent('确认单数1');
  await nextRequest({ path: pay, abort: 'afterwards' });
  await press('确认返款');
  // This time the payment went through without a reply. The dialog has to look again and find
  // nothing left, otherwise a further press would pay twice.
  await expect.element(dialog).toHaveTextContent('所选订单中没有可确认返款的订单');
  await expect.element(dialog).not.toHaveTextContent('总返款金额');
  await expect.element(dialog.getByRole('button', { name: '确认返款' })).toBeDisabled();
  // The aborted request counts as sent too, hence two. Both name the second order alone; the first
  // was never paid.
  expect(await sentOrders(pay)).toMatchObject([{ orderIds: second!.id }, { orderIds: second!.id, totalRecordCount: 1 }]);
  await press('取消');
  // What has been paid leaves the list, and the selection with it.
  await expect.element(selectionBar).toHaveTextContent('已选 1 项');
});

test('a refund that somebody else has paid since is not made payable again unasked', async () => {
  const [order] = await openOrders({ orderStatuses: '9' });
  await tick([order!]);
  // Status 10 is the refunded one. Sent directly, it changes the server while the loaded list
  // still shows the order as approved.
  const refund = { orderStatus: 10, totalRecordCount: 1, queryParams: { idList: [order!.id] } };
  expect(await apiPost(changeStatus, refund)).toMatchObject({ success: true });
  await chooseEntry('财务确认');
  // The refusal must come from a fresh look at the order, because the card's old status would have
  // allowed the step.
  await told('只能确认返款审核通过的订单');
  await chooseEntry('修改订单状态');
  await dialog.getByText('已提交', { exact: true }).click();
  await press('确认修改');
  await expect.element(dialog).toHaveTextContent('重要提示：选中订单包含已返款');
  await page.getByRole('button', { name: '关闭' }).click();

  // The same guard is tried on the dialog for a single order, which asks in an alertdialog
  // instead.
  await orderCard(order!).getByRole('button', { name: '订单状态' }).click();
  await dialog.getByText('已提交', { exact: true }).click();
  await press('保存');
  await expect.element(question).toHaveTextContent('当前订单为已返款');
  // The request the test itself made is recorded as well, so it has to be the only one.
  expect(await sentOrders(changeStatus)).toEqual([refund]);
});

const audit = '/quenta/qntRefundOrder/auditRefund';

test('refunds that were decided already are audited with others only if the user wants that', async () => {
  const [refused, approved, ...others] = (await openOrders({ orderStatuses: '6' })).slice(0, 4) as [Order, Order, ...Order[]];
  // Decides two of the four refunds one by one through their cards, so the batch finds decided and
  // undecided ones together.
  for (const [order, status] of [[refused, '审核不通过'], [approved, '审核通过']] as const) {
    await orderCard(order).getByRole('button', { name: '订单状态' }).click();
    await dialog.getByText(status).click();
    await press('保存');
    // Waits until the dialog is gone, or the next round could press buttons of the old one.
    await expect.element(dialog).not.toBeInTheDocument();
  }
  await tick([refused, approved, ...others]);
  await chooseEntry('返款审核');
  // Four are ticked, but the two decided ones aren't counted until the user includes them.
  await expect.element(dialog).toHaveTextContent('审核单数 2');
  await expect.element(dialog).toHaveTextContent(`包括以下 2 单 ${refused.orderNo} 审核不通过`);
  // The refusal keeps the dialog open, so the same form can go on with the switch turned on.
  await nextRequest({ path: audit, body: { success: false, message: '系统繁忙' } });
  await press('确认审核');
  await told('系统繁忙');
  const along = dialog.getByRole('switch', { name: '包括以下 2 单' });
  await along.click();
  await expect.element(dialog).toHaveTextContent('审核单数 4');
  // Whoever wanted them refused doesn't want them approved.
  await dialog.getByText('审核不通过', { exact: true }).click();
  await expect.element(along).not.toBeChecked();
  await dialog.getByText('审核通过', { exact: true }).click();
  // Going back to approval doesn't bring the switch back; it has to be turned on again.
  await along.click();
  await press('确认审核');
  await expect.element(dialog).not.toBeInTheDocument();
  const ids = others.map(({ id }) => id);
  // The refused first request holds only the undecided orders, the second one all four.
  expect(await sentOrders(audit)).toMatchObject([{ idList: ids }, { idList: [refused.id, approved.id, ...ids] }]);
});

test('an order that a colleague has changed leaves a batch audit, whose form stays', async () => {
  const orders = (await openOrders({ orderStatuses: '6' })).slice(0, 3);
  await tick(orders);
  await chooseEntry('返款审核');
  await dialog.getByText('审核不通过').click();
  await dialog.getByRole('textbox', { name: '拒绝原因' }).fill('图片不清');
  // The price changes after the dialog has loaded its orders, which makes its copy of this order
  // outdated.
  await apiPost('/quenta/qntOrder/batchUpdateField', { ids: [orders[1]!.id], fieldName: 'price', fieldValue: '9999' });
  await press('确认审核');
  await told(`订单${orders[1]!.orderNo}已有变化，请核对后再审核`);
  await press('取消');
  // The new price shows that the list was loaded again after the conflict.
  await expect.element(orderCard(orders[1]!)).toHaveTextContent('9999.00');
  // Cancelling keeps all three orders ticked for the second round.
  await expect.element(selectionBar).toHaveTextContent('已选 3 项');

  await chooseEntry('返款审核');
  await dialog.getByText('审核不通过').click();
  await dialog.getByRole('textbox', { name: '拒绝原因' }).fill('图片不清');
  await apiPost('/quenta/qntOrder/batchUpdateField', { ids: [orders[2]!.id], fieldName: 'price', fieldValue: '9999' });
  await press('确认审核');
  // The outdated order has left the audit, so three became two; the next press goes on without
  // filling in the form again.
  await expect.element(dialog).toHaveTextContent('审核单数 2');
  await press('确认审核');
  await expect.element(dialog).not.toBeInTheDocument();
  // One request in all, with the reason typed before the conflict. The order changed in the first
  // round is in it, since its new price was loaded by then.
  expect(await sentOrders(audit)).toMatchObject([{ idList: [orders[0]!.id, orders[1]!.id], note: '图片不清' }]);
});

test('refunds are not audited twice after a lost reply', async () => {
  const orders = await openOrders({ orderStatuses: '6' });
  await tick(orders.slice(0, 2));
  await chooseEntry('返款审核');
  // The first try never arrives, the second one does.
  await nextRequest({ path: audit, abort: true });
  await press('确认审核');
  await told('请求失败');
  await nextRequest({ path: audit, abort: 'afterwards' });
  await press('确认审核');
  // Waits for the request itself, because the failure message of the first try may still be on the
  // screen.
  await expect.poll(() => sentOrders(audit)).toHaveLength(2);
  await expect.element(dialog.getByRole('button', { name: '确认审核' })).toBeEnabled();
  await press('确认审核');
  await told(`订单${orders[0]!.orderNo}已有变化，请核对后再审核`);
  // The list is new.
  await expect.element(orderCard(orders[0]!)).not.toBeInTheDocument();
  // The third press was stopped by the changed order and sent nothing.
  expect(await sentOrders(audit)).toHaveLength(2);
});

test('orders that can\'t take a status are named and nothing is asked', async () => {
  const [order] = await openOrders({ orderStatuses: '6' });
  await tick([order!]);
  await chooseEntry('置为已提交');
  await told(`订单${order!.orderNo}的状态不支持修改为已提交`);
  await chooseEntry('确认返款');
  await told('所选订单中没有可确认返款的订单');
  // The refusals come before the confirming question, so it never opens.
  await expect.element(question).not.toBeInTheDocument();
});

test('whoever may not touch decided refunds neither deletes nor signs for them', async () => {
  const [order] = await openOrders({ orderStatuses: '9' });
  await tick([order!]);
  // Added while the list is already open: the restriction is read when an entry is chosen, not
  // when the page loads.
  setPermissionList([...getPermissionList(), 'restrict:refund_update_forbidden']);
  await chooseEntry('批量删除');
  await told('所选订单包含返款审核通过或已返款，禁止删除');
  await chooseEntry('批量人工签收');
  await told('所选订单处于财务流程中');
  await expect.element(question).not.toBeInTheDocument();
});

// Tries both sides of the limit: 3000 orders still bring the question, 3001 are turned away.
test.each([
  [3000, '将所选 3000 个订单下的全部物流单改为人工签收'],
  [3001, '一次最多人工签收 3000 个订单，当前已选 3001 个，请缩小查询条件后再操作'],
])('%i orders signed for at once', async (count, text) => {
  await openOrders();
  await page.getByRole('article').first().getByRole('checkbox').click();
  // The ids are made up, '0' to '2999' in the first case. They needn't exist, as the test ends
  // before anything is signed for.
  await nextRequest({ path: '/order/condition/queryOrderIds', body: { success: true, result: Array.from({ length: count }, (_, id) => String(id)) } });
  await selectionBar.getByRole('button', { name: '选中查询出的全部' }).click();
  await expect.element(selectionBar).toHaveTextContent(`已选 ${count} 项`);
  await chooseEntry('批量人工签收');
  await told(text);
});

test('the menu offers what the user may do; groups without anything keep their title but for the dangerous one', async () => {
  await openOrders({ as: 'clerk' });
  await page.getByRole('article').first().getByRole('checkbox').click();
  await selectionBar.getByRole('button', { name: '批量操作' }).click();
  const titles = dialog.getByRole('heading', { level: 3 }).elements().map((title) => title.textContent);
  // Compares the whole list, so a changed order or the title of the dangerous group would fail as
  // well.
  expect(titles).toEqual(['复制与统计', '推送与跟单', '状态与财务', '图片与 AI', '字段修改']);
  await expect.element(dialog.getByRole('button', { name: '修改订单金额' })).toBeVisible();
  await expect.element(dialog.getByRole('button', { name: '批量跟单' })).not.toBeInTheDocument();
});

test('a custom field is offered while all ticked orders are of one product, also of a whole result', async () => {
  const fieldsOf = '/quenta/qntShelfDefineField/queryByProductId';
  const level = dialog.getByRole('button', { name: '修改会员等级' });
  const openMenu = () => selectionBar.getByRole('button', { name: '批量操作' }).click();
  const selectWhole = () => selectionBar.getByRole('button', { name: '选中查询出的全部' }).click();
  const orders = await openOrders();
  // Prepared for up to nine requests, so that a needless repetition gets a proper reply and is
  // caught by the counts below.
  await nextRequest({ path: fieldsOf, body: { success: true, result: [{ fieldName: 'extend_field2', fieldLabel: '会员等级' }] }, times: 9 });
  const one = orders[0]!;
  const other = orders.find(({ productId }) => productId !== one.productId)!;
  await tick([one]);
  // Holds back the ids of the whole result, so the menu opens while only the ticked order is
  // known.
  const reply = holdReply('/order/condition/queryOrderIds');
  await selectWhole();
  await openMenu();
  await expect.element(level).toBeVisible();
  // Orders of other products join them under the open menu.
  await reply.release();
  await expect.element(level).not.toBeInTheDocument();
  await press('关闭');
  await selectionBar.getByRole('button', { name: '取消' }).click();
  await tick([one, other]);
  await openMenu();
  await expect.element(level).not.toBeInTheDocument();
  // The fields were asked for once for the first order's product; the mixed selection caused no
  // further request.
  expect(await sentOrders(fieldsOf)).toHaveLength(1);
  await press('关闭');

  // A colleague has changed the product of one since it loaded.
  await orderCard(other).getByRole('checkbox').click();
  const change = { productId: other.productId, hasUpdateDiscount: false, updateOrderCompanyToProductCompany: false };
  expect(await apiPost('/order/updateOrderProduct', { ids: [one.id], ...change })).toMatchObject({ success: true });
  const lookUp = holdReply('/quenta/qntOrder/list');
  await openMenu();
  // Released only once the menu has really asked; otherwise the check below could pass before the
  // look-up had any effect.
  await lookUp.arrived;
  await lookUp.release();
  await expect.element(level).not.toBeInTheDocument();
  expect(await sentOrders(fieldsOf)).toHaveLength(1);

  // Gives the order its old product back, so that the filter in the next line finds it.
  expect(await apiPost('/order/updateOrderProduct', { ids: [one.id], ...change, productId: one.productId })).toMatchObject({ success: true });
  startAt(`${orderTab}?productId=${one.productId}`);
  await orderCard(one).getByRole('checkbox').click();
  await selectWhole();
  await expect.element(selectionBar).toHaveTextContent('（当前查询的全部结果）');
  const [, count] = /已选 (\d+) 项/.exec(selectionBar.element().textContent!)!;
  // More are selected than there are cards, so the result includes orders that the page hasn't
  // loaded.
  expect(Number(count)).toBeGreaterThan(page.getByRole('article').elements().length);
  await openMenu();
  await level.click();
  await dialog.getByRole('textbox').fill('黄金');
  await press('确定');
  await expect.element(selectionBar).not.toBeInTheDocument();
  // Matching an object with a length checks how many ids were sent without listing them.
  expect(await sentOrders('batchUpdateField')).toMatchObject([{ ids: { length: Number(count) }, fieldName: 'extend_field2', fieldValue: '黄金' }]);
});
