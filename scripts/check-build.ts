/**
 * Opens every page of the built app, as the owner and signed out, and fails on what only a build
 * can get wrong: errors of scripts, missing files, and whatever the content security policy refuses.
 */
import type { BrowserContext } from 'playwright-core';
import { serveBuiltApp } from './built-app.ts';
import { builtPages, openBrowser, openPhone } from './phone.ts';

const app = await serveBuiltApp();
const browser = await openBrowser();
const problems = new Set<string>();

await Promise.all([
  openPages(await openPhone(browser, app.origin), ['login/login']),
  openPages(await openPhone(browser, app.origin, 'owner'), builtPages()),
]);
await browser.close();
await app.close();
for (const problem of problems) console.error(problem);
process.exitCode = problems.size > 0 ? 1 : 0;

async function openPages(phone: BrowserContext, addresses: string[]): Promise<void> {
  for (const address of addresses) {
    const page = await phone.newPage();
    const report = (problem: string) => problems.add(`${address}: ${problem}`);
    page.on('pageerror', (error) => report(error.message));
    page.on('console', (line) => /Content Security Policy/.test(line.text()) && report(line.text()));
    page.on('response', (reply) => {
      if (!reply.ok() && !reply.url().includes('/jeecg-boot/')) report(`${reply.status()} ${reply.url()}`);
    });
    await page.goto(`/#/pages/${address}`);
    await page.waitForLoadState('networkidle', { timeout: 10_000 }).catch(() => undefined);
    await page.close();
  }
}
