import type { Page, Route } from 'playwright-core';
import { dice } from '../../test/labels.ts';
import type { Bench, Row } from '../bench.ts';

const address = '/#/pages/warehouse/collectScan';
const scanCall = '**/trafficCollect/scan';
const waybill = (index: number): string => `YT99${String(index).padStart(9, '0')}`;
/** What a scanner gun brings on a bad day; "PARCELS=2000 npm run bench -- collect" plays a whole one. */
const parcels = Number(process.env.PARCELS) || 200;
const waitingParcels = 800;

/** Collecting parcels: how soon a scan is on the screen, and whether every parcel arrives once. */
export default async function collect({ openPage, timeKey }: Bench): Promise<Row[]> {
  const page = await openPage('packer');
  await openWithGun(page);
  const timeScan = async (index: number): Promise<number> => {
    await page.keyboard.type(waybill(index));
    return timeKey(page, 'Enter', `article[aria-label="${waybill(index)}"]`);
  };
  await timeScan(1);
  const amongFew = await timeScan(2);

  await page.route(scanCall, (route) => route.abort());
  await page.evaluate(leaveParcels, { count: waitingParcels, first: 1000 });
  await openWithGun(page);
  await timeScan(3);
  const amongMany = await timeScan(4);
  await page.close();

  const { lost, doubled } = await badDay(await openPage('packer'));
  return [
    { name: 'ms from the end of a scan to its row', value: amongFew, aim: 100 },
    { name: `ms from the end of a scan to its row, ${waitingParcels} unsent before it`, value: amongMany, aim: 100 },
    { name: `of ${parcels} parcels lost on a bad day`, value: lost, aim: 0 },
    { name: `of ${parcels} parcels doubled on a bad day`, value: doubled, aim: 0 },
  ];
}

async function openWithGun(page: Page): Promise<void> {
  if (page.url() === 'about:blank') await page.goto(address);
  await page.evaluate(() => localStorage.setItem('warehouseScanSource', 'bluetooth'));
  await page.reload();
  await page.locator('input[aria-label="扫码输入"]:focus').waitFor({ state: 'attached' });
}

/** A third of the calls is lost, refused, doubled or late, and now and then the page begins anew. */
async function badDay(page: Page): Promise<{ lost: number; doubled: number }> {
  const chance = dice(7);
  await page.route(scanCall, async (route: Route) => {
    const fate = chance() * 12;
    try {
      if (fate < 1) await route.abort();
      else if (fate < 2) await route.fulfill({ json: { success: false, message: '系统繁忙' } });
      else if (fate < 3) {
        await route.fetch();
        await route.abort();
      } else {
        if (fate < 4) await new Promise((resolve) => setTimeout(resolve, 1500));
        await route.continue();
      }
    } catch {
      // The page that asked has gone.
    }
  });
  await openWithGun(page);
  for (let index = 0; index < parcels; index++) {
    await page.keyboard.type(`${waybill(index)}\n`);
    if (chance() < 0.02) await openWithGun(page);
  }
  await page.unroute(scanCall);
  await page.waitForFunction(retryRefused, undefined, { polling: 500, timeout: 120_000 });
  const numbers = (await page.evaluate(collectedNumbers)).filter((no) => no.startsWith('YT99'));
  await page.close();
  const arrived = new Set(numbers);
  return { lost: parcels - arrived.size, doubled: numbers.length - arrived.size };
}

// The rest runs in the page, so it can't use anything of this file.

function leaveParcels({ count, first }: { count: number; first: number }): void {
  const { id } = JSON.parse(localStorage.getItem('quenta_admin_quenta_admin_userInfo')!) as { id: string };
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

async function collectedNumbers(): Promise<string[]> {
  const reply = await fetch('/jeecg-boot/quenta/trafficCollect/page', {
    method: 'POST',
    headers: { 'X-Access-Token': localStorage.getItem('quenta_admin_quenta_admin_token')! },
    body: JSON.stringify({ pageNo: 1, pageSize: 100_000 }),
  });
  const { result } = (await reply.json()) as { result: { records: { trafficOrderNo: string }[] } };
  return result.records.map(({ trafficOrderNo }) => trafficOrderNo);
}
