/*
 * Tests the page on which one parcel is taken in or a stored record is changed, in a browser and
 * against the test server. A test usually picks records from the server, opens the page with a
 * query, acts as scanner, camera or finger, and then compares the calls that were written with
 * what the server holds. Replies and requests can be held or made to fail, which fixes the order
 * of events that would otherwise be a race; a hold or a failure has to be set up before the action
 * that causes the call. The numbers beginning with YT99 stand for parcels that a test brings
 * itself.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { freshPhone, nextRequest, requests, signIn, startAt, tellServer } from '../../../test/app';
import { testCamera } from '../../../test/camera';
import { holdReply, holdRequest, passTime, stopClock } from '../../../test/hold';
import { typeAsGun, typedAt } from '../../../test/scanner-gun';
import { forgetFeedback, listen } from '../../../test/sounds';
import { listGoodsLibrary } from '@/api/goods-library';
import { persistGoodsSelection, preselect } from '@/api/preselected-goods';
import { barcodeApi, batchScanBarcodes, deleteBarcodes, getBarcodeDetail, listBarcodes, type WarehouseBarcode, type WarehouseRecord } from '@/api/warehouse';
import { pageAddress } from '@/platform/address';
import { pressBack } from '@/platform/pages';
import { writeStorage } from '@/platform/storage';
import { apiPost } from '@/utils/request';
import { saveScanSource, type ScanSource } from '@/utils/scan-input/settings';

const writeCall = `${barcodeApi}/batchScan`;
/**
 * Exact, because '保存' is also the beginning of '保存并继续' and '保存入库'.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * The heading carries the number of the current parcel, so the tests use it to see which parcel
 * the page is on, and its disappearance to see that the page is done with it.
 */
const title = (number: string) => page.getByRole('heading', { name: number, exact: true });
const scan = (code: string) => typeAsGun(`${code}{Enter}`);
/**
 * Counts the calls that a test makes itself through `batchScanBarcodes`, too, and those that were
 * refused or got no answer. An expected length has to include them.
 */
const written = async () => (await requests(writeCall)).map(({ body }) => body as { groupId: number; items: WarehouseBarcode[] });
/**
 * The query comes last and so can override the page and its size. Without that a test sees at most
 * five records.
 */
const records = async (query: object): Promise<WarehouseRecord[]> => (await listBarcodes({ pageNo: 1, pageSize: 5, ...query })).result!.records;

function open(query: Record<string, unknown>, source: ScanSource = 'bluetooth'): void {
  // Stored before the page starts, so that the page finds its scan source when it opens.
  saveScanSource(source);
  startAt(pageAddress('/pages/warehouse/inboundDetail', query as Record<string, string>));
}

beforeEach(async () => {
  freshPhone();
  await forgetFeedback();
  await signIn('owner');
  await tellServer('department', { warehouseMatchRule: 2 });
});

/** Parcels that orders wait for and nobody has taken in, each of another order. */
async function expectedParcels(): Promise<WarehouseRecord[]> {
  const waiting = await records({ matchStatus: 0, goodsType: 2 });
  // With the records gone, their numbers are free again. The copies in `waiting` still tell the
  // file, the barcode and the goods, which the tests need afterwards.
  await deleteBarcodes(waiting.map(({ id }) => id));
  // Drops a number that merely continues another one of the list: of 'A12' and 'A123', 'A12'
  // stays.
  return waiting.filter(({ barcode }) => !waiting.some((other) => other.barcode !== barcode && barcode!.startsWith(other.barcode!)));
}

test.each<ScanSource>(['bluetooth', 'keyboard'])('parcel after parcel without a tap between save and scan: %s', async (source) => {
  const [first, second] = await expectedParcels();
  open({ groupId: first!.groupId, preselect: '0' }, source);
  await expect.element(title('待扫描物流单号')).toBeVisible();
  await scan(first!.barcode!);
  await expect.element(page.getByText(/已按订单欠缺自动带入/)).toBeVisible();
  // The bare element is clicked twice in the same turn, with no waiting between, as in a double
  // tap. A second write from it would make the length below 3 instead of 2.
  const save = button('保存并继续').element() as HTMLElement;
  save.click();
  save.click();
  await expect.element(title('待扫描物流单号')).toBeVisible();
  // The goods of the first parcel have to be gone before the second is scanned, or they would be
  // stored with both.
  await expect.element(page.getByText('暂未添加商品，请扫码或搜索添加')).toBeVisible();
  await scan(second!.barcode!);
  await expect.element(title(second!.barcode!)).toBeVisible();
  await expect.element(page.getByText(/已按订单欠缺自动带入/)).toBeVisible();
  await button('完成入库').click();
  await vi.waitUntil(async () => (await written()).length === 2);
  const sent = await written();
  // A null `id` and an empty `originalBarcode` mark a new record, as opposed to a change or a
  // replacement.
  expect(sent.map(({ items }) => items[0])).toMatchObject([
    { id: null, originalBarcode: '', barcode: first!.barcode, userId: null },
    { id: null, barcode: second!.barcode },
  ]);
  expect(sent[0]!.items[0]!.schemeSnapshots![0]!.schemeQty).toBeGreaterThan(0);
});

// Three things come together here: `autoScan` opens the camera without a tap, the stored selection
// supplies the goods with 3 pieces, and after the save both happen again for the next parcel.
test('the camera opens by itself for the next parcel, and the chosen goods are there again', async () => {
  const [file] = await records({});
  const [goods] = (await listGoodsLibrary({ pageNo: 1, pageSize: 1, goodsType: 1 })).result!.records;
  persistGoodsSelection(file!.groupId!, [{ ...preselect(goods!), quickQty: 3 }]);
  open({ groupId: file!.groupId, autoScan: '1' }, 'camera');
  await expect.element(title('SF1234567890123')).toBeVisible();
  await expect.element(page.getByText('未匹配到报单，将按独立入库保存')).toBeVisible();
  await button('保存并继续').click();
  // The same label still lies before the camera.
  await expect.element(page.getByText('当前文件中已有该物流单')).toBeVisible();
  // The photo of the label travels with the parcel; a path that begins with 'temp' shows that it
  // was uploaded before the write.
  expect((await written())[0]!.items[0]).toMatchObject({ count: 3, scanPhoto: expect.stringMatching(/^temp/) });
  // The field belongs to the next parcel by now, so the 3 comes from the stored selection and not
  // from what was just saved.
  expect(document.querySelector<HTMLInputElement>('input[aria-label="件数"]')!.value).toBe('3');
});

test('whoever has closed the camera gets it back', async () => {
  const [file] = await records({});
  const camera = testCamera();
  open({ groupId: file!.groupId, autoScan: '1' }, 'camera');
  const view = page.getByRole('dialog', { name: '扫码' });
  await expect.element(view).toBeVisible();
  pressBack();
  // Waits until the camera is really off. Otherwise the wait for `isOn` after the tap could be met
  // by the camera that is still closing.
  await vi.waitUntil(() => !camera.isOn());
  await button('扫描物流单').click();
  await vi.waitUntil(camera.isOn);
  camera.show('YT9900000009');
  await expect.element(title('YT9900000009')).toBeVisible();
});

/** One set was made of pieces for two. */
async function convertedParcel(): Promise<WarehouseRecord> {
  const [parcel] = await records({ matchStatus: 0, goodsType: 2 });
  const { goodsId, items } = parcel!.schemeSnapshots![0]!;
  // Twice the required pieces, without any scheme: a part of which a set needs 3 is entered with
  // 6. The conversion below then makes one set and leaves the pieces of the other loose.
  const details = items!.map(({ componentBarcode: barcode, requiredQty }) => ({ barcode, count: Number(requiredQty) * 2 }));
  await batchScanBarcodes(parcel!.groupId!, [{ barcode: 'YT9900000008', count: 0, details }]);
  // The conversion needs the id of the record, so the parcel is looked up again by its number.
  const [made] = await records({ barcodes: 'YT9900000008' });
  await apiPost(`${barcodeApi}/schemeConvert`, { ids: [made!.id], schemes: [{ goodsId, componentQty: 1 }] });
  // Read before the conversion, so its goods are out of date. The test takes the id, file and
  // number from it and fetches the details anew.
  return made!;
}

/** One that has its problem only as a whole, and goods of which nothing has come. */
async function damagedParcel(): Promise<WarehouseRecord> {
  const [{ groupId }, { goodsId, schemeBarcode, items }] = await records({ goodsType: 2 }).then(([one]) => [one!, one!.schemeSnapshots![0]!] as const);
  const [first, second] = items!.map((part) => ({ ...part, actualQty: 0 }));
  // The counts add up to the 3 of the whole parcel: 0 + 0 + 2 + 1. The same barcode stands there
  // twice with different notes, so lines that were merged by barcode would lose one of them.
  const details = [
    { barcode: first!.componentBarcode, schemeGoodsId: goodsId, count: 0, remarkText: '下次到货' },
    { barcode: second!.componentBarcode, count: 0 },
    { barcode: '6900000000001', goodsName: '毛巾', count: 2, shortageCount: 1 },
    { barcode: '6900000000001', goodsName: '毛巾', count: 1, remark: '少货' },
  ];
  // These belong to the parcel as a whole, apart from the notes and shortages of the single lines
  // above.
  const whole = { isProblem: 1, shortageCount: 2, remark: '外箱破损', shortageEvidence: 'temp/a.jpg' };
  await batchScanBarcodes(groupId!, [{ barcode: 'YT9900000008', count: 3, details, schemeSnapshots: [{ goodsId, schemeBarcode, schemeQty: 0, items: [first!, second!] }], ...whole }]);
  return (await records({ barcodes: 'YT9900000008' }))[0]!;
}

// The cases are records that are easily altered by loading and saving: a scheme, loose pieces next
// to sets, one scheme in two entries, and lines with a count of 0.
test.each<[string, () => Promise<WarehouseRecord>]>([
  ['', async () => (await records({ matchStatus: 1, goodsType: 2, schemeStatus: 2 }))[0]!],
  [' with the sets that were made of its goods', convertedParcel],
  [' with the same scheme twice', async () => (await records({ pageSize: 5000, goodsType: 2 })).find(({ schemeSnapshots }) => schemeSnapshots![0]!.goodsId === schemeSnapshots![1]?.goodsId)!],
  [' with what is missing', damagedParcel],
])('a record saved unchanged is the same%s, and a second tap writes nothing', async (_, find) => {
  const record = await find();
  // Taken after `find`, since two of the cases write their parcel themselves.
  const writes = (await written()).length;
  const before = (await getBarcodeDetail(record.id)).result!;
  open({ groupId: record.groupId, source: 'modify', recordId: record.id });
  await expect.element(title(record.barcode!)).toBeVisible();
  const save = button('保存').element() as HTMLElement;
  // Holding the reply places the second tap while the save is under way and the third right after
  // its answer. Neither may lead to another write.
  const reply = holdReply(writeCall);
  save.click();
  await reply.arrived;
  save.click();
  await reply.release();
  save.click();
  await expect.element(title(record.barcode!)).not.toBeInTheDocument();
  expect(await written()).toHaveLength(writes + 1);
  const after = (await getBarcodeDetail(record.id)).result!;
  // The replacer is asked for nested keys as well, so ids and scan times drop out at every depth.
  // They may differ after a save; everything else has to be equal.
  const facts = ({ barcode, items, schemeSnapshots }: typeof after) =>
    JSON.parse(JSON.stringify({ ...barcode, items, schemeSnapshots }, (key, value) => (['id', 'lastScanTime'].includes(key) ? undefined : value)));
  expect(facts(after)).toEqual(facts(before));
});

/** A colleague counts seven pieces of the first goods, and corrects the number. */
async function changeElsewhere({ id, groupId, items }: WarehouseRecord, barcode: string): Promise<void> {
  // Sends the record under its own id with another number, so the server changes it in place. The
  // open page still shows the old number and the old count.
  const details = items!.map((item, index) => (index === 0 ? { ...item, count: 7 } : item));
  await batchScanBarcodes(groupId!, [{ id, barcode, count: 0, details, schemeSnapshots: [] }]);
}

// The page was loaded before the colleague's change. If the save sent the page's own state as it
// is, the old number and count would come back; the remark has to be added to what the server
// holds now.
test('what a colleague changes while a record is open stays when a remark is added to it', async () => {
  const [record] = await records({ goodsType: 1, matchStatus: 0 });
  open({ groupId: record!.groupId, source: 'modify', recordId: record!.id });
  await button('＋ 备注').first().click();
  await page.getByRole('radio', { name: '普通备注' }).click();
  await page.getByRole('textbox', { name: '文字备注' }).fill('放在二楼');
  await button('确定').click();
  await changeElsewhere(record!, 'YT9900000008');
  await button('保存').click();
  await expect.element(title(record!.barcode!)).not.toBeInTheDocument();
  const now = (await getBarcodeDetail(record!.id)).result!;
  // The number and the 7 are the colleague's, the remark is the user's, and the further goods keep
  // their counts.
  expect(now).toMatchObject({ barcode: { barcode: 'YT9900000008' }, items: [{ count: 7, remarkText: '放在二楼' }, ...record!.items!.slice(1).map(({ count }) => ({ count }))] });
});

// After the lost reply the page can't know whether the new number was stored. The old number in
// the field equals the one that was loaded, and yet it has to be sent, as the server may hold the
// other.
test('a number that is put back after its change got no reply is put back on the server, too', async () => {
  const [record] = await records({ goodsType: 1, matchStatus: 0 });
  open({ groupId: record!.groupId, source: 'modify', recordId: record!.id }, 'camera');
  const field = page.getByRole('textbox', { name: '物流单号' });
  await field.fill('YT9900000008');
  // With 'afterwards' the call fails for the page only after the server has handled it.
  await nextRequest({ path: writeCall, abort: 'afterwards' });
  await button('保存').click();
  // The button is enabled again once the first save has failed; the correction has to come after
  // that.
  await expect.element(button('保存')).toBeEnabled();
  await field.fill(record!.barcode!);
  await button('保存').click();
  await expect.element(title(record!.barcode!)).not.toBeInTheDocument();
  expect((await written()).map(({ items }) => items[0]!.barcode)).toEqual(['YT9900000008', record!.barcode]);
  expect((await getBarcodeDetail(record!.id)).result!.barcode!.barcode).toBe(record!.barcode);
});

// With the details refused, the page doesn't know what the record holds. Neither a scan nor a save
// may write then, and a second try still loads the record.
test('nothing is saved over a record that did not load', async () => {
  const [record] = await records({ goodsType: 1 });
  await nextRequest({ path: `${barcodeApi}/detail`, body: { success: false, message: '系统繁忙' } });
  open({ groupId: record!.groupId, source: 'modify', recordId: record!.id });
  await expect.element(button('重试')).toBeVisible();
  await scan('YT9900000001');
  await button('保存').click();
  expect(await written()).toEqual([]);
  await button('重试').click();
  await expect.element(title(record!.barcode!)).toBeVisible();
});

test('a late answer for one number changes nothing for the next', async () => {
  const [known] = await records({ goodsType: 1 });
  open({ groupId: known!.groupId, source: 'manual', preselect: '0' }, 'camera');
  const field = page.getByRole('textbox', { name: '物流单号' });
  // Holds the answer for the first number while the one for the second gets through. That puts the
  // answers in the reverse order of the questions.
  const late = holdReply(`${barcodeApi}/matchPreview`);
  await field.fill(known!.barcode!);
  // Leaving the field is what starts the lookup of the number.
  (field.element() as HTMLElement).blur();
  await field.fill('YT9900000002');
  (field.element() as HTMLElement).blur();
  await expect.element(page.getByText('未匹配到报单，将按独立入库保存')).toBeVisible();
  await late.release();
  // The known number would bring up a dialog, since its file already holds it. The page has moved
  // on, so its answer must be dropped.
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  await expect.element(title('YT9900000002')).toBeVisible();
});

test("another file's record is saved there; let go, it leaves nothing to the next parcel", async () => {
  const [stored] = await records({ goodsType: 1, matchStatus: 0 });
  // Page 20 of 200 begins at record 3801, far enough down the list to meet a record of another
  // file.
  const other = (await records({ pageSize: 200, pageNo: 20 })).find(({ groupId }) => groupId !== stored!.groupId)!;
  open({ groupId: other.groupId, preselect: '0' });
  await expect.element(title('待扫描物流单号')).toBeVisible();
  await scan(stored!.barcode!);
  await button('载入修改').click();
  await expect.element(page.getByText('跨文件修改')).toBeVisible();
  // A new label while the other file's record is loaded: after '更换' the page works for its own
  // file again, with no goods.
  await scan('YT9900000003');
  await button('更换').click();
  await expect.element(page.getByText('暂未添加商品，请扫码或搜索添加')).toBeVisible();
  await button('扫69码计数').click();
  await scan(stored!.items![0]!.barcode!);
  await expect.element(page.getByRole('status').getByText(/＋1/)).toBeVisible();
  await button('保存入库').click();
  await vi.waitUntil(async () => (await written()).length === 1);
  // Nothing of the loaded record may cling to the new parcel: no id, no former number, no owner,
  // and the single counted piece instead of the old counts.
  expect((await written())[0]).toMatchObject({ groupId: other.groupId, items: [{ id: null, originalBarcode: '', userId: null, barcode: 'YT9900000003', count: 1 }] });
});

test.each(['this', 'another'])('a number that is still being typed is another parcel, not a new one for the record of %s file', async (file) => {
  const [stored] = await records({ goodsType: 1, matchStatus: 0 });
  const other = (await records({ pageSize: 200, pageNo: 20 })).find(({ groupId }) => groupId !== stored!.groupId)!;
  open({ groupId: (file === 'this' ? stored! : other).groupId, source: 'manual', preselect: '0', barcode: stored!.barcode });
  await button('载入修改').click();
  await expect.element(page.getByRole('textbox', { name: '件数' }).first()).toBeVisible();
  await page.getByRole('textbox', { name: '物流单号' }).fill('YT9900000007');
  // A click on the bare element leaves the focus in the field, so the save meets a number that
  // hasn't been confirmed by leaving it.
  (button('保存').element() as HTMLElement).click();
  // The new number counts as a new parcel, which has no goods yet. That is why the save stops here
  // and doesn't rename the loaded record.
  await expect.element(page.getByText('请至少添加一个商品')).toBeVisible();
  expect(await written()).toEqual([]);
});

test('what was changed in a loaded record is not thrown away for the next number unasked, nor stored under it', async () => {
  const [stored] = await records({ goodsType: 1, matchStatus: 0 });
  open({ groupId: stored!.groupId, source: 'manual', preselect: '0', barcode: stored!.barcode });
  await button('载入修改').click();
  const next = page.getByRole('textbox', { name: '物流单号' });
  const save = button('保存');
  await button('增加件数').first().click();
  // Both ways to go on, the save button and the Enter key, have to ask first. '继续填写' brings back
  // the number of the loaded record, so the loop can start again from the same state.
  for (const leave of [() => save.click(), () => userEvent.keyboard('{Enter}')]) {
    await next.fill('YT9900000007');
    await leave();
    await button('继续填写').click();
    await expect.element(title(stored!.barcode!)).toBeVisible();
  }
  await next.fill('YT9900000007');
  (save.element() as HTMLElement).click();
  // Giving up drops the changes and lets the new number in, without a second question.
  await button('放弃').click();
  await expect.element(page.getByText('暂未添加商品，请扫码或搜索添加')).toBeVisible();
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  await button('扫69码计数').click();
  await scan(stored!.items![0]!.barcode!);
  await button('保存入库').click();
  await vi.waitUntil(async () => (await written()).length === 1);
  expect((await written())[0]!.items).toMatchObject([{ id: null, originalBarcode: '', barcode: 'YT9900000007', count: 1 }]);
});

test('a record that stands in a bill is not loaded to be changed', async () => {
  // Looks through 200 records, because the five of an ordinary query need not include one that is
  // locked.
  const settled = (await records({ pageSize: 200 })).find(({ settleLocked }) => settleLocked)!;
  open({ groupId: settled.groupId, preselect: '0', barcode: settled.barcode });
  await button('载入修改').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('该物流单已生成结算单，不能修改入库内容');
  await expect.element(page.getByRole('region', { name: '该物流入库商品' })).not.toBeInTheDocument();
  // The refusal must not block the page: the next label can be taken in, and starts empty.
  await scan('YT9900000007');
  await button('更换').click();
  await expect.element(page.getByText('暂未添加商品，请扫码或搜索添加')).toBeVisible();
});

// The second piece has to lie far enough in time from the first to count as another one, hence the
// pause of 650 before it. The save is then tapped while the third code is still being looked up.
test('a save from counting waits for the piece that is being looked up; unknown codes are told', async () => {
  const [file] = await records({});
  const goods = (await listGoodsLibrary({ pageNo: 1, pageSize: 2, goodsType: 1 })).result!.records;
  open({ groupId: file!.groupId, preselect: '0', barcode: 'YT9900000004' });
  await expect.element(page.getByText('未匹配到报单，将按独立入库保存')).toBeVisible();
  await button('扫69码计数').click();
  await scan('6999999999994');
  await expect.element(page.getByRole('list', { name: '未识别' }).getByText('商品库未找到 6999999999994')).toBeVisible();
  await scan(goods[0]!.barcode!);
  const counted = page.getByRole('list', { name: '已计数' });
  await expect.element(counted.getByText('×1')).toBeVisible();
  await passTime(650);
  typedAt(performance.now() + 650, `${goods[0]!.barcode}{Enter}`);
  await expect.element(counted.getByText('×2')).toBeVisible();
  const lookUp = holdReply('/quenta/qntGoodsLibrary/list');
  await scan(goods[1]!.barcode!);
  await button('保存入库').click();
  // Gives a save that doesn't wait a whole second to show itself.
  await passTime(1000);
  expect(await written()).toEqual([]);
  await lookUp.release();
  await vi.waitUntil(async () => (await written()).length === 1);
  // One write holds both goods, with 2 and 1 pieces; a save that had gone ahead would lack the
  // second.
  expect((await written())[0]!.items[0]!.details.map(({ barcode, count }) => [barcode, count])).toEqual([[goods[0]!.barcode, 2], [goods[1]!.barcode, 1]]);
});

test('of equal pieces in quick succession, each one that is not counted is heard', async () => {
  const [file] = await records({});
  const [goods] = (await listGoodsLibrary({ pageNo: 1, pageSize: 1, goodsType: 1 })).result!.records;
  open({ groupId: file!.groupId, preselect: '0', barcode: 'YT9900000004' });
  await button('扫69码计数').click();
  const heard = listen();
  // With the clock stopped, the gaps between the scans are exact, however slow the machine is.
  stopClock();
  await scan(goods!.barcode!);
  const counted = page.getByRole('list', { name: '已计数' });
  await expect.element(counted.getByText('×1')).toBeVisible();
  await expect.poll(heard).toEqual(['count-ok']);
  await passTime(600);
  // The scans come at 600, 1000, 1400 and so on after the first. The one at 600 counts, the one at
  // 1000 is too close to it, and the one at 1400 counts, as it lies 800 after the last that was
  // counted. The gap is thus measured from the last counted piece, not from the last scan.
  for (let time = performance.now() + 600, pieces = 0; pieces < 10; pieces++, time += 400) {
    typedAt(time, `${goods!.barcode}{Enter}`);
    await passTime(400);
  }
  // One piece at the start and five of the ten that follow.
  await expect.element(counted.getByText('×6')).toBeVisible();
  // Eleven sounds for eleven scans: the first and the odd ones are good, the even ones bad.
  await expect.poll(heard).toEqual(Array.from({ length: 11 }, (_, piece) => (piece === 0 || piece % 2 ? 'count-ok' : 'count-bad')));
});

test('a piece that was counted before its scheme was filled in counts once', async () => {
  const [parcel] = await expectedParcels();
  const { barcode } = parcel!.items![0]!;
  // Holds the answer that tells what the orders lack, so that the piece is counted before the
  // scheme is there.
  const progress = holdReply('/quenta/qntOrderTrafficNo/trafficDetail');
  open({ groupId: parcel!.groupId, preselect: '0', barcode: parcel!.barcode });
  await progress.arrived;
  await button('扫69码计数').click();
  await scan(barcode!);
  const pieces = page.getByRole('list', { name: '已计数' }).getByRole('listitem').filter({ hasText: barcode });
  await expect.element(pieces).toHaveTextContent(/×1$/);
  await progress.release();
  await expect.element(page.getByText(/已按订单欠缺自动带入/)).toBeInTheDocument();
  // The piece moves into the scheme that was filled in. A 2 here would mean that it stands both in
  // the scheme and beside it.
  await expect.element(pieces).toHaveTextContent(/×1$/);
});

test('goods are added from a list that shows the library, its schemes alone if asked for', async () => {
  const [file] = await records({});
  const [scheme] = (await listGoodsLibrary({ pageNo: 1, pageSize: 1, goodsType: 2 })).result!.records;
  open({ groupId: file!.groupId, preselect: '0', barcode: 'YT9900000004' });
  const list = page.getByRole('dialog', { name: '选择商品' });
  await button('＋ 添加其他商品').click();
  await list.getByRole('radio', { name: '方案' }).click();
  await expect.element(list.getByRole('option', { name: '单品' }).first()).not.toBeInTheDocument();
  await list.getByRole('option', { name: scheme!.barcode }).click();
  await expect.element(page.getByRole('article', { name: scheme!.goodsName }).getByRole('textbox', { name: '组数' })).toHaveValue('1');
  await button('＋ 添加其他商品').click();
  // The list remembers the choice of schemes when it is opened a second time.
  await expect.element(list.getByRole('radio', { name: '方案' })).toBeChecked();
});

test('a piece that is looked up when counting is closed is heard as not counted', async () => {
  const [file] = await records({});
  const [goods] = (await listGoodsLibrary({ pageNo: 1, pageSize: 1, goodsType: 1 })).result!.records;
  open({ groupId: file!.groupId, preselect: '0', barcode: 'YT9900000004' });
  await button('扫69码计数').click();
  // The lookup is still open when back closes the counting. Its answer then finds nothing to count
  // into, and the user has to hear that this piece needs another scan.
  const lookUp = holdReply('/quenta/qntGoodsLibrary/list');
  await scan(goods!.barcode!);
  await lookUp.arrived;
  pressBack();
  await lookUp.release();
  await expect.element(page.getByText(`${goods!.barcode} 未计数：计数已关闭，请重扫`)).toBeVisible();
});

test("back from the camera's window leads to the count, and not out of it", async () => {
  const [file] = await records({});
  open({ groupId: file!.groupId, preselect: '0', barcode: 'YT9900000004' }, 'camera');
  await button('扫69码计数').click();
  const camera = page.getByRole('dialog', { name: '扫码' });
  await expect.element(camera).toBeVisible();
  // Two layers are open, the camera above the count. One step back may close the upper one alone.
  pressBack();
  await expect.element(camera).not.toBeInTheDocument();
  await expect.element(page.getByRole('dialog', { name: '69码计数' })).toBeVisible();
});

test('a failed save keeps everything, and what is wrong with a goods goes with it', async () => {
  const [record] = await records({ goodsType: 1, isProblem: 0 });
  open({ groupId: record!.groupId, source: 'modify', recordId: record!.id });
  await button('＋ 备注').first().click();
  await page.getByRole('switch', { name: '记为问题' }).click();
  // A preset is switched by each tap: '破损' goes in, '少货' joins it, and the second '破损' takes the
  // first out again. What remains is '少货'.
  for (const preset of ['破损', '少货', '破损']) await button(preset).click();
  await button('确定').click();
  await nextRequest({ path: writeCall, body: { success: false, message: '系统繁忙' } });
  await button('保存').click();
  await expect.element(page.getByText('系统繁忙')).toBeVisible();
  await button('保存').click();
  // The refused call is one of the two. The second has to carry the problem and its note without
  // the user entering them again.
  await vi.waitUntil(async () => (await written()).length === 2);
  expect((await written())[1]!.items[0]!.details[0]).toMatchObject({ isProblem: 1, remark: '少货' });
});

test('the note of a problem goes when that is switched off for good', async () => {
  // Needs a note on its first goods and no bill that would lock the record.
  const record = (await records({ goodsType: 1, isProblem: 1, matchStatus: 0, pageSize: 50 })).find(({ items, settleLocked }) => items![0]!.remark && !settleLocked)!;
  open({ groupId: record.groupId, source: 'modify', recordId: record.id });
  await page.getByRole('button', { name: /^备注/ }).first().click();
  const mark = page.getByRole('switch', { name: '记为问题' });
  await mark.click();
  // Off and on again within the open dialog: the note has to survive that, in case the first tap
  // was a mistake.
  await mark.click();
  await expect.element(page.getByRole('textbox', { name: '问题备注' })).toHaveValue(record.items![0]!.remark);
  await mark.click();
  await button('确定').click();
  await button('保存').click();
  await expect.element(title(record.barcode!)).not.toBeInTheDocument();
  const now = (await getBarcodeDetail(record.id)).result!;
  // Once confirmed as off, the note and the shortage are cleared on the goods, and the mark and
  // note on the parcel as well.
  expect(now).toMatchObject({ barcode: { isProblem: 0, remark: '' }, items: [{ isProblem: 0, remark: '', shortageCount: 0 }, ...record.items!.slice(1).map(({ count }) => ({ count }))] });
});

/** Counts one piece into a parcel, opened from its file, and leaves the page right after the tap that saves it. */
async function countAndLeave(fault: Partial<Parameters<typeof nextRequest>[0]>, barcode = 'YT9900000005') {
  const [file] = await records({});
  const [goods] = (await listGoodsLibrary({ pageNo: 1, pageSize: 1, goodsType: 1 })).result!.records;
  saveScanSource('bluetooth');
  startAt(pageAddress('/pages/warehouse/detail', { id: file!.groupId, name: file!.fileName! }));
  await expect.element(button('开始入库')).toBeVisible();
  // The scan arrives as key presses, which go to whatever has the focus. Typed before the field
  // for scans has it, the code would be lost.
  await vi.waitUntil(() => document.activeElement?.getAttribute('aria-label') === '扫码输入');
  await scan(barcode);
  await button('扫69码计数').click();
  await scan(goods!.barcode!);
  await expect.element(page.getByRole('list', { name: '已计数' }).getByText('×1')).toBeVisible();
  // Set up last before the save, so that it can't hit an earlier call.
  await nextRequest({ path: writeCall, ...fault });
  await button('保存入库').click();
  // Doesn't wait for the save: whether it succeeds is decided when the page is already left.
  pressBack();
  // A locator is looked up when it is used, so it can be returned before the card is there.
  return page.getByRole('article', { name: barcode, exact: true });
}

test('a count whose page was left stands in the file until the server has it', async () => {
  const save = holdRequest(writeCall);
  const card = await countAndLeave({ abort: true });
  await save.arrived;
  // Has to be in place before the first call is let go, or the next try could slip past it.
  const secondTry = holdRequest(writeCall);
  await save.release();
  // Whoever was sending, the page or its file: the next try comes now at the latest.
  window.dispatchEvent(new Event('online'));
  await secondTry.arrived;
  await expect.element(card.getByText('待同步')).toBeVisible();
  // While the second try is held, the file shows the piece from the phone, although the server has
  // nothing yet.
  await expect.element(card.getByText('签收个数 1')).toBeVisible();
  await secondTry.release();
  await expect.element(card.getByText('待同步')).not.toBeInTheDocument();
  // Two tries, one record with one piece.
  expect(await records({ keyword: 'YT9900000005' })).toMatchObject([{ count: 1 }]);
});

test('pieces of a parcel whose save got no answer are not stored with the next label, too', async () => {
  const [file] = await records({});
  const [one, other] = (await listGoodsLibrary({ pageNo: 1, pageSize: 2, goodsType: 1 })).result!.records;
  const count = async (barcode?: string) => {
    await button('扫69码计数').click();
    await scan(barcode!);
    await expect.element(page.getByRole('list', { name: '已计数' }).getByText('×1')).toBeVisible();
    await button('保存入库').click();
  };
  open({ groupId: file!.groupId, preselect: '0', barcode: 'YT9900000005' });
  await expect.element(page.getByText('未匹配到报单，将按独立入库保存')).toBeVisible();
  await nextRequest({ path: writeCall, abort: true });
  await count(one!.barcode);
  await expect.element(page.getByText('保存失败')).toBeVisible();
  // The next label comes while the first parcel is still unsent. Its pieces have to stay with
  // their own number and be sent on from there.
  await scan('YT9900000006');
  await expect.element(page.getByText('会自动继续提交')).toBeVisible();
  await button('更换').click();
  await expect.element(title('YT9900000006')).toBeVisible();
  await count(other!.barcode);
  const goodsOf = async (keyword: string) => (await records({ keyword })).map(({ items }) => items!.map(({ barcode, count }) => [barcode, count]));
  await vi.waitUntil(async () => (await goodsOf('YT9900000006')).length > 0);
  // Each number has its own goods with one piece. A second entry in either list would be a piece
  // that was carried over.
  expect(await goodsOf('YT9900000006')).toEqual([[[other!.barcode, 1]]]);
  await vi.waitUntil(async () => (await goodsOf('YT9900000005')).length > 0);
  expect(await goodsOf('YT9900000005')).toEqual([[[one!.barcode, 1]]]);
});

// The two cases differ in what the server knows: with 'afterwards' it has stored the parcel under
// the first number, and the second save has to rename that record instead of adding one.
test.each([true, 'afterwards'] as const)('a new parcel whose number is corrected after a lost save is stored once (%s)', async (abort) => {
  const [file] = await records({});
  const [goods] = (await listGoodsLibrary({ pageNo: 1, pageSize: 1, goodsType: 1 })).result!.records;
  // Puts goods on the phone for the page to pick up when it opens, which spares the test the way
  // through the list.
  writeStorage('warehousePendingAddedGoods', JSON.stringify([preselect(goods!)]));
  open({ groupId: file!.groupId, source: 'manual', preselect: '0', barcode: 'YT9900000005' });
  await expect.element(page.getByText('未匹配到报单，将按独立入库保存')).toBeVisible();
  await nextRequest({ path: writeCall, abort });
  await button('完成入库').click();
  await expect.element(page.getByText('保存失败')).toBeVisible();
  await page.getByRole('textbox', { name: '物流单号' }).fill('YT9900000006');
  await button('完成入库').click();
  await expect.element(title('YT9900000006')).not.toBeInTheDocument();
  // The keyword fits both numbers, so a record left behind under the first would show up here.
  expect(await records({ keyword: 'YT990000000' })).toMatchObject([{ barcode: 'YT9900000006', count: 1 }]);
});

test('refused after its page was left, a count is there again to be mended', async () => {
  const card = await countAndLeave({ body: { success: false, message: '该单号已被锁定' } });
  await expect.element(card.getByText('未能同步：该单号已被锁定')).toBeVisible();
  await card.getByRole('button', { name: '修改' }).click();
  await expect.element(title('YT9900000005')).toBeVisible();
  // The count comes back from the phone, as the server has refused it.
  await expect.element(page.getByRole('textbox', { name: '件数' })).toHaveValue('1');
  await button('完成入库').click();
  await expect.element(card).toBeVisible();
  // With the second save taken, the reason for the refusal has to vanish from the card.
  await expect.element(card.getByText('未能同步')).not.toBeInTheDocument();
});

test('counted for a number that the file holds, and left before that was known: the user decides', async () => {
  // Not one that a bill holds, as the reason on the card would then be another.
  const known = (await records({ goodsType: 1 })).find(({ settleLocked }) => !settleLocked);
  // The number is known to the server, but the page is left before it hears so. The save must find
  // out by itself and stop, since nobody was asked whether to replace the record.
  const lookUp = holdReply(`${barcodeApi}/matchPreview`);
  const card = await countAndLeave({}, known!.barcode);
  await lookUp.release();
  await expect.element(card.getByText('未能同步：当前文件中已有该物流单')).toBeVisible();
  expect(await written()).toEqual([]);
});

test('what the file holds under a number is replaced only if the user says so', async () => {
  const [known] = await records({ goodsType: 1, matchStatus: 0 });
  open({ groupId: known!.groupId, source: 'manual', preselect: '0', barcode: known!.barcode });
  // Declines to load the stored record, so the page goes on with an empty parcel under a number
  // that is taken.
  await page.getByRole('alertdialog').getByRole('button', { name: '取消' }).click();
  await button('扫69码计数').click();
  await scan(known!.items![0]!.barcode!);
  await expect.element(page.getByRole('list', { name: '已计数' }).getByText('×1')).toBeVisible();
  await button('保存入库').click();
  await expect.element(page.getByText('再次保存会替换其内容')).toBeVisible();
  await page.getByRole('alertdialog').getByRole('button', { name: '取消' }).click();
  // Declining the second question, too, writes nothing; the counted piece stays for another try.
  expect(await written()).toEqual([]);
  await button('完成入库').click();
  await button('替换').click();
  await vi.waitUntil(async () => (await written()).length === 1);
  // The former number equals the new one, which marks the write as a replacement of what is stored
  // there.
  expect((await written())[0]!.items).toMatchObject([{ barcode: known!.barcode, originalBarcode: known!.barcode, count: 1 }]);
});

test('a parcel that stands in a bill is not offered to be replaced', async () => {
  const settled = (await records({ pageSize: 200 })).find(({ settleLocked }) => settleLocked)!;
  const [goods] = (await listGoodsLibrary({ pageNo: 1, pageSize: 1, goodsType: 1 })).result!.records;
  writeStorage('warehousePendingAddedGoods', JSON.stringify([preselect(goods!)]));
  open({ groupId: settled.groupId, source: 'manual', preselect: '0', barcode: settled.barcode });
  // Refuses to load the record and keeps the goods from the phone, so that the save is what meets
  // the lock.
  await page.getByRole('alertdialog').getByRole('button', { name: '取消' }).click();
  await button('完成入库').click();
  await expect.element(page.getByText('该物流单已生成结算单，不能修改入库内容')).toBeVisible();
  // Replacing is impossible here, so there must be no question that offers it.
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  expect(await written()).toEqual([]);
});

test('what a colleague has taken in since the number was looked up is not replaced unasked', async () => {
  const [file] = await records({});
  const [goods] = (await listGoodsLibrary({ pageNo: 1, pageSize: 1, goodsType: 1 })).result!.records;
  writeStorage('warehousePendingAddedGoods', JSON.stringify([preselect(goods!)]));
  open({ groupId: file!.groupId, preselect: '0', barcode: 'YT9900000008' });
  await expect.element(page.getByText('未匹配到报单，将按独立入库保存')).toBeVisible();
  // The lookup has just said that the number is free; now it no longer is. The save has to check
  // again instead of relying on that answer.
  await batchScanBarcodes(file!.groupId!, [{ barcode: 'YT9900000008', count: 5, details: [{ barcode: file!.items![0]!.barcode, count: 5 }] }]);
  await passTime(30_000);
  await button('完成入库').click();
  await expect.element(page.getByRole('alertdialog').getByText('× 5），再次保存会替换其内容')).toBeVisible();
  // The one write is the colleague's own call above.
  expect(await written()).toHaveLength(1);
});

test.each<[string, object]>([
  ['failed', { success: false, message: '系统繁忙' }],
  ['came empty', { success: true, result: null }],
])('a match preview that %s hides nothing that the file holds', async (_, body) => {
  const [known] = await records({ goodsType: 1, matchStatus: 0 });
  // Without a usable preview the page can't warn when it opens. The question has to come at the
  // save at the latest.
  await nextRequest({ path: `${barcodeApi}/matchPreview`, body });
  open({ groupId: known!.groupId, preselect: '0', barcode: known!.barcode });
  await button('扫69码计数').click();
  await scan(known!.items![0]!.barcode!);
  await expect.element(page.getByRole('list', { name: '已计数' }).getByText('×1')).toBeVisible();
  await button('保存入库').click();
  await page.getByRole('alertdialog').getByRole('button', { name: '取消' }).click();
  expect(await written()).toEqual([]);
  await button('保存并继续').click();
  await button('替换').click();
  await vi.waitUntil(async () => (await written()).length === 1);
  // After the user's consent, the stored record is replaced and not doubled.
  expect((await written())[0]!.items).toMatchObject([{ barcode: known!.barcode, originalBarcode: known!.barcode, count: 1 }]);
});

test('a record does not get the number of another one in its file, and the user learns why', async () => {
  // Both come from one query. The second lends its number, which the first is then refused.
  const [record, other] = await records({ goodsType: 1, matchStatus: 0 });
  open({ groupId: record!.groupId, source: 'modify', recordId: record!.id }, 'camera');
  await page.getByRole('textbox', { name: '物流单号' }).fill(other!.barcode!);
  await button('保存').click();
  await expect.element(page.getByText(`${other!.barcode} 已是另一物流单的单号，本次未保存。`)).toBeVisible();
});

test('what the orders lack is not filled in behind a save', async () => {
  const [parcel] = await expectedParcels();
  const [goods] = (await listGoodsLibrary({ pageNo: 1, pageSize: 1, goodsType: 1 })).result!.records;
  writeStorage('warehousePendingAddedGoods', JSON.stringify([preselect(goods!)]));
  const progress = holdReply('/quenta/qntOrderTrafficNo/trafficDetail');
  open({ groupId: parcel!.groupId, preselect: '0', barcode: parcel!.barcode });
  await progress.arrived;
  // Holds the save open, so that the answer about the orders arrives in the middle of it.
  const saved = holdReply(writeCall);
  await button('完成入库').click();
  await saved.arrived;
  await progress.release();
  await expect.element(page.getByText('计算中...')).not.toBeInTheDocument();
  // Still the one line from the phone. Goods filled in now would be shown as if they had been
  // saved, though the write had left without them.
  expect(page.getByRole('textbox', { name: '件数' }).elements()).toHaveLength(1);
  await saved.release();
});

// The opposite of the test before: there is nothing to save until the answer about the orders
// comes, so the tap has to be kept and carried out after it.
test('a save with no goods yet waits for what the orders lack', async () => {
  const [parcel] = await expectedParcels();
  const progress = holdReply('/quenta/qntOrderTrafficNo/trafficDetail');
  open({ groupId: parcel!.groupId, preselect: '0', barcode: parcel!.barcode });
  await progress.arrived;
  await button('保存并继续').click();
  await progress.release();
  await expect.element(title('待扫描物流单号')).toBeVisible();
  // The goods can come from nowhere but the orders, so a scheme in the write shows that the save
  // has waited.
  expect((await written())[0]!.items).toMatchObject([{ barcode: parcel!.barcode, schemeSnapshots: [{ schemeQty: expect.any(Number) }] }]);
});

test('what was counted for a parcel that another file holds is not left to the next', async () => {
  const [record] = await records({ goodsType: 1 });
  open({ groupId: record!.groupId, preselect: '0', barcode: 'YT9900000006' });
  await expect.element(page.getByText('未匹配到报单，将按独立入库保存')).toBeVisible();
  await button('扫69码计数').click();
  await scan(record!.items![0]!.barcode!);
  await expect.element(page.getByRole('list', { name: '已计数' }).getByText('×1')).toBeVisible();
  // The call succeeds as such, and the conflict in its result alone tells that the parcel wasn't
  // stored. The page has to look at the counts, not just at `success`.
  await nextRequest({ path: writeCall, body: { success: true, result: { conflictCount: 1, conflictBarcodes: ['YT9900000006'] } } });
  await button('保存入库').click();
  await expect.element(page.getByText('YT9900000006 已在部门其它文件中入库，本次未保存。')).toBeVisible();
  await button('重新扫码').click();
  await expect.element(page.getByText('暂未添加商品，请扫码或搜索添加')).toBeVisible();
});

test.each(['重新扫码', '载入修改'])('counting ends with its parcel, when that turns out to be stored and the answer is "%s"', async (answer) => {
  const [known] = await records({ goodsType: 1, matchStatus: 0 });
  // From the details, not the list, since these are the goods that the page loads.
  const stored = (await getBarcodeDetail(known!.id)).result!.items!;
  // Keeps the page from knowing that the number is stored until a piece has been counted.
  const preview = holdReply(`${barcodeApi}/matchPreview`);
  open({ groupId: known!.groupId, preselect: '0', barcode: known!.barcode });
  await preview.arrived;
  await button('扫69码计数').click();
  await scan(stored[0]!.barcode!);
  await expect.element(page.getByRole('list', { name: '已计数' }).getByText('×1')).toBeVisible();
  await preview.release();
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('载入后，本机录入的商品不再提交');
  await button(answer).click();
  // Neither the question nor the counting may stay open: a further piece would go to a parcel that
  // has been given up or exchanged.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  const counts = page.getByRole('textbox', { name: '件数' });
  // After loading, the stored counts stand alone, without the piece that was counted before. After
  // '重新扫码' no goods are left.
  await expect.poll(() => counts.elements().map((field) => (field as HTMLInputElement).value)).toEqual(answer === '载入修改' ? stored.map(({ count }) => String(count)) : []);
});

test('what was counted for a parcel that a bill holds is not left to the next', async () => {
  const [known] = await records({ goodsType: 1, matchStatus: 0 });
  // Two answers have to agree for this state: the preview reports a duplicate, and `exists` tells
  // that a bill locks it. Both are set before the page opens, as it asks at once.
  await nextRequest({ path: `${barcodeApi}/matchPreview`, body: { success: true, result: { departmentDuplicate: true } } });
  await nextRequest({ path: `${barcodeApi}/exists`, body: { success: true, result: { exists: true, recordId: '1', settleLocked: true } } });
  open({ groupId: known!.groupId, preselect: '0', barcode: 'YT9900000006' });
  await button('知道了').click();
  await button('扫69码计数').click();
  await scan(known!.items![0]!.barcode!);
  await expect.element(page.getByRole('list', { name: '已计数' }).getByText('×1')).toBeVisible();
  // Closes the counting first, so that the next code is taken as a label and not as a piece.
  pressBack();
  await scan('YT9900000007');
  await button('更换').click();
  await expect.element(page.getByText('暂未添加商品，请扫码或搜索添加')).toBeVisible();
});

test('what a whole van has brought belongs to the customer who is chosen, whatever number is typed after that', async () => {
  const [file] = await records({});
  const [goods] = (await listGoodsLibrary({ pageNo: 1, pageSize: 1, goodsType: 1 })).result!.records;
  // The 40 pieces are chosen beforehand and have to appear in the page without a scan.
  persistGoodsSelection(file!.groupId!, [{ ...preselect(goods!), quickQty: 40 }]);
  open({ groupId: file!.groupId, source: 'bulk' });
  await expect.element(page.getByText('整车入库')).toBeVisible();
  await expect.element(page.getByRole('textbox', { name: '件数' })).toHaveValue('40');
  await button('完成入库').click();
  // The checks come one after the other: first the number, then the owner. Each stops the save
  // until it is met.
  await expect.element(page.getByText('请输入整车标识')).toBeVisible();
  const field = page.getByRole('textbox', { name: '物流单号' });
  await field.fill('沪A12345');
  await button('完成入库').click();
  await expect.element(page.getByText('请选择货主用户')).toBeVisible();
  await page.getByRole('button', { name: /选择货主用户/ }).click();
  await page.getByRole('dialog').getByRole('option').first().click();
  await button('确定').click();
  // Changing the number normally starts another parcel. Here the goods and the owner have to stay.
  await field.fill('沪A12346');
  await button('完成入库').click();
  await vi.waitUntil(async () => (await written()).length === 1);
  const items = (await written())[0]!.items;
  expect(items).toMatchObject([{ id: null, barcode: '沪A12346', userId: expect.any(Number), count: 40 }]);
  // The write has the owner's id as a number, the record gives it as text, hence the conversion.
  expect(await records({ keyword: '沪A12346' })).toMatchObject([{ userId: String(items[0]!.userId) }]);
});
