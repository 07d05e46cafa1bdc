/*
 * Opens the daily report in a browser and judges it by what the user reads there and by the bodies
 * of the requests that left the page. Each test begins with `open`, whose wait for the empty list
 * means that the first request, for today, has been answered; the expected counts therefore start
 * from one. Replies that a test wants to shape are set before the tap that asks for them.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { nextRequest, openApp, requests } from '../../../test/app';
import { navigateTo } from '@/platform/pages';
import { dayPresets, daysOf } from '@/utils/day-presets';

const call = '/quenta/warehouse/barcode/dailyReport';
async function open(): Promise<void> {
  await openApp('/pages/warehouse/dailyReport', { as: 'owner' });
  await expect.element(page.getByText('暂无入库商品数据')).toBeVisible();
}
const button = (name: string) => page.getByRole('button', { name, exact: true });
const asked = async (path = call) => (await requests(path)).map(({ body }) => body as Record<string, unknown>);
/**
 * A day goes to the server from its first second to its last, so one day alone is `whole(today,
 * today)`.
 */
const whole = (begin: string, end: string) => ({ inboundStartTime: `${begin} 00:00:00`, inboundEndTime: `${end} 23:59:59` });
const [today] = daysOf(dayPresets.today);

test('a tapped range loads at once, a picked day waits for the query, and the keyword goes without its blanks', async () => {
  await open();
  await expect.element(button('今天')).toHaveAttribute('aria-pressed', 'true');
  await button('近一周').click();
  await expect.poll(() => asked()).toHaveLength(2);
  const [begin] = daysOf(dayPresets.last7);
  expect(await asked()).toMatchObject([whole(today, today), whole(begin, today)]);

  const [yesterday] = daysOf(dayPresets.yesterday);
  await page.getByLabelText('开始日期', { exact: true }).fill(yesterday);
  await expect.element(button('近一周')).toHaveAttribute('aria-pressed', 'false');
  await expect.element(page.getByText(`${yesterday} ~ ${today}`)).toBeVisible();
  await page.getByRole('searchbox').fill('  杯 ');
  // Read at once, without polling: neither the picked day nor the typed keyword may have sent a
  // third request.
  expect(await asked()).toHaveLength(2);
  await button('查询').last().click();
  await expect.poll(() => asked()).toHaveLength(3);
  expect((await asked())[2]).toMatchObject({ ...whole(yesterday, today), goodsName: '杯' });
});

test('the export is of the days that the list shows; without a day the query takes today and says so', async () => {
  await open();
  // An emptied day already differs from what the list was asked for, so the export is held back
  // until a query has settled the days.
  await page.getByLabelText('结束日期', { exact: true }).fill('');
  await button('导出').click();
  await expect.element(page.getByText('筛选条件已改变，请先查询')).toBeVisible();
  await button('查询').last().click();
  await expect.element(page.getByText('已按今天查询')).toBeVisible();
  await expect.poll(() => asked()).toHaveLength(2);
  await expect.element(page.getByText('暂无入库商品数据')).toBeVisible();
  await button('导出').click();
  await expect.poll(() => asked(`${call}/export`)).toMatchObject([whole(today, today)]);
  await expect.element(button('今天')).toHaveAttribute('aria-pressed', 'true');
});

test('a report without a day is not asked for when the page shows again either', async () => {
  await open();
  await page.getByLabelText('开始日期', { exact: true }).fill('');
  // Coming back refreshes the list, and that path fills in today before it asks; hence two equal
  // requests and none with an empty begin.
  navigateTo('/pages/mine/exportList');
  await expect.element(page.getByRole('heading', { name: '导出记录' }).first()).toBeVisible();
  history.back();
  await expect.element(page.getByText('已按今天查询')).toBeVisible();
  await expect.poll(() => asked()).toMatchObject([whole(today, today), whole(today, today)]);
});

test('sums without money read 0, a goods without a price "-"', async () => {
  // Neither the goods nor the totals carry an amount: the card shows "-" for what is unknown, the
  // totals show 0. The price 12.3456 is rounded to 12.346.
  const records = [{ statDate: 1_760_000_000, goodsName: '保温杯', barcode: '690', totalCount: 3, avgPrice: 12.3456 }];
  await open();
  await nextRequest({ path: call, body: { success: true, result: { records, total: 1, totalCount: 3 } } });
  await button('查询').last().click();
  const card = page.getByRole('article', { name: '保温杯' });
  await expect.element(card).toHaveTextContent(/总价-平均价12\.346/);
  await expect.element(page.getByLabelText('合计')).toHaveTextContent('总件数3总价0平均价0');
});
