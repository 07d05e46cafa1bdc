/*
 * Drives the order list in a browser and compares the queries it sends with the exact ones
 * expected. Most tests first open the list through openOrders, act on it, and then read the
 * recorded requests in order, skipping those that the opening itself caused. Since the whole
 * sequence is compared, a superfluous request fails a test just as a missing one does. Filters
 * reach the list by typing, by its address, or handed over from another page.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigateBack, switchTab } from '@/platform/pages';
import { handOver } from '@/utils/handover';
import { nextRequest, requests, startAt } from '../../../test/app';
import { openOrders, orderCard, orderTab } from '../../../test/orders';

const button = (name: string | RegExp) => page.getByRole('button', { name });
const cards = page.getByRole('article');
const searchBox = page.getByRole('searchbox');
const list = '/quenta/qntOrder/list';
/**
 * Reads the record anew at each call, so it can be polled until a late request has arrived.
 */
const asked = async () => (await requests(list)).map(({ body }) => body);
/** The first page of what is asked for now. */
const first = (query: object) => ({ pageNo: 1, pageSize: 20, ...query });

test('finds pasted numbers, filters, and loads more of the same', async () => {
  const [one, two] = await openOrders();
  // The first number stands in twice, to show that the search drops the repetition.
  const numbers = [one!.orderNo, two!.orderNo, one!.orderNo];
  // Tests that run side by side share the machine's clipboard.
  await vi.waitFor(async () => {
    // Emptied on each try, or a paste that went wrong before would remain in front of the next
    // one.
    await searchBox.fill('');
    await navigator.clipboard.writeText(`${numbers.join('\r\n')}\n`);
    await userEvent.paste();
    await expect.element(searchBox, { timeout: 500 }).toHaveValue(numbers.join());
  });
  await userEvent.keyboard('{Enter}');
  await expect.element(cards).toHaveLength(2);
  const orderNos = `${one!.orderNo},${two!.orderNo}`;
  await expect.element(searchBox).toHaveValue(orderNos);
  await button('清空搜索').click();
  await page.getByRole('radio', { name: '已返款' }).click();
  await expect.element(cards).toHaveLength(20);

  await button('筛选').click();
  const drawer = page.getByRole('dialog', { name: '筛选订单' });
  await drawer.getByText('自营', { exact: true }).click();
  await drawer.getByRole('button', { name: '确定' }).click();
  await expect.element(drawer).not.toBeInTheDocument();
  // What nobody has searched for yet belongs to no list.
  await searchBox.fill('404');
  // Two requests from opening, then one each for the numbers, the cleared search, the tab and the
  // filter. The typed 404 adds none.
  await vi.waitFor(async () => expect(await asked()).toHaveLength(6));
  cards.nth(19).element().scrollIntoView();
  await expect.element(cards).toHaveLength(40);
  await searchBox.fill('');
  await button('移除筛选：产品来源 自营').click();

  await vi.waitFor(async () => expect(await asked()).toHaveLength(8));
  const own = { orderStatuses: '10', upperOrderStatusNull: true };
  // In turn: the numbers, everything, the tab, the tab with 自营, the second page of that, and the
  // tab alone again. The 404 occurs nowhere, not even in the second page, which was loaded while
  // it stood in the box.
  expect((await asked()).slice(2)).toEqual([
    first({ orderNos }),
    first({}),
    first({ orderStatuses: '10' }),
    first(own),
    { ...first(own), pageNo: 2 },
    first({ orderStatuses: '10' }),
  ]);
});

test('too many numbers change neither tab nor list', async () => {
  await openOrders();
  // From 0 to 2000, which is one number more than allowed.
  await searchBox.fill(Array.from({ length: 2001 }, (_, index) => index).join());
  await page.getByRole('radio', { name: '已跟单' }).click();
  await expect.element(page.getByText('最大只支持2000个订单号')).toBeVisible();
  await expect.element(page.getByRole('radio', { name: '全部' })).toBeChecked();
  expect(await asked()).toHaveLength(2);
});

test('comes back from the form to the saved card alone, from anywhere else to a new list', async () => {
  const [order] = await openOrders();
  await orderCard(order!).getByRole('button', { name: '编辑' }).click();
  await expect.poll(() => location.hash).toContain(`/pages/order/form?id=${String(order!.id)}`);
  // Nothing is saved in the form here; the test itself leaves the id that the list looks for on
  // return.
  handOver('updatedOrderId', String(order!.id));
  navigateBack();
  await vi.waitFor(async () => expect((await asked()).slice(2)).toEqual([{ ids: String(order!.id), pageNo: 1, pageSize: 1 }]));

  // Saved while orders were audited one after another: others may have changed as well.
  switchTab('/pages/tabbar/mine');
  handOver('updatedOrderId', String(order!.id));
  switchTab(orderTab);
  await vi.waitFor(async () => expect((await asked()).slice(3)).toEqual([first({})]));
});

test('shows what other pages ask for, with its chips and nothing else', async () => {
  // The time of day is dropped: the chip shows the date alone, and the query begins at 00:00:00.
  await openOrders({ productSource: 'brick', orderStatuses: '2', gmtCreate_begin: '2026-01-02 03:04:05' });
  await expect.element(button('移除筛选：产品来源 搬砖')).toBeVisible();
  await expect.element(button('移除筛选：报单时间 ≥ 2026-01-02')).toBeVisible();
  await searchBox.fill('404');
  switchTab('/pages/tabbar/mine');
  // A filter handed over replaces the former one whole, along with the 404 that was typed but not
  // searched for.
  handOver('productOrderFilter', { productId: '10484', productName: '空调' });
  switchTab(orderTab);
  await expect.element(button('移除筛选：产品 空调')).toBeVisible();
  await expect.element(button(/^移除筛选/)).toHaveLength(1);
  await vi.waitFor(async () =>
    expect((await asked()).slice(1)).toEqual([
      first({ orderStatuses: '2', upperOrderStatusNotNull: true, gmtCreate_begin: '2026-01-02 00:00:00' }),
      first({ productIds: '10484' }),
    ]),
  );

  // The address names the channel status in two ways; the single one wins, so 2 is sent and not 1.
  startAt(`${orderTab}?mode=2&orderStatuses=4&upperChannelStatuses=1&upperChannelStatus=2`);
  await expect.element(page.getByRole('heading', { name: '方案转寄订单' })).toBeVisible();
  await vi.waitFor(async () => expect((await asked()).at(-1)).toEqual(first({ orderStatuses: '4', upperChannelStatuses: '2', receiveMode: '2' })));
});

test('an empty screen gets a second try before the user is told', async () => {
  await openOrders();
  await expect.element(cards).toHaveLength(20);
  // One failure is covered by the second try and the cards appear. Two in a row, as below, use up
  // both tries and bring the message.
  await nextRequest({ path: list, body: { success: false, message: '系统繁忙' } });
  startAt(orderTab);
  await expect.element(cards).toHaveLength(20);

  await nextRequest({ path: list, body: { success: false, message: '系统繁忙' }, times: 2 });
  startAt(orderTab);
  await expect.element(page.getByText('系统繁忙')).toBeVisible();
  await button('重试').click();
  await expect.element(cards).toHaveLength(20);
});

test('a clerk changes and opens what the rights allow', async () => {
  await openOrders({ as: 'clerk' });
  await searchBox.fill('2610000000000116');
  await userEvent.keyboard('{Enter}');
  await expect.element(cards).toHaveLength(1);
  // The clerk sees a dash in place of the value, and the button can't be used.
  await expect.element(cards.getByRole('button', { name: /^成本折扣\s*-$/ })).toBeDisabled();
  await expect.element(cards).toHaveTextContent(/上级返款-利润-/);
  await expect.element(cards.getByRole('button', { name: '轨迹' })).not.toBeInTheDocument();
  await expect.element(button('沉浸审单')).not.toBeInTheDocument();
});
