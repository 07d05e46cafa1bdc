/*
 * Measures a first visit: how much code the sign-in page loads and how long it takes until the
 * field for the user name is there. Each round opens a new page and collects the replies from
 * before the navigation on, so that the earliest scripts count too.
 */
import { gzipSync } from 'node:zlib';
import type { Response } from 'playwright-core';
import type { Bench, Row } from '../bench.ts';

/** The way in: the sign-in page of an app that was never opened before. */
export default async function start({ openPage, timeStart, medians }: Bench): Promise<Row[]> {
  const [kilobytes, time] = await medians(async () => {
    const page = await openPage();
    const replies: Response[] = [];
    page.on('response', (reply) => void replies.push(reply));
    // Returns as soon as the navigation is committed, so the wait for the field begins while the
    // page still loads.
    await page.goto('/', { waitUntil: 'commit' });
    const shown = await timeStart(page, 'input[name="username"]');
    await page.waitForLoadState('networkidle');
    const code = replies.filter((reply) => ['script', 'stylesheet'].includes(reply.request().resourceType()));
    // The bodies are fetched from the browser, so this has to be done before the page closes.
    const bodies = await Promise.all(code.map((reply) => reply.body()));
    await page.close();
    return [bodies.reduce((sum, body) => sum + gzipSync(body).length, 0) / 1000, shown];
  });
  return [
    { name: 'KB of scripts and styles for the sign-in page, compressed', value: kilobytes, aim: 130 },
    { name: 'ms until the sign-in page can be used', value: time },
  ];
}
