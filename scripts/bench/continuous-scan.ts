/*
 * Fills a continuous scan with 499 parcels and times the next five, then plays a bad day in two
 * windows and compares the file's list on the server with the codes typed. Codes gather as rows in
 * the panel until writeAll sends them together, so each window has to end with it before the
 * comparison. openRun starts or resumes a run and returns only when the input has the focus,
 * without which typed codes would go astray.
 */
import type { Page } from 'playwright-core';
import { compareWithServer, findFile, inAllWindows, spoilLine } from '../bad-day.ts';
import type { Bench, Row } from '../bench.ts';

const earlier = 500;
const panel = '[aria-label="本次连扫"]';

/** From the Enter of a scanner gun to the row, which comes after the vibration, late in a continuous scan; and whether every parcel is written once. */
export default async function continuousScan({ openPage, timeKey, medians }: Bench): Promise<Row[]> {
  const page = await openWithGun(openPage);
  await openRun(page, '1');
  // Keys made inside the page spare a round trip for each. The loop ends at 499, so the rows are
  // numbered 1 to 499 and the first timed one is 500.
  await page.evaluate((count) => {
    for (let index = 1; index < count; index++) {
      for (const key of [...`YT${8_800_000_000 + index}`, 'Enter']) {
        document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
      }
    }
  }, earlier);
  await page.locator(`li[value="${earlier - 1}"]`).waitFor();

  let next = earlier;
  const [time] = await medians(async () => {
    await page.keyboard.type(`SF${8_800_000_000 + next}`);
    // The number goes up only once it is in the selector, so code and row agree: SF8800000500 is
    // awaited as row 500, the last as 504.
    return [await timeKey(page, 'Enter', `li[value="${next++}"]`)];
  });
  await page.close();
  return [
    { name: `ms from a scan to its row after ${earlier} parcels`, value: time, aim: 100 },
    ...(await badDay(await openWithGun(openPage))),
  ];
}

async function openWithGun(openPage: Bench['openPage']): Promise<Page> {
  const page = await openPage('owner');
  // Set on the context, this also reaches the windows that inAllWindows opens later, before their
  // own scripts run.
  await page.context().addInitScript(() => {
    localStorage.setItem('warehouseScanSource', 'bluetooth');
    localStorage.setItem('warehouseRule2QuickScan', '1');
  });
  return page;
}

/** Begins a run, or goes on with the one that the phone still holds. */
async function openRun(page: Page, groupId: string): Promise<void> {
  // Going to an address that differs only after the # wouldn't load the page anew; the detour by
  // an empty page makes it start from scratch.
  await page.goto('about:blank');
  await page.goto(`/#/pages/warehouse/goodsSelect?groupId=${groupId}`);
  const resume = page.getByRole('button', { name: '继续扫码' });
  const goods = page.getByRole('checkbox').first();
  await resume.or(goods).first().waitFor();
  if (await resume.isVisible()) await resume.click();
  else {
    await goods.click();
    await page.getByRole('button', { name: '开始连扫' }).click();
  }
  await page.locator(`${panel} [role=status]`).getByText('扫描中').waitFor();
  await page.locator('input[aria-label="扫码输入"]:focus').waitFor({ state: 'attached' });
}

/** The line is bad, pages begin anew in the middle of codes and of calls, and some parcels are scanned twice. */
async function badDay(page: Page): Promise<Row[]> {
  const groupId = await findFile(page);
  const mendLine = await spoilLine(page, '**/barcode/batchScan');

  const pages = await inAllWindows(page, async (window, numbers, chance) => {
    const open = () => openRun(window, groupId);
    await open();
    for (const [index, number] of numbers.entries()) {
      if (chance() < 0.02) {
        // Half a code, such as YT9900, is cut off by the new start; the whole one follows below.
        await window.keyboard.type(number.slice(0, 6));
        await open();
      }
      await window.keyboard.type(`${number}\n`);
      // Picks a code at or before this one: at index 10 a chance of 0.55 gives number 5. At index
      // 0 it repeats the code just typed.
      if (chance() < 0.05) await window.keyboard.type(`${numbers[Math.floor(chance() * index)]}\n`);
      if (chance() < 0.02) {
        // In about one of five rounds the page starts anew right after the click, while the write
        // may still be under way.
        await writeAll(window, async () => void (chance() < 0.2 && (await open())));
        await open();
      }
    }
  });
  await mendLine();
  for (const window of pages) await writeAll(window);
  const rows = await compareWithServer(page, 'warehouse/barcode/list', { groupId });
  await page.close();
  return rows;
}

/**
 * Rows still there after a round mean another try, so this ends only when the panel is empty. A
 * notice has to be closed first, or it could block the next click.
 */
async function writeAll(page: Page, interrupt?: () => Promise<void>): Promise<void> {
  const notice = page.getByRole('alertdialog').getByRole('button');
  while (await page.locator(`${panel} li`).first().isVisible()) {
    await page.getByRole('button', { name: '结束扫码并入库' }).click();
    await interrupt?.();
    await page.waitForFunction(() => !document.body.textContent!.includes('正在统一入库'));
    if (await notice.isVisible()) await notice.click();
  }
}
