/*
 * Checks the logic behind the edit form as plain functions, with no page mounted: what a typed
 * price keeps, which fault is told, what is sent for saving, how the detail text follows the
 * components and how found goods are ranked. Scheme cases start from one stored item turned into a
 * form and override single fields, so a result can be traced to the field that differs. The
 * permission lists outlive a test, so the one that fills them has to empty them again.
 */
import { expect, test } from 'vitest';
import { setAllPermissionList, setPermissionList } from '@/utils/session';
import { componentOption, filterComponentOptions, rankComponentOptions } from './component-search';
import { goodsFault, goodsForm, goodsItem, newSchemeRow, sanitizePriceInput, type GoodsForm, type SchemeFormRow } from './form';
import { refreshSchemeDetailText, schemeTotal, subtotalText } from './scheme';

const milk = { componentGoodsId: 7, componentGoodsName: '牛奶', componentBarcode: '690', requiredQty: 2, unitPrice: 0.1 };
const byHand = (values: Partial<SchemeFormRow>) =>
  newSchemeRow({ inputMode: true, componentGoodsName: '杯子', componentBarcode: '691', ...values });

/**
 * Without rows the form keeps the stored component as goodsForm converts it; with rows they
 * replace it, because the later spread wins.
 */
const scheme = (...rows: SchemeFormRow[]): GoodsForm => ({
  ...goodsForm({ goodsName: '早餐', barcode: 'FA1', goodsType: '2', schemeItems: [milk] }),
  ...(rows.length > 0 && { schemeItems: rows }),
});

test.each([
  ['12.3456', '12.345'],
  ['1.2.3', '1.23'],
  ['-5元', '5'],
  ['7.', '7.'],
  ['.5', '.5'],
])('a typed price %s is kept as %s', (typed, kept) => {
  expect(sanitizePriceInput(typed)).toBe(kept);
});

const picked = (values: Partial<SchemeFormRow> = {}) => newSchemeRow({ ...milk, unitPrice: '0.1', ...values });

// The form-wide checks run first, then each row, then duplicates. A quantity of 0.5 fails because
// only its whole part, 0, counts. Ids 7 and '7' give the same key, id:7, while a picked row and a
// typed one with barcode 690 give different keys and may stand together.
test.each<[string | undefined, GoodsForm]>([
  [undefined, scheme()],
  ['请输入商品名称', goodsForm({ goodsName: ' ', barcode: '1' })],
  ['请输入商品条码', goodsForm({ goodsName: '牛奶' })],
  ['请输入正确的单品单价', { ...goodsForm({ goodsName: '牛奶', barcode: '1' }), unitPrice: '.' }],
  ['方案商品至少需要配置一个组成单品', { ...scheme(), schemeItems: [] }],
  ['手动新增组成单品时，商品名称和商品条码必填', scheme(byHand({ componentGoodsName: ' ' }))],
  // Stored without its goods: it has a name, but stands for nothing.
  ['请选择每个方案组成商品', scheme(picked({ componentGoodsId: null }))],
  ['每组数量必须大于 0', scheme(picked({ requiredQty: '0.5' }))],
  ['组成单品单价不能小于 0', scheme(picked({ unitPrice: '.' }))],
  // Row by row: the first wrong row speaks.
  ['每组数量必须大于 0', scheme(picked({ requiredQty: '' }), byHand({ componentBarcode: '' }))],
  ['方案组成商品不能重复', scheme(picked(), picked({ componentGoodsId: '7' }))],
  ['方案组成商品不能重复', scheme(byHand({}), byHand({ componentBarcode: ' 691 ' }))],
  [undefined, scheme(picked(), byHand({ componentBarcode: '690' }))],
])('%s', (fault, form) => {
  expect(goodsFault(form)).toBe(fault);
});

// The typed 2.5 is sent as 2, which is why the first row can be compared with the stored
// component. The item's own unitPrice is left out for a scheme and appears, as null, once the type
// is 1.
test('a scheme sends whole pieces and its components in order; as a single goods it keeps them to itself', () => {
  const form = scheme(picked({ requiredQty: '2.5' }), byHand({ componentGoodsName: ' 杯子 ' }));
  expect(goodsItem(form)).toEqual({
    goodsName: '早餐',
    barcode: 'FA1',
    goodsType: 2,
    detail: '',
    schemeItems: [
      { ...milk, sortNo: 1, enabled: 1 },
      { componentGoodsId: null, componentGoodsName: '杯子', componentBarcode: '691', requiredQty: 1, unitPrice: null, sortNo: 2, enabled: 1 },
    ],
  });
  form.goodsType = 1;
  expect(goodsItem(form)).toMatchObject({ goodsType: 1, schemeItems: [], unitPrice: null });
});

// The column right is in the list of all rights but not among the user's own, so the column counts
// as hidden. The item's price is then left out, not sent as null, while component prices go back
// with their rows.
test('prices that the user may not see stay as they are', () => {
  setPermissionList(['goodsLibrary:edit']);
  setAllPermissionList(['goodsLibrary:edit', 'goodsLibraryColumn:unitPrice']);
  expect(goodsItem(goodsForm({ goodsName: '牛奶', barcode: '1', unitPrice: 3 }))).not.toHaveProperty('unitPrice');
  expect(goodsItem(scheme()).schemeItems![0]).toMatchObject({ unitPrice: 0.1 });
  setPermissionList([]);
  setAllPermissionList([]);
});

test.each([
  ['', '方案组成：牛奶 × 2、杯子 × 1'],
  ['方案组成：旧 × 9、甲 × 1', '方案组成：牛奶 × 2、杯子 × 1'],
  ['方案组成：牛奶两盒', '方案组成：牛奶两盒'],
  ['自己写的', '自己写的'],
])('the detail text %j becomes %j', (detail, text) => {
  // goodsForm starts with an empty generatedDetail, so in these cases the pattern of the text
  // alone decides whether it may be replaced. The row without a name adds nothing to the text.
  const form = { ...scheme(picked(), byHand({}), byHand({ componentGoodsName: '' })), detail };
  refreshSchemeDetailText(form);
  expect(form.detail).toBe(text);
});

// Split at the sign, the first part is 苹果, which has no quantity and fails the pattern. The second
// refresh works only because the first one remembered its text in generatedDetail.
test('a made text follows its components also where a name holds the sign that parts them', () => {
  const form = scheme(picked({ componentGoodsName: '苹果、梨' }));
  refreshSchemeDetailText(form);
  form.schemeItems[0]!.requiredQty = '3';
  refreshSchemeDetailText(form);
  expect(form.detail).toBe('方案组成：苹果、梨 × 3');
});

test('sums of prices are exact, and none is told before all are known', () => {
  const rows = [picked(), picked({ unitPrice: '0.2', requiredQty: '1' })];
  expect(subtotalText(rows[0]!)).toBe('小计 ¥0.2');
  expect(schemeTotal(rows)).toEqual({ text: '¥0.4', pending: false });
  expect(schemeTotal([...rows, picked({ unitPrice: '' })])).toEqual({ text: '未完整定价（已填 2/3）', pending: true });
});

// Goods 5 has the exact barcode, 4 and 6 begin with 12 and keep their order, 3 contains it, and 2
// has a name that begins with it. Goods 1 fits no rank, so its index of -1 picks the last group.
test('found goods: every word counts, the nearest barcode comes first, then the nearest name', () => {
  const options = [
    componentOption(1, '大牛奶 12', '900'),
    componentOption(2, '12 牛奶', ''),
    componentOption(3, '牛奶', '012'),
    componentOption(4, '牛奶', '123'),
    componentOption(5, '牛奶', '12'),
    componentOption(6, '豆浆', '120'),
  ];
  const found = rankComponentOptions(filterComponentOptions(options, ' 12 '), ' 12 ');
  expect(found.map(({ id }) => id)).toEqual([5, 4, 6, 3, 2, 1]);
  expect(filterComponentOptions(options, '牛奶 12').map(({ id }) => id)).toEqual([1, 2, 3, 4, 5]);
});
