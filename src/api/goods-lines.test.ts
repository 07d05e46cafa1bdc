/*
 * Takes stored records through linesOf into editable lines and back through contentOf, and expects
 * the same pieces and sets to come out. linesOf shares the stored pieces out among scheme
 * components and single goods, so the cases vary who may claim a piece. The last two tests cover
 * notes and product ids, and edits by hand.
 */
import { expect, test } from 'vitest';
import { contentOf, linesOf, newScheme, setPieces, setSets } from './goods-lines';
import type { SchemeSnapshot, WarehouseBarcodeItem } from './warehouse';

/**
 * Two sets by default: 2 × 2 pieces of the first component and 2 × 1 of the second.
 */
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

/**
 * Summed by goods, because one stored line may come back as two: 7 pieces as 4 in a component and
 * 3 as single goods.
 */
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
  ['one scheme twice, some of its sets under its code', [...both, ...both, part('FA7', 3, { schemeGoodsId: null })], [snapshot({ schemeQty: 5 }), snapshot()]],
  ['two schemes that share a component', [...both, part('6900000000001', 2, { schemeGoodsId: '8' })], [
    snapshot(),
    { goodsId: '8', schemeBarcode: 'FA8', schemeQty: 1, items: [{ componentBarcode: '6900000000001', requiredQty: 2, actualQty: 2 }] },
  ]],
  ['products', [{ productId: '90071992547409931', productName: '牙刷', barcode: '', count: 2 }], []],
])('a record saved as it was loaded holds the same pieces and sets: %s', (_, items, schemeSnapshots) => {
  const saved = contentOf(linesOf({ items, schemeSnapshots }));
  expect(pieces(saved.details)).toEqual(pieces(items));
  // With 3 sets under the scheme's code, the components make 2 and 5 is written again. Of a scheme
  // held twice only the first gets those 3.
  expect(saved.schemeSnapshots.map(({ schemeQty }) => schemeQty)).toEqual(schemeSnapshots.map(({ schemeQty }) => schemeQty));
  // And once more, from what has been written.
  expect(pieces(contentOf(linesOf({ items: saved.details, schemeSnapshots: saved.schemeSnapshots })).details)).toEqual(pieces(items));
});

test('product lines keep their product, and notes stay with their goods', () => {
  // The product id is larger than a number can hold exactly, so it has to stay text.
  const items = [
    { productId: '90071992547409931', productName: '牙刷', count: 1 },
    part('6900000000001', 0, { isProblem: 1, remark: '少货', shortageEvidence: 'temp/a.jpg,temp/b.jpg' }),
  ];
  const { details } = contentOf(linesOf({ items, schemeSnapshots: [snapshot({}, [0, 0])] }));
  // The second component has neither pieces nor notes and gets no line; components come before
  // single goods.
  expect(details).toMatchObject([
    { barcode: '6900000000001', count: 0, isProblem: 1, remark: '少货', shortageEvidence: 'temp/a.jpg,temp/b.jpg', autoRemark: '方案组成未到货，记录为0' },
    { productId: '90071992547409931', productName: '牙刷' },
  ]);
});

test('sets are written as the components make them up', () => {
  const schemeItems = [{ componentBarcode: '6900000000001', requiredQty: 2 }, { componentBarcode: '6900000000002' }];
  const scheme = newScheme({ goodsId: 7, barcode: '6999999999999', goodsName: '礼盒', schemeItems }, 1);
  setSets(scheme, '3');
  setPieces(scheme.items[0]!, 5);
  // Three sets gave 6 and 3 pieces. Typing 5 leaves enough for only 2 sets, as each needs 2 of the
  // first.
  expect(contentOf({ schemes: [scheme], singles: [] })).toMatchObject({ count: 8, schemeSnapshots: [{ schemeQty: 2, items: [{ actualQty: 5, manualAdjusted: 1 }, { actualQty: 3, manualAdjusted: 0 }] }] });
});
