/** The products of one parcel as the user edits them. */
import { addNotes, noNotes, notesOf, type LineNotes } from '@/api/goods-lines';
import type { WarehouseBarcodeItem } from '@/api/warehouse';
import { storeImages } from '@/utils/files/image-list';
import { nonNegative } from '@/utils/numbers';
import { asText } from '@/utils/records';

export interface WaybillRow extends LineNotes {
  readonly productId: string;
  readonly productName: string;
  /** Belongs to the parcel. */
  checked: boolean;
  count: string;
  /** 0 where the parcel held none of it. */
  least: number;
}

const newRow = (productId: string, productName: string, count: number): WaybillRow => ({
  ...noNotes(),
  productId,
  productName,
  checked: true,
  count: String(count),
  least: 1,
});

const productIdOf = ({ productId }: WarehouseBarcodeItem): string => asText(productId).trim();

/** Goods without a product: nothing here changes them. */
export const otherGoods = (items: readonly WarehouseBarcodeItem[]): WarehouseBarcodeItem[] => items.filter((item) => !productIdOf(item));

/** Each product once. */
export function waybillRows(items: readonly WarehouseBarcodeItem[]): WaybillRow[] {
  const rows = new Map<string, WaybillRow>();
  for (const item of items) {
    const id = productIdOf(item);
    if (!id) continue;
    const row = rows.get(id) ?? newRow(id, asText(item.productName), 0);
    rows.set(id, row);
    row.count = String(Number(row.count) + nonNegative(item.count));
    addNotes(row, notesOf(item));
  }
  for (const row of rows.values()) if (row.count === '0') row.least = 0;
  return [...rows.values()];
}

/** Picked again, a product counts one more. */
export function addProduct(rows: WaybillRow[], { id, name }: { id: string; name: string }): void {
  if (!id) return;
  const known = rows.find(({ productId }) => productId === id);
  if (!known) return void rows.push(newRow(id, name, 1));
  known.checked = true;
  known.count = String((Number(known.count) || 0) + 1);
}

/** What keeps the rows from being saved, beside other goods or alone. */
export function rowsError(rows: readonly WaybillRow[], others: readonly WarehouseBarcodeItem[]): string {
  const checked = rows.filter((row) => row.checked);
  if (checked.some(({ count, least }) => !/^\s*\d+\s*$/.test(count) || Number(count) < least)) return '件数须为正整数';
  return checked.length + others.length === 0 ? '请至少选择一个商品明细' : '';
}

/** Uploads the pictures. Rejects with the text to show; what has been uploaded by then stays so. */
export const storeRows = (rows: readonly WaybillRow[]): Promise<WarehouseBarcodeItem[]> =>
  Promise.all(
    rows
      .filter(({ checked }) => checked)
      .map(async (row) => ({
        productId: row.productId,
        productName: row.productName,
        count: Number(row.count),
        isProblem: row.isProblem ? 1 : 0,
        // What was noted of a problem goes with it.
        shortageCount: row.isProblem ? row.shortageCount : 0,
        shortageEvidence: row.isProblem ? await storeImages(row.evidence, { merge: true }) : '',
        remark: row.isProblem ? row.remark : '',
        remarkText: row.remarkText,
        remarkImage: await storeImages(row.remarkImage, { merge: true }),
      })),
  );
