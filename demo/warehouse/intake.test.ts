/*
 * Follows parcels from the scan through matching, pricing, deletion and return, and checks what
 * lists, orders and claims say about them. Each test signs in as the owner on a fresh phone and
 * reads the warehouse files into a shared variable. Parcels are scanned into these files by
 * requests, mostly with a small helper that builds one line of goods. The results are then read
 * back through other requests, so that a change must show wherever the parcel counts.
 */
import { beforeEach, expect, test } from 'vitest';
import { batchScanBarcodes, checkBarcodeExists, findBarcode, getBarcodeDetail, listBarcodes, type WarehouseBarcode } from '@/api/warehouse';
import type { GoodsLibraryItem } from '@/api/goods-library';
import { listOrders, type Order } from '@/api/order';
import { getTrafficDetail } from '@/api/order-waybills';
import { listClaims } from '@/api/settlement';
import { apiGet, apiPost, type PageResult } from '@/utils/request';
import type { WarehouseNode } from './nodes';
import { sampleParcels } from './samples';
import { freshPhone, signIn } from '../../test/app';

const root = '/quenta/warehouse/barcode';
/**
 * Only nodes of type 2; folders are left out, since parcels lie in files.
 */
let files: WarehouseNode[];
beforeEach(async () => {
  freshPhone();
  await signIn('owner');
  files = ((await apiGet<WarehouseNode[]>('/quenta/warehouse/group/all')).result ?? []).filter(({ nodeType }) => nodeType === 2);
});

/**
 * One line of goods with the same count as the parcel, so that the two agree.
 */
const parcel = (barcode: string, count = 2): WarehouseBarcode => ({ barcode, count, details: [{ barcode: '690001', goodsName: '苏打水', count }] });

test('a parcel is in all lists as soon as it is scanned, and in one file only', async () => {
  const [here, other] = [files[0]!.id, files[1]!.id];
  // One record per page is enough: what matters is the total, which is compared with the one after
  // the scan.
  const before = await listBarcodes({ groupId: here, pageNo: 1, pageSize: 1 });
  expect((await batchScanBarcodes(here, [parcel('SF777000111')])).result).toMatchObject({ newCount: 1, repeatCount: 0 });
  const after = await listBarcodes({ groupId: here, pageNo: 1, pageSize: 1 });
  // The new parcel must stand first in its file.
  expect(after.result!.records[0]).toMatchObject({ barcode: 'SF777000111', count: 2, matchStatus: 0 });
  // totalCount is in pieces, not parcels: one parcel with two pieces adds 2.
  expect(Number(after.totalCount) - Number(before.totalCount)).toBe(2);

  // The check looks through all files and names the right one, while findBarcode sees only the
  // file it is asked for.
  expect((await checkBarcodeExists(other, 'SF777000111')).result).toMatchObject({ exists: true, sameGroup: false, groupId: here });
  expect((await findBarcode(other, 'SF777000111')).result).toBeNull();
  // A conflict holds back only its own parcel; the other one of the same scan is taken in.
  expect((await batchScanBarcodes(other, [parcel('SF777000111'), parcel('SF777000112')])).result).toMatchObject({
    newCount: 1,
    conflictBarcodes: ['SF777000111'],
  });

  // Changed and renumbered, it stays one record.
  const stored = (await findBarcode(here, 'SF777000111')).result!;
  // The id, not the number, decides which record is meant. So this counts as a repeat, and the old
  // number is free again, as the last check shows.
  expect((await batchScanBarcodes(here, [{ ...parcel('SF777000113', 5), id: stored.id }])).result).toMatchObject({ newCount: 0, repeatCount: 1 });
  expect((await getBarcodeDetail(stored.id)).result!.barcode).toMatchObject({ id: stored.id, barcode: 'SF777000113', count: 5 });
  expect((await checkBarcodeExists(here, 'SF777000111')).result).toMatchObject({ exists: false });
});

test('what stands in a bill stays as it is', async () => {
  const locked = (await listBarcodes({ barcodes: sampleParcels.locked, pageNo: 1, pageSize: 1 })).result!.records[0]!;
  // A billed parcel stops the whole scan, unlike a conflict. The new one stands before it in the
  // list, so a scan that stored parcels one by one until the refusal would leave it behind.
  expect(await batchScanBarcodes(locked.groupId!, [parcel('SF777000114'), parcel(sampleParcels.locked, 9)])).toMatchObject({ success: false });
  expect((await getBarcodeDetail(locked.id)).result!.barcode).toMatchObject({ count: locked.count });
  expect((await checkBarcodeExists(files[0]!.id, 'SF777000114')).result).toMatchObject({ exists: false });
});

test('a match signs for the orders whose parcels have come', async () => {
  // Parcels not yet matched; their ids are kept, since the same ones are looked up again after the
  // match.
  const open = (await listBarcodes({ matchStatus: 0, pageNo: 1, pageSize: 100 })).result!.records.map(({ id }) => id);
  let progress = (await apiPost<{ taskId: string; status: number; matchedCount: number }>('/quenta/warehouse/barcode/batchMatch', { ids: open })).result!;
  // The match is a task: it is asked for its result until the status is no longer 0.
  while (progress.status === 0) progress = (await apiGet<typeof progress>('/quenta/warehouse/barcode/batchMatch/result', { taskId: progress.taskId })).result!;

  const matched = (await listBarcodes({ ids: open, matchStatus: 1, pageNo: 1, pageSize: 100 })).result!.records;
  // Without this the next check would also pass with nothing matched, as 0 equals 0.
  expect(matched.length).toBeGreaterThan(0);
  expect(progress.matchedCount).toBe(matched.length);
  const order = ((await listOrders({ orderNos: matched[0]!.orderNos![0], pageSize: 1 })).result as PageResult<Order>).records[0]!;
  const waybills = (await apiPost<PageResult<object>>('/quenta/qntOrderTrafficNo/list', { orderId: order.id, pageNo: 1, pageSize: 50 })).result!.records;
  // The waybill with the parcel's number has to be signed for, which is status '9', within an
  // order that the parcel names.
  expect(waybills).toContainEqual(expect.objectContaining({ trafficOrderNo: matched[0]!.barcode, trafficStatus: '9' }));
});

test('what is saved with ids as numbers, or by barcodes alone, can be priced and made into sets', async () => {
  const here = files[0]!.id;
  // Type 2 gives the scheme and type 1 the single goods; Promise.all keeps that order.
  const [scheme, single] = await Promise.all(
    [2, 1].map(async (goodsType) => (await apiGet<PageResult<GoodsLibraryItem>>('/quenta/qntGoodsLibrary/pickerList', { goodsType, pageNo: 1, pageSize: 1 })).result!.records[0]!),
  );
  const { id: goodsId, barcode: schemeBarcode, goodsName: schemeGoodsName, schemeItems } = scheme!;
  // schemeGoodsId is sent just as the picker list gave it, while the price groups at the end must
  // return it as a string.
  const details = schemeItems!.map(({ componentBarcode: barcode, componentGoodsName: goodsName }) => ({ barcode, goodsName, schemeGoodsId: goodsId, count: 1 }));
  const schemeSnapshots = [{ goodsId, schemeBarcode, schemeGoodsName, schemeQty: 1, items: [] }];
  // The single piece comes with nothing but its barcode and count.
  await batchScanBarcodes(here, [{ barcode: 'SF777000115', count: 3, details: [...details, { barcode: single!.barcode, count: 1 }], schemeSnapshots }]);
  const stored = (await findBarcode(here, 'SF777000115')).result!;
  // Still the last line, and the id of its goods was found by the barcode.
  expect(stored.items!.at(-1)).toMatchObject({ componentGoodsId: String(single!.id) });
  const itemIds = [stored.items![0]!.id];
  // One line's id is enough to get the whole group of its scheme. The empty objects match any
  // line, so only the number of lines is compared.
  expect(await apiPost('/quenta/warehouse/barcode/settlePrice/groups', { itemIds })).toMatchObject({ result: [{ schemeGoodsId: String(goodsId), items: details.map(() => ({})) }] });
});

test('a parcel comes back from the bin with the file and the folder that were deleted with it', async () => {
  const file = files.find(({ name }) => name === '双十一 第一批')!;
  await batchScanBarcodes(file.id, [parcel('SF777000116')]);
  const { id } = (await findBarcode(file.id, 'SF777000116')).result!;
  // Deletes the folder above the file, and with it the file and the parcel.
  await apiPost('/quenta/warehouse/group/delete', [file.parentId]);
  expect(await apiPost('/quenta/warehouse/barcode/restore', [id])).toMatchObject({ success: true });
  const nodes = (await apiGet<WarehouseNode[]>('/quenta/warehouse/group/all')).result!;
  // Restoring the parcel alone must bring both nodes back, or it would lie in a file that no list
  // shows.
  expect(nodes.map((node) => node.id)).toEqual(expect.arrayContaining([file.id, file.parentId]));
  // Exactly one record: other parcels that were deleted along with the folder stay in the bin.
  expect((await listBarcodes({ groupId: file.id, pageNo: 1, pageSize: 5 })).result!.records).toMatchObject([{ id }]);
});

test('one box of a shipment belongs to the orders and claims that name the shipment, or the box itself', async () => {
  const { records } = (await listOrders({ pageNo: 1, pageSize: 2 })).result as PageResult<Order>;
  // One order names the whole shipment, the other a single box of it, with its suffix.
  const [ofShipment, ofBox] = records as [Order, Order];
  for (const [order, value] of [[ofShipment, 'SF777000117'], [ofBox, 'SF777000118-2']] as const) {
    await apiPost('/quenta/qntOrder/batchUpdateField', { ids: [order.id], fieldName: 'traffic_order_no', fieldValue: value });
  }
  // Box 1 of the shipment leads to the order that has only the number without a suffix.
  const progress = await getTrafficDetail('SF777000117-1', ofShipment.id);
  expect(progress.result!.relatedOrders).toMatchObject([{ orderId: ofShipment.id }]);
  // Matched by the scan itself, with no separate match asked for; the claim must then count the
  // box as arrived.
  expect((await batchScanBarcodes(files[0]!.id, [parcel('SF777000118-2')])).result).toMatchObject({ matchedCount: 1 });
  expect((await listClaims({ trafficNoLike: 'SF777000118', pageNo: 1, pageSize: 5 })).result).toMatchObject({ records: [{ claimStatus: 1, inboundBarcodeCount: 1 }] });
});

test('an order has received what stands of its parcels', async () => {
  const file = files.find(({ name }) => name === '双十一 第一批')!.id;
  const order = ((await listOrders({ pageNo: 1, pageSize: 1 })).result as PageResult<Order>).records[0]!;
  // The order waits for two boxes, so its state can show none, one or both of them.
  await apiPost('/quenta/qntOrder/batchUpdateField', { ids: [order.id], fieldName: 'traffic_order_no', fieldValue: 'SF777000121-1,SF777000121-2' });
  // `more` comes after the spread and so can add to or replace fields of the parcel, such as the
  // problem mark or an id.
  const scan = (barcode: string, more = {}) => batchScanBarcodes(file, [{ ...parcel(barcode), ...more }]);
  const idOf = async (barcode: string) => (await findBarcode(file, barcode)).result!.id;
  await scan('SF777000121-1');
  // Ids are noted while the parcels stand, as the later steps delete them and bring them back by
  // id.
  const first = await idOf('SF777000121-1');
  await scan('SF777000121-2', { isProblem: 1 });
  const second = await idOf('SF777000121-2');

  // Each step starts from what the one before has left, so the order counts. The state is 1 with
  // no box standing, 2 with one, 3 with both and 5 with a problem among them.
  const steps: [step: string, call: () => Promise<unknown>, state: number][] = [
    ['a problem', async () => {}, 5],
    ['solved', () => apiPost(`${root}/batchSaveItems`, { ids: [second], mode: 'REPLACE', details: [{ barcode: '690001', count: 1 }], schemeSnapshots: [] }), 3],
    ['one deleted', () => apiPost(`${root}/delete`, [second]), 2],
    ['back again', () => apiPost(`${root}/restore`, [second]), 3],
    ['the file deleted', () => apiPost('/quenta/warehouse/group/delete', [file]), 1],
    ['one back', () => apiPost(`${root}/restore`, [first]), 2],
    ['the other, too', () => apiPost(`${root}/restore`, [second]), 3],
    ['one gone while the order lay in the bin', async () => {
      // While the order is in the bin, one of its boxes goes. Recovered, it must be counted afresh
      // and show 2, not the 3 it had before.
      await apiPost('/quenta/qntOrder/deleteBatchByBody', { ids: [order.id], deleteReason: '点错了' });
      await apiPost(`${root}/delete`, [second]);
      await apiPost('/quenta/qntOrder/recover', [order.id]);
    }, 2],
    ['and back', () => apiPost(`${root}/restore`, [second]), 3],
    // Its order would not know it any more.
    ['not renumbered', () => scan('SF777000122', { id: first }), 3],
  ];
  // One after the other, with the order read anew after each step. The step's name goes into
  // expect, so a failure tells where it happened.
  for (const [step, call, combinedTrafficStatus] of steps) {
    await call();
    const after = ((await listOrders({ orderNos: order.orderNo, pageSize: 1 })).result as PageResult<Order>).records[0]!;
    expect(after.combinedTrafficStatus, step).toBe(combinedTrafficStatus);
  }
});
