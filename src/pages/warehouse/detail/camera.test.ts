/*
 * Drives the record list in a browser with a simulated camera and checks where each scan leaves
 * the user. One test makes three scans in a row on the same page: one is left by going back, one
 * reads a goods barcode and one reads a waybill label. Each must end with the camera free, or the
 * next could not begin.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { freshPhone, signIn, startAt, tellServer } from '../../../../test/app';
import { testCamera } from '../../../../test/camera';
import { forgetFeedback } from '../../../../test/sounds';
import { listBarcodes } from '@/api/warehouse';
import { pressBack, topPage } from '@/platform/pages';
import { saveScanSource } from '@/utils/scan-input/settings';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const path = () => topPage.value!.route.path;

beforeEach(async () => {
  freshPhone();
  await forgetFeedback();
});

test('the camera on the record list: a goods barcode is refused, a label opens its parcel with the picture, going back takes nothing in', async () => {
  await signIn('packer');
  await tellServer('department', { warehouseMatchRule: 2 });
  // The first record only lends the id and name of an existing file.
  const { groupId, fileName } = (await listBarcodes({ pageNo: 1, pageSize: 1 })).result!.records[0]!;
  saveScanSource('camera');
  const camera = testCamera();
  startAt(`/pages/warehouse/detail?id=${groupId}&name=${encodeURIComponent(fileName!)}`);
  const begin = async () => {
    await button('开始入库').click();
    await button('开始').click();
    // Showing a code makes sense only once the camera runs, so each scan waits for it.
    await vi.waitUntil(() => camera.isOn());
  };

  await begin();
  pressBack();
  await vi.waitUntil(() => !camera.isOn());
  expect(path()).toBe('/pages/warehouse/detail');

  await begin();
  camera.show('6901234567892');
  await expect.element(page.getByText('疑似商品条码，已忽略')).toBeVisible();
  expect(path()).toBe('/pages/warehouse/detail');

  await begin();
  camera.show('SF1234567890123');
  await vi.waitUntil(() => path() === '/pages/warehouse/inboundDetail');
  // The numbers come back as text, since they have passed through the page address.
  expect(topPage.value!.query).toMatchObject({ barcode: 'SF1234567890123', source: 'scan', preselect: '0', photo: expect.stringMatching(/^blob:/) });
  await expect.element(button('预览入库快照')).toBeVisible();
  expect(camera.isOn()).toBe(false);
});
