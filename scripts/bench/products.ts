import type { Page } from 'playwright-core';
import type { Bench, Row } from '../bench.ts';

const count = 1000;
/** Pixels a second: a quick flick. */
const speed = 8000;

/** The product tab with a thousand products: scrolled from end to end, then filtered. */
export default async function products({ openPage, timeTap }: Bench): Promise<Row[]> {
  const page = await openPage('owner');
  await page.request.post('/jeecg-boot/demo/products', { data: { count: 1.1 * count } });
  await page.goto('/#/pages/tabbar/product');
  await loadAll(page);
  const frames = await scrollThrough(page);

  // Roles of that many elements take Playwright minutes.
  const button = (selector: string, hasText: string) => page.locator(selector, { hasText });
  await button('.filter', '筛选').tap();
  await button('[role=tab]', '状态').tap();
  await button('[role=dialog] label', '自营产品').tap();
  const filtered = await timeTap(button('[role=dialog] button', '确定'), 'article:nth-of-type(20):last-of-type');
  await page.close();

  return [
    { name: `ms, the longest frame while ${count} products scroll by`, value: Math.max(...frames) },
    {
      name: `% of frames over 33 ms while ${count} products scroll by`,
      value: (100 * frames.filter((frame) => frame > 33).length) / frames.length,
      aim: 2,
    },
    { name: `ms from "确定" in the filter, ${count} products in the list, to the new list`, value: filtered },
  ];
}

async function loadAll(page: Page): Promise<void> {
  const cards = page.locator('article');
  for (let loaded = 20; loaded <= count; loaded += 20) {
    await cards.nth(loaded - 1).waitFor({ state: 'attached' });
    await page.evaluate(() => {
      const list = document.querySelector('article')!.closest('.area')!;
      list.scrollTop = list.scrollHeight;
    });
  }
  // The last scroll asks for one more page.
  await page.waitForLoadState('networkidle');
  await page.waitForTimeout(1000);
}

/** Milliseconds of each frame while a finger drives the list from its end to its start. */
async function scrollThrough(page: Page): Promise<number[]> {
  const distance = await page.evaluate(() => {
    const frames: number[] = [];
    Object.assign(globalThis, { frames });
    void (async () => {
      let last = await new Promise(requestAnimationFrame);
      for (;;) {
        const time = await new Promise(requestAnimationFrame);
        frames.push(time - last);
        last = time;
      }
    })();
    return document.querySelector('article')!.closest('.area')!.scrollTop;
  });
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Input.synthesizeScrollGesture', { x: 195, y: 450, yDistance: distance, speed, gestureSourceType: 'touch' });
  return page.evaluate(() => (globalThis as unknown as { frames: number[] }).frames);
}
