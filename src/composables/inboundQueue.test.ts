/*
 * Saves parcels on the phone, sends them to the test server and compares what the queue still
 * keeps with what the file then holds. `wait` saves an entry, `sync` or `write` sends it, and
 * `stored` reads the record back. Several tests cut off the reply after the server has done its
 * work, so the entry stays on the phone although its record exists. Empty `entries` mean that all
 * is done; an entry with `refused` waits for the user.
 */
import { beforeEach, expect, test } from 'vitest';
import { freshPhone, nextRequest, requests, signIn, tellServer } from '../../test/app';
import { holdReply } from '../../test/hold';
import { barcodeApi, findBarcodes, listBarcodes, type SchemeSnapshot, type WarehouseRecord } from '@/api/warehouse';
import { apiPost } from '@/utils/request';
import { inboundQueue, type PendingEntry } from './inboundQueue';

let known: WarehouseRecord;
let groupId: string;
beforeEach(async () => {
  freshPhone();
  await signIn('packer');
  const { records } = (await listBarcodes({ pageNo: 1, pageSize: 50 })).result!;
  // A record with a bill would be set aside with the text about bills, not with the one that names
  // the goods to be replaced.
  known = records.find(({ settleLocked }) => !settleLocked)!;
  groupId = String(known.groupId);
});

function wait(barcode: string, count: number): PendingEntry {
  const entry: PendingEntry = {
    groupId,
    barcode,
    id: '',
    originalBarcode: '',
    userId: '',
    userName: '',
    count,
    storedCount: 0,
    details: [{ productId: '1', productName: '跑步鞋', count }],
    matchStatus: 0,
    firstScanTime: '',
    lastScanTime: '',
  };
  // Called again for a number that still waits, `put` replaces the entry and adds its former
  // content to `earlier`. Tests with several rounds rely on that.
  expect(inboundQueue().put(entry)).toBe(true);
  return entry;
}
const stored = async (barcode: string) => (await findBarcodes(groupId, [barcode]))[0]!;
const calls = async () => (await requests(barcodeApi)).map(({ path }) => path.slice(barcodeApi.length + 1));

test('of hundreds of parcels only the one whose number the file holds waits for the user', async () => {
  const numbers = Array.from({ length: 300 }, (_, index) => `YT99000000${100 + index}`);
  for (const number of [...numbers.slice(0, 150), known.barcode!, ...numbers.slice(150)]) wait(number, 2);
  const before = (await calls()).length;
  await inboundQueue().sync();
  // One question covers all 301 numbers and one request carries the 300 free ones. The taken
  // parcel is set aside before sending, so nothing is refused and no smaller parts follow. This
  // has to be compared before `stored` and `findBarcodes` below make requests of their own.
  expect((await calls()).slice(before)).toEqual(['list', 'batchScan']);
  expect(inboundQueue().entries.value).toMatchObject([{ barcode: known.barcode, count: 2, refused: expect.stringContaining('当前文件中已有该物流单') }]);
  expect(await stored(known.barcode!)).toEqual(known);
  expect(await findBarcodes(groupId, numbers)).toHaveLength(numbers.length);
});

test('what this phone has sent is known again, though no answer came and it was changed since', async () => {
  // In the second round the file holds count 1 while the entry says 2. The match is found in
  // `earlier`, so the record counts as this phone's own and is overwritten without a question.
  for (const count of [1, 2]) {
    wait('YT9900000001', count);
    await nextRequest({ path: `${barcodeApi}/batchScan`, abort: 'afterwards' });
    await inboundQueue().sync();
    expect(await stored('YT9900000001')).toMatchObject({ count });
  }
  wait('YT9900000001', 3);
  await inboundQueue().sync();
  expect(inboundQueue().entries.value).toEqual([]);
  expect(await stored('YT9900000001')).toMatchObject({ count: 3 });
});

test('sets that this phone has sent give way to others unasked, though no answer came', async () => {
  await tellServer('department', { warehouseMatchRule: 2 });
  const { records } = (await listBarcodes({ pageNo: 1, pageSize: 50, goodsType: 2 })).result!;
  // The map keeps one snapshot for each `goodsId`, so `first` and `second` surely differ. With
  // equal ids no set would be undone, and the test would prove nothing.
  const [first, second] = new Map(records.flatMap(({ schemeSnapshots }) => schemeSnapshots!.map((sets) => [sets.goodsId, sets]))).values();
  for (const schemeSnapshots of [[first!], [second!], []]) {
    const details = (schemeSnapshots[0] ?? first!).items!.map(({ componentBarcode: barcode }) => ({ barcode, count: 2 }));
    // The spread entry has no `earlier`; `put` takes it over from the one that `wait` has just
    // saved. So the sets of the last round are still known as sent, and giving them up needs no
    // consent.
    inboundQueue().put({ ...wait('YT9900000001', 2), details, schemeSnapshots });
    await nextRequest({ path: `${barcodeApi}/batchScan`, abort: 'afterwards' });
    await inboundQueue().sync();
    expect((await stored('YT9900000001')).schemeSnapshots).toMatchObject(schemeSnapshots.map(({ goodsId }) => ({ goodsId })));
  }
});

test('what was noted of a whole parcel stays when the same goods are written once more', async () => {
  wait('YT9900000001', 1);
  await nextRequest({ path: `${barcodeApi}/batchScan`, abort: 'afterwards' });
  await inboundQueue().sync();
  const noted = { isProblem: 1, shortageCount: 2, remark: '外箱破损' };
  // The change touches the whole parcel and not its goods. As the two then differ, `problemsOver`
  // takes these values for the parcel's own and keeps them when the entry is written again.
  await tellServer('record', { list: 'parcels', id: (await stored('YT9900000001')).id, change: noted });
  await inboundQueue().sync();
  expect(inboundQueue().entries.value).toEqual([]);
  expect(await stored('YT9900000001')).toMatchObject(noted);
});

test('the problem of its goods goes from the whole parcel, too, however it was typed', async () => {
  const entry = wait('YT9900000001', 1);
  inboundQueue().put({ ...entry, details: [{ ...entry.details[0]!, isProblem: 1, remark: '外箱破损 ' }] });
  await nextRequest({ path: `${barcodeApi}/batchScan`, abort: 'afterwards' });
  await inboundQueue().sync();
  expect(await stored('YT9900000001')).toMatchObject({ isProblem: 1, remark: '外箱破损' });
  // Now the goods have no problem. The stored parcel says just what its stored goods say, so
  // nothing counts as its own and the flag and remark go with them.
  inboundQueue().put(entry);
  await inboundQueue().sync();
  expect(await stored('YT9900000001')).toMatchObject({ isProblem: 0, remark: '' });
});

test('the sets that a conversion has made of the same goods are undone only if the user says so', async () => {
  await tellServer('department', { warehouseMatchRule: 2 });
  const [{ schemeSnapshots }] = (await listBarcodes({ pageNo: 1, pageSize: 1, goodsType: 2 })).result!.records as [WarehouseRecord];
  const { goodsId, items } = schemeSnapshots![0]!;
  const details = items!.map(({ componentBarcode: barcode, requiredQty }) => ({ barcode, count: Number(requiredQty) }));
  const save = (...schemeSnapshots: SchemeSnapshot[]) => inboundQueue().put({ ...wait('YT9900000001', 1), details, schemeSnapshots });
  save();
  // This time the answer comes, so the entry leaves the phone together with its `earlier`. The
  // later saves can't pass as something sent before.
  await inboundQueue().sync();
  await apiPost(`${barcodeApi}/schemeConvert`, { ids: [(await stored('YT9900000001')).id], schemes: [{ goodsId, componentQty: 1 }] });
  const converted = await stored('YT9900000001');
  expect(converted.schemeSnapshots).toHaveLength(1);
  // Neither no sets nor a set of other goods includes the converted `goodsId`, so writing would
  // undo it, though the goods are the same. Saving anew drops `refused`, which lets the second
  // round be tried at all.
  for (const others of [[], [{ ...converted.schemeSnapshots![0]!, goodsId: '1' }]]) {
    save(...others);
    await inboundQueue().sync();
    expect(await stored('YT9900000001')).toEqual(converted);
    expect(inboundQueue().entries.value).toMatchObject([{ refused: expect.stringContaining('当前文件中已有该物流单') }]);
  }
});

test.each([
  ['by itself', () => inboundQueue().sync()],
  ['by the page that shows it', async (entry: PendingEntry) => inboundQueue().done((await inboundQueue().write(entry)).sent)],
])('what another window has saved while the parcel was sent %s is still to be sent', async (_, send) => {
  // A frame of the same origin shares this storage but counts as another window: what it writes
  // raises a storage event here, which a window's own writes don't.
  const other = document.body.appendChild(document.createElement('iframe')).contentWindow!.localStorage;
  await send(wait('YT9900000002', 1));
  expect(inboundQueue().entries.value).toEqual([]);
  const entry = wait('YT9900000001', 1);
  const reply = holdReply(`${barcodeApi}/batchScan`);
  const end = send(entry);
  await reply.arrived;
  const key = Object.keys(other).find((name) => name.endsWith('YT9900000001'))!;
  // This changes the count of the entry and that of its goods, while the request already carries
  // 1. The saved text then differs from what was sent, so the answer must not drop it.
  other.setItem(key, other.getItem(key)!.replaceAll('"count":1', '"count":5'));
  await reply.release();
  await end;
  expect(inboundQueue().entries.value).toMatchObject([{ barcode: 'YT9900000001', count: 5, details: [{ count: 5 }] }]);
});

test('a parcel that has arrived without a word is done, also where a colleague has made a bill of it since', async () => {
  const entry = wait('YT9900000001', 1);
  await nextRequest({ path: `${barcodeApi}/batchScan`, abort: 'afterwards' });
  await inboundQueue().sync();
  expect(inboundQueue().entries.value).toHaveLength(1);
  await tellServer('record', { list: 'parcels', id: (await stored('YT9900000001')).id, change: { settleLocked: true } });
  // The goods equal those under the bill, so the entry is settled as arrived without being
  // written. With count 2 instead of 1, as below, the same record leads to a refusal.
  await inboundQueue().sync();
  expect(inboundQueue().entries.value).toEqual([]);
  expect(await inboundQueue().write(entry)).toMatchObject({ success: true });
  // Other goods are refused, not lost.
  wait('YT9900000001', 2);
  await inboundQueue().sync();
  expect(inboundQueue().entries.value).toMatchObject([{ count: 2, refused: '该物流单已生成结算单，不能修改入库内容' }]);
});

test('one that the server refuses holds up no other', async () => {
  const locked = (await listBarcodes({ pageNo: 1, pageSize: 500, groupId })).result!.records.find(({ settleLocked }) => settleLocked)!;
  for (const number of ['YT9900000002', 'YT9900000003', 'YT9900000004']) wait(number, 1);
  // This makes the entry a change of the locked record, renamed to YT9900000003. Once refused, it
  // goes back under the record's own number, as no other entry stands there.
  inboundQueue().put({ ...inboundQueue().find(groupId, 'YT9900000003')!, id: String(locked.id), originalBarcode: locked.barcode! }, 'YT9900000003');
  await inboundQueue().sync();
  expect(inboundQueue().entries.value).toMatchObject([{ barcode: locked.barcode, refused: expect.stringContaining('已生成结算单') }]);
  expect(await findBarcodes(groupId, ['YT9900000002', 'YT9900000004'])).toHaveLength(2);
});
