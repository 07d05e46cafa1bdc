/*
 * Checks how the progress of orders is merged over parcels and turned into shortages, scheme cards
 * and a caption. Shortage cases go through mergeTrafficDetails first, as kitShortageRows works on
 * its summary. Their expected rows give barcode, required, scanned and missing pieces.
 */
import { describe, expect, test } from 'vitest';
import { kitMatchCaption, kitSchemeCards, kitShortageRows, mergeTrafficDetails, type RelatedOrderProgress, type SchemeProgress } from './kit-match';

const part = (componentBarcode: string, requiredQty: number | null, scannedQty: number | null): SchemeProgress => ({
  componentBarcode,
  componentGoodsName: `名${componentBarcode}`,
  requiredQty,
  scannedQty,
});
/**
 * The 9 per set must have no effect: sets that came whole are measured against the sets wanted.
 */
const whole = (scannedQty: number): SchemeProgress => ({ ...part('set', 9, scannedQty), itemType: 'DIRECT_GROUP' });
/**
 * Random ids keep the orders of one case apart, since merging keeps a single order for each id.
 */
const order = (expectedGroups: number | null, ...schemeItems: SchemeProgress[]): RelatedOrderProgress => ({ orderId: Math.random(), expectedGroups, schemeItems });

test.each<[string, RelatedOrderProgress[], [barcode: string, required: number, scanned: number, shortage: number][]]>([
  ['parts for all sets', [order(3, part('a', 2, 4), part('b', 1, 3))], [['a', 6, 4, 2]]],
  ['sets that came whole leave fewer to be made of parts', [order(3, part('a', 2, 1), whole(2))], [['a', 2, 1, 1]]],
  ['more whole sets than wanted', [order(3, part('a', 2, 0), whole(5))], []],
  ['goods that come only whole', [order(3, whole(1))], [['set', 3, 1, 2]]],
  ['parts that nobody counts, or none of them', [order(3, { ...part('a', 2, 0), itemType: 'IGNORE' }, part('b', 0, 0), part('c', null, null))], []],
  ['several orders want the same part', [order(1, part('a', 2, 0)), order(2, part('b', 1, 0), part('a', 1, 1))], [['a', 4, 1, 3], ['b', 2, 0, 2]]],
  ['one order has plenty, the other nothing', [order(1, part('a', 2, 9)), order(1, part('a', 2, 0))], [['a', 2, 0, 2]]],
  ['an order without sets', [order(null, part('a', 2, 0)), { orderId: 1 }], []],
])('missing: %s', (_, relatedOrders, expected) => {
  // With 3 sets wanted and 2 come whole, one is left to make: 2 pieces needed, 1 scanned, 1
  // missing. Each order is reckoned alone, so 9 pieces in one do not cover the 2 that another
  // lacks.
  const rows = kitShortageRows(mergeTrafficDetails([{ relatedOrders }])!);
  expect(rows.map(({ barcode, required, scanned, shortage }) => [barcode, required, scanned, shortage])).toEqual(expected);
});

describe('several parcels', () => {
  test('goods add up, an order counts once', () => {
    const shared = { orderId: '7', productId: 1, expectedGroups: 2, actualGroups: 1 };
    const merged = mergeTrafficDetails([
      { warehouseItems: [{ barcode: 'a', goodsName: '甲', count: 2 }, { key: 'k', barcode: 'b', count: '1' }], relatedOrders: [shared] },
      { warehouseItems: null, relatedOrders: null },
      { warehouseItems: [{ key: 'k', barcode: 'c' }, { barcode: 'a', goodsName: '甲', count: 3 }], relatedOrders: [{ ...shared, orderId: 7 }, { orderId: 8, productId: '1', actualGroups: 1 }] },
    ])!;
    // Ids '7' and 7 are one order, so its 2 wanted sets count once; order 8 adds one complete set
    // and no wanted ones.
    expect(merged).toMatchObject({ expectedGroups: 2, actualGroups: 2 });
    // The key 'k' joins two goods: the first one's barcode stays, and the missing count adds 0.
    expect(merged.warehouseItems).toEqual([{ barcode: 'a', goodsName: '甲', count: 5 }, { barcode: 'b', goodsName: '', count: 1 }]);
    expect(merged.relatedOrders).toHaveLength(2);
    // Product 1 and '1' are the same, so only the first order gives a card.
    expect(kitSchemeCards(merged)).toEqual([shared]);
  });

  // Only an empty list gives undefined; a parcel with null lists still yields a summary.
  test('nothing known is no summary', () => expect(mergeTrafficDetails([])).toBeUndefined());
});

test.each([
  [0, 0, '未配置方案组数'],
  [2, 1, '当前入库仅可合并 1 组，还差 1 组'],
  [2, 2, '已满足要求，入库可合并 2 组'],
])('%i sets wanted, %i there', (expectedGroups, actualGroups, text) => {
  expect(kitMatchCaption({ expectedGroups, actualGroups, warehouseItems: [], relatedOrders: [] })).toBe(text);
});
