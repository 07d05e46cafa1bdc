import { expect, test } from 'vitest';
import { contentOf, linesOf, newScheme, newSingle, setPieces, setSets, type GoodsLines } from '@/api/goods-lines';
import type { MatchPreview, SchemeSnapshot, WarehouseBarcodeItem } from '@/api/warehouse';
import { fillShortage } from './auto-fill';
import { collapseRepeatedOutput, countIntoLines } from './count-into-lines';

const snapshot = (more: Partial<SchemeSnapshot> = {}, actual: (number | undefined)[] = [4, 2]): SchemeSnapshot => ({
  goodsId: '7',
  schemeBarcode: 'FA7',
  schemeGoodsName: '礼盒',
  schemeQty: 2,
  items: [
    { componentGoodsId: '1', componentBarcode: '6900000000001', requiredQty: 2, actualQty: actual[0] },
    { componentGoodsId: '2', componentBarcode: '6900000000002', requiredQty: 1, actualQty: actual[1] },
  ],
  ...more,
});
const part = (barcode: string, count: number, more: WarehouseBarcodeItem = {}): WarehouseBarcodeItem => ({ barcode, count, schemeGoodsId: '7', ...more });
const both = [part('6900000000001', 4), part('6900000000002', 2)];

const pieces = (items: readonly WarehouseBarcodeItem[]): Record<string, number> => {
  const sums: Record<string, number> = {};
  for (const { barcode, productId, count } of items) sums[`${barcode}${productId ?? ''}`] = (sums[`${barcode}${productId ?? ''}`] ?? 0) + Number(count);
  return sums;
};

test.each<[string, WarehouseBarcodeItem[], SchemeSnapshot[]]>([
  ['sets alone', both, [snapshot()]],
  ['single pieces of a goods that is a component too', [...both, part('6900000000001', 3, { schemeGoodsId: null })], [snapshot()]],
  ['the same in one stored line', [part('6900000000001', 7), both[1]!], [snapshot()]],
  ['components whose pieces only the lines tell', both, [snapshot({}, [undefined, undefined])]],
  ['sets that came under the scheme code', [...both, part('FA7', 3, { schemeGoodsId: null })], [snapshot({ schemeQty: 5 })]],
  ['two schemes that share a component', [...both, part('6900000000001', 2, { schemeGoodsId: '8' })], [
    snapshot(),
    { goodsId: '8', schemeBarcode: 'FA8', schemeQty: 1, items: [{ componentBarcode: '6900000000001', requiredQty: 2, actualQty: 2 }] },
  ]],
  ['products', [{ productId: '90071992547409931', productName: '牙刷', barcode: '', count: 2 }], []],
])('a record saved as it was loaded holds the same pieces and sets: %s', (_, items, schemeSnapshots) => {
  const saved = contentOf(linesOf({ items, schemeSnapshots }));
  expect(pieces(saved.details)).toEqual(pieces(items));
  expect(saved.schemeSnapshots.map(({ schemeQty }) => schemeQty)).toEqual(schemeSnapshots.map(({ schemeQty }) => schemeQty));
  // And once more, from what has been written.
  expect(pieces(contentOf(linesOf({ items: saved.details, schemeSnapshots: saved.schemeSnapshots })).details)).toEqual(pieces(items));
});

test('product lines keep their product, and notes stay with their goods', () => {
  const items = [
    { productId: '90071992547409931', productName: '牙刷', count: 1 },
    part('6900000000001', 0, { isProblem: 1, remark: '少货', shortageEvidence: 'temp/a.jpg,temp/b.jpg' }),
  ];
  const { details } = contentOf(linesOf({ items, schemeSnapshots: [snapshot({}, [0, 0])] }));
  expect(details).toMatchObject([
    { barcode: '6900000000001', count: 0, isProblem: 1, remark: '少货', shortageEvidence: 'temp/a.jpg,temp/b.jpg', autoRemark: '方案组成未到货，记录为0' },
    { productId: '90071992547409931', productName: '牙刷' },
  ]);
});

const box = (sets: number) =>
  newScheme(
    { goodsId: 7, barcode: '6999999999999', goodsName: '礼盒', schemeItems: [{ componentBarcode: '6900000000001', requiredQty: 2 }, { componentBarcode: '6900000000002' }] },
    sets,
  );

test('sets are written as the components make them up', () => {
  const scheme = box(1);
  setSets(scheme, '3');
  setPieces(scheme.items[0]!, 5);
  expect(contentOf({ schemes: [scheme], singles: [] })).toMatchObject({ count: 8, schemeSnapshots: [{ schemeQty: 2, items: [{ actualQty: 5, manualAdjusted: 1 }, { actualQty: 3, manualAdjusted: 0 }] }] });
});

test.each<[string, boolean, string[], number[]]>([
  ['the first piece starts the line anew', false, ['6900000000003', '6900000000003'], [6, 3, 2]],
  ['a stored record grows', true, ['6900000000003', '6900000000003'], [6, 3, 7]],
  ['a component alone', false, ['6900000000001'], [1, 3, 5]],
  ['a set by its own code', false, ['6999999999999'], [2, 1, 5]],
  ['a set beside a component that was counted', false, ['6900000000001', '6999999999999'], [3, 1, 5]],
  ['a set in a stored record keeps surplus pieces', true, ['6900000000001', '6999999999999'], [9, 4, 5]],
])('counting: %s', (_, isModifying, codes, counts) => {
  const lines: GoodsLines = { schemes: [box(3)], singles: [newSingle('6900000000003', '牙刷', 5)] };
  const counted = new Set<string>();
  for (const code of codes) counted.add(countIntoLines(lines, code, { counted, isModifying })!.key);
  expect([...lines.schemes[0]!.items, ...lines.singles].map(({ count }) => count)).toEqual(counts);
});

test.each([
  ['69000000000016900000000001', '6900000000001'],
  ['12345678901234567890', '1234567890'],
  ['1234512345', '1234512345'],
])('a scanner that repeats itself: %s', (output, code) => expect(collapseRepeatedOutput(output)).toBe(code));

test('what orders lack is filled in once for all of them', () => {
  const order = (orderId: number, more = {}) => ({ orderId, expectedGoodsType: '方案', expectedSchemeName: '礼盒', expectedGoodsBarcode: 'FA7', ...more });
  const preview: MatchPreview = {
    orders: [order(1), order(2), order(3, { expectedGoodsType: '单品', expectedSchemeName: '牙刷', expectedGoodsBarcode: '6900000000003' })],
    schemes: [{ goodsId: 7, schemeBarcode: 'FA7', schemeGoodsName: '礼盒', items: [{ componentBarcode: '6900000000001', requiredQty: 2 }] }],
  };
  const progress = [1, 2, 3].map((orderId) => ({ orderId, expectedGroups: 3, actualGroups: 1 }));
  const lines: GoodsLines = { schemes: [], singles: [] };
  expect(fillShortage(lines, preview, progress)).toBe('已按订单欠缺带入 2 项商品');
  expect(lines).toMatchObject({ schemes: [{ sets: 4, items: [{ count: 8 }] }], singles: [{ barcode: '6900000000003', count: 2 }] });
  expect(fillShortage({ schemes: [], singles: [] }, preview, progress.map((one) => ({ ...one, actualGroups: 3 })))).toBe('关联订单已齐套，无需补齐');
  expect(fillShortage({ schemes: [], singles: [] }, preview, [])).toBe('未取到订单入库进度，请手动添加商品');
});
