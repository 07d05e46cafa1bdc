/** Goods lines that many parcels get at once, as they are typed and as they are sent. */
import { contentOfSets } from '@/api/scheme-lines';
import type { Id } from '@/api/values';
import { barcodeApi, type SchemeSnapshot, type WarehouseBarcodeItem } from '@/api/warehouse';
import type { FoundGoods } from '@/components/warehouse/found-goods';
import { apiPost, type ResponseEnvelope } from '@/utils/request';

export interface BatchEditLine {
  readonly key: number;
  goods?: FoundGoods;
  /** Pieces, or sets of a scheme. */
  count: string | number;
}

export const isSchemeLine = ({ goods }: BatchEditLine, library: boolean): boolean => library && Number(goods?.goodsType) === 2;

/** The first thing that is missing, by the line's place. */
export function faultOfLines(lines: readonly BatchEditLine[], library: boolean): string | undefined {
  for (const [index, line] of lines.entries()) {
    const place = `第 ${index + 1} 行`;
    if (!line.goods) return `${place}请选择${library ? '商品' : '产品'}`;
    if (isSchemeLine(line, library) && line.goods.schemeItems.length === 0) return `${place}方案未配置组成商品`;
    if (!/^0*[1-9]\d*$/.test(String(line.count).trim())) return `${place}件数必须大于 0`;
  }
  return undefined;
}

const unproblematic = { isProblem: 0, shortageCount: 0, shortageEvidence: '', remark: '', autoRemark: '' } as const;

interface SavedLines {
  details: WarehouseBarcodeItem[];
  schemeSnapshots: SchemeSnapshot[];
}

/** Schemes travel as the pieces of their components, with a snapshot that tells the sets. */
export function linesToSend(lines: readonly BatchEditLine[], library: boolean): SavedLines {
  const saved: SavedLines = { details: [], schemeSnapshots: [] };
  for (const line of lines) {
    const { id, productId, barcode, goodsName, schemeItems } = line.goods!;
    const [code, name, count] = [barcode.trim(), goodsName.trim(), Number(line.count)];
    if (!isSchemeLine(line, library)) {
      const product = library ? { productId: null, productName: '' } : { productId, productName: name };
      saved.details.push({ ...product, barcode: code, goodsName: name, count, ...unproblematic });
      continue;
    }
    const { details, snapshot } = contentOfSets({ goodsId: id!, barcode: code, goodsName: name, schemeItems }, count);
    saved.details.push(...details.map((line) => ({ productId: null, productName: '', ...line, ...unproblematic })));
    saved.schemeSnapshots.push(snapshot);
  }
  return saved;
}

/** A thousand parcels take the server minutes; a reply given up too early would invite a second sending. */
export const batchSaveItems = (body: { ids: readonly Id[]; mode: 'APPEND' | 'REPLACE' } & SavedLines): Promise<ResponseEnvelope> =>
  apiPost(`${barcodeApi}/batchSaveItems`, body, { timeout: 300_000 });
