/*
 * Checks through the app's own request functions how goods get into parcels: added or put in place
 * of others, turned into sets of a scheme, and read from a spreadsheet. Before each test the owner
 * signs in, and a warehouse file and a scheme are read into shared variables. The helpers turn
 * that scheme into goods lines and scan them into the file as a parcel. Expected amounts are
 * mostly reckoned from the scheme's own quantities, so they don't depend on how many pieces a set
 * has.
 */
import { beforeEach, expect, test } from 'vitest';
import { batchScanBarcodes, getBarcodeDetail, listBarcodes, type WarehouseBarcodeItem } from '@/api/warehouse';
import { getGoodsLibraryDetail, type SchemeItem } from '@/api/goods-library';
import { apiGet, apiPost } from '@/utils/request';
import type { WarehouseNode } from './nodes';
import { freshPhone, signIn } from '../../test/app';

const root = '/quenta/warehouse/barcode';
let file: string;
let scheme: { id: number; barcode: string; schemeItems: SchemeItem[] };

beforeEach(async () => {
  freshPhone();
  await signIn('owner');
  // Parcels are scanned into a node of type 2, a file; the first one will do.
  file = (await apiGet<WarehouseNode[]>('/quenta/warehouse/group/all')).result!.find(({ nodeType }) => nodeType === 2)!.id;
  // The picker list only serves to find an id; the components come from the detail call that
  // follows.
  const [first] = (await apiGet<{ records: { id: number }[] }>('/quenta/qntGoodsLibrary/pickerList', { goodsType: 2, pageNo: 1, pageSize: 1 })).result!.records;
  scheme = (await getGoodsLibraryDetail(first!.id)).result as typeof scheme;
});

/**
 * Goods lines for a number of full sets. `spare` goes onto the first line alone: if that component
 * is needed twice per set, detailsFor(1, 1) asks for 3 of it.
 */
const detailsFor = (sets: number, spare = 0): WarehouseBarcodeItem[] =>
  scheme.schemeItems.map(({ componentBarcode, componentGoodsName, requiredQty }, index) => ({
    barcode: componentBarcode,
    goodsName: componentGoodsName,
    count: Number(requiredQty) * sets + (index === 0 ? spare : 0),
  }));
const sum = (items: readonly WarehouseBarcodeItem[]) => items.reduce((total, { count }) => total + Number(count), 0);

/**
 * The parcel's count is the sum of its lines. The record is read back through the list, because
 * its id is needed for the later calls.
 */
async function scanned(barcode: string, details: WarehouseBarcodeItem[]) {
  await batchScanBarcodes(file, [{ barcode, count: sum(details), details }]);
  return (await listBarcodes({ barcodes: barcode, pageNo: 1, pageSize: 1 })).result!.records[0]!;
}

test('goods are added to those of a parcel, or stand in their place', async () => {
  // One set, then two appended make three, and two in their place make two, not five. The arrays
  // must also be equally long, so appended goods have to join the lines already there.
  const { id } = await scanned('SF777000211', detailsFor(1));
  const save = (mode: string) => apiPost(`${root}/batchSaveItems`, { ids: [id], mode, details: detailsFor(2), schemeSnapshots: [] });
  expect(await save('APPEND')).toMatchObject({ success: true });
  expect((await getBarcodeDetail(id)).result).toMatchObject({ items: detailsFor(3) });
  expect(await save('REPLACE')).toMatchObject({ success: true });
  expect((await getBarcodeDetail(id)).result).toMatchObject({ items: detailsFor(2) });
});

test('single goods become sets: nothing is lost, and the boxes of one shipment become one record', async () => {
  // Together the two boxes hold three full sets and one spare piece, which are the figures the
  // preview has to find.
  const main = await scanned('SF777000212', detailsFor(1, 1));
  const child = await scanned('SF777000212-2', detailsFor(2));
  const ids = [main.id, child.id];
  const { plans, merge } = (await apiPost<{ merge: boolean; plans: { schemes: { goodsId: number; componentQty: number }[] }[] }>(`${root}/schemeConvert/preview`, { ids, schemes: null })).result!;
  expect(merge).toBe(true);
  const plan = plans.find(({ schemes }) => schemes[0]!.goodsId === scheme.id)!;
  expect(plan).toMatchObject({ untouchedQty: 1, schemes: [{ componentQty: 3, maxComponentQty: 3 }] });

  // One set more than the goods allow. It is refused, and must leave both parcels as they were,
  // since the same ids are converted with 3 right afterwards.
  const schemes = [{ goodsId: scheme.id, componentQty: 4 }];
  expect(await apiPost(`${root}/schemeConvert`, { ids, schemes })).toMatchObject({ success: false });
  schemes[0]!.componentQty = 3;
  expect((await apiPost(`${root}/schemeConvert`, { ids, schemes })).result).toMatchObject({ schemeQty: 3 });
  const after = (await getBarcodeDetail(main.id)).result!;
  // All pieces of both boxes are now in the main record, the spare one included.
  expect(sum(after.items!)).toBe(sum(detailsFor(3, 1)));
  expect(after.schemeSnapshots).toMatchObject([{ schemeQty: 3 }]);
  // The piece left over belongs to no set.
  expect(after.schemeSnapshots![0]!.items!.reduce((total, { actualQty }) => total + Number(actualQty), 0)).toBe(sum(detailsFor(3)));
  expect(after.barcode).toMatchObject({ schemeConvertLogCount: 1 });
  // The second box has no record of its own any more.
  expect(await getBarcodeDetail(child.id)).toMatchObject({ success: false });

  // Its goods are in the other record: they neither come back nor are taken in once more.
  expect(await apiPost(`${root}/restore`, [child.id])).toMatchObject({ success: false, message: '物流单 SF777000212-2 的商品已并入主单 SF777000212，不能恢复' });
  // The number of the merged box still counts as taken, so scanning it is a conflict and the
  // totals below stay the same.
  expect(await batchScanBarcodes(file, [{ barcode: child.barcode!, count: 1, details: detailsFor(1) }])).toMatchObject({ result: { conflictBarcodes: [child.barcode] } });
  expect((await listBarcodes({ barcodes: main.barcode, pageNo: 1, pageSize: 5 })).result).toMatchObject({ total: 1, totalCount: sum(detailsFor(3, 1)) });
  // Deleting the main record sets the second box's number free, and it is scanned anew. Bringing
  // the main record back would then count that box's goods twice, hence the refusal.
  await apiPost(`${root}/delete`, [main.id]);
  await scanned(child.barcode!, detailsFor(1));
  expect(await apiPost(`${root}/restore`, [main.id])).toMatchObject({ success: false, message: '物流单号 SF777000212-2 已重新入库，不能恢复' });
});

test('a spreadsheet is taken in row by row, and says which rows were not', async () => {
  // Three rows for three outcomes: known goods, goods the library lacks, and the number of the
  // first row once more.
  const known = scheme.schemeItems[0]!.componentBarcode;
  const form = new FormData();
  form.append('file', new File([`物流单号,商品明细,问题备注\nSF777000213,${known}*2,\nSF777000214,没有这个,\nSF777000213,${known},`], '到货.xls'));
  form.append('groupId', file);
  const token = (await import('@/utils/session')).getToken()!;
  const reply = await (await fetch(`/jeecg-boot${root}/import`, { method: 'POST', body: form, headers: { 'X-Access-Token': token } })).json();
  expect(reply).toMatchObject({ success: true, result: { status: 0, totalCount: 3 } });
  let state = reply.result;
  // Each look at the result moves the import on, here by one row of three, so the loop itself
  // drives it to its end.
  while (state.status === 0) state = (await apiGet(`${root}/import/result`, { taskId: state.taskId })).result;
  expect(state).toMatchObject({ successCount: 1, duplicateCount: 1, failureCount: 1, failures: [{ barcode: 'SF777000214' }] });
  // Still 2 pieces: without forceOverride the third row neither adds to the first nor replaces it.
  expect((await listBarcodes({ barcodes: 'SF777000213', pageNo: 1, pageSize: 1 })).result!.records[0]).toMatchObject({ count: 2, groupId: file });
});
