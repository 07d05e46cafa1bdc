import type { SchemeItem } from '@/api/goods-library';
import type { Id } from '@/api/values';
import { asText, firstText } from '@/utils/records';

/** What the goods picker gives. */
export interface FoundGoods {
  /** Tells it from the others of one search. */
  readonly key: string;
  /** Of the library. */
  readonly id?: Id;
  readonly productId?: Id;
  readonly barcode: string;
  readonly goodsName: string;
  /** 1 single goods, 2 scheme; absent for some products. */
  readonly goodsType?: number | string;
  readonly schemeItems: readonly SchemeItem[];
}

/** A record of the library or of the products; none for one that could not be told again. */
export function foundGoods(record: Partial<FoundGoods> & { name?: string }): FoundGoods[] {
  const { id, productId, goodsType, schemeItems } = record;
  const barcode = asText(record.barcode);
  if (!barcode && !productId) return [];
  return [
    {
      key: firstText({ ...record }, ['id', 'productId', 'barcode']),
      id,
      productId,
      barcode,
      goodsName: firstText({ ...record }, ['goodsName', 'name']),
      goodsType,
      schemeItems: Array.isArray(schemeItems) ? schemeItems : [],
    },
  ];
}
