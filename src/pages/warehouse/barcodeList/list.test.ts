/** What the barcode list asks for, and what is selected in it. */
import { expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { saveDepartFeature, toFeatureForm } from '@/api/depart-feature';
import { navigateTo } from '@/platform/pages';
import { isFlagOn } from '@/utils/format';
import { daysOf, dayPresets } from '@/utils/day-presets';
import { freshPhone, nextRequest, requests, signIn, startAt, tellServer } from '../../../../test/app';
import { holdReply } from '../../../../test/hold';
import { openParcels, parcelCard, sentParcels } from '../../../../test/parcels';

const dialog = page.getByRole('dialog');
const bar = page.getByRole('region', { name: '已选项' });
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * The body of the latest list request, or undefined while none was sent. Tests that wait for a new
 * search poll it, since the request follows the click only after a while.
 */
const lastQuery = async () => (await sentParcels('list')).at(-1);
/**
 * Queries are compared whole with toEqual, so a filter key that stayed behind by mistake fails the
 * test as surely as one that is absent.
 */
const firstPage = { pageNo: 1, pageSize: 20 };

test('the drawer changes nothing until "确定"; what it chose goes as the server wants it', async () => {
  const [first] = await openParcels();
  await expect.element(parcelCard(first!)).toBeVisible();
  expect(await lastQuery()).toEqual(firstPage);

  await button('筛选').click();
  // Chosen and then closed without "确定", so this radio must leave no trace: neither on the button
  // below nor as matchStatus 0 in the later query.
  await dialog.getByRole('radio', { name: '未匹配' }).click();
  await dialog.getByRole('button', { name: '关闭', exact: true }).click();
  // The pattern is anchored at both ends, so nothing may be appended to the word while no filter
  // is applied.
  await expect.element(button('筛选')).toHaveTextContent(/^筛选$/);

  await button('筛选').click();
  await dialog.getByRole('button', { name: '近三天' }).click();
  // Blanks alone are no folder name: the query expected below has no key for it.
  await dialog.getByRole('textbox', { name: '文件夹' }).fill('  ');
  // Each line is trimmed and the empty one after the last break is dropped, so "sf1 \n sf2\n" goes
  // out as "sf1,sf2".
  await dialog.getByRole('textbox', { name: '物流单号' }).fill('sf1 \n sf2\n');
  await dialog.getByRole('button', { name: /^入库人/ }).click();
  await page.getByRole('option', { name: /刘佳宁/ }).click();
  await dialog.getByRole('radio', { name: '已匹配' }).click();
  await dialog.getByRole('button', { name: '确定' }).click();
  // Both days count in full: the first from 00:00:00, the last up to 23:59:59.
  const [begin, end] = daysOf(dayPresets.last3);
  await vi.waitFor(async () =>
    expect(await lastQuery()).toEqual({
      ...firstPage,
      barcodes: 'sf1,sf2',
      creatorId: expect.stringMatching(/^\d+$/) as string,
      inboundStartTime: `${begin} 00:00:00`,
      inboundEndTime: `${end} 23:59:59`,
      matchStatus: 1,
    }),
  );
  // The box ends its text with a comma that the query does not have.
  await expect.element(page.getByPlaceholder(/^物流单号（/)).toHaveValue('sf1,sf2,');
  await button(/^移除筛选：物流单号/).click();
  const box = page.getByPlaceholder(/^物流单号（/);
  await expect.element(box).toHaveValue('');
  // Text that was only typed is no filter. Removing another filter puts the box back to what was
  // applied, here nothing, and the next query must not carry the text as barcodes.
  await box.fill('typed, and not searched for');
  await button(/^移除筛选：入库时间/).click();
  await expect.element(box).toHaveValue('');
  await vi.waitFor(async () => expect(await lastQuery()).toEqual({ ...firstPage, creatorId: expect.any(String) as string, matchStatus: 1 }));
});

test('pasted numbers are searched for as they are, apart from each other', async () => {
  const [one, two, three] = await openParcels();
  const box = page.getByPlaceholder(/^物流单号（/);
  // The text inserted below goes to whatever has the focus, so the box must have it first.
  await box.click();
  // As a phone's keyboard does, which has a clipboard of its own.
  await cdp().send('Input.insertText', { text: `${one!.barcode}\r\n${three!.barcode}\r\n` });
  await userEvent.keyboard('{Enter}');
  // The second parcel has to vanish before the third is looked for: the third was in the old list
  // too, so seeing it alone would not prove that the search was answered.
  await expect.element(parcelCard(two!)).not.toBeInTheDocument();
  await expect.element(parcelCard(three!)).toBeVisible();
  expect(await lastQuery()).toEqual({ ...firstPage, barcodes: `${one!.barcode},${three!.barcode}` });
});

// With the library a chosen goods is sent by its goodsBarcode, without it by a numeric productId.
// The two keys exclude each other, as the whole query is compared.
test.each([
  { library: true, title: '安踏', sent: { goodsBarcode: expect.stringMatching(/^\w+$/) as string } },
  { library: false, title: '安踏', sent: { productId: expect.any(Number) as number } },
])('a chosen goods, library $library: another kind of goods forgets it', async ({ library, title, sent }) => {
  await openParcels({ library });
  await button('筛选').click();
  await dialog.getByRole('button', { name: /^商品 全部/ }).click();
  await page.getByPlaceholder(/^搜索商品名称/).fill(title);
  await page.getByRole('option').first().click();
  await dialog.getByRole('button', { name: '确定' }).click();
  await vi.waitFor(async () => expect(await lastQuery()).toEqual({ ...firstPage, ...sent }));

  // Open at its end, so that the button is found whatever follows the word once a filter is
  // applied.
  await button(/^筛选/).first().click();
  await dialog.getByRole('radio', { name: '单品' }).click();
  await dialog.getByRole('button', { name: '确定' }).click();
  // Only goodsType is left: choosing the kind has dropped goodsBarcode or productId, which would
  // otherwise narrow the result unseen.
  await vi.waitFor(async () => expect(await lastQuery()).toEqual({ ...firstPage, goodsType: 1 }));
});

const feature = '/quenta/qntDepartFeature/getDepartFeatureData';

test('while nobody knows which goods the department takes in, none are chosen or written; a retry finds out', async () => {
  freshPhone();
  await signIn('owner');
  await tellServer('department', { warehouseMatchRule: 2 });
  // Three failures for three requests, all counted further down, so that "重试" is the first to get
  // an answer. Fewer requests before it would leave a failure over for the retry.
  await nextRequest({ path: feature, status: 500, times: 3 });
  startAt('/pages/warehouse/barcodeList');
  await expect.element(page.getByText('商品操作暂不可用')).toBeVisible();
  await button('筛选').click();
  await dialog.getByRole('button', { name: /^商品 全部/ }).click();
  await expect.element(page.getByText('部门设置加载失败，请重试')).toBeVisible();
  await dialog.getByRole('button', { name: '关闭', exact: true }).click();

  await button('选择').click();
  await page.getByRole('article').first().getByRole('checkbox').click();
  await button('改明细').click();
  // Waits until the tap has sent its request. Checked earlier, the absence of the dialog would
  // prove nothing.
  await expect.poll(async () => (await requests(feature)).length).toBe(3);
  await expect.element(button('批量匹配')).not.toBeInTheDocument();
  await expect.element(dialog).not.toBeInTheDocument();
  await button('重试').click();
  await expect.element(button('批量匹配')).toBeVisible();
  await button('改明细').click();
  await expect.element(dialog.getByRole('button', { name: '选择商品' })).toBeVisible();
});

test('a tap for goods that came before the department\'s settings opens nothing later', async () => {
  // So that it would open at once.
  await import('./goods/GoodsDialog.vue');
  freshPhone();
  await signIn('owner');
  // Held before the page starts, or its first request for the settings would already be answered.
  const reply = holdReply(feature);
  startAt('/pages/warehouse/barcodeList');
  await button('选择').click();
  await page.getByRole('article').first().getByRole('checkbox').click();
  await button('改明细').click();
  await expect.element(page.getByText('加载中，请稍候')).toBeVisible();
  // Leaves the selection while the tap still waits for the settings; only then may the reply come.
  await bar.getByRole('button', { name: '取消' }).click();
  await reply.release();
  // This second tap is answered from the settings that have arrived and asks for a selection. Its
  // notice shows that the reply was dealt with, so a dialog from the first tap would have had its
  // chance to open.
  await button('改明细').click();
  await expect.element(page.getByText('请先选择物流单')).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
});

test('a chosen product is forgotten once the department takes in goods of the library', async () => {
  await openParcels();
  await button('筛选').click();
  await dialog.getByRole('button', { name: /^商品 全部/ }).click();
  await page.getByPlaceholder(/^搜索商品名称/).fill('安踏');
  await page.getByRole('option').first().click();
  await dialog.getByRole('button', { name: '确定' }).click();
  await vi.waitFor(async () => expect(await lastQuery()).toHaveProperty('productId'));

  // The settings change while the list is not in front, so it has to notice on the way back and
  // drop the productId that no longer fits.
  navigateTo('/pages/mine/exportList');
  await expect.element(page.getByRole('heading', { name: '导出记录' }).first()).toBeVisible();
  await saveDepartFeature(toFeatureForm({}));
  await tellServer('department', { warehouseMatchRule: 2 });
  history.back();
  await expect.element(button('转换记录').first()).toBeVisible();
  await vi.waitFor(async () => expect(await lastQuery()).toEqual(firstPage));
  // The filter must go from the display as well as from the query.
  await expect.element(button(/^移除筛选/)).not.toBeInTheDocument();
});

test('the whole result without what a bill holds; a page joins what is ticked; the way back leaves it alone', async () => {
  const records = await openParcels();
  const locked = records.filter(({ settleLocked }) => isFlagOn(settleLocked));
  const free = records.find((record) => !locked.includes(record));
  await button('选择').click();
  await button('删除').last().click();
  await expect.element(page.getByText('请先选择物流单')).toBeVisible();

  await expect.element(parcelCard(locked[0]!).getByRole('checkbox')).toBeDisabled();
  // A tap on the text of a card ticks it, but a locked one stays out: the count remains 0 here and
  // becomes 1 with the free parcel next.
  await parcelCard(locked[0]!).getByText(/^归属/).click();
  await expect.element(bar).toHaveTextContent('已选 0 项');
  await parcelCard(free!).getByText(/^归属/).click();
  await expect.element(bar).toHaveTextContent('已选 1 项');
  await bar.getByRole('checkbox', { name: '选中本页' }).click();
  // The parcel ticked before is joined, neither counted twice nor unticked: with 2 of 20 locked
  // the bar says 18.
  await expect.element(bar).toHaveTextContent(`已选 ${20 - locked.length} 项`);

  await button('选中查询出的全部').click();
  await expect.element(page.getByText(`已排除 ${locked.length} 条已结算锁定的物流单`)).toBeVisible();
  await expect.element(bar).toHaveTextContent(`已选 ${5000 - locked.length} 项（当前筛选的全部结果）`);
  await bar.getByRole('checkbox', { name: '取消本页' }).click();
  // Locked parcels were not selected, so leaving the page takes away only its free ones: with 2
  // locked, 4998 less 18 is 4980, which is 5000 less 20 for any number of locked ones.
  await expect.element(bar).toHaveTextContent(`已选 ${5000 - 20} 项`);

  await parcelCard(free!).getByRole('button', { name: '修改', exact: true }).click();
  await expect.poll(() => location.hash).toContain('inboundDetail');
  // Coming back loads the list again. The reply is held to be sure that it has come before the
  // count is read, as a reload that reset the selection would show only then.
  const again = holdReply('/quenta/warehouse/barcode/list');
  history.back();
  await again.arrived;
  await again.release();
  await expect.element(bar).toHaveTextContent(`已选 ${5000 - 20} 项`);
});

test('the whole result is that of a list that has come; ids that come after the next search belong to nobody', async () => {
  const [first] = await openParcels();
  await expect.element(parcelCard(first!)).toBeVisible();
  await button('选择').click();
  const box = page.getByPlaceholder(/^物流单号（/);
  // The last line of this test expects an empty query for the ids, so this text must not get into
  // it.
  await box.fill('typed, and not yet searched for');
  const ids = holdReply('/quenta/warehouse/barcode/ids');
  await button('选中查询出的全部').click();
  await ids.arrived;
  // A new search while the ids of the old one are still on their way. When they come, they would
  // select parcels that the list no longer shows.
  await box.fill(first!.barcode!);
  await button('查询').click();
  await vi.waitFor(async () => expect(await lastQuery()).toHaveProperty('barcodes'));
  await ids.release();
  await expect.element(bar).toHaveTextContent('已选 0 项');

  // The filter is removed but its list fails, so the rows on screen belong to the earlier query.
  // Selecting "all" would then mean something other than what is seen, and is refused.
  await nextRequest({ path: '/quenta/warehouse/barcode/list', status: 500 });
  await button(/^移除筛选：物流单号/).click();
  await expect.element(page.getByText('加载失败，以下是之前的结果')).toBeVisible();
  await button('选中查询出的全部').click();
  await expect.element(page.getByText('列表加载失败，请重新查询')).toBeVisible();
  // One request in all: the refused attempt never reached the server.
  expect(await sentParcels('ids')).toEqual([{}]);
});

test('a failure says so and offers a retry, also where the statistics would stand', async () => {
  const [first] = await openParcels();
  await nextRequest({ path: '/quenta/warehouse/barcode/list', body: { success: false, message: '查询超时' } });
  await button('查询').click();
  await expect.element(page.getByText('查询超时')).toBeVisible();
  await expect.element(parcelCard(first!)).toBeVisible();
  await button('查询').click();

  // Without a message from the server the dialog falls back to its own text; the next failure
  // brings a message, which is shown instead.
  await nextRequest({ path: '/quenta/warehouse/barcode/creatorStatistics', body: { success: false } });
  await button('统计').click();
  await expect.element(dialog).toHaveTextContent('统计失败');
  await nextRequest({ path: '/quenta/warehouse/barcode/creatorStatistics', body: { success: false, message: '统计范围超过一年' } });
  await dialog.getByRole('button', { name: '重试' }).click();
  await expect.element(dialog).toHaveTextContent('统计范围超过一年');
  await dialog.getByRole('button', { name: '重试' }).click();
  await expect.element(dialog.getByRole('row', { name: /刘佳宁 \d+ 单 \d+ 件/ })).toBeVisible();
  await dialog.getByRole('button', { name: '导出' }).click();
  await expect.element(page.getByText('导出任务已提交')).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
});
