/*
 * Replays two people editing one stored parcel and checks what is left after both have saved. Each
 * change is made on editable lines, which are turned back into a written parcel and laid over the
 * record as it stands by then. The result is flattened to one line of text, so that counts,
 * remarks, shortages, sets and the order of rows are compared at once.
 */
import { expect, test } from 'vitest';
import { contentOf, linesOf, newSingle, setPieces, setSets, type GoodsLines } from './goods-lines';
import { layParcelChanges, type WrittenParcel } from './parcel-changes';
import type { WarehouseRecord } from './warehouse';

/**
 * Pens allow 3 / 1 = 3 sets and pads 4 / 2 = 2, so the pieces make up 2 sets while the snapshot
 * says 1; an untouched scheme has to keep that 1.
 */
const stored: WarehouseRecord = {
  id: '5',
  barcode: 'SF1',
  userId: '3',
  items: [
    { barcode: 'pen', count: 3, schemeGoodsId: '7' },
    { barcode: 'pad', count: 4, schemeGoodsId: '7' },
    // Twice the same goods, as servers may hold it.
    { barcode: 'cup', count: 1 },
    { barcode: 'cup', count: 1 },
    { barcode: 'soap', count: 2 },
  ],
  // The pieces make up more sets than were made of them.
  schemeSnapshots: [
    { goodsId: '7', schemeQty: 1, items: [{ componentBarcode: 'pen', requiredQty: 1, actualQty: 3 }, { componentBarcode: 'pad', requiredQty: 2, actualQty: 4 }] },
  ],
};

/**
 * Changes the lines in place. What it returns is ignored, so short arrows that end in `push` or an
 * assignment fit too.
 */
type Change = (lines: GoodsLines) => void;
function written(change: Change, record = stored): WrittenParcel {
  const lines = linesOf(record);
  change(lines);
  return { barcode: 'SF1', userId: '3', ...contentOf(lines) };
}
/**
 * Finds only goods outside a scheme; pens and pads are reached through `schemes`. An unknown name
 * gives undefined, and the change that uses it throws.
 */
const single = ({ singles }: GoodsLines, name: string) => singles.find(({ barcode }) => barcode === name)!;

/**
 * Count, remark, then shortage: "soap 0!-1" is no piece, the remark "!" and one missing. A
 * shortage of 0 isn't shown.
 */
const textOf = ({ items, schemeSnapshots }: WarehouseRecord): string =>
  [...items!.map(({ barcode, count, remarkText, shortageCount }) => `${barcode} ${count}${remarkText ?? ''}${shortageCount ? `-${shortageCount}` : ''}`), ...schemeSnapshots!.map(({ schemeQty }) => `${schemeQty} sets`)].join(', ');

/** As the parcel stands after somebody who had opened it as it was first has saved his change. */
function saved(change: Change, record: WarehouseRecord, first = stored): WarehouseRecord {
  // The same parcel is written twice, with and without the change; the difference between the two
  // is what this person has touched.
  const { details: items, ...whole } = layParcelChanges(written(change, first), written(() => {}, first), record);
  return { ...record, ...whole, items };
}

// For pieces beside new sets, theirs makes 4 sets of pen 4 and pad 8, then mine lays pen 2 over
// them: pens now allow 2 sets and pads 4, so 2 remain.
test.each<[string, Change, Change, string]>([
  ['nothing at all', () => {}, () => {}, 'pen 3, pad 4, cup 1, cup 1, soap 2, 1 sets'],
  ['a remark beside new pieces', (mine) => (single(mine, 'cup').remarkText = '!'), (theirs) => (single(theirs, 'cup').count = 7), 'pen 3, pad 4, cup 7!, soap 2, 1 sets'],
  ['the same pieces: the later one is right', (mine) => (single(mine, 'cup').count = 5), (theirs) => (single(theirs, 'cup').count = 7), 'pen 3, pad 4, cup 5, soap 2, 1 sets'],
  ['goods that each of them adds', (mine) => mine.singles.push(newSingle('tea', '', 1)), (theirs) => theirs.singles.push(newSingle('jam', '', 2)), 'pen 3, pad 4, cup 2, soap 2, jam 2, tea 1, 1 sets'],
  ['goods that each of them takes away', (mine) => mine.singles.pop(), (theirs) => theirs.singles.shift(), 'pen 3, pad 4, 1 sets'],
  ['a remark on a component beside new sets', (mine) => (mine.schemes[0]!.items[1]!.remarkText = '!'), (theirs) => setSets(theirs.schemes[0]!, 4), 'pen 4, pad 8!, cup 2, soap 2, 4 sets'],
  ['pieces of a component beside new sets', (mine) => setPieces(mine.schemes[0]!.items[0]!, 2), (theirs) => setSets(theirs.schemes[0]!, 4), 'pen 2, pad 8, cup 2, soap 2, 2 sets'],
  ['a scheme that is gone', (mine) => (mine.schemes = []), (theirs) => (single(theirs, 'soap').count = 3), 'cup 2, soap 3'],
])('two people change one parcel: %s', (_, mine, theirs, expected) => {
  // Theirs is saved first, yet mine still starts from `stored`, as if both had opened the parcel
  // at the same time.
  expect(textOf(saved(mine, saved(theirs, stored)))).toBe(expected);
});

// Both schemes have goods id 7, so the id alone can't tell which one a change belongs to.
test.each<[string, Change, Change, string]>([
  ['nothing', () => {}, () => {}, 'pen 6, pad 6, pen 12, pad 12late, tea 0, jam 0later, soap 2-1, 6 sets, 12 sets'],
  ['one of them, beside the other', ({ schemes }) => setSets(schemes[1]!, 1), ({ schemes }) => setSets(schemes[0]!, 2), 'pen 2, pad 2, pen 1, pad 1late, tea 0, jam 0later, soap 2-1, 2 sets, 1 sets'],
  ['one of them, the other is taken away', ({ schemes }) => setSets(schemes[1]!, 1), ({ schemes }) => schemes.shift(), 'pen 1, pad 1late, tea 0, jam 0later, soap 2-1, 1 sets'],
  ['one of them is taken away', ({ schemes }) => schemes.shift(), () => {}, 'pen 12, pad 12late, tea 0, jam 0later, soap 2-1, 12 sets'],
  ['what has come after all', (mine) => (single(mine, 'tea').count = 1), () => {}, 'pen 6, pad 6, pen 12, pad 12late, tea 1, jam 0later, soap 2-1, 6 sets, 12 sets'],
  ['goods that have not come either, with a note', (mine) => Object.assign(single(mine, 'soap'), { count: 0, remarkText: '!' }), () => {}, 'pen 6, pad 6, pen 12, pad 12late, tea 0, jam 0later, soap 0!-1, 6 sets, 12 sets'],
  ['a note beside missing pieces', (mine) => (single(mine, 'soap').remarkText = '!'), () => {}, 'pen 6, pad 6, pen 12, pad 12late, tea 0, jam 0later, soap 2!-1, 6 sets, 12 sets'],
])('a parcel that holds one scheme twice, and goods that have not come: %s', (_, mine, theirs, expected) => {
  // The remark goes on the pad alone; "late" thus shows in the result which of the two schemes a
  // row came from.
  const set = (count: number, remarkText = '') => [{ barcode: 'pen', schemeGoodsId: '7', count }, { barcode: 'pad', schemeGoodsId: '7', count, remarkText }];
  const snapshot = (schemeQty: number) => ({ goodsId: '7', schemeQty, items: ['pen', 'pad'].map((componentBarcode) => ({ componentBarcode, requiredQty: 1, actualQty: schemeQty })) });
  const items = [...set(6), ...set(12, 'late'), { barcode: 'tea', count: 0 }, { barcode: 'jam', count: 0, remarkText: 'later' }, { barcode: 'soap', count: 2, shortageCount: 1 }];
  const twice: WarehouseRecord = { ...stored, items, schemeSnapshots: [snapshot(6), snapshot(12)] };
  // `twice` is also passed as the opened state; by default the changes would be made on `stored`,
  // another parcel.
  expect(textOf(saved(mine, saved(theirs, twice, twice), twice))).toBe(expected);
});
