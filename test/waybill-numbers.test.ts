/** An order finds its parcels only under the numbers that the warehouse has, wherever they are typed or pasted. */
import { expect, test } from 'vitest';
import { cdp, page } from 'vitest/browser';
import type { Order } from '@/api/order';
import type { Id } from '@/api/values';
import type { StoredList } from '../demo/records';
import { openApp, startAt, tellServer } from './app';
import { chooseEntry, openSamples, orderCard, tick } from './orders';

const openOrder = async (): Promise<Order> => (await openSamples(['fullKit']))[0]!;

/**
 * Each way ends with the field for the numbers on screen and returns the list and id under which
 * the test reads the result.
 */
const places: Record<string, () => Promise<readonly [StoredList, Id]>> = {
  async 'on its card'() {
    const order = await openOrder();
    // The button is named after the order's present numbers.
    await orderCard(order).getByRole('button', { name: order.trafficOrderNo, exact: true }).click();
    return ['orders', order.id];
  },
  async 'in its form'() {
    const { id } = await openOrder();
    startAt(`/pages/order/form?id=${id}`);
    return ['orders', id];
  },
  async 'for many'() {
    const order = await openOrder();
    await tick([order]);
    await chooseEntry('修改物流单号');
    return ['orders', order.id];
  },
  async 'on a received one'() {
    await openApp('/pages/shouhuo/orderList', { as: 'owner' });
    const { id } = await tellServer<{ id: Id }>('record', { list: 'forwardingOrders' });
    // The first card must be the record that the server gave without an id.
    await page.getByRole('article').first().getByRole('button', { name: '编辑' }).click();
    return ['forwardingOrders', id];
  },
};

test.each(Object.entries(places))('lines in small letters, pasted %s', async (_, open) => {
  const [list, id] = await open();
  const field = page.getByRole('textbox', { name: '物流单号' });
  // Removes the old numbers and leaves the field focused, which the next step needs: the text goes
  // to whatever has the focus.
  await field.fill('');
  // Inserts the text in one piece, without key presses. Two lines must become two numbers in
  // capitals joined by a comma, and the last line break must not add an empty third.
  await cdp().send('Input.insertText', { text: 'Sf7000000000001\r\nyt7000000000002\r\n' });
  await page.getByRole('button', { name: /^(保存|确定)$/ }).click();
  await expect.element(page.getByText(/成功/)).toBeVisible();
  expect(await tellServer('record', { list, id })).toMatchObject({ trafficOrderNo: 'SF7000000000001,YT7000000000002' });
});
