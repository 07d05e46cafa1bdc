import type { Bench, Row } from '../bench.ts';

const parcels = 500;

/** From the Enter of a scanner gun to the row, which comes after the vibration, late in a continuous scan. */
export default async function continuousScan({ openPage, timeKey, medians }: Bench): Promise<Row[]> {
  const page = await openPage('owner');
  await page.addInitScript(() => {
    localStorage.setItem('warehouseScanSource', 'bluetooth');
    localStorage.setItem('warehouseRule2QuickScan', '1');
  });
  await page.goto('/#/pages/warehouse/goodsSelect?groupId=1');
  await page.getByRole('checkbox').first().click();
  await page.getByRole('button', { name: '开始连扫' }).click();
  await page.getByRole('region', { name: '本次连扫' }).waitFor();
  await page.evaluate((count) => {
    for (let index = 1; index < count; index++) {
      for (const key of [...`YT${8_800_000_000 + index}`, 'Enter']) {
        document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
      }
    }
  }, parcels);
  await page.locator(`li[value="${parcels - 1}"]`).waitFor();

  let next = parcels;
  const [time] = await medians(async () => {
    await page.keyboard.type(`SF${8_800_000_000 + next}`);
    return [await timeKey(page, 'Enter', `li[value="${next++}"]`)];
  });
  await page.close();
  return [{ name: `ms from a scan to its row after ${parcels} parcels`, value: time, aim: 100 }];
}
