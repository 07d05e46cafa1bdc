import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { freshPhone, nextRequest, openApp, requests, signIn, startAt } from '../../../test/app';
import { holdReply } from '../../../test/hold';
import { scanBarcode } from '@/platform/scan';

vi.mock('@/platform/scan', () => ({ scanBarcode: vi.fn() }));
// `mockResolvedValue` outlasts its test; after the reset a scan gives undefined again, as when the
// user closes the camera.
beforeEach(() => void vi.mocked(scanBarcode).mockReset());

const api = '/quenta/qntGoodsLibrary';
const address = '/pages/goodsLibrary/edit';
const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByRole('textbox', { name, exact: true });
/**
 * The bodies in the order they were sent, refused and aborted requests included.
 */
const saved = async (call: 'add' | 'edit') => (await requests(`${api}/${call}`)).map(({ body }) => body);
const told = (text: string | RegExp) => expect.element(page.getByText(text)).toBeVisible();

/** Goods of the stand-in: a single one and the scheme that begins with it. */
const laptop = { id: 5001, name: '联想小新 Pro 16 2026 款', barcode: '6901234000009' };
const set = { id: 5221, name: `${laptop.name} 组合装` };

test('a taken barcode, a refusal and a failure keep the form; two taps save once', async () => {
  await openApp(address, { as: 'owner' });
  await expect.element(field('商品条码')).toHaveFocus();
  await button('保存').click();
  await told('请输入商品名称');
  await field('商品名称').fill(' 新茶 ');
  await field('商品条码').fill(laptop.barcode);
  await button('保存').click();
  // The owner is looked up before anything is sent, hence no `add` request below.
  await told(`条码 ${laptop.barcode} 已被商品「${laptop.name}」使用`);
  expect(await saved('add')).toEqual([]);

  await field('商品条码').fill('6900000000901');
  // The letter is dropped and the decimals are cut after the third, not rounded: 12.3456 becomes
  // 12.345.
  await field('单品单价').fill('1x2.3456');
  await expect.element(field('单品单价')).toHaveValue('12.345');
  await nextRequest({ path: `${api}/add`, body: { success: false, message: '商品库维护中' } });
  await button('保存').click();
  await told('商品库维护中');
  await nextRequest({ path: `${api}/add`, abort: true });
  await button('保存').click();
  await told('请求失败');
  await expect.element(field('商品名称')).toHaveValue(' 新茶 ');

  // Keeps the first tap's look-up open, so that the second tap and the new barcode both fall into
  // the time of saving.
  const lookUp = holdReply(`${api}/list`);
  await button('保存').dblClick();
  // What is typed while the barcode is looked up has not been checked.
  await field('商品条码').fill(laptop.barcode);
  await lookUp.release();
  await told('添加成功');
  // One body for three requests: the refused, the aborted and the accepted one. The name has lost
  // its blanks, the price is a number, and the barcode is the one that was looked up, not the one
  // typed meanwhile.
  const item = { goodsName: '新茶', barcode: '6900000000901', goodsType: 1, detail: '', img: '', unitPrice: 12.345, schemeItems: [] };
  expect(await saved('add')).toEqual([item, item, item]);
});

test('a scheme from the library, by scanner and by hand', async () => {
  await openApp(address, { as: 'owner' });
  await field('商品名称').fill('早餐');
  await field('商品条码').fill('FA1');
  await page.getByRole('radio', { name: '方案' }).click();
  const add = async (way: string) => {
    await button('＋ 添加').click();
    await page.getByRole('option', { name: way }).click();
  };

  // Nothing chosen: no row stays behind.
  await add('从商品库选择');
  await page.getByRole('dialog', { name: '选择组成单品' }).getByRole('button', { name: '关闭' }).last().click();
  await told('从商品库选、扫码，或手动添加单品');
  await add('从商品库选择');
  await page.getByRole('searchbox').fill('五常 有没有');
  await told('没有找到匹配「五常 有没有」的单品');
  await page.getByRole('searchbox').fill('五常');
  // Waits for the row and takes the first match; one tap on the plus then makes its quantity 2,
  // which the detail text and `requiredQty` show below.
  await page.getByRole('option').first().click();
  await button('增加每组').click();

  // The code has to be set before the tap that scans, and serves for that scan alone.
  const scan = async (code: string, text: string) => {
    vi.mocked(scanBarcode).mockResolvedValueOnce(code);
    await add('扫码添加');
    await told(text);
  };
  // The blank in front is taken off before the search, so the next scan without it counts as the
  // same goods.
  await scan(` ${laptop.barcode}`, `已添加 ${laptop.name}`);
  await scan(laptop.barcode, '该商品已在方案组成里');
  await scan('FA260100', '方案商品不能作为组成单品');
  await scan('6900000000901', '商品库无此条码，已转手动填写，请补充商品名称');
  // Goes to whatever has the focus: the unknown barcode has opened a row by hand with the cursor
  // in its name.
  await userEvent.keyboard('杯子');

  await expect.element(field('商品明细')).toHaveValue(expect.stringMatching(/^方案组成：五常.+ × 2、联想.+ × 1、杯子 × 1$/));
  await button('保存').click();
  await told('添加成功');
  // `sortNo` counts the rows from 1. The row by hand has no goods id but keeps the barcode that
  // was scanned.
  expect(await saved('add')).toMatchObject([
    {
      goodsType: 2,
      schemeItems: [
        { requiredQty: 2, sortNo: 1 },
        { componentGoodsId: laptop.id, componentBarcode: laptop.barcode, sortNo: 2 },
        { componentGoodsId: null, componentGoodsName: '杯子', componentBarcode: '6900000000901', sortNo: 3 },
      ],
    },
  ]);
});

test('another component of a scheme has another price, and the former one brings its own back', async () => {
  await openApp(`${address}?id=${set.id}`, { as: 'owner' });
  const price = field('单价').first();
  // Fits a text that starts with 1 to 9, so an empty price or one of 0 fails.
  const stored = expect.stringMatching(/^[1-9]/) as string;
  const choose = async (text: string) => {
    await page.getByRole('button', { name: /^单品/ }).first().click();
    await page.getByRole('searchbox').fill(text);
    await page.getByRole('option', { name: text }).first().click();
  };
  await expect.element(price).toHaveValue(stored);
  await choose('五常');
  await expect.element(price).toHaveValue('');
  await price.fill('30');
  await choose(laptop.name);
  await expect.element(price).toHaveValue(stored);
  await button('手动填写').first().click();
  await expect.element(price).toHaveValue('');
  await price.fill('5');
  await button('改为选择').first().click();
  await choose('五常');
  // A price typed by hand stays when goods are chosen for the row: 5, not the 30 given to the same
  // goods before.
  await expect.element(price).toHaveValue('5');
});

test('prices that the user may not see go back as they came', async () => {
  freshPhone();
  await signIn('owner');
  const rights = ['goodsLibrary:edit', 'goodsLibraryColumn:unitPrice', 'goodsLibraryColumn:schemeTotalPrice'];
  // `auth` holds the right to edit alone, while `allAuth` also names the two price columns, which
  // this user therefore lacks.
  const result = { auth: rights.slice(0, 1), allAuth: rights };
  await nextRequest({ path: '/sys/permission/getUserPermissionByToken', body: { success: true, result } });
  startAt(`${address}?id=${set.id}`);
  // Waits for the item; before it has come, the checks for missing prices would pass on an empty
  // page.
  await expect.element(field('商品名称')).toHaveValue(set.name);
  await expect.element(field('单价').first()).not.toBeInTheDocument();
  await expect.element(page.getByText('方案总价')).not.toBeInTheDocument();
  await button('保存').click();
  // The stored price is sent although no field showed it. The empty object only asks that there is
  // a second component.
  await vi.waitFor(async () => expect(await saved('edit')).toMatchObject([{ id: String(set.id), schemeItems: [{ unitPrice: 4949.1 }, {}] }]));
});

test('an item that has not come cannot be saved over, and its page closes', async () => {
  freshPhone();
  await signIn('owner');
  await nextRequest({ path: `${api}/detail`, status: 500 });
  // Holds the failing reply, so that the page can be looked at while it loads.
  const reply = holdReply(`${api}/detail`);
  startAt(`${address}?id=${laptop.id}`);
  await expect.element(page.getByText('加载中...')).toBeVisible();
  await expect.element(button('保存')).not.toBeInTheDocument();
  await reply.release();
  await told('加载商品详情失败');
  await expect.element(page.getByRole('heading', { name: '编辑商品' })).not.toBeInTheDocument();
});

// An empty id means new goods, so the clerk is refused for adding there and for editing with 5001.
test.each([
  ['12a', 'owner', '商品参数有误'],
  ['5001', 'clerk', '暂无编辑权限'],
  ['', 'clerk', '暂无新增权限'],
])('id %j for %s: %s', async (id, as, text) => {
  await openApp(`${address}?id=${id}`, { as });
  await told(text);
  await expect.element(page.getByRole('heading', { name: /商品$/ })).not.toBeInTheDocument();
  // Each is turned away before the item is asked for.
  expect(await requests(`${api}/detail`)).toEqual([]);
});

test('a scanned barcode that is taken leads to its owner, or is emptied', async () => {
  // Holds for the scan on opening, started by `scan=1`, and for the one by button after it.
  vi.mocked(scanBarcode).mockResolvedValue(laptop.barcode);
  await openApp(`${address}?scan=1`, { as: 'owner' });
  const question = page.getByRole('alertdialog', { name: '该条码已存在' });
  await expect.element(question).toHaveTextContent(`69 码 ${laptop.barcode} 已存在商品「${laptop.name}」，不能重复新增。是否打开该商品？`);
  await question.getByRole('button', { name: '知道了' }).click();
  await expect.element(field('商品条码')).toHaveValue('');
  await expect.element(field('商品条码')).toHaveFocus();

  await button('扫码').click();
  await question.getByRole('button', { name: '打开商品' }).click();
  await expect.element(field('商品名称')).toHaveValue(laptop.name);

  vi.mocked(scanBarcode).mockResolvedValue('6900000000901');
  await button('扫码').click();
  await told('已识别 69 码');
});
