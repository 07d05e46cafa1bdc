/** Single goods become sets of a scheme. */
import { expect, test } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { nextRequest, requests } from '../../../../../test/app';
import { holdReply } from '../../../../../test/hold';
import { openParcels, parcelCard, sentParcels } from '../../../../../test/parcels';

const dialog = page.getByRole('dialog');
/**
 * Exact names, since one label may be contained in another. The second argument narrows the search
 * to a card or the dialog.
 */
const button = (name: string, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });
const root = '/quenta/warehouse/barcode/schemeConvert';
/**
 * Opens the list in library mode and takes the first parcel that is not locked, because a locked
 * one offers no conversion.
 */
const openSingle = async () => (await openParcels({ library: true, query: { schemeStatus: 0 } })).find(({ settleLocked }) => !settleLocked)!;

test('quick taps ask once for the final number of sets, within what there is, and that number is converted', async () => {
  const single = await openSingle();
  // Starts at 1 set and allows 3, so five taps must stop at 3.
  const schemes = [{ goodsId: 9, schemeGoodsName: '洗护套装', componentQty: 1, maxComponentQty: 3 }];
  const preview = { success: true, result: { parentBarcode: 'SF1', plans: [{ key: 'a', title: '洗护套装', coveredQty: 6, schemes }] } };
  await nextRequest({ path: `${root}/preview`, body: preview });
  await button('单品转方案', parcelCard(single)).click();
  await expect.element(button('多一组', dialog)).toBeVisible();
  // Queued before the taps, so the recalculation they cause finds its answer ready.
  await nextRequest({ path: `${root}/preview`, body: { success: true, result: { plans: [{ ...preview.result.plans[0], schemes: [{ ...schemes[0], componentQty: 3 }] }] } } });
  // Takes the element once and clicks it directly, without the waiting of a locator click, so all
  // five taps fall close together.
  const more = button('多一组', dialog).element() as HTMLElement;
  for (let tap = 0; tap < 5; tap++) more.click();
  // One preview from opening the dialog and one for all five taps.
  await expect.poll(async () => (await sentParcels('schemeConvert/preview')).length).toBe(2);
  await expect.element(dialog.getByText('正在匹配方案...')).not.toBeInTheDocument();
  await nextRequest({ path: root, body: { success: true, result: { schemeGoodsName: '洗护套装', schemeQty: 3 } } });
  // The second click of the pair must not convert again; the last line of the test expects a
  // single request.
  await button('确认转换', dialog).dblClick();
  await expect.element(page.getByText('转换成功：洗护套装 共 3 组')).toBeVisible();
  // The last preview and the conversion must carry the same choice, so what is converted is what
  // was shown.
  const chosen = { ids: [single.id], dissolveScheme: false, markRemainderAsScheme: false, parentBarcode: 'SF1', schemes: [{ goodsId: 9, componentQty: 3 }] };
  expect((await sentParcels('schemeConvert/preview')).at(-1)).toEqual(chosen);
  expect(await sentParcels('schemeConvert')).toEqual([chosen]);
});

test('a number of sets that is tapped while the plan for the one before is on its way stays', async () => {
  const single = await openSingle();
  // Makes the plan for a given number of sets, so each reply can be told apart by its figure.
  const planFor = (componentQty: number) => ({
    success: true,
    result: { plans: [{ key: 'a', title: '洗护套装', coveredQty: 6, schemes: [{ goodsId: 9, schemeGoodsName: '洗护套装', componentQty }] }] },
  });
  await nextRequest({ path: `${root}/preview`, body: planFor(1) });
  await button('单品转方案', parcelCard(single)).click();
  const more = button('多一组', dialog);
  await expect.element(more).toBeVisible();
  await nextRequest({ path: `${root}/preview`, body: planFor(2) });
  // Holds the answer for two sets on its way while the user taps on to three.
  const planForTwo = holdReply(`${root}/preview`);
  (more.element() as HTMLElement).click();
  await planForTwo.arrived;
  // Queued while the earlier reply is still held; it is meant for the request that three sets
  // bring about.
  await nextRequest({ path: `${root}/preview`, body: planFor(3) });
  (more.element() as HTMLElement).click();
  // The late plan for two arrives after the tap and must not set the number back.
  await planForTwo.release();
  await expect.poll(async () => (await sentParcels('schemeConvert/preview')).at(-1)).toMatchObject({ schemes: [{ componentQty: 3 }] });
  // The figure on the screen has to agree with the 3 that was sent.
  await expect.element(dialog.getByRole('status').first()).toHaveTextContent('3');
});

test('a plan that is tapped while another one is recalculated is the one that is converted', async () => {
  const single = await openSingle();
  // Each plan has its own goods and number, so the final request tells which one was converted.
  const planOf = (key: string, goodsId: number, componentQty: number) => ({
    key,
    title: key,
    coveredQty: 6,
    schemes: [{ goodsId, schemeGoodsName: `${key}方案`, componentQty }],
  });
  await nextRequest({ path: `${root}/preview`, body: { success: true, result: { plans: [planOf('洗护', 9, 1), planOf('年货', 8, 2)] } } });
  await button('单品转方案', parcelCard(single)).click();
  await expect.element(button('多一组', dialog)).toBeVisible();
  // The recalculated reply contains just the first plan. The other one must survive it.
  await nextRequest({ path: `${root}/preview`, body: { success: true, result: { plans: [planOf('洗护', 9, 2)] } } });
  const recalculated = holdReply(`${root}/preview`);
  await button('多一组', dialog).click();
  await recalculated.arrived;
  // Matches the start of the name, as the button may hold more text than the title.
  const other = dialog.getByRole('button', { name: /^年货/ });
  await other.click();
  // Comes after the tap on the other plan, so its result belongs to a choice the user has already
  // left.
  await recalculated.release();
  await expect.element(other).toHaveAttribute('aria-pressed', 'true');
  await nextRequest({ path: root, body: { success: true } });
  await button('确认转换', dialog).click();
  await expect.element(dialog).not.toBeInTheDocument();
  // Goods 8 with 2 sets are the tapped plan; goods 9 would mean that the late reply had taken the
  // choice back.
  expect(await sentParcels('schemeConvert')).toMatchObject([{ schemes: [{ goodsId: 8, componentQty: 2 }] }]);
});

test('a new scheme is made once, also when the parcel is converted only at the second try', async () => {
  const single = await openSingle();
  await button('一键建方案', parcelCard(single)).click();
  // The name is still empty, so this tap brings a message. That it creates nothing is seen below,
  // where exactly one request is expected.
  await button('创建并转换', dialog).click();
  await expect.element(page.getByText('请输入方案名称')).toBeVisible();
  await dialog.getByRole('textbox', { name: '方案名称' }).fill('年货两件套');
  // The spaces are there on purpose: the barcode must be sent without them.
  await dialog.getByRole('textbox', { name: '方案条码' }).fill(' FA-2027 ');
  await nextRequest({ path: '/quenta/qntGoodsLibrary/add', body: { success: true, result: { id: 77 } } });
  // The scheme is made but the conversion is refused, which leaves the job half done.
  await nextRequest({ path: root, body: { success: false } });
  await button('创建并转换', dialog).click();
  await expect.element(page.getByText('方案商品已创建，但入库明细转换失败')).toBeVisible();
  await nextRequest({ path: root, body: { success: true } });
  // The second try must go on with the scheme made before, id 77, and repeat just the conversion.
  await button('创建并转换', dialog).click();
  await expect.element(dialog).not.toBeInTheDocument();
  const made = await requests('/quenta/qntGoodsLibrary/add');
  expect(made.map(({ body }) => body)).toMatchObject([{ goodsName: '年货两件套', barcode: 'FA-2027', goodsType: 2 }]);
  // Both conversions send the same body, with the parcel as one set of the new scheme.
  const sent = { ids: [single.id], singleBarcodeMode: true, schemes: [{ goodsId: 77, componentQty: 1 }], markRemainderAsScheme: true };
  expect(await sentParcels('schemeConvert')).toEqual([sent, sent]);
});

test('a new scheme whose reply was lost is found again, and made no second time', async () => {
  const single = await openSingle();
  await button('一键建方案', parcelCard(single)).click();
  await dialog.getByRole('textbox', { name: '方案名称' }).fill('年货两件套');
  await dialog.getByRole('textbox', { name: '方案条码' }).fill('FA-2027');
  // The server does the work, but its reply is lost, so the app cannot know that the scheme
  // exists.
  await nextRequest({ path: '/quenta/qntGoodsLibrary/add', abort: 'afterwards' });
  await button('创建并转换', dialog).click();
  await expect.element(page.getByText('创建方案商品失败，请核对后再试')).toBeVisible();
  // Tapping again has to look for the scheme before making one; a second creation would leave a
  // duplicate.
  await button('创建并转换', dialog).click();
  // The name on the card shows that the parcel was converted with the scheme that was found.
  await expect.element(parcelCard(single)).toHaveTextContent('年货两件套');
  expect(await requests('/quenta/qntGoodsLibrary/add')).toHaveLength(1);
});
