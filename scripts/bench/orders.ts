import type { Page } from 'playwright-core';
import type { Bench, Row } from '../bench.ts';
import { longList, newList, scrollLongList } from '../long-list.ts';

/** The order tab with a thousand orders: scrolled, one about to be changed, then filtered. */
export default async function orders({ openPage, timeTap }: Bench): Promise<Row[]> {
  const page = await openPage('owner');
  await page.goto('/#/pages/tabbar/order');
  await page.locator('article').first().waitFor();
  const before = await heapOf(page);
  const frames = await scrollLongList(page, 'orders');
  const memory = (await heapOf(page)) - before;

  // Roles of that many elements take Playwright minutes.
  const button = (selector: string, hasText: string) => page.locator(selector, { hasText }).first();
  const dialog = '[role=dialog] input';
  const edit = await timeTap(button('article button', '金额'), dialog);
  await button('[role=dialog] button', '取消').tap();
  const editAgain = await timeTap(button('article button', '折扣'), dialog);
  await button('[role=dialog] button', '取消').tap();

  await button('.filter', '筛选').tap();
  await button('[role=dialog] label', '自营').tap();
  const filtered = await timeTap(button('[role=dialog] button', '确定'), newList);
  await page.close();

  return [
    ...frames,
    { name: `MB of memory for ${longList} orders`, value: memory },
    { name: 'ms from a tap on an amount to its dialog, first opening', value: edit, aim: 100 },
    { name: 'ms from a tap on an amount to its dialog, later openings', value: editAgain, aim: 100 },
    { name: `ms from "确定" in the filter, ${longList} orders in the list, to the new list`, value: filtered, aim: 500 },
  ];
}

/** Megabytes of the page's script objects, after sweeping out what nobody needs. */
async function heapOf(page: Page): Promise<number> {
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devTools.send('Runtime.getHeapUsage');
  await devTools.detach();
  return usedSize / 2 ** 20;
}
