/*
 * Drives the logistics panel of an order in a browser: what it shows of parcels and sets, how a
 * parcel's state is changed by hand, and how it walks to the next order. Each test opens sample
 * orders, opens the panel from an order's card and checks both the screen and the requests sent.
 * Replies are refused, broken off or held back beforehand, to see what the panel does meanwhile.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { Order } from '@/api/order';
import { isUnderArrival } from '@/platform/arrivals';
import { getPermissionList, setPermissionList } from '@/utils/session';
import { nextRequest, tellServer } from '../../../../../test/app';
import { holdReply } from '../../../../../test/hold';
import { openOrders, openSamples, orderCard, sentOrders } from '../../../../../test/orders';

const panel = page.getByRole('dialog', { name: '物流单与关联订单' });
const question = page.getByRole('alertdialog');
const told = (text: string) => expect.element(page.getByText(text)).toBeVisible();
const root = '/quenta/qntOrderTrafficNo';
const waybills = panel.getByRole('article', { name: /^物流单/ });
/**
 * The state of the first parcel only; the tests that change a state rely on it being the signed
 * one.
 */
const status = waybills.first().getByRole('combobox', { name: '物流状态' });

/**
 * Waits for the panel, so that what follows doesn't look for parcels too early.
 */
async function open(order: Order): Promise<void> {
  await orderCard(order).getByRole('button', { name: /合并物流状态/ }).click();
  await expect.element(panel).toBeVisible();
}

test('where the warehouse knows no sets, the panel tells of parcels alone', async () => {
  const [order] = (await openSamples(['partialKit'])) as [Order];
  await open(order);
  await expect.element(waybills.first()).toHaveTextContent('扫码/导入签收');
  await expect.element(waybills.last()).toHaveTextContent('未签收');
  await expect.element(panel).not.toHaveTextContent('入库');
  // Without sets the details of the parcels aren't even asked for.
  expect(await sentOrders(`${root}/trafficDetail`)).toEqual([]);
});

test('where it does, the panel tells what is missing', async () => {
  const [order] = (await openSamples(['partialKit'])) as [Order];
  // Has to come before the panel opens, because the mode is asked for while the parcels load.
  await tellServer('department', { warehouseMatchRule: 2 });
  await open(order);
  await expect.element(panel).toHaveTextContent('当前入库仅可合并 1 组，还差 1 组');
  await expect.element(panel.getByRole('table', { name: '距全部齐套还缺' })).toHaveTextContent(/633$/);
});

test('a parcel that has really come stays signed; a refused change is taken back', async () => {
  const [order] = (await openSamples(['fullKit'])) as [Order];
  await open(order);
  await status.selectOptions('运输中');
  await expect.element(question).toHaveTextContent('真实签收证据无法撤销');
  // A notice with a single button: there is nothing to confirm, and the state falls back by
  // itself.
  await question.getByRole('button').click();
  await expect.element(status).toHaveDisplayValue('已签收');
  // The change was stopped in the panel and never reached the server.
  expect(await sentOrders(`${root}/updateStatus`)).toEqual([]);
});

test('a signature by hand is withdrawn after a question, and the card shows it', async () => {
  const [order] = (await openSamples(['signedByHand'])) as [Order];
  await open(order);
  await status.selectOptions('运输中');
  await question.getByRole('button', { name: '取消' }).click();
  await expect.element(status).toHaveDisplayValue('已签收');
  // Two ways to fail: the server says no with a message of its own, or the connection breaks and
  // the general text stands in. Both must leave the parcel signed.
  for (const refusal of [{ body: { success: false, message: '快递公司未答复' } }, { abort: true }]) {
    await nextRequest({ path: `${root}/updateStatus`, ...refusal });
    await status.selectOptions('运输中');
    await question.getByRole('button', { name: '确认撤销' }).click();
    await told(refusal.body?.message ?? '请求失败');
    await expect.element(status).toHaveDisplayValue('已签收');
  }
  // No refusal is prepared this time, so the change goes through.
  await status.selectOptions('运输中');
  await question.getByRole('button', { name: '确认撤销' }).click();
  await expect.element(waybills.first()).toHaveTextContent('未签收');
  await panel.getByRole('button', { name: '关闭' }).last().click();
  await expect.element(orderCard(order)).toHaveTextContent('未签收');
});

test('signing for all parcels: once, for this order, and not while the finance has it', async () => {
  const [order, paid] = (await openSamples(['partialKit', 'refunded'])) as [Order, Order];
  await open(order);
  const sign = panel.getByRole('button', { name: '确认全部签收' });
  // Held back so that the signing is still under way during the next steps.
  const reply = holdReply(`${root}/batchManualSign`);
  await sign.click();
  // A double click must not sign twice; the single request expected below proves it.
  await question.getByRole('button', { name: '确认签收' }).dblClick();
  // Leaving for another order is refused while the reply is awaited, and the panel says why.
  await panel.getByRole('button', { name: /^(上|下)一单$/ }).last().click();
  await told('物流状态更新中，请稍候');
  await reply.release();
  await told('人工确认全部签收成功');
  await expect.element(waybills.last()).toHaveTextContent('人工签收');
  expect(await sentOrders(`${root}/batchManualSign`)).toEqual([{ orderId: order.id }]);

  await panel.getByRole('button', { name: '关闭' }).last().click();
  // The restriction is added to the permissions already there, since the panel may need those too.
  setPermissionList([...getPermissionList(), 'restrict:refund_update_forbidden']);
  await open(paid);
  await expect.element(panel).toHaveTextContent('该订单处于财务流程中，仅支持查看物流信息');
  await expect.element(sign).toBeDisabled();
});

test('the next order comes from the next page, however the pages have shifted', async () => {
  const orders = await openOrders({ orderStatuses: '10' });
  // The last order of the page with a waybill number, or the first order if none has one. Starting
  // there keeps the walk to the end of the page short.
  const first = orders.reduce((last, { trafficOrderNo }, index) => (trafficOrderNo ? index : last), 0);
  await open(orders[first]!);
  const next = panel.getByRole('button', { name: '下一单' });
  for (const order of orders.slice(first + 1)) {
    await next.click();
    await expect.element(panel).toHaveTextContent(order.orderNo!);
  }
  await expect.element(panel).toHaveTextContent(/第 20 \/ \d+ 单/);

  // The next page fails to load, and the panel must stay at order 20 instead of moving on to
  // nothing.
  await nextRequest({ path: '/quenta/qntOrder/list', status: 500 });
  await next.click();
  await expect.element(panel).toHaveTextContent(/第 20 \/ \d+ 单/);
  const another = { id: '77', orderNo: 'NEXT' };
  // The second page begins with the order that ended the first, as when a new order has pushed the
  // rest down by one. The panel has to pass over it and show NEXT.
  await nextRequest({ path: '/quenta/qntOrder/list', body: { success: true, result: { records: [orders[19], another], total: 21 } } });
  // The waybills of the new order are refused as well; the panel still moves on to it and tells of
  // the failure.
  await nextRequest({ path: `${root}/list`, body: { success: false, message: '稍后再试' } });
  await next.click();
  await expect.element(panel).toHaveTextContent('NEXT');
  await expect.element(panel).toHaveTextContent('获取物流单失败');
  // It looks unavailable, yet tells why, once nothing moves under the finger.
  await expect.poll(() => isUnderArrival(next.element())).toBe(false);
  await next.click({ force: true });
  await told('已经是最后一单了');
  // The walk asks for page 2 with the filter that the list was opened with.
  expect((await sentOrders('list')).at(-1)).toMatchObject({ orderStatuses: '10', pageNo: 2, pageSize: 20 });
});
