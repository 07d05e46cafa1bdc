/** The same goods for many parcels. */
import { expect, test } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { nextRequest } from '../../../../../test/app';
import { openParcels, parcelCard, sentParcels } from '../../../../../test/parcels';
import { faultOfLines, linesToSend } from './lines';

/**
 * Locators look up their element each time they are used, so they can be set up here before any
 * dialog is open.
 */
const dialog = page.getByRole('dialog', { name: '批量修改商品明细' });
const question = page.getByRole('alertdialog');
/**
 * Looks in the whole page unless a dialog is given, which keeps equal names elsewhere out of the
 * match.
 */
const button = (name: string | RegExp, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });

/**
 * The blanks around the barcode are there to be trimmed, and goods type 2 makes this a scheme in
 * library mode.
 */
const goods = { key: '5', id: 5, barcode: ' FA1 ', goodsName: '礼盒', goodsType: 2 };
const parts = [
  { componentGoodsId: 1, componentBarcode: '69', componentGoodsName: '杯', requiredQty: 2 },
  { componentGoodsId: 2, componentBarcode: '70', componentGoodsName: '盖', requiredQty: 3 },
];

// Works on the pure functions alone, without a page. Four sets of 2 cups and 3 lids make 8 and 12
// pieces, while the snapshot still tells 4 sets.
test('a scheme is sent as the pieces of its sets; what is missing is told by its line', () => {
  // An empty list of components can be passed to get a scheme that has not been set up.
  const line = (count: string | number, schemeItems = parts) => ({ key: 0, goods: { ...goods, schemeItems }, count });
  const { details, schemeSnapshots } = linesToSend([line('4')], true);
  expect(details).toMatchObject([{ barcode: '69', count: 8, schemeGoodsId: 5 }, { barcode: '70', count: 12, schemeGoodsId: 5 }]);
  expect(schemeSnapshots).toMatchObject([{ goodsId: 5, schemeBarcode: 'FA1', schemeQty: 4, items: [{ actualQty: 8 }, { actualQty: 12 }] }]);
  // The first line is complete, so the fault must name the second.
  expect(faultOfLines([line(1), { key: 1, count: 1 }], true)).toBe('第 2 行请选择商品');
  expect(faultOfLines([line(1, [])], true)).toBe('第 1 行方案未配置组成商品');
  expect(faultOfLines([line('0')], true)).toBe('第 1 行件数必须大于 0');
});

test('goods are added to two parcels; after a refusal or a lost reply nothing is added twice without a question', async () => {
  // Parcels locked by a bill are left out; the first two others are used.
  const free = (await openParcels({ library: true })).filter(({ settleLocked }) => !settleLocked).slice(0, 2);
  await button('选择').click();
  for (const record of free) await parcelCard(record).getByRole('checkbox').click();
  await button('改明细').click();
  await button('选择商品', dialog).click();
  await page.getByRole('dialog', { name: '选择商品' }).getByRole('searchbox').fill('牙刷');
  await page.getByRole('option').first().click();
  // A count of 0 is stopped before anything is sent, which the bodies compared below confirm.
  await dialog.getByRole('textbox', { name: '件数 1' }).fill('0');
  await button('确认修改', dialog).click();
  await expect.element(page.getByText('第 1 行件数必须大于 0')).toBeVisible();
  await dialog.getByRole('textbox', { name: '件数 1' }).fill('3');
  const path = '/quenta/warehouse/barcode/batchSaveItems';
  await nextRequest({ path, body: { success: false, message: '1 条物流单修改失败' } });
  await button('确认修改', dialog).click();
  await expect.element(page.getByText('1 条物流单修改失败')).toBeVisible();
  // Set up before the click, but used only after the question is confirmed, as nothing is sent
  // until then.
  await nextRequest({ path, abort: 'afterwards' });
  await button('确认修改', dialog).click();
  await expect.element(question).toHaveTextContent('部分物流单的件数可能已经加上');
  await button('仍要提交', question).click();
  await expect.element(page.getByText('批量修改失败')).toBeVisible();
  await button('确认修改', dialog).click();
  await expect.element(question).toHaveTextContent('没有收到结果');
  await button('取消', question).click();
  // One body was refused and one lost its reply. The cancelled question added no third.
  const body = { ids: free.map(({ id }) => String(id)), mode: 'APPEND', details: [{ count: 3 }], schemeSnapshots: [] };
  expect(await sentParcels('batchSaveItems')).toMatchObject([body, body]);

  // Replacing has a question of its own, and its success closes the dialog.
  await dialog.getByText('覆盖原明细').click();
  await button('确认修改', dialog).click();
  await button('继续覆盖', question).click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(await sentParcels('batchSaveItems')).toMatchObject([{}, {}, { mode: 'REPLACE' }]);
});
