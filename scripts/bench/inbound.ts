import type { Locator, Page } from 'playwright-core';
import { compareWithServer, findFile, inAllWindows, parcels, spoilLine } from '../bad-day.ts';
import type { Bench, Row } from '../bench.ts';

const records = 2000;
/** Each parcel takes a second, as it gets a product. */
const byHand = Math.ceil(parcels / 5);
const waybill = (index: number): string => `SF1234567${String(index).padStart(6, '0')}`;

/** Taking parcels in by scanner gun, in a file that holds a season: the server answers at once. And whether every parcel arrives. */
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
    ...(await badDay(await openPage('packer'))),
  ];
}

/** Only the window in front draws what its user taps on; what the others have to send goes on. */
function oneInFront() {
  let last = Promise.resolve();
  return (window: Page, work: () => Promise<void>) => (last = last.then(() => window.bringToFront()).then(work));
}

/** The line is bad, and now and then a page begins anew. What the server has refused is saved again by hand. */
async function badDay(idle: Page): Promise<Row[]> {
  const groupId = await findFile(idle);
  const mendLine = await spoilLine(idle, '**/barcode/batchScan');
  const inFront = oneInFront();
  const [page] = await inAllWindows(idle, async (window, numbers, chance) => {
    await inFront(window, () => openFile(window, groupId));
    for (const number of numbers) {
      await inFront(window, async () => {
        if (chance() < 0.02) await openFile(window, groupId);
        await takeIn(window, number);
      });
    }
  }, byHand);
  await page!.bringToFront();
  await mendLine();
  const refused = page!.getByRole('article').filter({ hasText: '未能同步' });
  while (await page!.evaluate(holdsParcels)) {
    if (await refused.count()) {
      await refused.first().getByRole('button', { name: '修改' }).click();
      await save(page!);
    } else await page!.waitForTimeout(500);
  }
  const rows = await compareWithServer(page!, 'warehouse/barcode/list', { groupId }, byHand);
  await idle.close();
  return rows;
}

async function openFile(page: Page, groupId: string): Promise<void> {
  await page.goto('about:blank');
  await page.goto(`/#/pages/warehouse/detail?id=${groupId}`);
  await page.evaluate(() => localStorage.setItem('warehouseScanSource', 'bluetooth'));
  await page.reload();
  await page.locator('input[aria-label="扫码输入"]:focus').waitFor({ state: 'attached' });
  await page.getByRole('article').first().waitFor();
}

/** While others are sent, a scan is refused aloud, and repeated. */
async function takeIn(page: Page, number: string): Promise<void> {
  const dialog = page.getByRole('dialog', { name: '物流明细' });
  do await page.keyboard.type(`${number}\n`);
  while (!(await dialog.waitFor({ timeout: 2000 }).then(() => true, () => false)));
  const product = page.getByRole('dialog', { name: '选择产品' }).getByRole('option').first();
  await tapUntil(dialog.getByText('选择产品', { exact: true }), () => product.isVisible());
  await tapUntil(product, () => product.isHidden());
  await save(page);
}

const save = (page: Page): Promise<void> =>
  tapUntil(page.getByRole('button', { name: '保存', exact: true }), () => page.getByRole('dialog').first().isHidden());

/** What has just come up takes no taps; a user would try again, too. */
async function tapUntil(target: Locator, isDone: () => Promise<boolean>): Promise<void> {
  while (!(await isDone())) {
    await target.click({ timeout: 1000 }).catch(() => undefined);
    await target.page().waitForTimeout(200);
  }
}

/** Runs in the page. */
const holdsParcels = (): boolean => Object.keys(localStorage).some((key) => key.startsWith('warehouse_inbound_pending:'));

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
