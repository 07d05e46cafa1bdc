/*
 * Drives the immersive audit page in a browser as an auditor would, and compares what it shows
 * with the requests recorded on the way. A selection reaches the page either from the order list
 * or as ids stored under `immerse_audit_payload` before the page starts. Faults and held replies
 * are set up before the action whose request is to meet them. Three tests need no page: they call
 * the queue or the text functions directly.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { effectScope } from 'vue';
import { listOrders, type Order } from '@/api/order';
import type { Id } from '@/api/values';
import { navigateBack } from '@/platform/pages';
import { auditBody, newAudit } from '@/components/order/refund-audit';
import { writeStorage } from '@/platform/storage';
import { today } from '@/utils/format';
import { recordsOf } from '@/utils/records';
import { apiPost } from '@/utils/request';
import { setAllPermissionList, setPermissionList } from '@/utils/session';
import { freshPhone, nextRequest, openApp, requests, signIn, startAt } from '../../../test/app';
import { holdReply } from '../../../test/hold';
import { openOrders, sentOrders, tick } from '../../../test/orders';
import { buildInfoSections, immersiveStatus } from './immersiveAudit/order-texts';
import { useAuditQueue } from './immersiveAudit/queue';

const address = '/pages/order/immersiveAudit';
const queuePath = '/order/queryImmerseAuditOrderIds';
const auditPath = '/quenta/qntRefundOrder/auditRefund';
const listPath = '/quenta/qntOrder/list';

/**
 * A locator looks the element up anew at each use, so this one serves every opening of the sheet.
 */
const sheet = page.getByRole('dialog', { name: '返款审核' });
/**
 * Without `exact`, '审核' would also match '确认审核', since names are otherwise matched by a part of
 * them.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const told = (text: string) => expect.element(page.getByText(text)).toBeVisible();
/**
 * The heading takes its accessible name from '复制订单号', while the order number is in its text: that
 * tells which order is on display.
 */
const stands = ({ orderNo }: Order) => expect.element(page.getByRole('heading', { name: '复制订单号' })).toHaveTextContent(orderNo!);

/** Orders whose refund waits, the newest first. */
async function pendingOrders(count: number): Promise<Order[]> {
  // Storage is prepared after this call, not before it: a fresh phone comes first, then the owner
  // signs in.
  freshPhone();
  await signIn('owner');
  return recordsOf((await listOrders({ orderStatuses: '6', pageNo: 1, pageSize: count })).result);
}

test('selected orders are audited one after another, one of them edited on the way', async () => {
  const [one, two, three] = await openOrders({ orderStatuses: '6' });
  await tick([one!, two!, three!]);
  await press('沉浸审单');
  await told('1 / 3 · 待审队列');
  await stands(one!);
  // One request carries the whole selection, in the order in which it was ticked.
  expect((await requests(queuePath)).map(({ body }) => body)).toEqual([
    { pageNo: 1, pageSize: 1, idList: [one!.id, two!.id, three!.id] },
  ]);

  // A rejection without a reason is stopped in the sheet. The same sheet then passes the order,
  // and the first recorded audit below, with status '1', shows that the stopped attempt sent
  // nothing.
  await press('审核');
  await sheet.getByText('审核不通过').click();
  await press('确认审核');
  await told('请填写拒绝原因');
  await sheet.getByText('审核通过').click();
  await press('确认审核');
  await stands(two!);
  await expect.element(sheet).not.toBeInTheDocument();

  await press('编辑');
  expect(location.hash).toBe(`#/pages/order/form?id=${two!.id}`);
  // The count so far, so that the slice below holds just the requests that the return from the
  // form causes.
  const asked = (await sentOrders('list')).length;
  navigateBack();
  await stands(two!);
  await vi.waitFor(async () => expect((await sentOrders('list')).slice(asked)).toEqual([{ ids: `${one!.id},${two!.id}`, pageNo: 1, pageSize: 20 }]));
  await stands(two!);

  await press('下一单');
  await stands(three!);
  await press('审核');
  await sheet.getByText('审核不通过').click();
  await sheet.getByRole('textbox', { name: '拒绝原因' }).fill('金额不符');
  await press('确认审核');
  await expect.element(sheet).not.toBeInTheDocument();
  // The last one stays, as it stands now.
  await stands(three!);
  await expect.element(page.getByRole('button', { name: '复制订单号' })).toBeVisible();
  // `force` skips the wait for a button that can be clicked. At the end of the queue the press
  // must still be answered with a message.
  await page.getByRole('button', { name: '下一单' }).click({ force: true });
  await told('已经是最后一单');

  // Order two was edited and passed over, so it has no audit here. A rejection carries its reason
  // and no payment day.
  expect(await sentOrders(auditPath)).toMatchObject([
    { idList: [one!.id], auditStatus: '1', note: '', estimatePaymentTime: today(), recordCount: 1 },
    { idList: [three!.id], auditStatus: '2', note: '金额不符', estimatePaymentTime: null },
  ]);
  // Back in the list of waiting orders, the one passed over is still there and the rejected one
  // has gone.
  await press('退出');
  await expect.element(page.getByRole('article', { name: two!.orderNo })).toBeVisible();
  await expect.element(page.getByRole('article', { name: three!.orderNo })).not.toBeInTheDocument();
});

// The reload starts at the same address, but the selection does not outlive it. The page must say
// so and not fall back on another queue: the count of queue requests stays at 1.
test('after a reload nobody audits other orders than were selected', async () => {
  await tick((await openOrders({ orderStatuses: '6' })).slice(0, 2));
  await press('沉浸审单');
  await told('1 / 2 · 待审队列');
  startAt(location.hash.slice(1));
  await told('请返回列表，重新选择订单');
  expect(await requests(queuePath)).toHaveLength(1);
});

// Eight orders meet four cases in turn, by `index % 4`: 0 and 4 go through, 1 and 5 are refused, 2
// and 6 never arrive, 3 and 7 are carried out but their reply is lost.
test('whatever the server refuses or loses, no refund is audited twice and none is passed over', async () => {
  const orders = await pendingOrders(8);
  writeStorage('immerse_audit_payload', JSON.stringify({ ids: orders.map(({ id }) => id) }));
  startAt(address);
  const faults: ({ body?: object; abort?: true | 'afterwards' } | undefined)[] = [undefined, { body: { success: false, message: '系统繁忙' } }, { abort: true }, { abort: 'afterwards' }];
  for (const [index, order] of orders.entries()) {
    await stands(order);
    const fault = faults[index % faults.length];
    if (fault) await nextRequest({ path: auditPath, ...fault });
    await press('审核');
    await press('确认审核');
    if (!fault) continue;
    await told(fault.body ? '系统繁忙' : '请求失败，请核对后再试');
    // After a refusal or a request that never arrived, this second press audits the order and the
    // next one comes up. After a lost reply it must send nothing, because the order has changed
    // already.
    await press('确认审核');
    if (fault.abort !== 'afterwards') continue;
    await told(`订单${order.orderNo}已有变化，请核对后再审核`);
    await expect.element(sheet).not.toBeInTheDocument();
    await stands(order);
    // The audited order stays on display for a look, so the test moves on by hand. The eighth has
    // no next one.
    if (order !== orders.at(-1)) await press('下一单');
  }
  // Status 9 for all eight proves that none was passed over; the list of sent ids below proves
  // that none went out once too often. It has 12 entries: two each for indexes 1, 2, 5 and 6, one
  // for the others.
  await expect.poll(async () => recordsOf((await listOrders({ ids: orders.map(({ id }) => id).join(), pageNo: 1, pageSize: 200 })).result).map(({ orderStatus }) => orderStatus)).toEqual(orders.map(() => 9));
  const sent = (await sentOrders(auditPath)).map((body) => (body as { auditRefundIds: string }).auditRefundIds);
  // Those that were refused or never arrived were sent again; the others only once.
  expect(sent).toEqual(orders.flatMap(({ id }, index) => ([1, 2].includes(index % faults.length) ? [id, id] : [id])));
});

test('an order that another auditor or an edit has changed meanwhile is shown before it can be audited, and the form stays', async () => {
  const [one, two] = await pendingOrders(2);
  writeStorage('immerse_audit_payload', JSON.stringify({ ids: [one!.id, two!.id] }));
  startAt(address);
  await stands(one!);
  // The colleague's audit goes straight to the server, behind the page's back. It is recorded like
  // the page's own, which is why one audit is expected further down and `slice(1)` leaves it out.
  await apiPost(auditPath, auditBody([one!.id], { ...newAudit(), payLater: true, payDay: '2030-01-05' }));
  await press('审核');
  await press('确认审核');
  await told(`订单${one!.orderNo}已有变化，请核对后再审核`);
  // Confirming again is not enough: the changed order has to be switched on first.
  await press('确认审核');
  await told('请核对以下订单，开启后再审核');
  await press('取消');
  await told('审核通过');

  await press('下一单');
  await stands(two!);
  await apiPost('/quenta/qntOrder/batchUpdateField', { ids: [two!.id], fieldName: 'price', fieldValue: '99999' });
  await press('审核');
  await sheet.getByText('审核不通过').click();
  await sheet.getByRole('textbox', { name: '拒绝原因' }).fill('金额不符');
  await press('确认审核');
  // The new price appears in the open sheet, and nothing was sent. The reason typed before is
  // still there, as the last request shows.
  await expect.element(sheet).toHaveTextContent('¥99999.00');
  expect(await sentOrders(auditPath)).toHaveLength(1);
  // Now he knows.
  await sheet.getByRole('switch', { name: '包括以下 1 单' }).click();
  await press('确认审核');
  await vi.waitFor(async () => expect((await sentOrders(auditPath)).slice(1)).toMatchObject([{ idList: [two!.id], note: '金额不符' }]));
});

test('an order that a colleague has deleted makes way for the next one, the last one for the one before it', async () => {
  const orders = await pendingOrders(3);
  const [one, two, three] = orders;
  writeStorage('immerse_audit_payload', JSON.stringify({ ids: orders.map(({ id }) => id) }));
  startAt(address);
  await stands(one!);
  await press('下一单');
  // Each round deletes the order on display. Two at '2 / 3' makes way for three at '2 / 2'; that
  // was the last, so one follows at '1 / 1'; after it the queue is empty.
  for (const [gone, place, next] of [[two, '2 / 3', three], [three, '2 / 2', one], [one, '1 / 1', undefined]] as const) {
    await stands(gone!);
    await told(place);
    await apiPost('/quenta/qntOrder/deleteBatchByBody', { ids: [gone!.id], deleteReason: '重复报单' });
    await press('审核');
    await press('确认审核');
    await told(`订单${gone!.orderNo}已有变化，请核对后再审核`);
    await press('取消');
    if (next) await stands(next);
  }
  await expect.element(page.getByRole('heading', { name: '没有需要审核的订单' })).toBeVisible();
  expect(await requests(auditPath)).toEqual([]);
});

// Orders come in blocks of 20, so 45 ids make three: 0 to 19, 20 to 39 and 40 to 44.
test('the next block comes before the auditor gets there, and an older reply never replaces a newer one', async () => {
  const ids = (await pendingOrders(45)).map(({ id }) => id);
  // The first list request is the one of `pendingOrders`, so it is left out.
  const asked = async () => (await sentOrders('list')).slice(1).map((body) => (body as { ids: string }).ids.split(','));
  // Outside a component the scope owns the effects of the composable, and stopping it ends them.
  const scope = effectScope();
  const { phase, order, showOrderAt, forgetOrder } = scope.run(() => useAuditQueue({ ids }))!;
  await expect.poll(() => phase.value).toBe('ready');
  // Position 13 still asks for nothing new. Position 14, six before the next block begins, fetches
  // ids 20 to 39 ahead.
  await showOrderAt(13);
  expect(await asked()).toEqual([ids.slice(0, 20)]);
  await showOrderAt(14);
  await expect.poll(asked).toEqual([ids.slice(0, 20), ids.slice(20, 40)]);
  await showOrderAt(44);
  expect(await asked()).toHaveLength(3);

  // The older request gets this answer and is held back. A second one for the same position
  // finishes first; when the old answer is released after it, the order on display must not
  // change.
  const old = { id: ids[44], note: 'old' };
  await nextRequest({ path: listPath, body: { success: true, result: { records: [old], total: 1 } } });
  const reply = holdReply(listPath);
  forgetOrder();
  const late = showOrderAt(44);
  await reply.arrived;
  expect(await asked()).toHaveLength(4);
  forgetOrder();
  await showOrderAt(44);
  await reply.release();
  await late;
  expect(order.value!.note).not.toBe('old');
  scope.stop();
});

// The last column says whether it is a failure, which offers a reload, or an empty queue, which
// offers only the way back. A result without a list is a failure, but a list that holds just
// `null` counts as empty.
test.for<[string, Id[], object, string, boolean]>([
  ['a refusal', [], { body: { success: false, message: '服务繁忙' } }, '服务繁忙', true],
  ['no reply', [], { abort: true }, '待审队列加载失败，请返回重试', true],
  ['an answer that is no list', [], { body: { success: true, result: { total: 3 } } }, '待审队列加载失败，请返回重试', true],
  ['nothing pending among the selected', ['1'], {}, '所选订单没有需要审核的记录', false],
  ['nothing pending at all', [], { body: { success: true, result: [null] } }, '当前查询条件下没有待审订单', false],
])('%s is told in place of the orders', async ([, ids, fault, text, failed]) => {
  freshPhone();
  await signIn('owner');
  writeStorage('immerse_audit_payload', JSON.stringify({ ids }));
  await nextRequest({ path: queuePath, ...fault });
  startAt(address);
  await told(text);
  await expect.element(page.getByRole('heading', { name: failed ? '订单加载失败' : '没有需要审核的订单' })).toBeVisible();
  if (failed) {
    await press('重新加载');
    await told('1 / ');
  } else {
    await expect.element(page.getByRole('button', { name: '重新加载' })).not.toBeInTheDocument();
    await press('返回列表');
    await expect.poll(() => location.hash).not.toContain('immersiveAudit');
  }
});

test('an order that does not come can be asked for again, or passed', async () => {
  await pendingOrders(1);
  // Set after `pendingOrders`, whose own list request would otherwise use up one of the two
  // aborts.
  await nextRequest({ path: listPath, abort: true, times: 2 });
  startAt(address);
  await told('这一批订单没加载成功，可重试或返回列表');
  await press('重新加载');
  await told('1 / ');
});

// The queue is not even asked for, and the page is left without a press.
test('whoever may not audit is told so and leaves', async () => {
  await openApp(address, { as: 'clerk' });
  await told('暂无审单权限');
  expect(await requests(queuePath)).toEqual([]);
  await expect.poll(() => location.hash).not.toContain('immersiveAudit');
});

// It runs before the tests above as well: hooks are collected before the first test starts.
beforeEach(freshPhone);

// '不通过' is added to a text that lacks it and not doubled in one that has it; 21 may be a number or
// a text. Without a text, 10 has one of its own and 5 reads '-'.
test.each([
  [{ orderStatus: 21, orderStatus_dictText: '已驳回' }, '已驳回 · 不通过'],
  [{ orderStatus: '21', orderStatus_dictText: '返款审核不通过' }, '返款审核不通过'],
  [{ orderStatus: 10 }, '已确认'],
  [{ orderStatus: 5 }, '-'],
])('the status of %j reads %s', (order, text) => {
  expect(immersiveStatus({ id: 1, ...order }).text).toBe(text);
});

// `profit` is in the full list of permissions but not among the auditor's own, so its row is left
// out. A count of 0 is a value and is shown.
test('an auditor sees the fields that he may see', () => {
  setAllPermissionList(['ordercolumn:mcount', 'ordercolumn:profit']);
  setPermissionList(['ordercolumn:mcount']);
  expect(buildInfoSections({ id: 1, mcount: 0, profit: 3 })).toEqual([{ title: '订单信息', rows: [{ label: '件数', value: '0', key: undefined }] }]);
});
