import { listGoodsLibrary, type GoodsLibraryItem } from '@/api/goods-library';
import { toast } from '@/platform/notices';
import { scanBarcode } from '@/platform/scan';
import { asText, recordsOf } from '@/utils/records';

const withoutBlanks = (code: unknown): string => asText(code).replace(/\s/g, '');

/** Thirteen digits, as goods made in China bear them. */
export const is69Code = (code: string): boolean => /^69\d{11}$/.test(code);

/** Reads a barcode with the camera; nothing when the user closes it or there was nothing to read. */
export async function scanCode(): Promise<string | undefined> {
  const text = await scanBarcode();
  if (text === undefined) return undefined;
  const code = withoutBlanks(text);
  if (!code) toast('未识别到商品条码');
  return code || undefined;
}

async function search(barcode: string): Promise<GoodsLibraryItem[]> {
  return recordsOf((await listGoodsLibrary({ barcode, pageNo: 1, pageSize: 10 })).result);
}

/** The goods of the library with a scanned barcode. Rejects when that can't be found out. */
export const findGoods = async (code: string): Promise<GoodsLibraryItem | undefined> =>
  (await search(code)).find(({ barcode }) => withoutBlanks(barcode) === code);

/** Who has a barcode, other than the edited item. A failed look-up keeps nobody from saving: the server looks again. */
export async function findBarcodeOwner(code: string, ownId: string): Promise<GoodsLibraryItem | undefined> {
  const found = await search(code).catch(() => []);
  return found.find(({ barcode, id }) => asText(barcode).trim() === code && String(id) !== ownId);
}
