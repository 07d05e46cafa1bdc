/** The goods of a waybill record as people read them: each goods once, and components as the sets that they make up. */
import { isFlagOn } from '@/utils/format';
import { nonNegative } from '@/utils/numbers';
import { asText } from '@/utils/records';
import { compactCode } from '@/utils/waybill';
import type { SchemeSnapshot, StoredPictures, WarehouseBarcodeItem, WarehouseRecord } from './warehouse';

export interface RecordLine {
  readonly goodsName: string;
  readonly count: number;
  readonly isProblem: boolean;
  /** Of the problem. */
  readonly remark: string;
  /** What else was noted, and the pictures of both. */
  readonly remarkText: string;
  readonly remarkImage: string;
  readonly shortageEvidence: string;
  /** Present where the line stands for sets of a scheme. */
  readonly scheme?: SchemeSets;
}

interface SchemeSets {
  readonly schemeQty: number;
  /** Some sets lack something. */
  readonly partial: boolean;
  readonly hasSurplus: boolean;
  /** Components have come, but no set was made of them. */
  readonly ungrouped: boolean;
  readonly groupSplitText: string;
  /** What has come, as "甲 × 2、乙 × 1". */
  readonly composition: string;
  readonly shortageText: string;
  readonly surplusText: string;
}

interface LineOptions {
  /** Goods are those of the library, else products. */
  library: boolean;
  /** Goods with whole numbers for keys come first, rising, as in a plain record. */
  numbersFirst?: boolean;
  /** Problems of sets that came under the scheme's own code mark the scheme. */
  directProblems?: boolean;
}

interface Line {
  /** Tells one goods from another; empty where nothing does. */
  key: string;
  barcode: string;
  goodsName: string;
  productName: string;
  count: number;
  shortageCount: number;
  isProblem: boolean;
  remark: string;
  remarkText: string;
  remarkImage: string;
  shortageEvidence: string;
}

export const picturesText = (pictures: StoredPictures | undefined): string =>
  typeof pictures === 'string' ? pictures : (pictures ?? []).map((one) => (typeof one === 'string' ? one : (one.path ?? one.url ?? ''))).join();

const lineOf = (item: WarehouseBarcodeItem, library: boolean): Line => ({
  key: library ? compactCode(item.barcode) : asText(item.productId),
  barcode: compactCode(item.barcode),
  goodsName: asText(item.goodsName),
  productName: asText(item.productName),
  count: nonNegative(item.count),
  shortageCount: nonNegative(item.shortageCount),
  isProblem: isFlagOn(item.isProblem),
  remark: asText(item.remark),
  remarkText: asText(item.remarkText),
  remarkImage: picturesText(item.remarkImage),
  shortageEvidence: picturesText(item.shortageEvidence) || picturesText(item.evidence),
});

/** Adds a text that is not in it yet. */
export const joined = (text: string, more: string, by = '；'): string => (!more || text.includes(more) ? text : text ? text + by + more : more);

function fold(line: Line, more: Line): void {
  line.count += more.count;
  line.shortageCount += more.shortageCount;
  line.isProblem ||= more.isProblem;
  line.goodsName ||= more.goodsName;
  line.productName ||= more.productName;
  line.remarkImage ||= more.remarkImage;
  line.remark = joined(line.remark, more.remark, '；');
  line.remarkText = joined(line.remarkText, more.remarkText, '；');
  line.shortageEvidence = joined(line.shortageEvidence, more.shortageEvidence, ',');
}

/** Each goods once. What has no key stays by itself, behind the others. */
function mergeRecordItems(items: unknown, { library, numbersFirst }: LineOptions): Line[] {
  const merged = new Map<string, Line>();
  const others: Line[] = [];
  for (const item of Array.isArray(items) ? (items as (WarehouseBarcodeItem | null)[]) : []) {
    if (!item || typeof item !== 'object') continue;
    const line = lineOf(item, library);
    const known = merged.get(line.key);
    if (!line.key) others.push(line);
    else if (known) fold(known, line);
    else merged.set(line.key, line);
  }
  const lines = numbersFirst ? Object.values(Object.fromEntries(merged)) : [...merged.values()];
  return [...lines, ...others];
}

/** Goods and notes as a text that is the same for the same content. Pictures count by being there: a server may move them. */
export const contentText = (items: unknown, library: boolean): string =>
  JSON.stringify(
    mergeRecordItems(items, { library })
      .map(({ key, count, isProblem, remark, remarkText, remarkImage, shortageEvidence }) =>
        [key, count, isProblem, remark, remarkText, Boolean(remarkImage), Boolean(shortageEvidence)].join(' '),
      )
      .sort(),
  );

/** Some servers tell the pieces of a scheme only in the lines. */
const isCounted = ({ items = [] }: SchemeSnapshot): boolean => items.some(({ actualQty }) => asText(actualQty) !== '');

const distinct = (texts: readonly string[], by: string): string => [...new Set(texts.filter(Boolean))].join(by);
const sum = (lines: readonly { count: number }[]): number => lines.reduce((total, { count }) => total + count, 0);

const singleLine = ({ goodsName, productName, count, isProblem, remark, remarkText, remarkImage, shortageEvidence }: Line): RecordLine => ({
  goodsName: goodsName || productName || '-',
  count,
  isProblem,
  remark,
  remarkText,
  remarkImage,
  shortageEvidence,
});

/** `direct` are the lines that came under the scheme's own code: each piece is a whole set. */
function schemeLine(snapshot: SchemeSnapshot, lineFor: (barcode: unknown) => Line | undefined, direct: readonly Line[], directProblems = false): RecordLine {
  const items = snapshot.items ?? [];
  const counted = isCounted(snapshot);
  const components = items.map(({ componentGoodsName, componentBarcode, requiredQty, actualQty }) => {
    const line = lineFor(componentBarcode);
    return {
      name: componentGoodsName || componentBarcode || '-',
      requiredQty: nonNegative(requiredQty),
      count: counted ? nonNegative(actualQty) : (line?.count ?? 0),
      line,
    };
  });

  const schemeQty = nonNegative(snapshot.schemeQty);
  const whole = sum(direct);
  const toMake = Math.max(schemeQty - whole, 0);
  const made = Math.min(toMake, ...components.filter(({ requiredQty }) => requiredQty > 0).map(({ count, requiredQty }) => Math.floor(count / requiredQty)));
  const complete = components.length > 0 || whole > 0 ? Math.min(schemeQty, made + whole) : 0;
  const partial = schemeQty - complete;
  const count = sum(components) + whole;

  const differences = schemeQty > 0 ? components.map((component) => ({ ...component, over: component.count - component.requiredQty * toMake })) : [];
  const surplusText = differences.filter(({ over }) => over > 0).map(({ name, over }) => `${name} 多 ${over}`).join('；');
  const parts = [
    ...components.filter((one) => one.count > 0).map((one) => `${one.name} × ${one.count}`),
    ...direct.filter((one) => one.count > 0).map((one) => `${one.goodsName || one.barcode || '直接方案码'}（直接方案码） × ${one.count}`),
  ];

  const own = components.flatMap(({ line }) => line ?? []);
  const all = [...own, ...direct];
  const problems = (directProblems ? all : own).filter(({ isProblem }) => isProblem);
  return {
    goodsName: snapshot.schemeGoodsName || '方案',
    count,
    isProblem: problems.length > 0,
    remark: distinct(problems.map(({ remark }) => remark), '；'),
    remarkText: distinct(all.map(({ remarkText }) => remarkText), '；'),
    remarkImage: distinct(all.map(({ remarkImage }) => remarkImage), ','),
    shortageEvidence: distinct(problems.map(({ shortageEvidence }) => shortageEvidence), ','),
    scheme: {
      schemeQty,
      partial: partial > 0,
      hasSurplus: surplusText !== '',
      ungrouped: schemeQty === 0 && count > 0,
      groupSplitText: schemeQty === 0 ? '' : `${complete} 组完整${partial > 0 ? ` · ${partial} 组缺件` : ''}`,
      composition: parts.join('、'),
      shortageText: differences.filter(({ over }) => over < 0).map(({ name, over }) => `${name} 缺 ${-over}`).join('；'),
      surplusText,
    },
  };
}

export function buildRecordLines({ items, schemeSnapshots }: Pick<WarehouseRecord, 'items' | 'schemeSnapshots'>, options: LineOptions): RecordLine[] {
  const lines = mergeRecordItems(items, options);
  const snapshots = Array.isArray(schemeSnapshots) ? (schemeSnapshots as readonly SchemeSnapshot[]) : [];
  if (snapshots.length === 0) return lines.map(singleLine);

  /** Pieces of each component that its schemes hold: all of them, where a scheme doesn't count. */
  const inSchemes = new Map<string, number>();
  for (const snapshot of snapshots) {
    for (const { componentBarcode, actualQty } of snapshot.items ?? []) {
      const code = compactCode(componentBarcode);
      if (code) inSchemes.set(code, (inSchemes.get(code) ?? 0) + (isCounted(snapshot) ? nonNegative(actualQty) : Infinity));
    }
  }
  const lineFor = (barcode: unknown) => lines.find((line) => line.barcode !== '' && line.barcode === compactCode(barcode));
  const schemes = snapshots.map((snapshot) => {
    const code = compactCode(snapshot.schemeBarcode);
    const direct = code && !inSchemes.has(code) ? lines.filter(({ barcode }) => barcode === code) : [];
    if (direct.length > 0) inSchemes.set(code, Infinity);
    return schemeLine(snapshot, lineFor, direct, options.directProblems);
  });
  const others = lines.flatMap((line) => {
    const { barcode, goodsName, productName } = line;
    if (!inSchemes.has(barcode)) return line;
    const count = line.count - inSchemes.get(barcode)!;
    // What was noted of that goods stands with the scheme.
    return count > 0 ? lineOf({ barcode, goodsName, productName, count }, options.library) : [];
  });
  return [...schemes, ...others.map(singleLine)];
}
