/** Chromium as a phone, for pictures and measurements. */
import { randomUUID } from 'node:crypto';
import { readdirSync } from 'node:fs';
import { chromium, type Browser, type BrowserContext, type BrowserContextOptions } from 'playwright-core';
import { findChromium } from './browser.mjs';

/** The pages that exist, as "mine/userList". */
export function builtPages(): string[] {
  const files = readdirSync('src/pages', { recursive: true, encoding: 'utf8' });
  return files.filter((file) => /^[^/]+\/[^/]+\.vue$/.test(file)).map((file) => file.replace('.vue', ''));
}

export const openBrowser = (args: string[] = []): Promise<Browser> =>
  chromium.launch({ executablePath: findChromium(), args });

/** A phone of its own: fresh data on the stand-in back end at `origin`, signed in when an account is named. */
export async function openPhone(
  browser: Browser,
  origin: string,
  account?: string,
  options?: BrowserContextOptions,
): Promise<BrowserContext> {
  const profile = randomUUID();
  const context = await browser.newContext({
    baseURL: origin,
    locale: 'zh-CN',
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    storageState: {
      cookies: [{ name: 'velquo_demo', value: profile, url: origin } as never],
      origins: [{ origin, localStorage: account ? await session(origin, profile, account) : [] }],
    },
    ...options,
  });
  if (account) {
    // The first start fetches the permission lists.
    const page = await context.newPage();
    await page.goto('/', { waitUntil: 'networkidle' });
    await page.close();
  }
  return context;
}

async function session(origin: string, profile: string, account: string) {
  const reply = await fetch(`${origin}/jeecg-boot/demo/session`, {
    method: 'POST',
    headers: { Cookie: `velquo_demo=${profile}` },
    body: JSON.stringify({ account }),
  });
  const { result, message } = (await reply.json()) as { result?: { token: string; userInfo: object }; message: string };
  if (!result) throw new Error(message);
  return [
    { name: 'quenta_admin_quenta_admin_token', value: result.token },
    { name: 'quenta_admin_quenta_admin_userInfo', value: JSON.stringify(result.userInfo) },
    { name: 'QUENTA_ADMIN_PRIVACY_ACCEPTED', value: '2.0' },
  ];
}
