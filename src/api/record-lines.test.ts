/*
 * Checks how the items of a waybill record become display lines. The first tests cover merging and
 * order of plain goods; the later ones add scheme snapshots, where components turn into sets and
 * only what is left over keeps a line of its own. Scheme lines come before the other goods, so the
 * tests read them at index 0.
 */
import { expect, test } from 'vitest';
import { buildRecordLines, type RecordLine } from './record-lines';
import type { SchemeSnapshot, WarehouseBarcodeItem } from './warehouse';

const item = (barcode: string, count: number, more: WarehouseBarcodeItem = {}): WarehouseBarcodeItem => ({ barcode, goodsName: `goods ${barcode}`, count, ...more });
/**
 * Takes unknown items so that a test can pass malformed ones, and leaves directProblems unset.
 */
const library = (items: readonly unknown[], schemeSnapshots: readonly SchemeSnapshot[] = []) =>
  buildRecordLines({ items: items as WarehouseBarcodeItem[], schemeSnapshots }, { library: true, numbersFirst: true });
const short = (lines: readonly RecordLine[]): string[] => lines.map(({ goodsName, count }) => `${goodsName} ${count}`);

test('goods in another letter case or with blanks are the same; what has no barcode stays by itself', () => {
  // The counts 1, 2 and 1 add up to 4 under the first name, and the repeated remark is added once.
  // null and 'x' are skipped.
  const lines = library([item('ab 1', 1, { remark: '少货' }), null, 'x', item('', 4), item('AB1', 2, { remark: '破损', isProblem: 1 }), item('ab1', 1, { remark: '破损' })]);
  expect(short(lines)).toEqual(['goods ab 1 4', 'goods  4']);
  expect(lines[0]).toMatchObject({ remark: '少货；破损', isProblem: true });
});

test('products are known by their ids; the card lists whole numbers first', () => {
  const items = [
    { productId: 'x7', productName: '丙', barcode: '1', count: 1 },
    { productId: '15', productName: '乙', barcode: '1', count: 1 },
    { productId: 3, productName: '甲', barcode: '1', count: 1 },
    { productId: 15, count: 2 },
  ];
  // The shared barcode merges nothing here, as the product id is the key. The nameless second 15
  // adds its 2 pieces to 乙.
  expect(short(buildRecordLines({ items }, { library: false, numbersFirst: true }))).toEqual(['甲 1', '乙 3', '丙 1']);
  expect(short(buildRecordLines({ items }, { library: false }))).toEqual(['丙 1', '乙 3', '甲 1']);
});

/**
 * Without actualQty the snapshot counts nothing itself, and the pieces are taken from the lines.
 */
const part = (componentBarcode: string, requiredQty: number, actualQty?: number) => ({ componentBarcode, componentGoodsName: componentBarcode, requiredQty, actualQty });

// The piece under the scheme's own code is one whole set, so two remain to be made. They need 4 A
// and 2 B; 3 A make only one, hence 2 complete and A short by 1. The total is 3 + 2 + 1 = 6.
test('three sets, one of them packed: one of the others lacks a piece', () => {
  const lines = library(
    [item('S', 1, { goodsName: '礼盒' }), item('A', 3), item('B', 2), item('C', 5)],
    [{ schemeBarcode: 's', schemeGoodsName: '礼盒', schemeQty: 3, items: [part('A', 2), part('B', 1)] }],
  );
  expect(short(lines)).toEqual(['礼盒 6', 'goods C 5']);
  expect(lines[0]!.scheme).toEqual({
    schemeQty: 3,
    partial: true,
    hasSurplus: false,
    ungrouped: false,
    groupSplitText: '2 组完整 · 1 组缺件',
    composition: 'A × 3、B × 2、礼盒（直接方案码） × 1',
    shortageText: 'A 缺 1',
    surplusText: '',
  });
});

// Once A has an actualQty, B without one counts as 0, whatever its line says. With no sets planned
// there is nothing to compare, so no shortage or surplus is told. A code that is also a
// component's counts as the component, not as a packed set, or its pieces would count twice.
test.each<[string, SchemeSnapshot, readonly WarehouseBarcodeItem[], object]>([
  [
    'one counted component makes all of them counted',
    { schemeQty: 1, items: [part('A', 1, 2), part('B', 1)] },
    [item('A', 9), item('B', 9)],
    { groupSplitText: '0 组完整 · 1 组缺件', shortageText: 'B 缺 1', surplusText: 'A 多 1' },
  ],
  [
    'pieces without sets',
    { schemeQty: 0, items: [part('A', 2)] },
    [item('A', 3)],
    { ungrouped: true, groupSplitText: '', shortageText: '', surplusText: '' },
  ],
  [
    'the code of the scheme is also that of a component',
    { schemeBarcode: 'A', schemeQty: 2, items: [part('A', 1)] },
    [item('A', 2)],
    { groupSplitText: '2 组完整', composition: 'A × 2' },
  ],
  ['nothing at all has come', { schemeQty: 2, items: [] }, [], { groupSplitText: '0 组完整 · 2 组缺件' }],
])('%s', (_, snapshot, items, scheme) => {
  expect(library(items, [snapshot])[0]!.scheme).toMatchObject(scheme);
});

// The two A items merge to 5; the scheme holds 2 of them, so 3 stay. B comes to 0 and loses its
// line.
test('pieces that a scheme leaves over stand beside it', () => {
  const snapshots = [{ schemeGoodsName: '礼盒', schemeQty: 1, items: [part('A', 2, 2), part('B', 1, 1)] }];
  expect(short(library([item('A', 2), item('B', 1), item('A', 3)], snapshots))).toEqual(['礼盒 3', 'goods A 3']);
});

test('a problem of a component marks its scheme; one of a packed set only where that is asked for', () => {
  const problem = { isProblem: 1, remark: '破损' };
  const snapshots = [{ schemeBarcode: 'S', schemeQty: 1, items: [part('A', 1)] }];
  expect(library([item('A', 1, problem)], snapshots)).toMatchObject([{ isProblem: true, remark: '破损' }]);
  // Only the packed set has come, so the problem sits on a direct line and no component carries
  // it.
  const packed = { items: [item('S', 1, problem)], schemeSnapshots: snapshots };
  expect(buildRecordLines(packed, { library: true })).toMatchObject([{ isProblem: false, remark: '' }]);
  expect(buildRecordLines(packed, { library: true, directProblems: true })).toMatchObject([{ isProblem: true, remark: '破损' }]);
});
