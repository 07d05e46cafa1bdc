/** Waybills that come in without a scan. */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { navigateTo } from '@/platform/pages';
import { isFlagOn } from '@/utils/format';
import { nextRequest, requests, tellServer } from '../../../../../test/app';
import { answerFileChooser } from '../../../../../test/files';
import { holdReply } from '../../../../../test/hold';
import { openParcels, parcelCard, sentParcels } from '../../../../../test/parcels';

/**
 * The import dialog and the question above it are told apart by role, so a button such as 取消 can
 * be sought in the right one.
 */
const dialog = page.getByRole('dialog', { name: '导入物流单号' });
const question = page.getByRole('alertdialog');
const button = (name: string | RegExp) => dialog.getByRole('button', { name });
const root = '/quenta/warehouse/barcode';

/**
 * Opens the list in library mode, the only one that offers the import, and returns its records so
 * that tests can pick known parcels.
 */
async function openImport() {
  const records = await openParcels({ library: true });
  await page.getByRole('button', { name: '导入', exact: true }).click();
  return records;
}

/**
 * Takes the first file offered; tests that care which one it is choose for themselves.
 */
async function chooseTarget(): Promise<void> {
  await button(/^目标文件/).click();
  await page.getByRole('dialog', { name: '选择目标文件' }).getByRole('radio').first().click();
}

// Goes through the faults in the order in which the form reports them, numbers before target
// before goods, then checks what is sent and how the answer is told.
test('pasted numbers come in once each with the default goods; what another file holds is named', async () => {
  const [known] = await openImport();
  await button('开始导入').click();
  await expect.element(page.getByText('请先粘贴物流单号')).toBeVisible();
  // Four entries with mixed case and separators, three of them the same number, so two are left.
  await dialog.getByRole('textbox', { name: '物流单号' }).fill('sf700000000001,SF700000000001；yt7000000002\n\tSF700000000001');
  await expect.element(dialog).toHaveTextContent('共 2 个有效单号（已去重）');
  await chooseTarget();
  await button('开始导入').click();
  await expect.element(page.getByText('请选择默认商品')).toBeVisible();
  await button(/^默认商品/).click();
  await page.getByPlaceholder(/^搜索商品名称/).fill('安踏');
  await page.getByRole('option').first().click();

  // The reply is made up: one parcel is new and one belongs to another file. It has no count of
  // updates, which must read as 0.
  const result = { newCount: 1, conflictCount: 1, conflictBarcodes: [known!.barcode] };
  await nextRequest({ path: `${root}/batchScan`, body: { success: true, result } });
  await button('开始导入').click();
  await expect.element(dialog).toHaveTextContent('新增 1 条，更新 0 条，其它文件已存在 1 条');
  await expect.element(dialog).toHaveTextContent(`${known!.barcode} 已在其它文件入库，本次未导入`);
  // The default goods must reach the parcel's details with some barcode; which one does not matter
  // here.
  expect(await sentParcels('batchScan')).toMatchObject([
    {
      items: [
        { barcode: 'SF700000000001', count: 1, details: [{ barcode: expect.stringMatching(/./) as string, count: 1 }] },
        { barcode: 'YT7000000002' },
      ],
    },
  ]);
});

// Three parcels of one file play the parts: known holds other goods, same already holds the
// default goods, and settled is locked by a bill.
test('a pasted number whose file holds it replaces other goods only if the user says so, none of a bill, and keeps what was noted of a parcel with the same', async () => {
  const records = await openImport();
  const known = records.find(({ settleLocked }) => !isFlagOn(settleLocked))!;
  // Must lie in the same file as known, or the lookup in the target would not find it.
  const same = records.find((record) => record !== known && !isFlagOn(record.settleLocked) && record.groupId === known.groupId)!;
  const noted = { isProblem: 1, shortageCount: 2, remark: '外箱破损' };
  // Without a change it only reads the record, as the last step of the test does.
  const readRecord = (change?: object) => tellServer('record', { list: 'parcels', id: same.id, change });
  // Gives the parcel exactly the line a paste would bring, one piece without notes, while the
  // notes sit on the parcel itself.
  await readRecord({ ...noted, schemeSnapshots: [], items: [{ ...same.items![0], barcode: '6901234001198', count: 1, isProblem: 0, remark: '', remarkText: '', remarkImage: '' }] });
  const settled = records.find(({ settleLocked, groupId }) => isFlagOn(settleLocked) && groupId === known.groupId)!;
  const paste = (numbers: string) => dialog.getByRole('textbox', { name: '物流单号' }).fill(numbers);
  // The new number would be fine alone, but the settled one beside it stops the whole paste.
  await paste(`YT7000000003 ${settled.barcode}`);
  await button(/^目标文件/).click();
  await page.getByRole('dialog', { name: '选择目标文件' }).getByRole('radio', { name: known.fileName }).first().click();
  await button(/^默认商品/).click();
  await page.getByPlaceholder(/^搜索商品名称/).fill('安踏');
  await page.getByRole('option').first().click();
  await button('开始导入').click();
  await expect.element(page.getByText(`${settled.barcode} 已生成结算单，不能修改入库内容`)).toBeVisible();
  // Only known is named in the question that follows, since the goods of same would not change.
  await paste(`YT7000000003 ${known.barcode} ${same.barcode}`);
  await button('开始导入').click();
  await expect.element(question).toHaveTextContent(`目标文件中已有 ${known.barcode}，导入会把其中的商品替换为默认商品 × 1。`);
  await question.getByRole('button', { name: '取消' }).click();
  // Neither the settled parcel nor the cancelled question led to a sending.
  expect(await sentParcels('batchScan')).toEqual([]);
  await button('开始导入').click();
  await question.getByRole('button', { name: '替换' }).click();
  await expect.element(dialog).toHaveTextContent('新增 1 条，更新 2 条');
  // The parcel counts as updated, yet its problem flag, shortage and remark are still there.
  expect(await readRecord()).toMatchObject(noted);
});

/**
 * Two rows whose goods 新品 are missing from the library, so the outcome depends on the switch that
 * creates them. The capital extension must be accepted too.
 */
async function chooseSheet(): Promise<void> {
  await dialog.getByRole('radio', { name: 'Excel 文件' }).click();
  await button('选择文件').click();
  await answerFileChooser(new File(['物流单号,商品明细\nSF700000000003,新品*2\nSF700000000004,新品\n'], '入库.XLSX'));
  await expect.element(dialog).toHaveTextContent('入库.XLSX');
}

// Closes the dialog and covers the page while the server works, then lets the import end. The end
// may be told only after coming back.
test('a spreadsheet goes on without its dialog, and tells its end once the page shows again', async () => {
  await openImport();
  await chooseSheet();
  await chooseTarget();
  // A folder without a file name is a fault even though a target has been chosen, because new
  // names come before the target.
  await dialog.getByRole('textbox', { name: '或新建分组' }).fill('新文件夹');
  await button('开始导入').click();
  await expect.element(page.getByText('新建分组需要填写文件名')).toBeVisible();
  await dialog.getByRole('textbox', { name: '新文件名' }).fill('七月');
  await dialog.getByRole('switch', { name: '自动创建缺失商品' }).click();
  // Holds the first poll so that the import is surely still running when the dialog is closed.
  const halfway = holdReply(`${root}/import/result`);
  await button('开始导入').click();
  // The total of 2 comes from the answer to the upload, as no poll has been answered yet.
  await expect.element(dialog).toHaveTextContent('已处理 0/2');
  await button('关闭').click();

  navigateTo('/pages/mine/exportList');
  await expect.element(page.getByRole('heading', { name: '导出记录' }).first()).toBeVisible();
  await halfway.arrived;
  // Placed before the first reply is let go, so the next poll cannot slip through unheld.
  const end = holdReply(`${root}/import/result`);
  await halfway.release();
  await end.release();
  // The import is over, but another page is showing and must not be interrupted.
  await expect.element(question).not.toBeInTheDocument();
  history.back();
  await expect.element(question).toHaveTextContent('成功 2 条，新建商品 1 个');
  await question.getByRole('button').click();
  // The new file's name on the card shows that the list was loaded again after the import.
  await expect.element(parcelCard({ id: '', barcode: 'SF700000000004' })).toHaveTextContent('七月');
});

// The form stays usable during a running import. What is typed then must survive the end of that
// import and be ready to send.
test('what is filled in once an import has begun is for the next one, whose button stands there when the first is done', async () => {
  await openImport();
  await chooseSheet();
  await chooseTarget();
  await dialog.getByRole('switch', { name: '自动创建缺失商品' }).click();
  const end = holdReply(`${root}/import/result`);
  await button('开始导入').click();
  // From here the upload has been accepted and is being polled, so switching to pasted numbers
  // happens in the middle of it.
  await end.arrived;
  await dialog.getByRole('radio', { name: '粘贴单号' }).click();
  const numbers = dialog.getByRole('textbox', { name: '物流单号' });
  await numbers.fill('SF700000000005');
  await end.release();
  await expect.element(dialog).toHaveTextContent('成功 2 条');
  await button(/^默认商品/).click();
  await page.getByPlaceholder(/^搜索商品名称/).fill('安踏');
  await page.getByRole('option').first().click();
  // Two rounds show that the button works again after an import has ended, not just once.
  for (const number of ['SF700000000005', 'SF700000000006']) {
    await numbers.fill(number);
    await button('开始导入').click();
    await expect.element(dialog).toHaveTextContent('新增 1 条');
    await expect.element(button('完成')).toBeVisible();
  }
  expect(await sentParcels('batchScan')).toMatchObject([{ items: [{ barcode: 'SF700000000005' }] }, { items: [{ barcode: 'SF700000000006' }] }]);
});

// The target is changed while the lookup of stored parcels is still open. Lookup and sending must
// name the same file, or parcels checked against one file would land in another.
test('an import goes into the file that was chosen when it began', async () => {
  await openImport();
  await dialog.getByRole('textbox', { name: '物流单号' }).fill('SF700000000005');
  await button(/^默认商品/).click();
  await page.getByPlaceholder(/^搜索商品名称/).fill('安踏');
  await page.getByRole('option').first().click();
  await chooseTarget();
  // This lookup runs before anything is sent, which leaves a gap in which to change the target.
  const look = holdReply('/quenta/warehouse/barcode/find');
  await button('开始导入').click();
  await look.arrived;
  await button(/^目标文件/).click();
  await page.getByRole('dialog', { name: '选择目标文件' }).getByRole('radio').last().click();
  await look.release();
  await expect.element(dialog).toHaveTextContent('新增 1 条');
  // The file asked about is taken from the request itself, not from the screen, which by now shows
  // the later choice.
  const [asked] = await requests(`${root}/find`);
  const { groupId } = asked!.body as { groupId: string };
  expect(await sentParcels('batchScan')).toMatchObject([{ groupId }]);
});

// Covers three failures in turn: an upload answered with an unreadable page, a poll that fails,
// and rows the server could not take in.
test('a refused upload keeps the form; lost polls are borne; what could not be taken in is told until the next import begins', async () => {
  await openImport();
  await chooseSheet();
  await chooseTarget();
  // The second click below succeeds with nothing filled in again, which shows that the form was
  // kept.
  await nextRequest({ path: `${root}/import`, status: 500, text: '<html>' });
  await button('开始导入').click();
  await expect.element(page.getByText('导入请求失败')).toBeVisible();
  await button('开始导入').click();
  await expect.element(dialog).toHaveTextContent('已处理 0/2');
  // A single failed poll must not end the import; the next one brings the result.
  await nextRequest({ path: `${root}/import/result`, body: { success: false } });
  // Creating missing goods was left off, so both rows fail.
  await expect.element(dialog).toHaveTextContent('成功 0 条，失败 2 条');
  const missing = 'SF700000000003 商品 新品 不在商品库中';
  await expect.element(dialog).toHaveTextContent(missing);
  // It is read while the next import is filled in.
  await dialog.getByRole('radio', { name: '粘贴单号' }).click();
  await dialog.getByRole('textbox', { name: '物流单号' }).fill('SF700000000003');
  await button('开始导入').click();
  await expect.element(page.getByText('请选择默认商品')).toBeVisible();
  // A form that fails its check begins nothing, so the former report stays readable.
  await expect.element(dialog).toHaveTextContent(missing);
  await button(/^默认商品/).click();
  await page.getByPlaceholder(/^搜索商品名称/).fill('安踏');
  await page.getByRole('option').first().click();
  await nextRequest({ path: `${root}/batchScan`, body: { success: false, message: '目标文件已删除' } });
  await button('开始导入').click();
  await expect.element(page.getByText('目标文件已删除')).toBeVisible();
  // This import did begin, and the old report goes at that moment although the server then
  // refuses.
  await expect.element(dialog).not.toHaveTextContent(missing);
});

// The server has taken the file but its answer is lost. The page has to find the running task by
// itself.
test('an import whose start got no reply is followed, and the list is new', async () => {
  await openImport();
  await chooseSheet();
  await chooseTarget();
  await dialog.getByRole('switch', { name: '自动创建缺失商品' }).click();
  // Counted beforehand, so that a further load of the list can be told from the first ones.
  const lists = (await sentParcels('list')).length;
  await nextRequest({ path: `${root}/import`, abort: 'afterwards' });
  await button('开始导入').click();
  await expect.element(page.getByText('导入请求失败，请核对后再试')).toBeVisible();
  await vi.waitUntil(async () => (await sentParcels('list')).length > lists);
  // Reached without a second click, by following the task the server reported as running.
  await expect.element(dialog).toHaveTextContent('成功 2 条，新建商品 1 个');
});
