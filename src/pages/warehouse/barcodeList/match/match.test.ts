import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { nextRequest, openApp, requests } from '../../../../../test/app';

const api = '/quenta/warehouse/barcode';
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

test('a parcel is matched from its card: the server is asked until the task is over, then the list is new', async () => {
  await openApp('/pages/warehouse/barcodeList', { as: 'owner' });
  await button('匹配').first().click();
  await nextRequest({ path: `${api}/batchMatch`, body: { success: true, result: { taskId: 7, status: 0, pendingCount: 1 } } });
  await nextRequest({ path: `${api}/batchMatch/result`, body: { success: true, result: { taskId: 7, status: 1, pendingCount: 1, matchedCount: 1 } } });
  const lists = (await requests(`${api}/list`)).length;
  await button('确定').click();
  await expect.element(page.getByRole('dialog', { name: '匹配结果' })).toHaveTextContent('已识别实际到货子单');
  await expect.poll(async () => (await requests(`${api}/list`)).length).toBe(lists + 1);
});
