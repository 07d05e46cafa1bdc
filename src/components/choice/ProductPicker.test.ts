/*
 * Mounts the picker on a small phone page, bound to `form`, with a stubbed server and a mocked
 * scanner. Taps go through the page, while scans are started on `picker`, which holds the
 * component's exposed methods. What was chosen is read back from `form` and from the calls of
 * `change`. The tests share these two, so both are emptied before each one. The server is stubbed
 * before the picker is mounted.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { h, reactive } from 'vue';
import { holdReply } from '../../../test/hold';
import { openPhone, tinyPage } from '../../../test/phone';
import { stubServer, type StubReply } from '../../../test/stub-server';
import { scanBarcode } from '@/platform/scan';
import ProductPicker from './ProductPicker.vue';

// Vitest lifts this above the imports, so the `scanBarcode` imported above is the mock.
vi.mock('@/platform/scan', () => ({ scanBarcode: vi.fn() }));

const form = reactive({ ids: '', names: '' });
const change = vi.fn();
let picker: { open(): void; scanBarcode(): Promise<void> };

function openPicker(options: { multiple?: boolean; groupByBarcode?: boolean } = {}): void {
  openPhone([
    tinyPage('/form', () => () =>
      h(ProductPicker as never, {
        ...options,
        // Vue calls this with the exposed methods on mounting and with null on unmounting.
        ref: (exposed: unknown) => (picker = exposed as typeof picker),
        modelValue: form.ids,
        'onUpdate:modelValue': (ids: string) => (form.ids = ids),
        productName: form.names,
        'onUpdate:productName': (names: string) => (form.names = names),
        onChange: change,
      }),
    ),
  ]);
}

const records = (...rows: object[]): StubReply => ({ body: { success: true, result: { records: rows, total: rows.length } } });
const option = (name: string) => page.getByRole('option', { name });

beforeEach(() => {
  // The object stays the same one, because the picker's render function reads and writes it.
  Object.assign(form, { ids: '', names: '' });
  change.mockReset();
});

const goods = { id: 5001, goodsName: '纯牛奶', barcode: 'ab 12', goodsType: 2, img: 'temp/a.jpg', createTime: '2026-12-01T08:30:15' };

test('goods are chosen by their barcode without blanks and in upper case', async () => {
  stubServer(() => records(goods));
  openPicker({ groupByBarcode: true });
  await page.getByRole('button', { name: '选择产品' }).click();
  await expect.element(option('纯牛奶')).toHaveTextContent('方案 纯牛奶 ab 12 创建 2026-12-01 08:30');
  await option('纯牛奶').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(form).toEqual({ ids: 'AB12', names: '纯牛奶' });
  // The id is the barcode in compact form, here AB12; the record's own id moves to `goodsId`, and
  // `barcode` stays as stored.
  expect(change.mock.calls).toEqual([
    [expect.objectContaining({ id: 'AB12', goodsId: 5001, goodsType: 2, barcode: 'ab 12', buySampleImg: 'temp/a.jpg' })],
  ]);
});

// Code, reply, chosen ids, text shown. A scan must equal the stored barcode but for blanks at its
// ends: " ab 12 " picks the second record, not "ab 123", while AB12 doesn't find "ab 12", although
// that would be its id.
test.each<[string | undefined, StubReply, string, string]>([
  [' ab 12 ', records({ ...goods, barcode: 'ab 123' }, goods), 'AB12', ''],
  ['AB12', records(goods), '', '未找到完全匹配商品'],
  ['ab 12', records(), '', '未找到对应商品'],
  ['ab 12', { body: { success: false, message: '商品库维护中' } }, '', '商品库维护中'],
  ['ab 12', { lost: true }, '', '查找商品失败'],
  ['  ', records(goods), '', '未识别到商品条码'],
  [undefined, records(goods), '', ''],
])('scanned %j', async (code, reply, ids, text) => {
  const calls = stubServer(() => reply);
  vi.mocked(scanBarcode).mockResolvedValue(code);
  openPicker({ groupByBarcode: true });
  await vi.waitUntil(() => picker);
  await picker.scanBarcode();
  expect(form.ids).toBe(ids);
  if (text) await expect.element(page.getByText(text)).toBeVisible();
  // The pattern ends right behind the barcode: outer blanks are cut before the request, the inner
  // one is sent. A scan of nothing or of blanks asks no server.
  if (code?.trim()) expect(calls).toEqual([expect.stringMatching(/qntGoodsLibrary\/list\?.*barcode=(ab%2012|AB12)$/)]);
  else expect(calls).toEqual([]);
});

test('several: takes over what was chosen before, adds and removes', async () => {
  const products = [
    { id: 2, name: '电饭煲' },
    { id: 3, name: '牙刷、牙膏', productCode: 'VP3', barcode: '690', hasCollectFreightFee: 1 },
  ];
  stubServer((call) => (call.includes('barcode') ? records({ id: 4, name: '空调', barcode: '691' }) : records(...products)));
  // Product 1 is not among the records, so its name can only come from the form, and it has to
  // outlast every change.
  Object.assign(form, { ids: '1,2', names: '牛奶、电饭煲' });
  openPicker({ multiple: true });
  await page.getByRole('button', { name: '产品 牛奶、电饭煲' }).click();
  await expect.element(option('电饭煲')).toHaveAttribute('aria-selected', 'true');
  await option('牙刷、牙膏').click();
  await option('电饭煲').click();

  vi.mocked(scanBarcode).mockResolvedValue('691');
  await picker.scanBarcode();
  await picker.scanBarcode();
  await expect.element(option('空调')).toHaveAttribute('aria-selected', 'true');
  expect(form).toEqual({ ids: '1,3,4', names: '牛奶、牙刷、牙膏、空调' });
  // Three changes for four steps: 3 added, 2 removed, 4 added by the first scan. The second scan
  // of 691 neither removes it nor tells anything.
  expect(change).toHaveBeenCalledTimes(3);
  expect(change.mock.lastCall![0].items).toMatchObject([
    { id: '1', name: '牛奶' },
    { id: '3', name: '牙刷、牙膏', productCode: 'VP3', hasCollectFreightFee: 1 },
    { id: '4', barcode: '691' },
  ]);

  await page.getByRole('button', { name: '确定' }).click();
  await expect.element(page.getByRole('button', { name: '产品 牛奶、牙刷、牙膏 等3个' })).toBeVisible();
});

test('a late reply does not show goods of a kind that is no longer asked for', async () => {
  const single = { id: 1, goodsName: '牛奶单提', barcode: '1' };
  stubServer((call) => (call.includes('goodsType=2') ? records(goods) : records(single)));
  openPicker({ groupByBarcode: true });
  const late = holdReply('/quenta/qntGoodsLibrary/pickerList');
  await page.getByRole('button', { name: '选择产品' }).click();
  await late.arrived;
  await page.getByRole('radio', { name: '方案' }).click();
  await expect.element(option('纯牛奶')).toBeVisible();
  await late.release();
  expect(page.getByRole('option').elements()).toHaveLength(1);
  // Either reply has one row, so the count alone would not tell them apart.
  await expect.element(option('纯牛奶')).toBeVisible();

  // What a scan finds nearly takes the list's place.
  vi.mocked(scanBarcode).mockResolvedValue('AB12');
  await picker.scanBarcode();
  await expect.element(option('牛奶单提')).toBeVisible();
  await expect.element(page.getByRole('searchbox')).toHaveValue('AB12');
});
