/*
 * Drives the home page in a browser, with single replies of the server replaced, failed or held
 * back, to check that its sections stand on their own and that rights decide what is shown. The
 * order of steps matters: a phone is reset, somebody signs in, replies are prepared, and only then
 * does the page start, because it asks for its figures while loading. A prepared reply serves one
 * request unless told otherwise, so a repeated call gets the normal answer again.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { freshPhone, nextRequest, openApp, requests, signIn, startAt } from '../../../test/app';
import { holdReply } from '../../../test/hold';
import { takeHandover } from '@/utils/handover';
import { today } from '@/utils/format';

const home = '/pages/index/index';
const section = (name: string) => page.getByRole('region', { name });

/** Signs somebody in who holds just these rights. */
async function signInWith(rights: string[]): Promise<void> {
  // The rights have to be prepared before signing in. The profit and order rights are in the list
  // of all rights but not in the user's own, so they count as known and not granted.
  freshPhone();
  await nextRequest({
    path: '/sys/permission',
    times: 9,
    body: { success: true, result: { auth: rights, allAuth: [...rights, 'home:profit', '/quenta/order'], menu: [] } },
  });
  await signIn('owner');
}

test('rights decide on figures, entries and counters, and a counter hands its filter to the order tab', async () => {
  await signInWith(['/quenta/product', 'ordercolumn:hasReportUpper_dictText']);
  await nextRequest({
    path: '/quenta/qntOrder/statOrderProcessTask',
    body: { success: true, result: { selfUnReportOrderNum: 1, unPushOrderNum: 23456, miniOrderTaskQueryDays: 1 } },
  });
  startAt(home);
  await expect.element(page.getByText('默认统计近 1 天订单')).toBeVisible();
  // Of the entries only the one with a granted right is left, beside the link to all tools.
  await expect.element(page.getByRole('navigation', { name: '快捷入口' })).toHaveTextContent(/^产品管理\s*全部工具$/);
  expect(document.body.textContent).not.toContain('利润');

  const counters = section('订单待办').getByRole('listitem');
  expect(counters.elements()).toHaveLength(4);
  // 23456 is shortened to 2.3w, counted in units of ten thousand.
  await counters.getByRole('button', { name: '2.3w 自营待报' }).click();
  // This user has no order tab: the page stays.
  await expect.element(page.getByText('暂无权限')).toBeVisible();
  // The filter is handed over although the order tab was refused. A range of 1 day begins and ends
  // today, from midnight to the last second.
  expect(takeHandover('homeOrderTaskFilter')).toEqual({
    gmtCreate_begin: `${today()} 00:00:00`,
    gmtCreate_end: `${today()} 23:59:59`,
    productSource: 'self',
    upperOrderStatusNull: true,
    hasReportUpper: 'N',
  });
});

// The two calls fail in different ways, one by HTTP status and one by a reply without success.
// Both must be told in their own section, while today's figure still appears.
test('a failed call says so in its own section and can be repeated there', async () => {
  freshPhone();
  await signIn('owner');
  await nextRequest({ path: '/quenta/qntOrder/statOrderProcessTask', status: 500 });
  await nextRequest({ path: '/quenta/qntOrder/queryCharts', body: { success: false } });
  startAt(home);
  const tasks = section('订单待办');
  await expect.element(tasks.getByText('待办数量加载失败，请刷新')).toBeVisible();
  await expect.element(section('今日报单').getByText(/^¥[\d,]+\.\d\d$/)).toBeVisible();
  await expect.element(section('报单走势').getByText('走势暂时无法显示')).toBeVisible();
  // No count is not the same as nothing to do.
  await expect.element(tasks.getByRole('button', { name: '-- 返款待审核' })).toBeVisible();
  await expect.element(page.getByText('部分经营数据未能更新，可在下方重试。')).toBeVisible();

  await tasks.getByRole('button', { name: '刷新' }).click();
  await expect.element(tasks.getByText('默认统计近 90 天订单')).toBeVisible();
  const path = '/quenta/qntOrder/queryCharts';
  const retry = section('报单走势').getByRole('button', { name: '重试' }).element() as HTMLElement;
  // Both clicks come straight from the DOM, with no waiting in between. Together with the failed
  // first call only two requests may exist, so the second click must not start another.
  retry.click();
  retry.click();
  await expect.element(section('报单走势').getByText('日均')).toBeVisible();
  expect((await requests(path)).filter((request) => request.path.endsWith(path))).toHaveLength(2);
  await expect.element(page.getByText('今日经营数据已更新，祝你生意兴隆。')).toBeVisible();
  await expect.element(section('热销产品榜').getByRole('button', { name: '展开全部' })).toBeVisible();
});

test('a range whose figures fail does not show those of another range', async () => {
  await openApp(home, { as: 'owner' });
  const trend = section('报单走势');
  await expect.element(trend.getByText('日均')).toBeVisible();
  // Prepared after the first figures have arrived, so it hits the request for 7 days. Trend and
  // product ranking both fail with this one reply, and neither may fall back to the earlier range.
  await nextRequest({ path: '/quenta/qntOrder/queryCharts', status: 500 });
  await trend.getByRole('button', { name: '7天' }).click();
  await expect.element(trend.getByText('走势暂时无法显示')).toBeVisible();
  await expect.element(section('热销产品榜').getByText('榜单暂时无法显示')).toBeVisible();
});

test('of a long trend the last days show at once, and the others where the user scrolls', async () => {
  freshPhone();
  await signIn('owner');
  // All 900 days have the same value, so the last bar should be tall, and the measured height does
  // not depend on the data.
  const priceTrend = Array.from({ length: 900 }, (_, index) => ({ x: `day ${index + 1}`, y: 5 }));
  await nextRequest({ path: '/quenta/qntOrder/queryCharts', body: { success: true, result: { priceTrend } } });
  startAt(home);
  const bars = section('报单走势').getByRole('listitem');
  await expect.element(bars.last()).toBeInTheDocument();
  const bar = bars.last().element().querySelector('i')!;
  await expect.poll(() => bar.getBoundingClientRect().height).toBeGreaterThan(100);
  // The last bar lies within the window's right edge, which shows that the chart starts scrolled
  // to its end.
  expect(bar.getBoundingClientRect().right).toBeLessThan(innerWidth);

  await section('报单走势').getByRole('button', { name: '看列表' }).click();
  const rows = section('报单走势').getByRole('row');
  await expect.element(section('报单走势').getByRole('row', { name: 'day 900 5.00' })).toBeVisible();
  // Fewer than 60 of the 900 rows exist in the DOM at a time; the early days appear only after
  // scrolling to the top.
  expect(rows.elements().length).toBeLessThan(60);
  rows.first().element().closest('div')!.scrollTop = 0;
  await expect.element(section('报单走势').getByRole('row', { name: 'day 2 5.00' })).toBeVisible();
});

test('the range chosen last wins over a slower reply', async () => {
  freshPhone();
  await signIn('owner');
  // Holds back the reply for the range the page starts with, so that it arrives after the one for
  // today. The last check would fail if the late reply replaced the newer figures.
  const late = holdReply('/quenta/qntOrder/queryCharts');
  startAt(home);
  const trend = section('报单走势');
  await trend.getByRole('button', { name: '今天' }).click();
  await expect.element(trend.getByText('今日报单额')).toBeVisible();
  await late.release();
  await expect.element(trend.getByText('今日报单额')).toBeVisible();
});

test('without the home tab the app goes on to the first tab that is allowed', async () => {
  await openApp(home, { as: 'packer' });
  await expect.poll(() => location.hash).toBe('#/pages/tabbar/warehouse');
  // The redirect happens before the home page asks for any order figures.
  expect(await requests('/quenta/qntOrder')).toEqual([]);
});
