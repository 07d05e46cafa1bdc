import type { Page } from 'playwright-core';
import type { Bench, Row } from '../bench.ts';

const records = 2000;
const waybill = (index: number): string => `SF1234567${String(index).padStart(6, '0')}`;

/** Taking parcels in by scanner gun, in a file that holds a season: the server answers at once. */
export default async function inbound({ openPage, medians }: Bench): Promise<Row[]> {
  const page = await openPage('packer');
  const list = Array.from({ length: records }, (_, index) => ({
    id: String(index + 1),
    barcode: waybill(index),
    count: 2,
    items: [{ productId: '1', productName: '安踏男子跑步鞋 氢跑 6 代', count: 2 }],
    firstScanTime: '2026-12-22 17:59:59',
  }));
  await page.route('**/barcode/list', (route) => route.fulfill({ json: { success: true, result: { records: list, total: records, totalCount: 2 * records } } }));
  await page.route('**/barcode/find', (route) => route.fulfill({ json: { success: true, result: null } }));
  await page.route('**/barcode/exists', (route) => route.fulfill({ json: { success: true, result: { exists: false } } }));
  await page.goto('/#/pages/warehouse/detail?id=1');
  await page.evaluate(() => localStorage.setItem('warehouseScanSource', 'bluetooth'));
  await page.reload();
  await page.locator('article').nth(records - 1).waitFor({ state: 'attached' });

  let next = records;
  const scan = async (): Promise<number[]> => {
    await page.locator('input[aria-label="扫码输入"]:focus').waitFor({ state: 'attached' });
    await page.keyboard.type(waybill(++next));
    const times = timeAnswer(page);
    await page.evaluate(() => new Promise((resolve) => requestIdleCallback(() => resolve(undefined))));
    await page.keyboard.press('Enter');
    const answer = await times;
    await page.getByRole('button', { name: '取消' }).click();
    await page.locator('[role=dialog]').waitFor({ state: 'detached' });
    return answer;
  };
  // The first one loads its part of the app.
  await scan();
  const [felt, seen] = await medians(scan);
  await page.close();
  return [
    { name: `ms from the end of a scan to its vibration, ${records} records in the file`, value: felt!, aim: 100 },
    { name: `ms from the end of a scan to its parcel on the screen, ${records} records in the file`, value: seen!, aim: 100 },
  ];
}

/** Milliseconds from the next Enter to the vibration, and to the first frame with the parcel. */
const timeAnswer = (page: Page): Promise<number[]> =>
  page.evaluate(async () => {
    const felt: number[] = [];
    navigator.vibrate = () => felt.push(performance.now()) > 0;
    const start = await new Promise<number>((resolve) => {
      addEventListener('keydown', (event) => event.key === 'Enter' && resolve(event.timeStamp), { capture: true, once: true });
    });
    while (!document.querySelector('[role=dialog]') || felt.length === 0) await new Promise(requestAnimationFrame);
    return [felt[0]! - start, performance.now() - start];
  });
