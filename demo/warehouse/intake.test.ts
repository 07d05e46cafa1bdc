import { beforeEach, expect, test } from 'vitest';
import { batchScanBarcodes, checkBarcodeExists, findBarcode, getBarcodeDetail, listBarcodes, type WarehouseBarcode } from '@/api/warehouse';
import { listOrders, type Order } from '@/api/order';
import { apiGet, apiPost, type PageResult } from '@/utils/request';
import type { WarehouseNode } from './nodes';
import { sampleParcels } from './samples';
import { freshPhone, signIn } from '../../test/app';

let files: WarehouseNode[];
beforeEach(async () => {
  freshPhone();
  await signIn('owner');
  files = ((await apiGet<WarehouseNode[]>('/quenta/warehouse/group/all')).result ?? []).filter(({ nodeType }) => nodeType === 2);
});

const parcel = (barcode: string, count = 2): WarehouseBarcode => ({ barcode, count, details: [{ barcode: '690001', goodsName: '苏打水', count }] });

test('a parcel is in all lists as soon as it is scanned, and in one file only', async () => {
  const [here, other] = [files[0]!.id, files[1]!.id];
  const before = await listBarcodes({ groupId: here, pageNo: 1, pageSize: 1 });
  expect((await batchScanBarcodes(here, [parcel('SF777000111')])).result).toMatchObject({ newCount: 1, repeatCount: 0 });
  const after = await listBarcodes({ groupId: here, pageNo: 1, pageSize: 1 });
  expect(after.result!.records[0]).toMatchObject({ barcode: 'SF777000111', count: 2, matchStatus: 0 });
  expect(Number(after.totalCount) - Number(before.totalCount)).toBe(2);

  expect((await checkBarcodeExists(other, 'SF777000111')).result).toMatchObject({ exists: true, sameGroup: false, groupId: here });
  expect((await findBarcode(other, 'SF777000111')).result).toBeNull();
  expect((await batchScanBarcodes(other, [parcel('SF777000111'), parcel('SF777000112')])).result).toMatchObject({
    newCount: 1,
    conflictBarcodes: ['SF777000111'],
  });

  // Changed and renumbered, it stays one record.
  const stored = (await findBarcode(here, 'SF777000111')).result!;
  expect((await batchScanBarcodes(here, [{ ...parcel('SF777000113', 5), id: stored.id }])).result).toMatchObject({ newCount: 0, repeatCount: 1 });
  expect((await getBarcodeDetail(stored.id)).result!.barcode).toMatchObject({ id: stored.id, barcode: 'SF777000113', count: 5 });
  expect((await checkBarcodeExists(here, 'SF777000111')).result).toMatchObject({ exists: false });
});

test('what stands in a bill stays as it is', async () => {
  const locked = (await listBarcodes({ barcodes: sampleParcels.locked, pageNo: 1, pageSize: 1 })).result!.records[0]!;
  expect(await batchScanBarcodes(locked.groupId!, [parcel('SF777000114'), parcel(sampleParcels.locked, 9)])).toMatchObject({ success: false });
  expect((await getBarcodeDetail(locked.id)).result!.barcode).toMatchObject({ count: locked.count });
  expect((await checkBarcodeExists(files[0]!.id, 'SF777000114')).result).toMatchObject({ exists: false });
});

test('a match signs for the orders whose parcels have come', async () => {
  const open = (await listBarcodes({ matchStatus: 0, pageNo: 1, pageSize: 100 })).result!.records.map(({ id }) => id);
  let progress = (await apiPost<{ taskId: string; status: number; matchedCount: number }>('/quenta/warehouse/barcode/batchMatch', { ids: open })).result!;
  while (progress.status === 0) progress = (await apiGet<typeof progress>('/quenta/warehouse/barcode/batchMatch/result', { taskId: progress.taskId })).result!;

  const matched = (await listBarcodes({ ids: open, matchStatus: 1, pageNo: 1, pageSize: 100 })).result!.records;
  expect(matched.length).toBeGreaterThan(0);
  expect(progress.matchedCount).toBe(matched.length);
  const order = ((await listOrders({ orderNos: matched[0]!.orderNos![0], pageSize: 1 })).result as PageResult<Order>).records[0]!;
  const waybills = (await apiPost<PageResult<object>>('/quenta/qntOrderTrafficNo/list', { orderId: order.id, pageNo: 1, pageSize: 50 })).result!.records;
  expect(waybills).toContainEqual(expect.objectContaining({ trafficOrderNo: matched[0]!.barcode, trafficStatus: '9' }));
});
