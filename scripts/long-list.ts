/** Lists as long as a day of work makes them, for measurements. */
import type { Page } from 'playwright-core';
import type { Row } from './bench.ts';

export const longList = 1000;
/** A list that ends after its first page of twenty rows. */
export const newList = '.row:nth-child(20):last-child';
/** Pixels a second: a quick flick. */
const speed = 8000;

/** Loads a thousand cards page by page, then drives through them. */
export async function scrollLongList(page: Page, what: string): Promise<Row[]> {
  await loadAll(page);
  const frames = await scrollThrough(page);
  return [
    { name: `ms, the longest frame while ${longList} ${what} scroll by`, value: Math.max(...frames) },
    {
      name: `% of frames over 33 ms while ${longList} ${what} scroll by`,
      value: (100 * frames.filter((frame) => frame > 33).length) / frames.length,
      aim: 2,
    },
  ];
}

async function loadAll(page: Page): Promise<void> {
  const cards = page.locator('article');
  for (let loaded = 20; loaded <= longList; loaded += 20) {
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
    const record = { frames, running: true };
    Object.assign(globalThis, { record });
    void (async () => {
      let last = await new Promise(requestAnimationFrame);
      while (record.running) {
        const time = await new Promise(requestAnimationFrame);
        frames.push(time - last);
        last = time;
      }
    })();
    return document.querySelector('article')!.closest('.area')!.scrollTop;
  });
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Input.synthesizeScrollGesture', { x: 195, y: 450, yDistance: distance, speed, gestureSourceType: 'touch' });
  return page.evaluate(() => {
    const { record } = globalThis as unknown as { record: { frames: number[]; running: boolean } };
    // Drawing on for ever would slow what is measured next.
    record.running = false;
    return record.frames;
  });
}
