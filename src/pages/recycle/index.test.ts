/** Deleted records: found, taken back, deleted for good; never those of another kind, and never others than were named. */
import { expect, test } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { recordsOf } from '@/utils/records';
import { apiGet, apiPost, succeeded, type ListResult } from '@/utils/request';
import { nextRequest, openApp, requests } from '../../../test/app';
import { holdReply } from '../../../test/hold';

/**
 * Covers orders, products and users at once, so each name is optional.
 */
interface Row {
  id: string | number;
  orderNo?: string;
  name?: string;
  account?: string;
}

const open = (tab = 'order', as = 'owner') => openApp(`/pages/recycle/index?tab=${tab}`, { as });
const dialog = (name: string | RegExp) => page.getByRole('dialog', { name });
/**
 * Exact matching keeps 彻底删除 from also finding 确认彻底删除. `within` narrows the search where the same
 * name stands in several places.
 */
const button = (name: string | RegExp, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });
const bar = page.getByRole('region', { name: '已选项' });
const cards = page.getByRole('article');
/**
 * Looks inside the group of the bin, because the filter dialog has radios of its own.
 */
const tab = (name: string) => page.getByRole('radiogroup', { name: '回收站' }).getByRole('radio', { name });
const nameOf = (card: Locator): string => card.element().getAttribute('aria-label')!;
/**
 * Asks the server itself, so a test can compare what is really deleted with what the screen shows.
 * It sees at most 100 orders.
 */
const deletedOrders = async () => recordsOf(succeeded(await apiPost<ListResult<Row>>('/quenta/qntOrder/listDel', { hasDelete: 1, pageNo: 1, pageSize: 100 })));
/**
 * Takes the server's first orders to be the first cards on the screen; tests that tick cards by
 * position depend on that.
 */
const firstIds = async (count: number) => (await deletedOrders()).slice(0, count).map(({ id }) => id);
const bodies = async (path: string) => (await requests(path)).map(({ body }) => body);

// Each kind searches its normal list by a different field: `orderNos`, `name` or `account`.
test.each([
  ['order', '订单', '/quenta/qntOrder', (name: string) => apiPost('/quenta/qntOrder/list', { orderNos: name, pageNo: 1, pageSize: 5 })],
  ['product', '产品', '/quenta/qntProduct', (name: string) => apiGet('/quenta/qntProduct/list', { name, pageNo: 1, pageSize: 5 })],
  ['user', '用户', '/quenta/qntUser', (account: string) => apiGet('/quenta/qntUser/list', { account, pageNo: 1, pageSize: 5 })],
] as const)('%s: a restored record leaves the bin and is back in its list', async (kind, label, root, listNamed) => {
  const found = async (name: string) => recordsOf(succeeded(await listNamed(name)) as ListResult<Row>).length;
  await open(kind);
  await expect.element(cards.first()).toBeVisible();
  const name = nameOf(cards.first());
  // A deleted record must be missing from the normal list first, or finding it there at the end
  // would prove nothing.
  expect(await found(name)).toBe(0);

  // With the reply held, the second click of the double click falls while the first request is
  // still under way.
  const reply = holdReply(`${root}/recover`);
  await button('恢复', cards.first()).click();
  await expect.element(page.getByText(`确定将${label}「${name}」恢复到${label}列表吗？`)).toBeVisible();
  // Searched inside the dialog, as the cards have buttons with the same name.
  await button('恢复', page.getByRole('alertdialog')).dblClick();
  await reply.release();
  await expect.element(page.getByRole('article', { name, exact: true })).not.toBeInTheDocument();
  // One request whose body is a list with a single id, despite the double click.
  expect(await bodies(`${root}/recover`)).toEqual([[expect.any(String)]]);
  expect(await found(name)).toBe(1);
});

test('ids of all matching orders that arrive after a change of tab select nothing there', async () => {
  await open();
  await cards.first().getByRole('checkbox').click();
  const ids = holdReply('/order/condition/queryOrderIds');
  await button('选中查询出的全部').click();
  // The request must have arrived before the tab changes, so that its answer is a late one.
  await ids.arrived;
  await tab('产品').click();
  // Product cards show an ID line; waiting for it makes sure that the ids of orders come in over a
  // list of products.
  await expect.element(page.getByText(/^ID \d+$/).first()).toBeVisible();
  await ids.release();
  await expect.element(bar).not.toBeInTheDocument();
  await expect.element(page.getByText(/^已选择/)).not.toBeInTheDocument();

  await cards.first().getByRole('checkbox').click();
  await expect.element(bar).toHaveTextContent('已选 1 项');
  await button('彻底删除', bar).click();
  await button('确认彻底删除').click();
  await expect.element(bar).not.toBeInTheDocument();
  // Exactly one five-digit id: none of the late order ids slipped into the selection. The box for
  // orders was not ticked, hence '0'.
  expect((await requests('/quenta/qntProduct/removeBatch')).map(({ query }) => query)).toEqual([{ ids: expect.stringMatching(/^\d{5}$/), deleteOrders: '0' }]);
});

test('what is deleted for good is what the dialog counted, once, whatever happens to the selection meanwhile', async () => {
  await open();
  // Read before anything is deleted, to have the expected ids independent of the selection on the
  // screen.
  const ids = await firstIds(2);
  for (const index of [0, 1]) await cards.nth(index).getByRole('checkbox').click();
  await button('彻底删除', bar).click();
  const purge = dialog('彻底删除订单');
  await expect.element(purge.getByText('本次将彻底删除 2 条，请确认这些数据确实不再需要。')).toBeVisible();
  // Calls the element's own `click()`, which reaches the button even though the dialog is open in
  // front of it.
  (button('取消选择').element() as HTMLElement).click();
  await expect.element(bar).not.toBeInTheDocument();

  const path = '/quenta/qntOrder/removeBatch';
  // After a refusal the dialog stays open, and the second try must send the same ids although the
  // selection is gone by now.
  await nextRequest({ path, body: { success: false, message: '订单正在结算' } });
  await button('确认彻底删除', purge).click();
  await expect.element(page.getByText('订单正在结算')).toBeVisible();
  const reply = holdReply(path);
  await button('确认彻底删除', purge).dblClick();
  await reply.release();
  await expect.element(purge).not.toBeInTheDocument();
  // Two requests in all: the refused one and one retry. A third would come from the double click.
  expect((await requests(path)).map(({ query }) => query)).toEqual([{ ids: ids.join() }, { ids: ids.join() }]);
  expect((await deletedOrders()).filter(({ id }) => ids.includes(id))).toEqual([]);
});

test('a whole result too long for one address is deleted in parts; what a refusal leaves is named', async () => {
  await open();
  const all = succeeded(await apiPost<string[]>('/order/condition/queryOrderIds', {}))!;
  // Adds 400 orders to the 32 already in the bin, which gives the 432 expected below.
  await apiPost('/quenta/qntOrder/deleteBatchByBody', { ids: all.slice(0, 400), deleteReason: '测试' });
  await button('查询').click();
  await expect.element(page.getByText('432 条')).toBeVisible();
  await cards.first().getByRole('checkbox').click();
  await button('选中查询出的全部').click();
  await expect.element(bar).toHaveTextContent('已选 432 项（查询出的全部）');
  await button('彻底删除', bar).click();
  const path = '/quenta/qntOrder/removeBatch';
  await nextRequest({ path });
  // The first part goes through and this refusal meets the second. 432 - 132 = 300 orders are gone
  // by then, and the dialog must name the 132 that are left.
  await nextRequest({ path, body: { success: false, message: '系统繁忙' } });
  await button('确认彻底删除').click();
  await expect.element(page.getByText('系统繁忙')).toBeVisible();
  await expect.element(page.getByText(/^本次将彻底删除 132 条/)).toBeVisible();
  await button('取消', dialog('彻底删除订单')).click();
  await expect.element(page.getByText('132 条', { exact: true })).toBeVisible();
});

test('a product takes its deleted orders along when that is ticked', async () => {
  await open('product');
  const all = await deletedOrders();
  // Counts the deleted orders of product 10211, which has to be the first card for the sum at the
  // end to come out.
  const orders = all.filter(({ productId }: Row & { productId?: string }) => productId === '10211').length;
  // Without such an order the test would pass even if the tick had no effect.
  expect(orders).toBeGreaterThan(0);
  await cards.first().getByRole('checkbox').click();
  await button('彻底删除', bar).click();
  await page.getByText('同时彻底删除这些产品已删除的订单').click();
  await button('确认彻底删除').click();
  await expect.element(bar).not.toBeInTheDocument();
  expect(await deletedOrders()).toHaveLength(all.length - orders);
});

test('conditions count only once they are confirmed, with what was typed meanwhile; each kind keeps its own', async () => {
  await open();
  await expect.element(cards.first()).toBeVisible();
  const lists = async () => (await bodies('/quenta/qntOrder/listDel')) as Record<string, unknown>[];
  const filter = dialog('筛选订单');
  const choose = async (option: string) => {
    await button(/^筛选/).click();
    await filter.getByText(option, { exact: true }).click();
  };
  await choose('后台');
  // Closing without confirming must drop the choice: the list has still been asked for only once,
  // and the filter opens again with 全部.
  await button('关闭', filter).click();
  await expect.element(filter).not.toBeInTheDocument();
  expect(await lists()).toHaveLength(1);

  // Typed with a full-width comma, a plus sign and one number twice; the request below must carry
  // two different numbers, joined by a plain comma.
  await page.getByRole('searchbox').fill('2610300000000000，2610300004211317+2610300000000000');
  await choose('删除时间↑');
  await expect.element(filter.getByRole('radio', { name: '全部' })).toBeChecked();
  await button('确定筛选', filter).click();
  await expect.element(page.getByText('— 共 2 条 —')).toBeVisible();
  expect((await lists()).at(-1)).toEqual({ orderNos: '2610300000000000,2610300004211317', orderBy: 'a.delete_time asc', hasDelete: 1, pageNo: 1, pageSize: 20 });

  await tab('用户').click();
  await expect.element(page.getByRole('searchbox')).toHaveValue('');
  await tab('订单').click();
  await button('移除筛选：排序 删除时间↑').click();
  // Without the chip the sort falls back to newest first. The order numbers typed before the
  // change of tab are no longer sent.
  await expect.poll(async () => (await lists()).at(-1)).toEqual({ orderBy: 'a.delete_time desc', hasDelete: 1, pageNo: 1, pageSize: 20 });
  await expect.element(button('清空')).not.toBeInTheDocument();
});

test('an export names the selected orders and opens the records', async () => {
  await open();
  const ids = await firstIds(1);
  await cards.first().getByRole('checkbox').click();
  // The double click must still submit one export, as the single body below shows.
  await button('导出订单').dblClick();
  await expect.element(page.getByText('导出任务已提交')).toBeVisible();
  expect(await bodies('/order/exportXlsByEasy')).toEqual([{ exportType: 1, imgType: 2, hasDelete: 1, selections: ids.join(), inclusions: expect.stringContaining('订单号') as string }]);
  await expect.element(page.getByText(/^订单导出_\d+/)).toBeVisible();
});

test('without any of its menus nothing is asked for', async () => {
  await open('order', 'clerk');
  await expect.element(page.getByText('暂无回收站权限')).toBeVisible();
  // The message alone is not enough: the list must not even be requested for a user without the
  // right.
  expect(await requests('/quenta/qntOrder/listDel')).toEqual([]);
});
