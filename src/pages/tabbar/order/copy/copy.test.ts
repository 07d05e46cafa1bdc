/*
 * Drives the copy entries of the selection bar in a browser and reads the clipboard to see what
 * arrived. One test follows the ticked columns from the chooser into a later whole-row copy; the
 * other selects a whole query result, copies and sums it, then takes one order out again.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { chooseEntry, openOrders, orderCard, selectionBar, tick } from '../../../../../test/orders';

/**
 * One string a line; for copied rows the first is the header.
 */
const copied = async (): Promise<string[]> => (await navigator.clipboard.readText()).split('\n');

test('rows are copied in the columns that were ticked last, also when the chooser was left', async () => {
  const [order] = await openOrders({ orderStatuses: '4' });
  await tick([order!]);
  await chooseEntry('复制整行');
  await expect.element(page.getByText('整行已复制')).toBeVisible();
  // Nothing has been chosen yet, so every visible column is copied.
  expect((await copied())[0]!.split('\t').length).toBeGreaterThan(100);

  await chooseEntry('选择复制');
  const dialog = page.getByRole('dialog', { name: '选择复制字段' });
  await expect.element(dialog).toHaveTextContent('已选 10 /');
  await dialog.getByRole('button', { name: '全选' }).click();
  await dialog.getByRole('button', { name: '清空' }).click();
  // With nothing ticked, confirming only brings the message and the chooser stays open for the
  // next steps.
  await dialog.getByRole('button', { name: '确认复制' }).click();
  await expect.element(page.getByText('请至少选择一个字段')).toBeVisible();
  await dialog.getByPlaceholder('搜索字段').fill('订单号');
  await dialog.getByRole('button', { name: '全选搜索结果' }).click();
  // Cancelling skips the copy but keeps the ticks: the search for 订单号 left two columns, which the
  // next whole-row copy must use.
  await dialog.getByRole('button', { name: '取消' }).click();

  await chooseEntry('复制整行');
  await expect.poll(copied).toEqual(['订单号\tvelquo上级订单号', expect.stringContaining(order!.orderNo!)]);
});

test('of the whole result all is copied and summed, not only what has loaded, and without what was taken out', async () => {
  const [order] = await openOrders({ orderStatuses: '9' });
  await tick([order!]);
  await selectionBar.getByRole('button', { name: '选中查询出的全部' }).click();
  await expect.element(selectionBar).toHaveTextContent('（当前查询的全部结果）');
  const count = Number(/已选 (\d+)/.exec(selectionBar.element().textContent!)![1]);
  expect(count).toBeGreaterThan(20);

  await chooseEntry('复制单号');
  await expect.element(page.getByText('单号已复制')).toBeVisible();
  // `orderNumbers` drops blanks and repeats, so the sizes agree only if each selected order brings
  // a number of its own.
  expect(new Set(await copied()).size).toBe(count);
  await chooseEntry('利润统计');
  const profit = page.getByRole('dialog', { name: '利润统计' });
  await expect.element(profit).toHaveTextContent(`订单数${count}`);
  await profit.getByRole('button', { name: '关闭' }).last().click();

  // Unticks one card while the whole result is selected, which must leave the rest selected.
  await orderCard(order!).getByRole('checkbox').click();
  await chooseEntry('复制单号');
  // Polled, because the clipboard holds the former list of `count` numbers until the new copy is
  // written.
  await expect.poll(async () => (await copied()).length).toBe(count - 1);
  expect(await copied()).not.toContain(order!.orderNo);
});
