/*
 * Checks the rules for counting and filling on plain line objects, without a page or a server. The
 * counting cases run codes through countIntoLines one after another and compare the piece counts,
 * so they also show how the set of counted keys steers the next piece. The other tests cover
 * scanner output that repeats itself and the lines and texts that come from what orders lack.
 */
import { expect, test } from 'vitest';
import { newScheme, newSingle, type GoodsLines } from '@/api/goods-lines';
import type { MatchPreview } from '@/api/warehouse';
import { fillShortage } from './auto-fill';
import { collapseRepeatedOutput, countIntoLines } from './count-into-lines';

/**
 * The second component names no quantity and counts as one for each set, so box(3) starts with 6
 * and 3 pieces.
 */
const box = (sets: number) =>
  newScheme(
    { goodsId: 7, barcode: '6999999999999', goodsName: '礼盒', schemeItems: [{ componentBarcode: '6900000000001', requiredQty: 2 }, { componentBarcode: '6900000000002' }] },
    sets,
  );

// The counts stand for the two components and then the single line, which start at 6, 3 and 5. In
// the last case the component goes from 6 to 7, then the set adds 2 and 1, which gives 9 and 4.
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
  // The key is added after the piece was counted, as in the counting dialog; added before, the
  // first piece would not start its line anew.
  for (const code of codes) counted.add(countIntoLines(lines, code, { counted, isModifying })!.key);
  expect([...lines.schemes[0]!.items, ...lines.singles].map(({ count }) => count)).toEqual(counts);
});

// The last code repeats itself too, but with 10 characters it is below the 16 from which repeats
// are looked for.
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
  // Orders 1 and 2 lack 2 sets each: one scheme line with 4 sets, and 8 pieces at 2 for each set.
  // Order 3 brings the single line.
  expect(lines).toMatchObject({ schemes: [{ sets: 4, items: [{ count: 8 }] }], singles: [{ barcode: '6900000000003', count: 2 }] });
  expect(fillShortage({ schemes: [], singles: [] }, preview, progress.map((one) => ({ ...one, actualGroups: 3 })))).toBe('关联订单已齐套，无需补齐');
  expect(fillShortage({ schemes: [], singles: [] }, preview, [])).toBe('未取到订单入库进度，请手动添加商品');
});
