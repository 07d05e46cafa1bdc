/*
 * Drives the page of one warehouse file as a packer or owner would, with numbers typed like a
 * scanner gun, and compares the cards and dialogs with the requests sent and the records stored.
 * `openFile` starts each test on the newest file, under one of two rules: with goods of the
 * library a waybill leads to a page of its own, with products it opens a dialog here. Lost,
 * refused or late replies are arranged with `nextRequest` and `holdReply` before the step that
 * needs them. Several tests write through the API directly, to prepare a parcel or to play a
 * colleague.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { freshPhone, nextRequest, requests, signIn, startAt, tellServer } from '../../../test/app';
import { holdReply, passTime } from '../../../test/hold';
import { typeAsGun } from '../../../test/scanner-gun';
import { forgetFeedback, listen } from '../../../test/sounds';
import { persistGoodsSelection, type PreselectedGoods } from '@/api/preselected-goods';
import { batchScanBarcodes, getBarcodeDetail, listBarcodes, type WarehouseRecord } from '@/api/warehouse';
import { scannedParcels } from '@/composables/continuousScans';
import { topPage } from '@/platform/pages';
import { forgetAccount } from '@/utils/login';
import { saveScanSource } from '@/utils/scan-input/settings';

const api = '/quenta/warehouse/barcode';
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' });
const card = (no: string) => page.getByRole('article', { name: no, exact: true });
/**
 * Every number ends with Enter, which is what closes one scan and lets the next begin.
 */
const scan = (...numbers: string[]) => typeAsGun(numbers.map((no) => `${no}{Enter}`).join(''));
const bodies = async (path: string) => (await requests(`${api}/${path}`)).map(({ body }) => body);

/** Opens the newest file and gives its first records. */
async function openFile({ library = false, as = 'packer' } = {}): Promise<{ address: string; groupId: string; records: WarehouseRecord[] }> {
  freshPhone();
  await signIn(as);
  // Set before the page starts, because the page asks for the department's rule while it loads and
  // shows its ways to begin accordingly.
  if (library) await tellServer('department', { warehouseMatchRule: 2 });
  // One record is enough to find the file: it carries both the id and the name that the address
  // needs.
  const newest = (await listBarcodes({ pageNo: 1, pageSize: 1 })).result!.records[0]!;
  const groupId = String(newest.groupId);
  const { records } = (await listBarcodes({ groupId, pageNo: 1, pageSize: 20 })).result!;
  // The gun's digits arrive as key strokes, so the page has to be set to a source that listens to
  // the keyboard.
  saveScanSource('bluetooth');
  const address = `/pages/warehouse/detail?id=${groupId}&name=${encodeURIComponent(newest.fileName!)}`;
  startAt(address);
  await expect.element(card(records[0]!.barcode!)).toBeVisible();
  // Scans are taken from now on.
  await vi.waitUntil(() => document.activeElement?.getAttribute('aria-label') === '扫码输入');
  return { address, groupId, records };
}

/** Gives the open parcel a product and saves it. */
async function addProductAndSave(): Promise<void> {
  // Works for a parcel that has no product yet: the hint to choose one is awaited first, and a
  // parcel opened with its stored products would not show it.
  const dialog = page.getByRole('dialog', { name: '物流明细' });
  await expect.element(dialog.getByText('请先选择产品')).toBeVisible();
  await dialog.getByText('选择产品', { exact: true }).click();
  await page.getByRole('dialog', { name: '选择产品' }).getByRole('option').first().click();
  await dialog.getByRole('button', { name: '保存' }).click();
  // A scan that follows must not meet the open dialog, since a parcel whose look-up ends while
  // another is open is refused.
  await expect.element(dialog).not.toBeInTheDocument();
}

test('goods of the library: a waybill opens its own page without a look-up, another code is refused', async () => {
  const { groupId } = await openFile({ library: true });
  await expect.element(button('开始入库')).toBeVisible();
  // Thirteen digits of this kind are taken for the barcode of goods, not for a waybill, so the
  // page stays where it is.
  await scan('6901234567892');
  await expect.element(page.getByText('疑似商品条码，已忽略')).toBeVisible();
  expect(topPage.value!.route.path).toBe('/pages/warehouse/detail');
  await scan('SF1234567890123');
  await vi.waitUntil(() => topPage.value!.route.path === '/pages/warehouse/inboundDetail');
  expect(topPage.value!.query).toMatchObject({ groupId, source: 'scan', barcode: 'SF1234567890123', preselect: '0', autoFill: '0', photo: '' });
  // The number was handed on without asking the server whether it exists.
  expect(await bodies('exists')).toEqual([]);
});

test('parcels of a continuous scan that was left stand in their file, and lead back to it', async () => {
  const { groupId, records } = await openFile({ library: true });
  const goods: PreselectedGoods[] = [{ id: 1, goodsId: 1, goodsType: 1, goodsName: '毛巾', barcode: '6901', img: '', quickQty: 2, schemeItems: [] }];
  const known = records[0]!;
  // Puts two parcels straight into the store of the continuous scan, as if its page had been left:
  // one number is new, the other is already in the file.
  for (const barcode of ['SF1234567890123', known.barcode!]) scannedParcels(groupId).put({ barcode, goods, photo: '' });
  const left = card('SF1234567890123');
  await expect.element(left).toHaveTextContent(/待同步.*毛巾.*签收个数 2/);
  // Nobody has decided yet that it gives way.
  await expect.element(card(known.barcode!)).toHaveTextContent(`签收个数 ${known.count}`);
  await left.getByRole('button', { name: '修改' }).click();
  // Both parcels count, each with the quick quantity of 2: 2 parcels, 4 pieces.
  await expect.element(page.getByRole('region', { name: '本次连扫' })).toHaveTextContent('已扫 2 单 · 共 4 件');
});

test('the way to begin: scanning at once rules quick scans out, chosen goods lead to their page', async () => {
  const { groupId } = await openFile({ library: true });
  await button('开始入库').click();
  const quick = page.getByRole('switch', { name: '连扫' });
  await page.getByRole('radio', { name: /预选商品/ }).click();
  // Turned on while it is allowed, so that the next choice has something to undo: scanning at once
  // must both clear the switch and disable it.
  await quick.click();
  await page.getByRole('radio', { name: /直接扫码/ }).click();
  await expect.element(quick).toBeDisabled();
  await expect.element(quick).not.toBeChecked();
  await page.getByRole('radio', { name: /预选商品/ }).click();
  await button('开始').click();
  await vi.waitUntil(() => topPage.value!.route.path === '/pages/warehouse/goodsSelect');
  expect(topPage.value!.query).toMatchObject({ groupId, mode: 'scan' });
});

test('what is entered by hand begins without the goods that were chosen for other parcels', async () => {
  const { groupId } = await openFile({ library: true });
  // A selection is already stored for this very file; entering by hand must still begin with an
  // empty list.
  persistGoodsSelection(groupId, [{ id: 1, goodsId: 1, goodsType: 1, goodsName: '毛巾', barcode: '6901', img: '', quickQty: 2, schemeItems: [] }]);
  await button('手动录入').click();
  await expect.element(page.getByText('暂未添加商品，请扫码或搜索添加')).toBeVisible();
});

test.each([true, false])('a parcel that stands in a bill is not opened to be changed; goods of the library: %s', async (library) => {
  const { groupId, address } = await openFile({ library });
  // A settled parcel may stand far down the file, so 200 records are searched here and the page
  // finds its card by keyword.
  const { records } = (await listBarcodes({ groupId, pageNo: 1, pageSize: 200 })).result!;
  const settled = records.find(({ settleLocked }) => settleLocked)!;
  await page.getByRole('searchbox').fill(settled.barcode!);
  await card(settled.barcode!).getByRole('button', { name: '修改' }).click();
  await expect.element(page.getByText('该物流单已生成结算单，不能修改入库内容')).toBeVisible();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // Under the library rule a change would open another page, under the products rule a dialog. The
  // check above rules out the dialog, this one the page; the address also holds the query, so it
  // is only searched for the path.
  expect(address).toContain(topPage.value!.route.path);
});

test('selected records: those not matched yet are matched, the task is followed, then they can be deleted', async () => {
  const { records } = await openFile({ library: true, as: 'owner' });
  const open = records.filter(({ matchStatus, settleLocked }) => !matchStatus && !settleLocked).slice(0, 2);
  // A parcel that is matched already is ticked as well, if there is one. With it three are
  // selected, yet the question speaks of 2 and the request names just the two open ones.
  const done = records.find(({ matchStatus }) => Number(matchStatus) === 1);
  await button('选择').click();
  for (const { barcode } of [...open, ...(done ? [done] : [])]) await page.getByRole('checkbox', { name: `选择 ${barcode}`, exact: true }).click();
  await button('匹配').click();
  await expect.element(page.getByText(/将匹配选中的 2 条未匹配条码/)).toBeVisible();
  await button('确定').click();
  await expect.element(page.getByText('正在识别子单并匹配母单')).toBeVisible();
  await expect.element(page.getByText('正在识别子单并匹配母单')).not.toBeInTheDocument();
  expect((await bodies('batchMatch'))[0]).toMatchObject({ ids: open.map(({ id }) => id) });
  await button('知道了').click();

  // Matching has ended the selection, so a tap on delete finds nothing chosen and asks for it
  // instead of deleting the former choice.
  await button('删除').click();
  await expect.element(page.getByText('请先选择条码')).toBeVisible();
  await button('选择').click();
  await page.getByRole('checkbox', { name: `选择 ${open[0]!.barcode}`, exact: true }).click();
  await button(/^删除/).click();
  await expect.element(page.getByText('确认删除选中的 1 条物流单？')).toBeVisible();
  await button('确定').click();
  await expect.element(card(open[0]!.barcode!)).not.toBeInTheDocument();
});

test('products: what the server did not get outlives a sign-out and goes by itself when it answers again', async () => {
  const { address } = await openFile();
  await scan('SF1234567890123');
  // The save gets no reply at all, unlike a refusal: the parcel waits on the phone and may be sent
  // again.
  await nextRequest({ path: `${api}/batchScan`, abort: true });
  await addProductAndSave();
  await expect.element(card('SF1234567890123').getByText('待同步')).toBeVisible();
  await expect.element(page.getByText('同步失败')).toBeVisible();

  forgetAccount();
  await signIn('packer');
  startAt(address);
  await expect.element(card('SF1234567890123')).toBeVisible();
  await expect.element(card('SF1234567890123').getByText('待同步')).not.toBeInTheDocument();
  // The lost try and the one after the new sign-in, which nobody tapped for. The record below
  // holds a count of 1, so the second try has not doubled it.
  expect(await bodies('batchScan')).toHaveLength(2);
  const stored = (await listBarcodes({ keyword: 'SF1234567890123', pageNo: 1, pageSize: 5 })).result!.records;
  expect(stored).toMatchObject([{ count: 1, items: [{ count: 1 }] }]);
});

test('a refused parcel stays with its reason and holds up no other', async () => {
  await openFile();
  // A reply with `success: false` is a decision of the server: the parcel keeps the given reason
  // and is not tried again unasked.
  await nextRequest({ path: `${api}/batchScan`, body: { success: false, message: '该单号已被锁定' } });
  await scan('SF1234567890123');
  await addProductAndSave();
  await expect.element(card('SF1234567890123').getByText('未能同步：该单号已被锁定')).toBeVisible();
  await scan('SF1234567890124');
  await addProductAndSave();
  await expect.element(card('SF1234567890124')).toBeVisible();
  await expect.element(card('SF1234567890124').getByText('待同步')).not.toBeInTheDocument();
  // Two requests with one parcel each: the refused number did not travel again with the next one.
  expect(await bodies('batchScan')).toMatchObject([{ items: [{ barcode: 'SF1234567890123' }] }, { items: [{ barcode: 'SF1234567890124' }] }]);
});

test('with bad reception a number that the file holds already is taken in, and replaces nothing unasked', async () => {
  const { groupId } = await openFile();
  // Taken from the third page of twenty, beyond the records that `openFile` has read, and neither
  // locked nor matched, so that it may be changed later.
  const known = (await listBarcodes({ groupId, pageNo: 3, pageSize: 20 })).result!.records.find(({ settleLocked, matchStatus }) => !settleLocked && !matchStatus)!;
  await nextRequest({ path: `${api}/exists`, abort: true });
  // The look-up at the scan fails, and so do two searches after it. A later search gets through
  // and finds the number in the file, which stops the parcel before anything is written.
  await nextRequest({ path: `${api}/find`, abort: true, times: 2 });
  await scan(known.barcode!);
  await addProductAndSave();
  await expect.element(card(known.barcode!).getByText(/未能同步：当前文件中已有该物流单（.+ × \d/)).toBeVisible();
  expect(await bodies('batchScan')).toEqual([]);

  // Now the user has been told of the older record and saves on purpose. The request carries that
  // record's id, so it replaces the record rather than adding a second.
  await card(known.barcode!).getByRole('button', { name: '修改', exact: true }).click();
  await page.getByRole('dialog').getByRole('button', { name: '保存' }).click();
  await expect.element(page.getByText('同步成功')).toBeVisible();
  expect(await bodies('batchScan')).toMatchObject([{ items: [{ id: expect.anything(), barcode: known.barcode, count: 1 }] }]);
});

test('a parcel whose look-up ends while another is open is refused, not put in its place', async () => {
  await openFile();
  // Holds the look-up of the first number while the second scan goes through and opens its dialog.
  // Released afterwards, the first has to give way with a notice and leave the open parcel alone.
  const lookUp = holdReply(`${api}/exists`);
  await scan('SF1234567890123');
  await scan('SF1234567890124');
  await expect.element(page.getByRole('dialog').getByText('SF1234567890124')).toBeVisible();
  await lookUp.release();
  await expect.element(page.getByText('SF1234567890123 未处理')).toBeVisible();
  await expect.element(page.getByRole('dialog').getByText('SF1234567890124')).toBeVisible();
});

test('what did not come with bad reception comes with the next try, the ways to begin included', async () => {
  const { address } = await openFile({ library: true });
  // Both the department's rule and the list are lost on the new start. One tap on retry has to
  // fetch both: the button to begin shows up under the library rule, so a list alone would not
  // bring it back.
  for (const path of ['/quenta/qntDepartFeature', `${api}/list`]) await nextRequest({ path, abort: true });
  startAt(address);
  await button('重试').click();
  await expect.element(button('开始入库')).toBeVisible();
});

test('while the server is slow a scan is answered all the same', async () => {
  await openFile();
  await forgetFeedback();
  const heard = listen();
  const lookUp = holdReply(`${api}/exists`);
  await scan('SF1234567890123');
  // Time is moved on when the request is known to be waiting; otherwise the notice about a slow
  // look-up might be tested before there is one.
  await lookUp.arrived;
  await passTime(300);
  await expect.element(page.getByText('SF1234567890123 查询中')).toBeVisible();
  await lookUp.release();
  await expect.element(page.getByRole('dialog').getByText('SF1234567890123')).toBeVisible();
  await vi.waitUntil(async () => (await heard()).length === 2);
  // The first sound comes with the scan itself, the second with the reply, so the user hears that
  // the number was read however long the server takes.
  expect(await heard()).toEqual(['read', 'logistics-success']);
});

test('a stored number opens its own products to be changed; the server gets the record', async () => {
  const { records } = await openFile();
  const known = records.find(({ settleLocked }) => !settleLocked)!;
  await scan(known.barcode!);
  await button('去修改').click();
  const dialog = page.getByRole('dialog');
  const count = dialog.getByRole('textbox', { name: '件数' }).first();
  await count.fill('2.5');
  await dialog.getByRole('button', { name: '保存' }).click();
  await expect.element(page.getByText('件数须为正整数')).toBeVisible();
  // Puts the stored count back after the refused 2.5, so that one tap on the plus raises the
  // parcel's total by exactly one.
  await count.fill(String(known.items![0]!.count));
  await dialog.getByRole('button', { name: '增加件数' }).first().click();
  await dialog.getByRole('button', { name: '保存' }).click();
  await expect.element(page.getByText('同步成功')).toBeVisible();
  // The old number goes along as `originalBarcode`; here both are equal, as the parcel was not
  // renumbered.
  expect(await bodies('batchScan')).toMatchObject([{ items: [{ barcode: known.barcode, originalBarcode: known.barcode, count: Number(known.count) + 1 }] }]);
});

test('goods that stand in a parcel without a product stay there when its products are changed', async () => {
  const { address, groupId } = await openFile();
  // Neither has a `productId`, so the dialog can't show them as products. They make 2 + 1 = 3
  // pieces, which is the number in its hint.
  const others = [
    { barcode: '6901234567892', goodsName: '苏打水', count: 2, remark: '少货', isProblem: 1 },
    { barcode: '6901234567893', goodsName: '毛巾', count: 1 },
  ] as const;
  // The product stands between the two others, so the later comparison also proves that the order
  // survives. 3 pieces and one toothbrush make 4, and one more makes 5.
  await batchScanBarcodes(groupId, [{ barcode: 'SF1234567890123', count: 4, details: [others[0], { productId: '7', productName: '牙刷', count: 1 }, others[1]] }]);
  startAt(address);
  await card('SF1234567890123').getByRole('button', { name: '修改' }).click();
  const dialog = page.getByRole('dialog');
  await expect.element(dialog.getByText('另有 3 件商品没有关联产品，保存时原样保留')).toBeVisible();
  await dialog.getByRole('button', { name: '增加件数' }).click();
  await dialog.getByRole('button', { name: '保存' }).click();
  await expect.element(page.getByText('同步成功')).toBeVisible();
  const stored = async () => (await listBarcodes({ keyword: 'SF1234567890123', pageNo: 1, pageSize: 5 })).result!.records[0]!;
  expect(await stored()).toMatchObject({ count: 5, isProblem: 1, items: [others[0], { productId: '7', count: 2 }, others[1]] });

  // The last product goes, and they are still there.
  await card('SF1234567890123').getByRole('button', { name: '修改' }).click();
  await dialog.getByRole('checkbox', { name: '牙刷' }).click();
  await dialog.getByRole('button', { name: '保存' }).click();
  // Without the product the total falls from 5 to the 3 pieces of the others; the parcel is not
  // emptied.
  await vi.waitUntil(async () => (await stored()).count === 3);
  expect(await stored()).toMatchObject({ items: others });
});

test('products: a parcel saved untouched stays as it is; what has come after all is stored, and the note of a problem goes with it', async () => {
  const { address, groupId } = await openFile();
  // Rows that a careless save would spoil: counts of 0, one product in two rows with a note on
  // just one of them, and a remark on goods that have not come.
  const details = [
    { productId: '7', productName: '牙刷', count: 0 },
    { productId: '8', productName: '毛巾', count: 2, isProblem: 1, remark: '破损', shortageCount: 1 },
    { productId: '8', productName: '毛巾', count: 1 },
    { productId: '9', productName: '拖鞋', count: 0, remarkText: '下次到货' },
  ];
  await batchScanBarcodes(groupId, [{ barcode: 'SF1234567890123', count: 3, details, isProblem: 1, shortageCount: 4, remark: '外箱破损' }]);
  startAt(address);
  const stored = async () => (await listBarcodes({ keyword: 'SF1234567890123', pageNo: 1, pageSize: 5 })).result!.records[0]!;
  const dialog = page.getByRole('dialog');
  const saveAnd = async (change: () => Promise<unknown>) => {
    // The writes so far are counted before the dialog opens, the one that prepared the parcel
    // included, so the wait ends with this save and not with an earlier one.
    const writes = (await bodies('batchScan')).length;
    await card('SF1234567890123').getByRole('button', { name: '修改' }).click();
    await change();
    await dialog.getByRole('button', { name: '保存' }).click();
    await vi.waitUntil(async () => (await bodies('batchScan')).length > writes);
  };
  const count = dialog.getByRole('region', { name: '牙刷' }).getByRole('textbox', { name: '件数' });
  await saveAnd(() => expect.element(count).toHaveValue('0'));
  // The dialog was opened and saved without a change: all four rows are as before, the double
  // product too, and the parcel keeps its own shortage of 4 and its remark.
  expect(await stored()).toMatchObject({ isProblem: 1, shortageCount: 4, remark: '外箱破损', items: details });

  await saveAnd(() => count.fill('1'));
  // A real change joins the two rows of product 8 into one of 2 + 1 = 3, which keeps the remark
  // and the shortage of the first. The row that still counts 0 stays as it was.
  expect(await stored()).toMatchObject({ items: [{ count: 1 }, { count: 3, remark: '破损', shortageCount: 1 }, details[3]] });

  // Switching the problem off also clears what described it, the remark and the shortage.
  await saveAnd(() => dialog.getByRole('region', { name: '毛巾' }).getByRole('switch', { name: '记为问题' }).click());
  expect(await stored()).toMatchObject({ items: [{ count: 1 }, { count: 3, isProblem: 0, remark: '', shortageCount: 0 }, details[3]] });
});

test('products: what a colleague changes while a parcel is open, or waits on the phone, stays when a remark is added to it', async () => {
  const { groupId, records } = await openFile();
  const known = records.find(({ settleLocked, matchStatus }) => !settleLocked && !matchStatus)!;
  const { productId, productName } = known.items![0]!;
  // Plays the colleague: writes to the same record by its id, past the open page, with another
  // count and, if wanted, another number.
  const countElsewhere = (count: number, barcode: string) => batchScanBarcodes(groupId, [{ id: known.id, barcode, count, details: [{ productId, productName, count }] }]);
  await card(known.barcode!).getByRole('button', { name: '修改' }).click();
  await page.getByRole('textbox', { name: '文字备注' }).first().fill('放在二楼');
  await countElsewhere(7, known.barcode!);
  await nextRequest({ path: `${api}/batchScan`, abort: true });
  await page.getByRole('dialog').getByRole('button', { name: '保存' }).click();
  await expect.element(page.getByText('同步失败')).toBeVisible();
  // The second change comes while the remark waits on the phone, and it renumbers the parcel too,
  // so the waiting entry can no longer be matched by the number it was saved under.
  await countElsewhere(8, 'YT9900000009');
  await vi.waitUntil(async () => {
    // Coming online prompts another try. The event is repeated every 500 ms until the remark has
    // reached the record, since one event may come too early.
    window.dispatchEvent(new Event('online'));
    return (await getBarcodeDetail(known.id)).result!.items![0]!.remarkText;
  }, { interval: 500 });
  // The count of 8 and the new number are the colleague's, the remark is the user's: had the phone
  // sent the products as it first saw them, the older count would be back.
  expect((await getBarcodeDetail(known.id)).result).toMatchObject({ barcode: { barcode: 'YT9900000009' }, items: [{ productId, count: 8, remarkText: '放在二楼' }] });
});
