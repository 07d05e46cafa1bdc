/*
 * Takes the page goodsSelect through 24 scans with repeated codes, two reloads in the middle of a
 * code and four commits that fail, then asks the server what it holds. Codes go in as key presses
 * with a time of their own. `type` and `pause` share `later`, the sum of the pauses so far, so
 * that a pause also shows in the times of the keys after it.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { listBarcodes } from '@/api/warehouse';
import { fileType, listAllWarehouseNodes } from '@/api/warehouse-nodes';
import { writeStorage } from '@/platform/storage';
import { quickScan } from '@/utils/scan/inbound-switches';
import { freshPhone, nextRequest, signIn, startAt } from '../../../../test/app';
import { passTime } from '../../../../test/hold';
import { typedAt } from '../../../../test/scanner-gun';

const button = (name: string) => page.getByRole('button', { name, exact: true });

test('on a bad day of continuous scans, with reloads and lost replies, the server has in the end each parcel once', { timeout: 60_000 }, async () => {
  freshPhone();
  await signIn('owner');
  writeStorage('warehouseScanSource', 'bluetooth');
  quickScan.write(true);
  const { id } = (await listAllWarehouseNodes()).result!.find(({ nodeType }) => nodeType === fileType)!;
  const open = () => startAt(`/pages/warehouse/goodsSelect?groupId=${id}`);
  let later = 0;
  /** Whole codes, however busy the machine is. */
  const type = (keys: string) => typedAt(performance.now() + later, keys);
  const pause = (milliseconds: number) => {
    later += milliseconds;
    return passTime(milliseconds);
  };
  await pause(0);
  open();
  await page.getByRole('checkbox').first().click();
  await button('开始连扫').click();
  await expect.element(page.getByText('已扫 0 单')).toBeVisible();

  const parcels = Array.from({ length: 24 }, (_, index) => `YT99000000${100 + index}`);
  for (const [index, parcel] of parcels.entries()) {
    type(`${parcel}{Enter}`);
    // Repeats the code from two scans before: at index 3 the one of index 1. The total of 24 below
    // shows that no repeat counts.
    if (index % 5 === 3) type(`${parcels[index - 2]!}{Enter}`);
    // Goes on at index 7 and 16, so the page is reloaded twice.
    if (index % 9 !== 7) continue;
    // In the middle of the next code, of which nothing may remain.
    type('YT99');
    open();
    await button('继续扫码').click();
    await pause(600);
  }

  // The loop relies on the positions: 1 shows the server's own message, and 2 is followed by a
  // reload.
  const badCalls = [{ abort: true }, { body: { success: false, message: '系统繁忙' } }, { abort: 'afterwards' as const }, { status: 502 }];
  for (const [index, fault] of badCalls.entries()) {
    await nextRequest({ path: '/quenta/warehouse/barcode/batchScan', ...fault });
    await button('结束扫码并入库').click();
    await expect.element(page.getByText(index === 1 ? '系统繁忙' : '统一入库失败')).toBeVisible();
    await expect.element(button('结束扫码并入库')).toBeVisible();
    await expect.element(page.getByText(`已扫 ${parcels.length} 单`)).toBeVisible();
    if (index === 2) open();
    await pause(1600);
  }
  await button('结束扫码并入库').click();
  await expect.element(page.getByText(/^入库成功/)).toBeVisible();

  // The keyword is the start that all 24 codes share, so a parcel stored twice would lengthen the
  // list.
  const stored = await vi.waitFor(async () => (await listBarcodes({ groupId: id, keyword: 'YT99000000', pageNo: 1, pageSize: 500 })).result!.records);
  expect(stored.map(({ barcode }) => barcode).sort()).toEqual(parcels);
  expect(stored.every(({ items }) => items?.length === 1 && Number(items[0]!.count) === 1)).toBe(true);
});
