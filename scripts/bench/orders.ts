/*
 * Measures the order tab in a fixed order, since each step builds on the state left by the one
 * before. Two dialogs are opened while the list is short, then the list is scrolled long between
 * two heap readings, and the first dialog is timed again among many orders. The filter comes last
 * because it replaces the long list.
 */
import type { Page } from 'playwright-core';
import type { Bench, Row } from '../bench.ts';
import { longList, newList, scrollLongList } from '../long-list.ts';

/** The order tab with a thousand orders: scrolled, one about to be changed, then filtered. */
export default async function orders({ openPage, timeTap }: Bench): Promise<Row[]> {
  const page = await openPage('owner');
  await page.goto('/#/pages/tabbar/order', { waitUntil: 'networkidle' });
  // Roles of that many elements take Playwright minutes.
  const button = (selector: string, hasText: string) => page.locator(selector, { hasText }).first();

  async function openEdit(value: string): Promise<number> {
    // Only the opening is timed; the dialog is closed again so that it doesn't cover the next
    // button.
    const time = await timeTap(button('article button', value), '.mask input');
    await button('.mask button', '取消').tap();
    return time;
  }
  const first = await openEdit('金额');
  const later = await openEdit('折扣');

  // Read after both dialogs have been opened once, so what they load isn't counted as memory for
  // orders.
  const before = await heapOf(page);
  const frames = await scrollLongList(page, 'orders');
  const memory = (await heapOf(page)) - before;
  const amongMany = await openEdit('金额');

  await button('.filter', '筛选').tap();
  await button('.mask label', '自营').tap();
  // Only the confirming tap counts, not the opening of the filter or the choice in it.
  const filtered = await timeTap(button('.mask button', '确定'), newList);
  await page.close();

  return [
    { name: 'ms from a tap on an amount to its dialog, first opening', value: first, aim: 100 },
    { name: 'ms from a tap on an amount to its dialog, later openings', value: later, aim: 100 },
    { name: `ms from a tap on an amount to its dialog, ${longList} orders in the list`, value: amongMany },
    ...frames,
    { name: `MB of memory for ${longList} orders`, value: memory },
    { name: `ms from "确定" in the filter, ${longList} orders in the list, to the new list`, value: filtered, aim: 500 },
  ];
}

/** Megabytes of the page's script objects, after sweeping out what nobody needs. */
async function heapOf(page: Page): Promise<number> {
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devTools.send('Runtime.getHeapUsage');
  await devTools.detach();
  // Bytes to megabytes: 52,428,800 gives 50.
  return usedSize / 2 ** 20;
}
