/*
 * Drives the product tab in a browser: search, filters, sorting, handovers from other pages, a
 * failed load, export, invoices and the limits of a clerk. A test opens the page with
 * openProducts, acts through roles and visible names, and then compares the screen with the
 * requests that were recorded. The list queries are compared in order of sending, so a superfluous
 * or missing load fails a test just as a wrong parameter does. Requests that should fail are
 * prepared before the click that causes them.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { nextRequest, requests, startAt } from '../../../test/app';
import { fromUpstream, openProducts, own, productTab, sent } from '../../../test/products';
import { switchTab } from '@/platform/pages';
import { getStorageValue, setStorageValue } from '@/utils/storage';

const button = (name: string | RegExp) => page.getByRole('button', { name });
const cards = page.getByRole('article');
/**
 * Queries of the list requests so far, oldest first; at(-1) is therefore the latest load.
 */
const listed = async () => (await requests('/quenta/qntProduct/list')).map(({ query }) => query);

test('finds, filters and sorts; a restart keeps the sort alone', async () => {
  await openProducts();
  await expect.element(cards).toHaveLength(20);
  // Bringing the last of the 20 cards into view loads page 2, which makes 40.
  cards.nth(19).element().scrollIntoView();
  await expect.element(cards).toHaveLength(40);

  // The blanks around the name must not reach the server: the queries below expect '联想' alone.
  await page.getByRole('searchbox').fill(' 联想 ');
  await userEvent.keyboard('{Enter}');
  await expect.element(cards).toHaveLength(4);

  await button('筛选').click();
  const drawer = page.getByRole('dialog', { name: '筛选产品' });
  await drawer.getByRole('tab', { name: '状态' }).click();
  await drawer.getByText('自营产品', { exact: true }).click();
  await drawer.getByRole('radiogroup', { name: '上架状态' }).getByText('已上架').click();
  // Read before the drawer is confirmed. The choices in it must not have sent anything yet, so
  // just the two pages and the search are expected.
  const before = await listed();
  await drawer.getByRole('button', { name: '确定' }).click();
  // Removing one filter leaves the other: hasUpperProduct disappears from the next query while
  // hasShelf stays.
  await button('移除筛选：产品来源 自营产品').click();
  await page.getByRole('radio', { name: '上架产品在前' }).click();

  const sortWay = 'a.gmt_create desc';
  const filtered = { pageNo: '1', pageSize: '20', name: '联想', hasShelf: '1' };
  // Three loads before the drawer was confirmed, then one each for confirming, removing the filter
  // and sorting: 3 + 3 = 6.
  await vi.waitFor(async () => expect(await listed()).toHaveLength(6));
  expect(before).toEqual([
    { pageNo: '1', pageSize: '20', sortWay, receiveMode: '1' },
    { pageNo: '2', pageSize: '20', sortWay, receiveMode: '1' },
    { pageNo: '1', pageSize: '20', sortWay, receiveMode: '1', name: '联想' },
  ]);
  // Skips the three loads checked above. Each change starts again at page 1.
  expect((await listed()).slice(3)).toEqual([
    { ...filtered, sortWay, receiveMode: '1', hasUpperProduct: '0' },
    { ...filtered, sortWay, receiveMode: '1' },
    { ...filtered, sortWay: 'a.has_shelf desc,a.gmt_create desc', receiveMode: '1' },
  ]);

  // The restart drops name and shelf filter, but the chosen sort order is still in the query.
  startAt(productTab);
  await expect.element(cards).toHaveLength(20);
  expect((await listed()).at(-1)).toEqual({
    pageNo: '1',
    pageSize: '20',
    sortWay: 'a.has_shelf desc,a.gmt_create desc',
    receiveMode: '1',
  });
});

test('a product of a channel is shown under the filters that are set, without the typed name', async () => {
  await openProducts();
  // The name is typed and a product ticked first, to prove that the handover clears both.
  await page.getByRole('searchbox').fill('牛奶');
  await own.card.getByRole('checkbox').click();
  switchTab('/pages/tabbar/mine');
  // Must be stored before the switch back, because the list picks it up on being shown.
  setStorageValue('productListQueryParams', { upperProductId: 88_001, upperConfigId: '2' });
  switchTab(productTab);

  await expect.element(cards).toHaveLength(1);
  // By its name, not by its id.
  await expect.element(page.getByRole('button', { name: /^移除筛选：上级配置 \D/ })).toBeVisible();
  // The number 88_001 arrives as the string '88001', and hasUpperProduct is added although it was
  // not handed over.
  expect((await listed()).at(-1)).toMatchObject({ upperProductId: '88001', upperConfigId: '2', hasUpperProduct: '1' });
  expect((await listed()).at(-1)).not.toHaveProperty('name');
  // The stored value is used up, so a later visit does not apply it again.
  expect(getStorageValue('productListQueryParams')).toBe('');
  await expect.element(page.getByRole('region', { name: '已选项' })).not.toBeInTheDocument();
  await expect.element(page.getByRole('searchbox')).toHaveValue('');
});

test('a failed first page says so and keeps what was there', async () => {
  await openProducts();
  await expect.element(cards).toHaveLength(20);
  await nextRequest({ path: '/quenta/qntProduct/list', abort: true });
  await button('查询').click();
  await expect.element(page.getByText('加载失败')).toBeVisible();
  // Can be read without waiting, as the failure message is already visible. An emptied list would
  // show 0 here.
  expect(cards.elements()).toHaveLength(20);
});

test('an export names the selected products by their ids alone, then opens its records', async () => {
  await openProducts();
  await own.card.getByRole('checkbox').click();
  await fromUpstream.card.getByRole('checkbox').click();
  // Typed without Enter, so it is no search yet.
  await page.getByRole('searchbox').fill('not searched for');
  await button('导出').click();
  await expect.poll(() => location.hash).toContain('/pages/mine/exportList');
  // toEqual allows no further key: neither the typed name nor page and sort parameters may come
  // along.
  expect((await requests('/quenta/qntProduct/exportXls'))[0]!.query).toEqual({ selections: `${own.id},${fromUpstream.id}` });
});

test('invoices go to chosen customers for the selected products', async () => {
  await openProducts();
  // Without a selection there is a message first; with one, the dialog asks for customers in turn.
  await button('发票配置').click();
  await expect.element(page.getByText('请选择产品')).toBeVisible();

  await own.card.getByRole('checkbox').click();
  await button('发票配置').click();
  const dialog = page.getByRole('dialog', { name: '发票配置' });
  await dialog.getByRole('button', { name: '确定' }).click();
  await expect.element(page.getByText('请选择用户')).toBeVisible();

  await dialog.getByRole('button', { name: /点击选择用户/ }).click();
  // The first and the third option are picked, which gives '1,3' below; skipping the second shows
  // that the picks count and not a range.
  await page.getByRole('option').nth(0).click();
  await page.getByRole('option').nth(2).click();
  await button('确定（2）').click();
  await dialog.getByRole('button', { name: /请选择抬头/ }).click();
  await page.getByRole('option').nth(1).click();
  await dialog.getByText('专票').click();
  await dialog.getByRole('button', { name: '确定' }).click();
  await expect.element(page.getByText('发票配置成功')).toBeVisible();
  expect(await sent('/quenta/velquoProductInvoice/distribute')).toMatchObject([
    { productIdList: String(own.id), userIdList: '1,3', invoiceType: '2' },
  ]);
});

test('a clerk sees the list and of its controls those that the rights allow', async () => {
  await openProducts('clerk');
  await expect.element(own.card).toBeVisible();
  // Disabled buttons are left out, and the list is compared in full, so one more usable control
  // for the clerk fails the test.
  const usable = own.card.getByRole('button', { disabled: false }).elements();
  expect(usable.map((one) => one.ariaLabel ?? one.textContent!.trim())).toEqual([
    own.name,
    '已上架',
    '链接',
    `复制产品ID ${own.id}`,
    expect.stringMatching(/^[\d.]+ 查看该产品的订单$/),
  ]);
  await expect.element(button('导出')).not.toBeInTheDocument();
  await own.card.getByRole('checkbox').click();
  await button('批量操作').click();
  // The pattern takes only entries whose name starts with 批量; of these, just the two shelf changes
  // may be left.
  expect(page.getByRole('dialog').getByRole('button', { name: /^批量/ }).elements().map((one) => one.textContent)).toEqual(['批量上架', '批量下架']);
});
