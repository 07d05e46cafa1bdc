/**
 * Prints what a user waits for, in the built app with the processor slowed four times:
 *
 *   npm run bench            everything
 *   npm run bench -- start   only scripts/bench/start.ts
 *
 * To measure more, add a file there: its default export takes a `Bench` and gives rows.
 */
import { readdirSync } from 'node:fs';
import type { Locator, Page } from 'playwright-core';
import { serveBuiltApp } from './built-app.ts';
import { openBrowser, openPhone } from './phone.ts';

/** The name tells the unit. */
export interface Row {
  readonly name: string;
  readonly value: number;
  /** Not to be exceeded. */
  readonly aim?: number;
}

type Measurement = (bench: Bench) => Promise<Row[]>;
export type Bench = typeof bench;

const slowness = 4;
const runs = 5;

const app = await serveBuiltApp();
const browser = await openBrowser();
/** Phones whose page was closed; the browser waits for them. */
const closing: Promise<void>[] = [];

const bench = {
  /** For those who need a browser of their own, e.g. with a camera. */
  origin: app.origin,

  /** An empty page of a fresh, slowed phone, signed in when an account is named; `page.goto('/#/pages/…')` opens the app. */
  async openPage(account?: string): Promise<Page> {
    const phone = await openPhone(browser, app.origin, account);
    const page = await phone.newPage();
    page.on('close', () => void closing.push(phone.close()));
    const devTools = await phone.newCDPSession(page);
    await devTools.send('Emulation.setCPUThrottlingRate', { rate: slowness });
    return page;
  },

  /** Milliseconds from the start of the page to the first frame that shows what the CSS selector finds. */
  timeStart: (page: Page, shows: string): Promise<number> => page.evaluate(frameThatShows, { shows }),

  /** Milliseconds from a tap to the first frame that shows what the CSS selector finds. */
  async timeTap(target: Locator, shows: string): Promise<number> {
    const page = target.page();
    // The checks of an ordinary tap run within its events, and take long where a page holds much.
    await target.tap({ trial: true });
    const { x, y, width, height } = (await target.boundingBox())!;
    const time = page.evaluate(frameThatShows, { shows, from: 'pointerdown' as const });
    await page.evaluate(() => new Promise((resolve) => requestIdleCallback(() => resolve(undefined))));
    await page.touchscreen.tap(x + width / 2, y + height / 2);
    return time;
  },

  /** The same from a key, typed where the focus is. */
  async timeKey(page: Page, key: string, shows: string): Promise<number> {
    const time = page.evaluate(frameThatShows, { shows, from: 'keydown' as const });
    // A key doesn't wait for the page to listen, as a tap does.
    await page.evaluate('');
    await page.keyboard.press(key);
    return time;
  },

  /** Measures several times; gives the middle of each value. */
  async medians<Values extends number[]>(measure: () => Promise<[...Values]>): Promise<Values> {
    const results: number[][] = [];
    while (results.length < runs) results.push(await measure());
    const middle = (position: number) =>
      results.map((values) => values[position]!).sort((a, b) => a - b)[Math.floor(runs / 2)]!;
    return results[0]!.map((_, position) => middle(position)) as Values;
  },
};

/** Runs in the page, so it can't use anything of this file. */
async function frameThatShows({ shows, from }: { shows: string; from?: 'pointerdown' | 'keydown' }): Promise<number> {
  const start = from
    ? await new Promise<number>((resolve) =>
        addEventListener(from, (event) => resolve(event.timeStamp), { capture: true, once: true }),
      )
    : 0;
  let element: Element | null;
  do {
    await new Promise(requestAnimationFrame);
    element = document.querySelector(shows);
  } while (!element?.getClientRects().length || getComputedStyle(element).visibility !== 'visible');
  // That was asked just before the frame was drawn; the next task comes when it has been.
  await new Promise((resolve) => setTimeout(resolve));
  return performance.now() - start;
}

const wanted = process.argv.slice(2);
const files = readdirSync(new URL('bench', import.meta.url)).map((file) => file.replace('.ts', ''));
for (const file of files.filter((file) => wanted.length === 0 || wanted.includes(file))) {
  const { default: measure } = (await import(`./bench/${file}.ts`)) as { default: Measurement };
  for (const { name, value, aim } of await measure(bench)) {
    const judgement = aim === undefined ? '' : `aim ${aim}${value > aim ? ', MISSED' : ''}`;
    console.log(`${value.toFixed(value < 10 ? 1 : 0).padStart(7)}  ${name}  ${judgement}`);
  }
}
await Promise.all(closing);
await browser.close();
await app.close();
