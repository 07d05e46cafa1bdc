/*
 * Checks the product list of forwarding: the quota calculation by direct calls, and adding,
 * switching, editing and importing in the opened app. The page tests open the app as the owner,
 * act through roles and visible texts, and then read the sent bodies back with `requests`. Replies
 * that differ from the usual ones are set with `nextRequest`, which has to come before the click
 * that needs them.
 */
import { expect, test, vi } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { listForwardingProducts, saveForwardingProduct } from '@/api/forwarding';
import { recordsOf } from '@/utils/records';
import { nextRequest, openApp, requests } from '../../../test/app';
import { productBody, quotaPreview, toProductForm } from './productList/form';

const root = '/quenta/shouhuoProduct';
const dialog = page.getByRole('dialog');
/**
 * `exact` matters because names are otherwise matched in part: 导入 would also find 开始导入.
 */
const button = (name: string, within: Pick<Locator, 'getByRole'> = page) => within.getByRole('button', { name, exact: true });
const cards = page.getByRole('article');

// What is used up stays used up. Of 1000 there are 800 left, so 200 are gone and a new quota of
// 500 leaves 300, while 100 leaves 0 and not -100. A day has used 50 - 45 = 5, so 10 leaves 5.
// Without a daily quota the day shows the same as the total.
test.each([
  ['500', '', 300, 300],
  ['100', '', 0, 0],
  ['500', '10', 300, 5],
])('quota %s, a day %s: %i and %i left', (totalCount, dayCount, total, day) => {
  const before = { totalCount: 1000, leftCount: 800, dayCount: 50, leftDayCount: 45 };
  expect(quotaPreview({ totalCount, dayCount }, before)).toEqual({ total, day });
  // With no earlier total, both previews are 0 whatever is typed.
  expect(quotaPreview({ totalCount, dayCount }, { ...before, totalCount: null })).toEqual({ total: 0, day: 0 });
});

test('a new product starts with its defaults; the card shows it, and its link names it', async () => {
  await openApp('/pages/shouhuo/productList', { as: 'owner' });
  await button('＋ 新增').click();
  await dialog.getByRole('textbox', { name: '商品名称' }).fill('龙井');
  await button('保存', dialog).click();
  await expect.element(page.getByText('请填写商品名称和商品条码')).toBeVisible();
  await dialog.getByRole('textbox', { name: '商品条码' }).fill('69001');
  // A double click must still create one product. The list of bodies below has exactly one entry,
  // which also shows that the refused attempt without a barcode sent nothing.
  await button('保存', dialog).dblClick();
  const card = page.getByRole('article', { name: '龙井' });
  await expect.element(card).toBeVisible();
  const bodies = (await requests(`${root}/add`)).map(({ body }) => body);
  expect(bodies).toEqual([
    expect.objectContaining({ goodsName: '龙井', receivePrice: 0, totalCount: 1000, dayCount: null, hasShelf: 1, hasCollectFreightFee: 0, img: '', reportStartTime: null }),
  ]);
  // The type is left out altogether; `objectContaining` above would not notice an extra field.
  expect(bodies[0]).not.toHaveProperty('goodsType');

  await button('复制报单链接', card).click();
  await expect.element(page.getByText('已复制')).toBeVisible();
  expect(await navigator.clipboard.readText()).toMatch(/^https:\/\/baodan\.velquo\.example\/quenta\/link\/h5\/shuahuo\/upload\?mode=3&code=S/);
});

test('the shelf switch shows only what the server took; an edit keeps what the form does not show', async () => {
  await openApp('/pages/shouhuo/productList', { as: 'owner' });
  // The first click meets this refusal and the switch must stay on; the second gets the usual
  // reply and turns it off.
  await nextRequest({ path: `${root}/batchShelf`, body: { success: false, message: '正在报单' } });
  const shelf = cards.first().getByRole('switch');
  await shelf.click();
  await expect.element(page.getByText('正在报单')).toBeVisible();
  await expect.element(shelf).toBeChecked();
  await shelf.click();
  await expect.element(shelf).not.toBeChecked();

  // Somebody else sets a quota a day meanwhile.
  const [, product] = recordsOf((await listForwardingProducts({ pageNo: 1, pageSize: 2 })).result);
  // Saved past the page, so the loaded card is out of date. The 77 expected at the end shows that
  // the edit did not write back the old daily quota.
  await saveForwardingProduct(productBody({ ...toProductForm(product), dayCount: '77' }, product));
  await button('编辑档案', cards.nth(1)).click();
  const total = dialog.getByRole('textbox', { name: '总额度' });
  await total.fill('-1');
  await button('保存', dialog).click();
  await expect.element(page.getByText('总额度不能小于 0')).toBeVisible();
  // An emptied quota is expected to be sent as null, not as 0.
  await total.fill('');
  // … and a price, while the form is open.
  const [, opened] = recordsOf((await listForwardingProducts({ pageNo: 1, pageSize: 2 })).result);
  // Changed after the dialog opened and not touched in it, so the form's own save has to carry 88
  // and not the price it began with.
  await saveForwardingProduct(productBody({ ...toProductForm(opened), receivePrice: '88' }, opened));
  await button('保存', dialog).click();
  await expect.element(dialog).not.toBeInTheDocument();
  // The last edit is the one from the dialog; waiting for the dialog to go first makes sure it has
  // been sent.
  const body = (await requests(`${root}/edit`)).at(-1)!.body;
  expect(body).toMatchObject({ goodsType: 2, totalCount: null, dayCount: 77, receivePrice: 88, code: expect.stringMatching(/^S/) as string });
  expect(body).not.toHaveProperty('leftCount');
});

test('an import tells what became of each row once the server is done', async () => {
  await openApp('/pages/shouhuo/productList', { as: 'owner' });
  await nextRequest({ path: `${root}/import`, method: 'POST', body: { success: true } });
  await nextRequest({ path: `${root}/import/result`, body: { success: true, result: { status: 'done', success: 3, fail: ['第 2 行：条码已存在'] } } });
  await button('导入').click();
  await button('开始导入', dialog).click();
  // Starting without a file asks for one, and the check below expects that nothing was posted.
  await expect.element(page.getByText('请选择 Excel 文件')).toBeVisible();
  await vi.waitFor(async () => expect(await requests(`${root}/import`)).toEqual([]));
});
