/** The goods of one parcel as they are edited: sets of schemes with their components, and single goods. */
import { toImageList, type ImageEntry } from '@/utils/files/image-list';
import { isFlagOn } from '@/utils/format';
import { nonNegative } from '@/utils/numbers';
import { asText } from '@/utils/records';
import { compactCode } from '@/utils/waybill';
import type { PreselectedGoods } from './preselected-goods';
import { joined } from './record-lines';
import { completeGroups, piecesPerSet } from './scheme-lines';
import { idOrNull, type Id } from './values';
import type { ExpectedScheme, SchemeSnapshot, SchemeSnapshotItem, StoredPictures, WarehouseBarcode, WarehouseBarcodeItem } from './warehouse';

export interface LineNotes {
  isProblem: boolean;
  /** Of the problem, as are the next two. */
  remark: string;
  evidence: ImageEntry[];
  shortageCount: number;
  /**
   * Unlike the remark of a problem, this text or its pictures alone are enough for contentOf to
   * write a line that has no pieces.
   */
  remarkText: string;
  remarkImage: ImageEntry[];
}

interface Pieces extends LineNotes {
  barcode: string;
  name: string;
  count: number;
  /** Stands in the stored record though none of it has come: it stays there. */
  readonly isListed?: boolean;
}

export interface ComponentLine extends Pieces {
  componentGoodsId: Id | null;
  /**
   * Has gone through piecesPerSet, so it can be multiplied by the sets as it is.
   */
  requiredQty: number;
  /** Counted or typed piece by piece: it no longer follows the sets. */
  manualAdjusted: boolean;
}

export interface SingleLine extends Pieces {
  /**
   * Tells lines apart while they are edited; contentOf does not write it.
   */
  readonly key: number;
  /** Where parcels hold products. */
  readonly product?: { readonly productId: Id; readonly productName: string; readonly goodsName: string };
  readonly autoFilled?: boolean;
}

export interface SchemeLine {
  readonly key: number;
  readonly goodsId: Id;
  readonly barcode: string;
  readonly name: string;
  /**
   * Without the sets that came under the scheme's own code. Typing pieces does not change it, and
   * contentOf works the written quantity out from the components instead.
   */
  sets: number;
  items: ComponentLine[];
  readonly autoFilled?: boolean;
}

export interface GoodsLines {
  schemes: SchemeLine[];
  singles: SingleLine[];
}

/**
 * Shared by singles and schemes, so that no two lines made here get the same key.
 */
let lastKey = 0;
/**
 * A function and not a constant: addNotes pushes into the picture lists, so each line needs lists
 * of its own.
 */
export const noNotes = (): LineNotes => ({ isProblem: false, remark: '', evidence: [], shortageCount: 0, remarkText: '', remarkImage: [] });
/** Tells the goods of a parcel apart; empty where nothing does. */
export const goodsKeyOf = ({ schemeGoodsId, productId, barcode, goodsName }: WarehouseBarcodeItem): string =>
  [schemeGoodsId, productId ? `#${productId}` : compactCode(barcode) || goodsName].map(asText).join(' ').trim();
/**
 * Compared as text, so 7 and '7' are the same id; two empty ids never match.
 */
const sameId = (one: unknown, other: unknown): boolean => asText(one) !== '' && asText(one) === asText(other);

/**
 * `more` is spread last and so replaces the empty notes, which is how linesOf hands over stored
 * ones.
 */
export const newSingle = (barcode: string, name: string, count: number, more: Partial<SingleLine> = {}): SingleLine => ({
  ...noNotes(),
  key: ++lastKey,
  barcode,
  name,
  count,
  ...more,
});

type SchemeSource = Pick<PreselectedGoods, 'goodsId' | 'barcode' | 'goodsName'> & {
  readonly schemeItems: readonly Pick<SchemeSnapshotItem, 'componentGoodsId' | 'componentBarcode' | 'componentGoodsName' | 'requiredQty'>[];
};

/**
 * Each component starts with its pieces for one set times the sets: 2 per set and 3 sets give 6.
 * The components keep the order of `schemeItems`, on which linesOf relies when it fills them by
 * index.
 */
export const newScheme = ({ goodsId, barcode, goodsName, schemeItems }: SchemeSource, sets: number, autoFilled = false): SchemeLine => ({
  key: ++lastKey,
  goodsId,
  barcode,
  name: goodsName || '方案',
  sets,
  autoFilled,
  items: schemeItems.map((item) => ({
    ...noNotes(),
    componentGoodsId: item.componentGoodsId ?? null,
    barcode: asText(item.componentBarcode),
    name: asText(item.componentGoodsName),
    requiredQty: piecesPerSet(item.requiredQty),
    count: piecesPerSet(item.requiredQty) * sets,
    manualAdjusted: false,
  })),
});

export const expectedScheme = ({ goodsId, schemeBarcode, schemeGoodsName, productName, items }: ExpectedScheme): SchemeSource => ({
  goodsId,
  barcode: asText(schemeBarcode),
  goodsName: schemeGoodsName || productName || '方案',
  schemeItems: items ?? [],
});

/**
 * Counts every component anew and drops what was typed for single ones, so a setPieces that is
 * meant to last has to come after it.
 */
export function setSets(scheme: SchemeLine, sets: unknown): void {
  scheme.sets = nonNegative(sets);
  for (const item of scheme.items) Object.assign(item, { count: scheme.sets * item.requiredQty, manualAdjusted: false });
}

/**
 * The mark is written with the record and read back by linesOf; the other components and `sets`
 * stay as they are.
 */
export function setPieces(item: ComponentLine, count: unknown): void {
  item.count = nonNegative(count);
  item.manualAdjusted = true;
}

export const findSingle = ({ singles }: GoodsLines, barcode: unknown): SingleLine | undefined =>
  singles.find((line) => compactCode(line.barcode) === compactCode(barcode));
export const findScheme = ({ schemes }: GoodsLines, goodsId: Id): SchemeLine | undefined => schemes.find((scheme) => sameId(scheme.goodsId, goodsId));

/** Sets that came under the scheme's own code stand as single goods, and count as sets all the same. */
function directSets(scheme: SchemeLine, { schemes, singles }: GoodsLines): number {
  // The result is 0 without a code, for a later scheme with the same code, so that its sets are
  // not counted twice, and where a component of any scheme bears the code, since such pieces may
  // be components and not sets.
  const code = compactCode(scheme.barcode);
  const isCode = ({ barcode }: { barcode: string }) => compactCode(barcode) === code;
  // A parcel may hold one scheme twice.
  if (!code || schemes.find(isCode) !== scheme || schemes.some(({ items }) => items.some(isCode))) return 0;
  return singles.filter(isCode).reduce((sum, { count }) => sum + nonNegative(count), 0);
}

/**
 * Takes one text, or a list whose entries are texts or objects with `url` or, failing that,
 * `path`.
 */
const picturesOf = (stored: StoredPictures | undefined): ImageEntry[] =>
  typeof stored === 'string' || !stored ? toImageList(stored as string | undefined) : stored.flatMap((one) => toImageList(typeof one === 'string' ? one : one.url || one.path));

export const notesOf = (item: WarehouseBarcodeItem): LineNotes => {
  // `evidence` is read only where `shortageEvidence` yields no picture; the two are not merged.
  const evidence = picturesOf(item.shortageEvidence);
  return {
    isProblem: isFlagOn(item.isProblem),
    remark: asText(item.remark),
    evidence: evidence.length > 0 ? evidence : picturesOf(item.evidence),
    shortageCount: nonNegative(item.shortageCount),
    remarkText: asText(item.remarkText),
    remarkImage: picturesOf(item.remarkImage),
  };
};

/**
 * Changes `list` in place and skips pictures whose url it already has.
 */
function addPictures(list: ImageEntry[], more: readonly ImageEntry[]): void {
  list.push(...more.filter(({ url }) => !list.some((known) => known.url === url)));
}

/** The same goods may be stored twice. */
export function addNotes(notes: LineNotes, { isProblem, remark, evidence, shortageCount, remarkText, remarkImage }: LineNotes): void {
  // One problem among the merged lines is enough to mark them all, while the shortage counts below
  // add up.
  notes.isProblem ||= isProblem;
  notes.remark = joined(notes.remark, remark);
  addPictures(notes.evidence, evidence);
  notes.shortageCount += shortageCount;
  notes.remarkText = joined(notes.remarkText, remarkText);
  addPictures(notes.remarkImage, remarkImage);
}

/**
 * A stored record as lines. Every stored piece is found again once: in the component that the scheme counts it
 * for, else as single goods.
 */
export function linesOf(record: { items?: readonly WarehouseBarcodeItem[] | null; schemeSnapshots?: readonly SchemeSnapshot[] | null }): GoodsLines {
  // Working copies that the components draw from: `count` is what is left of a line, and `isTaken`
  // is set once nothing is. The record itself stays unchanged.
  const stored = (record.items ?? []).map((item) => ({ item, count: nonNegative(item.count), isTaken: false, notes: notesOf(item) }));

  // Draws the pieces of one component from `stored` and lowers what is left there, so the result
  // depends on which components were served before.
  function takePieces(part: SchemeSnapshotItem, schemeId: unknown, isCounted: boolean): Pick<ComponentLine, 'count' | 'isListed'> & LineNotes {
    // Lines marked with this scheme come first, then unmarked ones, and last those of another
    // scheme. Two schemes that share a component thus each find their own pieces first.
    const rank = ({ item }: (typeof stored)[number]) => (sameId(item.schemeGoodsId, schemeId) ? 0 : item.schemeGoodsId ? 2 : 1);
    const code = compactCode(part.componentBarcode);
    const found = stored.filter(({ item, isTaken }) => !isTaken && code !== '' && compactCode(item.barcode) === code).sort((a, b) => rank(a) - rank(b));
    // Without counts in the scheme its own lines tell them, or all of that goods when none is marked as its own.
    const candidates = isCounted ? found : found.filter((line) => rank(line) === rank(found[0]!));
    // Without counts there is no limit, and each candidate line is emptied.
    const wanted = isCounted ? nonNegative(part.actualQty) : Infinity;
    const notes = noNotes();
    let [taken, isListed] = [0, false];
    // A line may be used in part: of 7 pieces with 4 wanted, 4 are taken and 3 stay for the single
    // goods. Its notes go to the first component that draws on it and are then cleared, or they
    // would be written twice.
    for (const line of candidates) {
      // Lines with pieces are passed over once enough is taken. A line stored with 0 is passed
      // over by a component that wants pieces, and then stays as a listed single.
      if (line.count > 0 ? taken >= wanted : isCounted && wanted > 0) continue;
      isListed ||= line.count === 0;
      const pieces = Math.min(line.count, wanted - taken);
      taken += pieces;
      line.count -= pieces;
      line.isTaken = line.count === 0;
      addNotes(notes, line.notes);
      line.notes = noNotes();
    }
    // The scheme's own count holds even if the stored lines had fewer pieces.
    return { ...notes, count: isCounted ? wanted : taken, isListed };
  }

  const snapshots = record.schemeSnapshots ?? [];
  const schemes = snapshots.map((snapshot): SchemeLine => {
    const { goodsId = '', schemeBarcode, schemeGoodsName, items = [] } = snapshot;
    // Decided for the scheme as a whole: one component with a count makes the counts of all its
    // components hold.
    const isCounted = items.some(({ actualQty }) => asText(actualQty) !== '');
    // Made with 0 sets, as the counts are filled in just below and the sets at the end.
    const scheme = newScheme({ goodsId, barcode: asText(schemeBarcode), goodsName: asText(schemeGoodsName), schemeItems: items }, 0);
    items.forEach((part, index) => {
      Object.assign(scheme.items[index]!, takePieces(part, goodsId, isCounted), { manualAdjusted: isFlagOn(part.manualAdjusted) });
    });
    return scheme;
  });
  // Has to follow the schemes: what they left over becomes single goods, with lines of the same
  // goods merged into one.
  const singles = new Map<string, SingleLine>();
  for (const { item, count, notes } of stored.filter(({ isTaken }) => !isTaken)) {
    // The scheme is left out of the key, so leftovers marked with a scheme join the unmarked
    // pieces of the same goods.
    const key = goodsKeyOf({ ...item, schemeGoodsId: null });
    const known = singles.get(key);
    const product = item.productId ? { productId: item.productId, productName: asText(item.productName), goodsName: asText(item.goodsName) } : undefined;
    if (known) {
      known.count += count;
      addNotes(known, notes);
    } else singles.set(key, newSingle(asText(item.barcode), item.goodsName || asText(item.productName), count, { ...notes, product, isListed: count === 0 }));
  }
  const lines = { schemes, singles: [...singles.values()] };
  // Needs the finished singles, because directSets looks there. A stored quantity of 5 with 3 sets
  // under the scheme's code leaves 2; contentOf adds the 3 again.
  schemes.forEach((scheme, index) => {
    scheme.sets = Math.max(0, nonNegative(snapshots[index]!.schemeQty) - directSets(scheme, lines));
  });
  return lines;
}

/** As they stand now; the lists of pictures stay the same ones, so that what is uploaded for them is known to the page. */
export const fixedLines = ({ schemes, singles }: GoodsLines): GoodsLines => ({
  schemes: schemes.map((scheme) => ({ ...scheme, items: scheme.items.map((item) => ({ ...item })) })),
  singles: singles.map((single) => ({ ...single })),
});

/** What has to be uploaded before the lines can be written. */
export const picturesToStore = ({ schemes, singles }: GoodsLines): ImageEntry[][] =>
  [...schemes.flatMap(({ items }) => items), ...singles]
    .flatMap(({ evidence, remarkImage }) => [evidence, remarkImage])
    .filter((pictures) => pictures.length > 0);

/**
 * Pictures without a url are left out, so those from picturesToStore have to be uploaded first.
 */
const storedText = (pictures: readonly ImageEntry[]): string => pictures.flatMap(({ url }) => url ?? []).join(',');

export const autoRemark = (count: unknown, isProblem: boolean): string => (nonNegative(count) === 0 && isProblem ? '方案组成未到货，记录为0' : '');

/**
 * `product` is spread after the names and so replaces both of them for goods that are products.
 */
function buildDetailLine(line: Pieces & Partial<Pick<SingleLine, 'product'>>, schemeGoodsId: Id | null = null, componentGoodsId: Id | null = null): WarehouseBarcodeItem {
  const { barcode, name, count, isProblem, remark, remarkText, evidence, shortageCount, remarkImage, product } = line;
  return {
    barcode,
    goodsName: name,
    productName: '',
    ...product,
    schemeGoodsId: idOrNull(schemeGoodsId),
    componentGoodsId: idOrNull(componentGoodsId),
    count,
    autoRemark: autoRemark(count, isProblem),
    isProblem: isProblem ? 1 : 0,
    shortageCount,
    shortageEvidence: storedText(evidence),
    remark,
    remarkText,
    remarkImage: storedText(remarkImage),
  };
}

/** The lines as a record is written. */
export function contentOf(lines: GoodsLines): Required<Pick<WarehouseBarcode, 'count' | 'details' | 'schemeSnapshots'>> {
  // A component with no pieces and no notes gets no detail line unless it was listed before, but
  // still stands in its scheme's snapshot with an `actualQty` of 0.
  const isSent = ({ count, isListed, isProblem, remarkText, remarkImage }: Pieces) =>
    count > 0 || isListed || isProblem || remarkText !== '' || remarkImage.length > 0;
  const details = [
    ...lines.schemes.flatMap(({ goodsId, items }) => items.filter(isSent).map((item) => buildDetailLine(item, goodsId, item.componentGoodsId))),
    ...lines.singles.filter(isSent).map((single) => buildDetailLine(single)),
  ];
  // The total is taken from the detail lines, so a set under the scheme's own code counts as one
  // piece. `schemeQty` comes from the components as they stand plus those direct sets, not from
  // `sets`.
  return {
    count: details.reduce((sum, { count }) => sum + Number(count), 0),
    details,
    schemeSnapshots: lines.schemes.map((scheme) => ({
      goodsId: scheme.goodsId,
      schemeBarcode: scheme.barcode,
      schemeGoodsName: scheme.name,
      schemeQty: completeGroups(scheme.items) + directSets(scheme, lines),
      items: scheme.items.map(({ componentGoodsId, barcode, name, requiredQty, count, manualAdjusted }) => ({
        componentGoodsId,
        componentBarcode: barcode,
        componentGoodsName: name,
        requiredQty,
        actualQty: count,
        manualAdjusted: manualAdjusted ? 1 : 0,
      })),
    })),
  };
}
