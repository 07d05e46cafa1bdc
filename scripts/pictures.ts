/**
 * Takes pictures of the app's pages, as a phone and as a small one shows them, into "pictures/",
 * and names the texts that are hard to read:
 *
 *   npm run pictures                                       every page that is built
 *   npm run pictures -- mine/userList 'mine/userForm?id=5' these pages
 *   npm run pictures -- --as clerk                         as another demo account
 */
import { mkdirSync } from 'node:fs';
import { parseArgs } from 'node:util';
import type { BrowserContext } from 'playwright-core';
import { createServer } from 'vite';
import { faintTexts } from './contrast.ts';
import { builtPages, openBrowser, openPhone } from './phone.ts';

const sizes = [
  { width: 390, height: 844 },
  { width: 320, height: 640 },
];
const folder = 'pictures';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { as: { type: 'string', default: 'owner' } },
});
const pages = positionals.length > 0 ? positionals.map((page) => page.replace(/^\/?(pages\/)?/, '')) : builtPages();

const server = await createServer({ logLevel: 'error' });
await server.listen();
const origin = new URL(server.resolvedUrls!.local[0]!).origin;
const browser = await openBrowser();
mkdirSync(folder, { recursive: true });
await Promise.all(
  sizes.map(async (viewport) => {
    const phone = await openPhone(browser, origin, values.as, { viewport });
    // Whoever is signed in never sees the sign-in page.
    const guest = await openPhone(browser, origin, undefined, { viewport });
    for (const page of pages) await takePicture(page.startsWith('login/') ? guest : phone, page, viewport.width);
  }),
);
await browser.close();
await server.close();

async function takePicture(phone: BrowserContext, address: string, width: number): Promise<void> {
  const path = `${folder}/${address.replaceAll(/[^\w-]+/g, '-')}-${width}.png`;
  const page = await phone.newPage();
  page.on('pageerror', (error) => console.error(`${address}: ${error.message}`));
  page.on(
    'console',
    (line) => line.type() === 'error' && console.error(`${address}: ${line.text()} ${line.location().url}`),
  );
  await page.goto(`/#/pages/${address}`);
  // A page that never stops asking is taken as it is.
  await page.waitForLoadState('networkidle', { timeout: 10_000 }).catch(() => undefined);
  await page.screenshot({ path, animations: 'disabled' });
  console.log(path);
  for (const { text, contrast, colour } of await faintTexts(page)) {
    console.log(`  ${contrast.toFixed(1)}:1 "${text}" ${colour}`);
  }
  await page.close();
}
