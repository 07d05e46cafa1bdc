/*
 * Drives the goods page in a browser: goods are picked, waybills are scanned in one run, and the
 * run is written with a single batch request. The tests open the page through openGoods, pick
 * goods through chooseAndBegin, and feed waybills from a scanner gun or a test camera. They then
 * look at the page, at the recorded requests, and at what the server or localStorage holds. A
 * reply prepared with nextRequest or held with holdReply must be in place before the step that
 * sends its request.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { listBarcodes, type WarehouseRecord } from '@/api/warehouse';
import { navigateTo, pressBack } from '@/platform/pages';
import { writeStorage } from '@/platform/storage';
import { forgetAccount } from '@/utils/login';
import { quickScan } from '@/utils/scan/inbound-switches';
import { sampleParcels } from '../../../demo/warehouse/samples';
import { freshPhone, nextRequest, requests, signIn, startAt, tellServer } from '../../../test/app';
import { testCamera } from '../../../test/camera';
import { holdReply, passTime } from '../../../test/hold';
import { typeAsGun } from '../../../test/scanner-gun';
import { forgetFeedback, listen } from '../../../test/sounds';

/**
 * Tests that need a file which already holds parcels swap this id in the address for the groupId
 * of a listed parcel.
 */
const file = '1760000000000000001';
const address = `/pages/warehouse/goodsSelect?groupId=${file}&groupName=${encodeURIComponent('嘉定仓')}&mode=scan`;
const batchScan = '/quenta/warehouse/barcode/batchScan';

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const goods = page.getByRole('checkbox');
const panel = page.getByRole('region', { name: '本次连扫' });
const rows = panel.getByRole('listitem');
const dialog = page.getByRole('dialog');

beforeEach(forgetFeedback);

/**
 * The scan source and the quick-scan switch are written before startAt, so that the page finds
 * them when it starts. Waiting for the first goods keeps later clicks from running ahead of the
 * list.
 */
async function openGoods({ source = 'bluetooth', quick = true } = {}): Promise<void> {
  freshPhone();
  await signIn('owner');
  writeStorage('warehouseScanSource', source);
  quickScan.write(quick);
  startAt(address);
  await expect.element(goods.first()).toBeVisible();
}

async function beginRun(source?: string): Promise<void> {
  await openGoods({ source });
  await chooseAndBegin();
}

/**
 * One click on the plus button raises the quantity from 1 to 2. That is why the tests expect 2
 * pieces for a parcel and 4 for two.
 */
async function chooseAndBegin(): Promise<void> {
  await goods.first().click();
  await button('增加数量').click();
  await button('开始连扫').click();
}

/** As after a reload: the app starts with what the phone holds. */
const reload = () => startAt(address);

test('goods with their quantities and a changed scheme lie ready for the page of single parcels', async () => {
  await openGoods({ quick: false });
  await button('开始扫码').click();
  await expect.element(page.getByText('请先选择商品或方案')).toBeVisible();
  await page.getByRole('radio', { name: '方案' }).click();
  // The radio button carries the same word, so a second match means that single goods are still
  // listed. Without this wait the next click could hit one of them instead of a scheme.
  await expect.element(page.getByText('单品', { exact: true }).nth(1)).not.toBeInTheDocument();
  await goods.first().click();
  await page.getByRole('radio', { name: '单品' }).click();
  await expect.element(goods.first().getByText('单品', { exact: true })).toBeVisible();
  await goods.first().click();

  await button('数量 1').click();
  const count = dialog.getByRole('textbox');
  // A refused 0 leaves the dialog open, so the same box can be filled again. 110.5 is accepted and
  // cut to 110.
  await count.fill('0');
  await dialog.getByRole('button', { name: '确定' }).click();
  await expect.element(page.getByText('请输入至少 1 的数量')).toBeVisible();
  await count.fill('110.5');
  await dialog.getByRole('button', { name: '确定' }).click();
  await expect.element(button('数量 110')).toBeVisible();

  await button('改组成').click();
  await dialog.getByRole('textbox').first().fill('4');
  // Taking out the second component leaves one button to remove the other, and pressing that is
  // refused because a scheme may not become empty.
  await dialog.getByRole('button', { name: '移除' }).nth(1).click();
  await dialog.getByRole('button', { name: '移除' }).click();
  await expect.element(page.getByText('方案至少要保留一个单品')).toBeVisible();
  await dialog.getByRole('button', { name: '确定' }).click();
  await expect.element(dialog).not.toBeInTheDocument();

  await button('开始扫码').click();
  await vi.waitFor(() => expect(location.hash).toContain('/pages/warehouse/inboundDetail'));
  // With quick scanning off, the start leads to the page of single parcels, and autoScan=1 is
  // passed on. The goods themselves are not in the address but in localStorage.
  expect(Object.fromEntries(new URLSearchParams(location.hash.split('?')[1]))).toEqual({ groupId: file, groupName: '嘉定仓', source: 'scan', autoScan: '1' });
  const key = Object.keys(localStorage).find((name) => name.startsWith('warehouseRule2GoodsSelection:'));
  expect(key).toMatch(new RegExp(`^warehouseRule2GoodsSelection:0:.+:${file}$`));
  // The entries stand in the order in which they were picked: the scheme with its changed quantity
  // of 4 first, then the single goods with 110.
  expect(JSON.parse(localStorage.getItem(key!)!)).toMatchObject([
    { goodsType: 2, quickQty: 1, schemeItems: [{ requiredQty: 4 }] },
    { goodsType: 1, quickQty: 110, schemeItems: [] },
  ]);
});

test('a scheme whose composition does not come stops the start', async () => {
  await openGoods();
  // The list gives the scheme with schemeItems null, so choosing it is possible, but the start
  // finds no composition and no run begins.
  const scheme = { id: 9, goodsName: '空方案', goodsType: 2, schemeItems: null };
  await nextRequest({ path: '/quenta/qntGoodsLibrary/pickerList', body: { success: true, result: { records: [scheme], total: 1 } } });
  await page.getByRole('radio', { name: '方案' }).click();
  await page.getByRole('checkbox', { name: /空方案/ }).click();
  await button('开始连扫').click();
  await expect.element(page.getByText('存在未配置组成的方案商品')).toBeVisible();
  await expect.element(panel).not.toBeInTheDocument();
});

test('whoever has left while the composition of a scheme comes is not called back', async () => {
  await openGoods();
  const scheme = { id: 9, goodsName: '慢方案', goodsType: 2, schemeItems: null };
  const schemeItems = [{ componentGoodsId: 3, componentBarcode: '690', componentGoodsName: '一件', requiredQty: 1 }];
  await nextRequest({ path: '/quenta/qntGoodsLibrary/pickerList', body: { success: true, result: { records: [scheme], total: 1 } } });
  await page.getByRole('radio', { name: '方案' }).click();
  await page.getByRole('checkbox', { name: /慢方案/ }).click();
  await nextRequest({ path: '/quenta/qntGoodsLibrary/detail', body: { success: true, result: { ...scheme, schemeItems } } });
  // Holding this reply keeps the start waiting. Once the request has arrived, the scan surely
  // falls into that gap, and as no run exists yet, it opens the parcel's own page.
  const detail = holdReply('/quenta/qntGoodsLibrary/detail');
  await button('开始连扫').click();
  await detail.arrived;
  await typeAsGun('SF1234567890123{Enter}');
  await vi.waitFor(() => expect(location.hash).toContain('autoScan=0&barcode=SF1234567890123'));
  await detail.release();
  // The late composition turning up in localStorage shows that the page has dealt with the reply.
  // Only then does it mean something that neither the address nor the panel brings the run back.
  await vi.waitUntil(() => Object.values(localStorage).some((text) => String(text).includes('一件')));
  pressBack();
  await expect.element(button('开始连扫')).toBeVisible();
  await expect.element(panel).not.toBeInTheDocument();
});

test('outside a run a scanned waybill opens its own page', async () => {
  await openGoods();
  await typeAsGun('ABC{Enter}');
  await expect.element(page.getByText('非运单条码，已忽略')).toBeVisible();
  // Small letters are accepted and reach the address as capitals. With autoScan=0 the number is
  // handed over directly.
  await typeAsGun('sf1234567890123{Enter}');
  await vi.waitFor(() => expect(location.hash).toContain('autoScan=0&barcode=SF1234567890123'));
});

test('a run from a gun: each waybill once, heard, and written with all others in one go', async () => {
  await beginRun();
  const heard = listen();
  await expect.element(panel).toHaveTextContent('扫描中');
  // Both numbers arrive in one burst of keys, each ended by Enter, and must still count as two
  // parcels with a sound each.
  await typeAsGun('SF1234567890123{Enter}YT8812345678901{Enter}');
  await expect.element(panel).toHaveTextContent('已扫 2 单 · 共 4 件');
  await vi.waitFor(async () => expect(await heard()).toEqual(['logistics-success', 'logistics-success']));
  await typeAsGun('SF1234567890123{Enter}');
  await expect.element(page.getByText('该物流单已扫过，请勿重复扫描')).toBeVisible();
  // A code that is no waybill gets a row of its own at the top, which is why three rows are
  // expected below for two parcels.
  await typeAsGun('ABC{Enter}');
  await expect.element(rows.first()).toHaveTextContent('非运单条码，已忽略');

  // A failed write must lose nothing: the rows stay, and the second attempt has to send exactly
  // the same body as the first.
  await nextRequest({ path: batchScan, status: 500 });
  await button('结束扫码并入库').click();
  await expect.element(page.getByText('统一入库失败')).toBeVisible();
  await expect.element(rows).toHaveLength(3);

  const result = { newCount: 1, conflictCount: 1, conflictBarcodes: ['YT8812345678901'] };
  await nextRequest({ path: batchScan, body: { success: true, result } });
  await button('结束扫码并入库').click();
  const summary = page.getByRole('alertdialog');
  await expect.element(summary).toHaveTextContent('新增 1 单，更新 0 单，匹配 0 条。');
  await expect.element(summary).toHaveTextContent('1 单已在其他入库文件中，本次未写入。 YT8812345678901');
  const calls = await requests(batchScan);
  expect(calls).toHaveLength(2);
  expect(calls[1]!.body).toEqual(calls[0]!.body);
  // Arrays are compared with their length here, so the two items also prove that neither the
  // repeated number nor ABC was sent.
  expect(calls[1]!.body).toMatchObject({
    groupId: file,
    items: [
      { barcode: 'SF1234567890123', count: 2, details: [{ count: 2 }], schemeSnapshots: [] },
      { barcode: 'YT8812345678901', count: 2 },
    ],
  });
  await summary.getByRole('button').click();
  // The conflicting parcel was not written either, yet the run counts as finished: after a reload
  // nothing of it is left to continue.
  reload();
  await expect.element(goods.first()).toBeVisible();
  await expect.element(panel).not.toBeInTheDocument();
});

test('a parcel that the file holds with other goods waits for the user, who replaces or keeps what is stored', async () => {
  await openGoods();
  // Settled parcels are left out because they cannot be replaced. The two that remain must lie in
  // the same file, since a run writes to one file only.
  const open = (await listBarcodes({ pageNo: 1, pageSize: 500 })).result!.records.filter(({ settleLocked }) => !settleLocked);
  const kept = open.find((one) => open.some((other) => other !== one && other.groupId === one.groupId));
  const replaced = open.find((other) => other !== kept && other.groupId === kept!.groupId);
  const openFile = () => startAt(address.replace(file, String(kept!.groupId)));
  const stored = async ({ barcode }: WarehouseRecord) => (await listBarcodes({ keyword: barcode, pageNo: 1, pageSize: 1 })).result!.records[0];
  const row = ({ barcode }: WarehouseRecord) => rows.filter({ hasText: barcode });
  openFile();
  await chooseAndBegin();
  // The unknown number stands between the two stored ones, to show that it is written while its
  // neighbours wait for a decision.
  for (const barcode of [kept!.barcode, 'SF1234567890123', replaced!.barcode]) await typeAsGun(`${barcode}{Enter}`);
  await button('结束扫码并入库').click();
  const notice = page.getByRole('alertdialog');
  await expect.element(notice).toHaveTextContent('新增 1 单，更新 0 单');
  await expect.element(notice).toHaveTextContent('2 单在当前文件中已有，请选择替换或移除');
  await notice.getByRole('button').click();
  await expect.element(rows).toHaveLength(2);
  expect(await stored(kept!)).toEqual(kept);

  // The choice is still open after a reload.
  openFile();
  await row(kept!).getByRole('button', { name: '移除' }).click();
  await notice.getByRole('button', { name: '移除' }).click();
  // One parcel is still undecided, so finishing asks for the choice again, now for 1 instead of 2.
  await button('结束扫码并入库').click();
  await expect.element(page.getByText('1 单在当前文件中已有，请选择替换或移除')).toBeVisible();
  await row(replaced!).getByRole('button', { name: '替换' }).click();
  await button('结束扫码并入库').click();
  await expect.element(page.getByText(/^入库成功/)).toBeVisible();
  expect(await stored(kept!)).toEqual(kept);
  // Replacing keeps the record's id and puts the goods of the run in place of the old ones, so the
  // count is 2 whatever was stored before.
  expect(await stored(replaced!)).toMatchObject({ id: replaced!.id, count: 2, items: [{ count: 2 }] });
});

test('a parcel that stands in a bill is not offered to be replaced', async () => {
  await openGoods();
  const [settled] = (await listBarcodes({ keyword: sampleParcels.locked, pageNo: 1, pageSize: 1 })).result!.records;
  startAt(address.replace(file, String(settled!.groupId)));
  await chooseAndBegin();
  await typeAsGun(`${settled!.barcode}{Enter}`);
  await button('结束扫码并入库').click();
  await expect.element(rows).toHaveTextContent('该物流单已生成结算单，不能修改入库内容');
  await expect.element(rows.getByRole('button', { name: '移除' })).toBeVisible();
  await expect.element(rows.getByRole('button', { name: '替换' })).not.toBeInTheDocument();
  // The only parcel of the run is held back on the phone, so no batch request goes out at all.
  expect(await requests(batchScan)).toEqual([]);
});

test('parcels that came in without a word are done, also one of which a colleague has made a bill since', async () => {
  await openGoods();
  startAt(address.replace(file, String((await listBarcodes({ pageNo: 1, pageSize: 1 })).result!.records[0]!.groupId)));
  await chooseAndBegin();
  for (const parcel of ['SF1234567890123', 'YT8812345678901']) await typeAsGun(`${parcel}{Enter}`);
  // The server carries out the write but the answer is lost, so the page cannot know that both
  // parcels are in.
  await nextRequest({ path: batchScan, abort: 'afterwards' });
  await button('结束扫码并入库').click();
  const find = async () => (await listBarcodes({ keyword: 'SF1234567890123', pageNo: 1, pageSize: 1 })).result!.records[0];
  // The parcel can be settled only once it is stored, so the test waits for the record before
  // changing it.
  await expect.poll(find).toBeTruthy();
  await tellServer('record', { list: 'parcels', id: (await find())!.id, change: { settleLocked: true } });
  await expect.element(button('结束扫码并入库')).toBeEnabled();
  await button('结束扫码并入库').click();
  // The repeat carries 1 item instead of 2, and the message still counts both parcels as done.
  await expect.poll(async () => (await requests(batchScan)).map(({ body }) => (body as { items: unknown[] }).items.length)).toEqual([2, 1]);
  await expect.poll(() => document.body.innerText).toContain('入库成功，共2单');
});

test('scanned once more with the same goods, a parcel keeps what was noted of the whole', async () => {
  await openGoods();
  const find = async () => (await listBarcodes({ keyword: 'SF1234567890123', pageNo: 1, pageSize: 1 })).result!.records[0]!;
  // The helper reads groupId, which is declared further down. That works because it is first
  // called after that line.
  const scanAgain = async () => {
    startAt(address.replace(file, groupId));
    await chooseAndBegin();
    await typeAsGun('SF1234567890123{Enter}');
    await button('结束扫码并入库').click();
    await expect.element(page.getByText(/^入库成功/)).toBeVisible();
  };
  const groupId = String((await listBarcodes({ pageNo: 1, pageSize: 1 })).result!.records[0]!.groupId);
  await scanAgain();
  const noted = { isProblem: 1, shortageCount: 2, remark: '外箱破损' };
  await tellServer('record', { list: 'parcels', id: (await find()).id, change: noted });
  await scanAgain();
  // The second scan neither adds up to 4 pieces nor wipes the notes on the parcel. The item itself
  // stays without a problem; only the whole carries one.
  expect(await find()).toMatchObject({ ...noted, count: 2, items: [{ count: 2, isProblem: 0 }] });
});

test('one parcel that the server refuses holds up the others once only, and can be taken out', async () => {
  await openGoods();
  const find = async (keyword: string) => (await listBarcodes({ keyword, pageNo: 1, pageSize: 20 })).result!.records;
  const { id, groupId, barcode: locked = '' } = (await find('')).find(({ settleLocked }) => !settleLocked)!;
  const parcels = ['SF1234567890123', 'YT8812345678901', locked, 'YT8812345678902', 'YT8812345678903'];
  const open = () => startAt(address.replace(file, String(groupId)));
  open();
  await chooseAndBegin();
  await typeAsGun(`${locked}{Enter}`);
  await button('结束扫码并入库').click();
  // The choice to replace is made while the parcel is still free. The bill comes after it, so the
  // refusal can come only from the server.
  await button('替换').click();
  // A colleague makes a bill meanwhile.
  await tellServer('record', { list: 'parcels', id, change: { settleLocked: true } });
  for (const parcel of parcels) if (parcel !== locked) await typeAsGun(`${parcel}{Enter}`);
  await button('结束扫码并入库').click();
  await expect.element(panel).toHaveTextContent('未能入库：该物流单已生成结算单，不能修改');
  // The first attempt fails as a whole: all five rows stay, the four good parcels included. The
  // next one gets those four in and leaves only the refused one.
  await expect.element(rows).toHaveLength(5);

  await button('结束扫码并入库').click();
  const summary = page.getByRole('alertdialog');
  await expect.element(summary).toHaveTextContent('新增 4 单');
  await expect.element(summary).toHaveTextContent('1 单未能入库');
  await summary.getByRole('button').click();
  await expect.element(rows).toHaveTextContent(`${locked}2 件该物流单已生成结算单，不能修改`);
  await rows.getByRole('button', { name: '移除' }).click();
  await summary.getByRole('button', { name: '移除' }).click();
  await expect.element(rows).not.toBeInTheDocument();
  await expect.element(panel).not.toHaveTextContent('未能入库');
  open();
  await expect.element(goods.first()).toBeVisible();
  await expect.element(panel).not.toBeInTheDocument();
  // The refused parcel is found as well, because removing it from the run does not touch the
  // record that the file already held.
  for (const parcel of parcels) expect(await find(parcel)).toMatchObject([{ barcode: parcel, groupId }]);
});

test.each([
  ['a reload', reload],
  [
    'the back key',
    async () => {
      // The message must be seen before the reload, which would otherwise wipe it from the page.
      pressBack();
      await expect.element(page.getByText('1 单还没入库，已存在本机，下次打开时继续')).toBeVisible();
      reload();
    },
  ],
  [
    'a sign-out',
    async () => {
      forgetAccount();
      await signIn('owner');
      writeStorage('warehouseScanSource', 'bluetooth');
      reload();
    },
  ],
])('what was scanned outlives %s and goes on with the same goods', async (_, interrupt) => {
  await beginRun();
  await typeAsGun('SF1234567890123{Enter}');
  await expect.element(rows).toHaveLength(1);
  await interrupt();
  await expect.element(panel).toHaveTextContent('已暂停');
  await expect.element(panel).toHaveTextContent('上次连扫还有 1 单未入库');
  // A paused run takes no scans. This number must not turn up later, where the count is 2 parcels
  // and not 3.
  await typeAsGun('JT3012345678901{Enter}');
  await expect.element(page.getByText('连扫已暂停，请先点「继续扫码」')).toBeVisible();
  await button('继续扫码').click();
  await typeAsGun('YT8812345678901{Enter}');
  // 4 pieces for two parcels show that the quantity of 2 has survived the interruption too.
  await expect.element(panel).toHaveTextContent('已扫 2 单 · 共 4 件');

  await button('退出').click();
  // Leaving asks first. Going on keeps both rows, while confirming drops the run for good, so that
  // even a reload does not offer it again.
  await page.getByRole('alertdialog').getByRole('button', { name: '继续扫' }).click();
  await expect.element(rows).toHaveLength(2);
  await button('退出').click();
  await page.getByRole('alertdialog').getByRole('button', { name: '退出' }).click();
  await expect.element(panel).not.toBeInTheDocument();
  reload();
  await expect.element(goods.first()).toBeVisible();
  await expect.element(panel).not.toBeInTheDocument();
});

test("a closed camera window leaves its parcels on the page, with their labels' pictures", async () => {
  const camera = testCamera();
  await beginRun('camera');
  const scanner = page.getByRole('dialog', { name: '扫码' });
  // The test camera has to be on before a code is shown to it, here and after the run is resumed.
  await vi.waitUntil(camera.isOn);
  camera.show('SF1234567890123');
  await expect.element(scanner.getByRole('listitem')).toHaveTextContent('2 件');
  pressBack();
  await expect.element(panel).toHaveTextContent('已暂停');
  await expect.element(button('面单照片 SF1234567890123')).toBeVisible();
  await button('继续扫码').click();
  await vi.waitUntil(camera.isOn);
  camera.show('YT8812345678901');
  await expect.element(scanner.getByRole('listitem').nth(1)).toBeVisible();
  await nextRequest({ path: batchScan, body: { success: true, result: { newCount: 2 } } });
  await scanner.getByRole('button', { name: '结束入库' }).click();
  await expect.element(page.getByText('入库成功，共2单')).toBeVisible();
  const [call] = await requests(batchScan);
  // One label was taken before the pause and one after it. Both pictures must be in the request,
  // so closing the window may not lose the first.
  expect(call!.body).toMatchObject({ items: [{ scanPhoto: expect.stringContaining('temp/') }, { scanPhoto: expect.stringContaining('temp/') }] });
});

test("a label's picture that comes late does not bring back a parcel that has been written", async () => {
  const camera = testCamera();
  await beginRun('camera');
  await vi.waitUntil(camera.isOn);
  // The upload stays unanswered until the parcel has been written, so that its reply meets a run
  // that no longer exists.
  const picture = holdReply('/sys/common/upload');
  camera.show('SF1234567890123');
  await expect.element(page.getByRole('dialog', { name: '扫码' }).getByRole('listitem')).toHaveTextContent('2 件');
  pressBack();
  await expect.element(panel).toHaveTextContent('已暂停');
  // The first press closed the camera window; this one leaves the page. The run is then picked up
  // by a newly opened page, while the upload belongs to the old one.
  pressBack();
  navigateTo(address);
  await nextRequest({ path: batchScan, body: { success: true, result: { newCount: 1 } } });
  await button('结束扫码并入库').click();
  await passTime(3000);
  await expect.element(page.getByText('入库成功，共1单')).toBeVisible();
  await picture.release();
  // A late reply that saved its picture into the run would create such a key again, and the
  // written parcel would be offered once more.
  expect(Object.keys(localStorage).filter((key) => key.startsWith('warehouse_continuous'))).toEqual([]);
});
