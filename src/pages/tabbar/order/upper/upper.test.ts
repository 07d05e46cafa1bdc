/*
 * Drives the order page in a real browser through pushing, mending refused orders, and viewing,
 * syncing and deleting the upstream's copy. Each test opens orders, acts through the dialogs, then
 * checks both what the page tells and which requests went out. Replies are refused, lost or held
 * back by path, and that has to be arranged before the click that sends the request.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { getOrderById, type Order } from '@/api/order';
import { apiPost } from '@/utils/request';
import { getPermissionList, setPermissionList } from '@/utils/session';
import { nextRequest, requests } from '../../../../../test/app';
import { holdReply } from '../../../../../test/hold';
import { chooseEntry, openOrders, openSamples, orderCard, returnToOthers, selectionBar, sentOrders, tick } from '../../../../../test/orders';

/**
 * Locators look the element up anew at each use, so these serve for whichever dialog is open at
 * the time.
 */
const dialog = page.getByRole('dialog');
/**
 * The confirmation before a deletion has a role of its own, so `dialog` doesn't match it.
 */
const question = page.getByRole('alertdialog');
/**
 * Dialogs can lie on one another with buttons of the same name; `last` takes the one latest in the
 * document. Without `exact` a name would also match as part of a longer one.
 */
const press = (name: string) => dialog.getByRole('button', { name, exact: true }).last().click();
const told = (text: string) => expect.element(page.getByText(text)).toBeVisible();
/**
 * The pattern is anchored so that the card's 同步上级 button isn't hit.
 */
const openUpper = (order: Order) => orderCard(order).getByRole('button', { name: /^上级/ }).click();

// Each row is an entry of `upperPushes` as the user meets it: menu entry, title, hint for two
// orders, then the path and `pushType` sent.
test.each([
  ['推单给上级', '批量报单给上级', '将推送当前选中的 2 个订单给上级', 'pushOrder2Parent', 1],
  ['推送尾款图', '批量推送尾款图', '将推送当前选中的 2 个订单的尾款图给上级', 'pushOrder2Parent', 2],
  ['推送评价图', '批量推送评价图', '将推送当前选中的 2 个订单的评价图给上级', 'pushOrder2Parent', 3],
  ['推送完成图', '批量推送完成图', '将推送当前选中的 2 个订单的完成图给上级', 'pushRefund2Parent', 1],
  ['申请上级返款', '批量申请上级返款', '将当前选中的 2 个订单向上级申请返款', 'pushRefund2Parent', 2],
])('%s: the orders that were named, once, whatever is shown or tapped meanwhile', async (entry, title, hint, path, pushType) => {
  // The second and third order, so that a push which simply took the top of the list would be
  // noticed.
  const orders = (await openOrders({ orderStatuses: '4' })).slice(1, 3);
  await tick(orders);
  await chooseEntry(entry);
  await expect.element(page.getByRole('dialog', { name: title })).toHaveTextContent(hint);
  // The list behind the open dialog now shows other orders; the push must keep to those ticked
  // before.
  await returnToOthers({ orderStatuses: '21' });
  // Held back so that the second click of the double click comes while the first push is still
  // under way.
  const reply = holdReply(`/quenta/qntOrder/${path}`);
  await dialog.getByRole('button', { name: '确认推单' }).dblClick();
  await reply.release();
  await expect.element(dialog.getByRole('status')).toHaveTextContent(/^成功 \d 单，失败 \d 单$/);
  await expect.element(dialog.getByRole('button', { name: '确认推单' })).not.toBeInTheDocument();
  // One body in the list proves one request, with the ids in the order of ticking.
  expect(await sentOrders(path)).toEqual([{ idList: orders.map(({ id }) => id), pushType }]);
});

test('a batch push ends with a new list, also when it was refused or nothing was sent', async () => {
  const [order] = await openOrders({ orderStatuses: '4' });
  await tick([order!]);
  await chooseEntry('推单给上级');
  // Holds for the next push only; the one after it would be answered normally.
  await nextRequest({ path: '/quenta/qntOrder/pushOrder2Parent', body: { success: false, message: '上级维护中' } });
  await press('确认推单');
  await expect.element(dialog.getByRole('status')).toHaveTextContent('上级维护中');
  await press('关闭');
  // The selection goes with the old list, so the vanished bar shows that the dialog's closing was
  // followed by a reload.
  await expect.element(selectionBar).not.toBeInTheDocument();

  await tick([order!]);
  await chooseEntry('推单给上级');
  // Counted before closing, as closing without a push is what must cause the new request. The
  // reload isn't awaited by the dialog, hence the `waitFor` below.
  const before = (await requests('/quenta/qntOrder/list')).length;
  await press('关闭');
  await expect.element(selectionBar).not.toBeInTheDocument();
  await vi.waitFor(async () => expect((await requests('/quenta/qntOrder/list')).length).toBe(before + 1));
});

test('an order is reported from its card, which shows at once whether it went out; a lost answer is told', async () => {
  const [order] = (await openSamples(['reportable'])) as [Order];
  await openUpper(order);
  await expect.element(dialog).toHaveTextContent(`报单给上级${order.orderNo}`);
  await nextRequest({ path: '/quenta/qntOrder/pushOrder2Parent', abort: true });
  // The card has to be read again even though the answer was lost, since the page can't know
  // whether the upstream took the order.
  const before = (await requests('/quenta/qntOrder/list')).length;
  await press('确认推单');
  await expect.element(dialog.getByRole('status')).toHaveTextContent('请求失败');
  await vi.waitFor(async () => expect((await requests('/quenta/qntOrder/list')).length).toBe(before + 1));
  await press('关闭');
  // The order still counts as not reported, so the same button opens the push again and not the
  // upstream's copy.
  await openUpper(order);
  await press('确认推单');
  await told('成功 1 单，失败 0 单');
  await expect.element(orderCard(order)).toHaveTextContent('上级 已报单');
});

test('what was refused is told by product and order, and mended in place', async () => {
  // Three different refusals in one push: the first two are told by order, the third by its
  // product.
  const orders = await openSamples(['wrongAmount', 'missingField', 'own']);
  await tick(orders);
  await chooseEntry('推单给上级');
  await press('确认推单');
  const byProduct = dialog.getByRole('region', { name: '产品维度原因' });
  await expect.element(byProduct).toHaveTextContent('产品未配置上级');
  await expect.element(byProduct).toHaveTextContent('1 条');
  const byOrder = dialog.getByRole('region', { name: '订单维度明细' });
  // The push dialog stays open beneath the fix, which is why the fix is located by its own name
  // and not through `dialog`.
  await byOrder.getByRole('button', { name: orders[1]!.orderNo }).click();
  const fix = page.getByRole('dialog', { name: '修改付款方式' });
  await expect.element(fix).toHaveTextContent('【扩展字段缺失】扩展字段[付款方式]缺失');
  // Saved while still empty: the form must refuse and send nothing. The check of the sent requests
  // below would otherwise find two.
  await fix.getByRole('button', { name: '保存' }).click();
  await told('请填写修改内容');
  const choice = fix.getByRole('combobox');
  // Read from the page, so the test doesn't depend on which options the sample product has.
  const value = (choice.element() as HTMLSelectElement).options[1]!.value;
  await choice.selectOptions(value);
  await fix.getByRole('button', { name: '保存' }).click();
  await expect.element(fix).not.toBeInTheDocument();
  // The column goes out in the server's spelling, `extend_field2`, for the record's
  // `extendField2`.
  expect(await sentOrders('batchUpdateField')).toEqual([{ ids: [orders[1]!.id], fieldName: 'extend_field2', fieldValue: value }]);

  // Meanwhile the list below may show others: the order is read before it is changed.
  await returnToOthers({ orderStatuses: '21' });
  await byOrder.getByRole('button', { name: orders[0]!.orderNo }).click();
  await expect.element(page.getByRole('dialog', { name: '修改订单金额' }).getByRole('textbox')).toHaveValue(String(orders[0]!.price));
});

test('a failure on a card is mended there by whoever may', async () => {
  const [order] = (await openSamples(['wrongNumber'])) as [Order];
  await openUpper(order);
  await press('确认推单');
  await press('关闭');
  // Found by the reason for the failure, which is itself the button that opens the fix.
  const failure = orderCard(order).getByRole('button', { name: '订单号应为 16 位数字' });
  await failure.click();
  await expect.element(page.getByRole('dialog', { name: '修改订单号' }).getByRole('textbox')).toHaveValue(order.orderNo!);
  await press('取消');

  // Taken away while the page is open. The card must drop its offer to mend, yet a tap still gets
  // an answer, because `openPushFix` checks the permission itself.
  setPermissionList(getPermissionList().filter((code) => code !== 'ordercolumn:orderNo'));
  await expect.element(failure).not.toHaveTextContent('修改');
  await failure.click();
  await told('没有修改该字段的权限');
});

test('pictures that a colleague adds while a refused one is replaced stay', async () => {
  const [order] = (await openSamples(['wrongNumber'])) as [Order];
  // Type 120 leads to the field `imgPath`, labelled 订单图.
  const failure = { id: order.id, orderNo: order.orderNo, failReasonType: 120, message: '截图不清' };
  await nextRequest({ path: '/quenta/qntOrder/pushOrder2Parent', body: { success: true, result: { failResultView: [failure] } } });
  await openUpper(order);
  await press('确认推单');
  await dialog.getByRole('button', { name: order.orderNo }).click();
  const fix = page.getByRole('dialog', { name: '修改订单图' });
  await fix.getByRole('textbox').fill('temp/mine.jpg');
  // Sent past the page after the form was opened and filled, so the form still works from the old
  // value when it saves.
  await apiPost('/quenta/qntOrder/batchUpdateField', { ids: [order.id], fieldName: 'img_path', fieldValue: `${order.imgPath},temp/other.jpg` });
  await fix.getByRole('button', { name: '保存' }).click();
  await expect.element(fix).not.toBeInTheDocument();
  // The colleague's picture stays, the refused one is gone and the new one is added. Writing the
  // typed text as it is would have lost `temp/other.jpg`.
  expect((await getOrderById(order.id)).result!.imgPath).toBe('temp/other.jpg,temp/mine.jpg');
});

test('the upstream\'s copy is shown, synced and deleted; then the order can be reported again', async () => {
  const [order] = (await openSamples(['upperRefused'])) as [Order];
  // A successful reply without a record must count as a refusal, or the dialog would open with
  // nothing to show. The second tap gets the ordinary reply.
  await nextRequest({ path: '/quenta/qntOrder/getUpperOrder', body: { success: true, result: { records: [] } } });
  await openUpper(order);
  await told('获取上级订单失败');
  await openUpper(order);
  await expect.element(page.getByRole('dialog', { name: '上级订单详情' })).toHaveTextContent('审核失败原因截图与订单号不符');
  // A reason that the copy doesn't have gets no empty row.
  await expect.element(dialog).not.toHaveTextContent('删除原因');

  // Held for the double click again: only one sync may go out, and the dialog stays open after it.
  const reply = holdReply('/quenta/qntOrder/syncUpperOrderInfo');
  await dialog.getByRole('button', { name: '同步上级状态' }).dblClick();
  await reply.release();
  await told('同步成功');
  await expect.element(dialog).toHaveTextContent('审核失败原因');
  expect(await sentOrders('syncUpperOrderInfo')).toHaveLength(1);

  await press('删除上级订单');
  // A refused deletion must leave the dialog open, so that it can be tried again from there; only
  // the successful one closes it.
  await nextRequest({ path: '/quenta/qntOrder/deleteUpperOrder', body: { success: false, message: '上级正在审核' } });
  await question.getByRole('button', { name: '删除' }).click();
  await told('上级正在审核');
  await press('删除上级订单');
  await question.getByRole('button', { name: '删除' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(orderCard(order)).toHaveTextContent('上级 待报单');
  // Both attempts were sent, with the id in the query and not in the body.
  expect((await requests('/quenta/qntOrder/deleteUpperOrder')).map(({ query }) => query)).toEqual([{ id: order.id }, { id: order.id }]);
});

// The first value only completes the test's title; the second is the text that the user is told.
test.each([
  ['', '同步成功'],
  [', also when the reply is lost', '请求失败，请核对后再试'],
])('an order that the upstream knows already is found from its card%s', async (lost, text) => {
  const [order] = (await openSamples(['notSynced'])) as [Order];
  // Here the server carries out the sync and only its reply is lost. The user is told to check,
  // and the card must still show the new state, so it has to be refreshed after a failure too.
  if (lost) await nextRequest({ path: '/quenta/qntOrder/syncUpperOrderInfo', abort: 'afterwards' });
  await orderCard(order).getByRole('button', { name: '同步上级' }).dblClick();
  await told(text);
  await expect.element(orderCard(order)).toHaveTextContent('上级 已报单');
  expect(await sentOrders('syncUpperOrderInfo')).toHaveLength(1);
});
