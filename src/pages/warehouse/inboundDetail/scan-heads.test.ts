/*
 * Plays a parcel through the open page with each kind of scan head: label, goods, then two more
 * labels before the save. It shows that the same captured input serves waybill and goods codes,
 * depending on whether the counting dialog is open. The request at the end proves that the later
 * labels have changed neither the number nor the count.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { openApp, requests, startAt } from '../../../../test/app';
import { scanHeads } from '../../../../test/scanner-gun';
import { barcodeApi, listBarcodes } from '@/api/warehouse';
import { pageAddress } from '@/platform/address';
import { saveScanSource } from '@/utils/scan-input/settings';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const question = page.getByRole('alertdialog');

test.each(scanHeads)('a parcel, its goods, the next label before the save, and one under the question: %s', async (_, scan) => {
  await openApp('/pages/index/index', { as: 'owner' });
  saveScanSource('keyboard');
  // Supplies a file to store into and a goods barcode that the library knows.
  const [known] = (await listBarcodes({ pageNo: 1, pageSize: 1, goodsType: 1 })).result!.records;
  // Without preselected goods the count at the end comes from the scanned piece.
  startAt(pageAddress('/pages/warehouse/inboundDetail', { groupId: String(known!.groupId), preselect: '0' }));
  const captured = page.getByRole('textbox', { name: '扫码输入' });
  await expect.element(captured).toHaveFocus();
  await scan('YT9900000001');
  await expect.element(page.getByRole('heading', { name: 'YT9900000001', exact: true })).toBeVisible();

  await button('扫69码计数').click();
  await expect.element(captured).toHaveFocus();
  await scan(known!.items![0]!.barcode!);
  await expect.element(page.getByRole('list', { name: '已计数' }).getByText('×1')).toBeVisible();
  await button('关闭').click();
  await expect.element(captured).toHaveFocus();

  await scan('YT9900000002');
  await expect.element(question).toHaveTextContent('是否更换物流单号？');
  await scan('YT9900000003');
  // Gives the third label time to do harm before the text is checked: the question must still name
  // the second one.
  await new Promise((resolve) => setTimeout(resolve, 600));
  await expect.element(question).toHaveTextContent('新扫：YT9900000002');
  await button('不更换').click();
  await button('完成入库').click();
  const written = async () => (await requests(`${barcodeApi}/batchScan`)).map(({ body }) => (body as { items: object[] }).items);
  // Polled, because the request goes out some time after the click. One inner list means that one
  // save was sent.
  await expect.poll(written).toEqual([[expect.objectContaining({ barcode: 'YT9900000001', count: 1 })]]);
});
