/** Counts a parcel piece by piece into its lines. */
import { findSingle, type GoodsLines, type SchemeLine } from '@/api/goods-lines';
import { completeGroups } from '@/api/scheme-lines';
import { compactCode } from '@/utils/waybill';

const fewestDigits = 8;
const shortestRepeated = 16;

export const isGoodsCode = (text: string): boolean => /^\d{8,14}$/.test(text);

/** Some scanners send a code several times in one output. */
export function collapseRepeatedOutput(text: string): string {
  if (text.length < shortestRepeated) return text;
  for (let length = fewestDigits; length <= text.length / 2; length++) {
    const unit = text.slice(0, length);
    if (text.length % length === 0 && unit.repeat(text.length / length) === text) return unit;
  }
  return text;
}

interface Tally {
  /** What was counted since the dialog opened: its first piece starts the line anew. */
  readonly counted: Set<string>;
  /** A stored record is open: every piece adds to what it holds. */
  readonly isModifying: boolean;
}

export const singleKey = (barcode: string): string => `single:${compactCode(barcode)}`;
export const componentKey = ({ key }: SchemeLine, barcode: string): string => `scheme:${key}:${compactCode(barcode)}`;
export const setKey = ({ key }: SchemeLine): string => `scheme:${key}`;

export interface CountedPiece {
  readonly key: string;
  readonly name: string;
}

/** One more whole set. Components that were counted by themselves gain what a set holds, the others follow the sets. */
export function addSet(scheme: SchemeLine, { counted, isModifying }: Tally): void {
  const isOwnCount = (barcode: string) => isModifying || counted.has(componentKey(scheme, barcode));
  const isFirst = !counted.has(setKey(scheme)) && !scheme.items.some(({ barcode }) => isOwnCount(barcode));
  const sets = isFirst ? 1 : scheme.sets + 1;
  for (const item of scheme.items) {
    const isAdded = isOwnCount(item.barcode);
    item.count = isAdded ? item.count + item.requiredQty : sets * item.requiredQty;
    item.manualAdjusted = isAdded;
  }
  scheme.sets = completeGroups(scheme.items);
}

/** Adds a piece to the line that holds the code; none: no line does. */
export function countIntoLines(lines: GoodsLines, barcode: string, tally: Tally): CountedPiece | undefined {
  const code = compactCode(barcode);
  const next = (key: string, count: number) => (tally.isModifying || tally.counted.has(key) ? count + 1 : 1);

  const single = findSingle(lines, code);
  if (single) {
    const key = singleKey(code);
    single.count = next(key, single.count);
    return { key, name: single.name || single.barcode };
  }
  for (const scheme of lines.schemes) {
    const item = scheme.items.find((one) => compactCode(one.barcode) === code);
    if (!item) continue;
    const key = componentKey(scheme, code);
    item.count = next(key, item.count);
    item.manualAdjusted = true;
    scheme.sets = completeGroups(scheme.items);
    return { key, name: item.name || item.barcode };
  }
  const scheme = lines.schemes.find((one) => compactCode(one.barcode) === code);
  if (!scheme) return undefined;
  addSet(scheme, tally);
  return { key: setKey(scheme), name: scheme.name };
}

/**
 * Schemes that were filled in only after pieces of theirs had been counted get these, as if they had been there from
 * the beginning. Gives the keys of the pieces, before and now.
 */
export function moveCounted(lines: GoodsLines, counted: Set<string>): [before: string, now: string][] {
  return lines.singles
    .filter(({ barcode }) => counted.has(singleKey(barcode)))
    .flatMap((single): [string, string][] => {
      const isSame = ({ barcode }: { barcode: string }) => compactCode(barcode) === compactCode(single.barcode);
      const scheme = lines.schemes.find(({ autoFilled, items }) => autoFilled && items.some(isSame));
      if (!scheme) return [];
      const { count, isProblem, remark, evidence, remarkText, remarkImage } = single;
      Object.assign(scheme.items.find(isSame)!, { count, isProblem, remark, evidence, remarkText, remarkImage, manualAdjusted: true });
      scheme.sets = completeGroups(scheme.items);
      lines.singles.splice(lines.singles.indexOf(single), 1);
      const key = componentKey(scheme, single.barcode);
      counted.add(key);
      return [[singleKey(single.barcode), key]];
    });
}
