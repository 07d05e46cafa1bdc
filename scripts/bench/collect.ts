/*
 * Times a scan twice, with a nearly empty page and with 800 unsent parcels in storage, then lets
 * two windows scan over a bad line and compares the server's list with what was typed. The pending
 * entries in localStorage link these steps: leaveParcels writes them before the second timing, and
 * retryRefused watches them to learn when the bad day is over. openWithGun has to come before
 * typing, as keys go to whatever has the focus.
 */
import type { Page } from 'playwright-core';
import { compareWithServer, inAllWindows, spoilLine, waybill } from '../bad-day.ts';
import type { Bench, Row } from '../bench.ts';

const address = '/#/pages/warehouse/collectScan';
const scanCall = '**/trafficCollect/scan';
const waitingParcels = 800;

/** Collecting parcels: how soon a scan is on the screen, and whether every parcel arrives once. */
export default async function collect({ openPage, timeKey }: Bench): Promise<Row[]> {
  const page = await openPage('packer');
  await openWithGun(page);
  const timeScan = async (index: number): Promise<number> => {
    await page.keyboard.type(waybill(index));
    return timeKey(page, 'Enter', `article[aria-label="${waybill(index)}"]`);
  };
  // Its time is dropped, so the cost of a first scan stays out of the figure; scan 3 does the same
  // after the reload.
  await timeScan(1);
  const amongFew = await timeScan(2);

  // With each call cut off, sending can't shorten the list while scans 3 and 4 are timed.
  await page.route(scanCall, (route) => route.abort());
  await page.evaluate(leaveParcels, { count: waitingParcels, first: 1000 });
  await openWithGun(page);
  await timeScan(3);
  const amongMany = await timeScan(4);
  await page.close();

  return [
    { name: 'ms from the end of a scan to its row', value: amongFew, aim: 100 },
    { name: `ms from the end of a scan to its row, ${waitingParcels} unsent before it`, value: amongMany, aim: 100 },
    ...(await badDay(await openPage('packer'))),
  ];
}

async function openWithGun(page: Page): Promise<void> {
  // Storage belongs to an origin, so an empty page must open the app before the setting can be
  // written; the reload starts the app with it.
  if (page.url() === 'about:blank') await page.goto(address);
  await page.evaluate(() => localStorage.setItem('warehouseScanSource', 'bluetooth'));
  await page.reload();
  await page.locator('input[aria-label="扫码输入"]:focus').waitFor({ state: 'attached' });
}

/** The line is bad, and now and then a page begins anew. */
async function badDay(page: Page): Promise<Row[]> {
  const mendLine = await spoilLine(page, scanCall);
  const pages = await inAllWindows(page, async (window, numbers, chance) => {
    await openWithGun(window);
    for (const number of numbers) {
      await window.keyboard.type(`${number}\n`);
      if (chance() < 0.02) await openWithGun(window);
    }
  });
  // On a line still spoilt, retries could go on failing until the two minutes are up and the wait
  // throws.
  await mendLine();
  await Promise.all(pages.map((window) => window.waitForFunction(retryRefused, undefined, { polling: 500, timeout: 120_000 })));
  const rows = await compareWithServer(page, 'trafficCollect/page', {});
  await page.close();
  return rows;
}

// The rest runs in the page, so it can't use anything of this file.

function leaveParcels({ count, first }: { count: number; first: number }): void {
  const { id } = JSON.parse(localStorage.getItem('quenta_admin_quenta_admin_userInfo')!) as { id: string };
  // Counting from 1000 gives SF100000000 to SF179900000, so none equals a scanned code, which
  // begins with YT99.
  const entries = Array.from({ length: count }, (_, index) => ({
    trafficOrderNo: `SF${first + index}00000`,
    remark: '',
    waitPhoto: false,
    attempts: 3,
    collectTime: '2026-01-01 08:00:00',
    failed: true,
    lastError: '',
  }));
  localStorage.setItem(`traffic_collect_pending:${id}`, JSON.stringify(entries));
}

/** True when the phone holds nothing any more. */
function retryRefused(): boolean {
  for (const button of document.querySelectorAll<HTMLElement>('article button')) if (button.textContent!.includes('同步失败')) button.click();
  return !Object.keys(localStorage).some((key) => key.startsWith('traffic_collect_pending:'));
}
