/**
 * Opens every page of the built app, and the sign-in page also signed out. Fails on what only a
 * build can get wrong: errors of scripts, missing files, what the content security policy refuses,
 * and what the oldest supported browsers don't know. Where one of those is at hand, it can open
 * the pages itself: CHROMIUM=/path/to/chromium npm run check-build
 */
import type { BrowserContext } from 'playwright-core';
import { findNewerThanBaseline } from './baseline.ts';
import { serveBuiltApp } from './built-app.ts';
import { builtPages, openBrowser, openPhone } from './phone.ts';

const atOnce = 4;

const app = await serveBuiltApp();
const browser = await openBrowser();
const problems = new Set(await findNewerThanBaseline(app.folder));

await checkPage(await openPhone(browser, app.origin), 'login/login');
const phone = await openPhone(browser, app.origin, 'owner');
const waiting = builtPages();
const checkWaiting = async () => {
  for (let page = waiting.pop(); page; page = waiting.pop()) await checkPage(phone, page);
};
await Promise.all(Array.from({ length: atOnce }, checkWaiting));
await browser.close();
await app.close();

for (const problem of problems) console.error(problem);
if (problems.size > 0) process.exitCode = 1;
else console.log('The pages of the built app open without errors.');

async function checkPage(phone: BrowserContext, address: string): Promise<void> {
  const page = await phone.newPage();
  const report = (problem: string) => problems.add(`${address}: ${problem}`);
  page.on('pageerror', (error) => report(error.message));
  page.on('console', (line) => /content security policy/i.test(line.text()) && report(line.text()));
  page.on('response', (reply) => {
    if (reply.status() >= 400 && !reply.url().includes('/jeecg-boot/')) report(`${reply.status()} ${reply.url()}`);
  });
  await page.goto(`/#/pages/${address}`);
  await page.waitForLoadState('networkidle', { timeout: 10_000 }).catch(() => undefined);
  if ((await page.locator('#start-screen').count()) > 0) report('nothing was drawn');
  await page.close();
}
