/** What the product picker chooses from: products, or the goods library with its barcodes. */
import { isScheme, listGoodsLibrary, listGoodsLibraryForPicker, type GoodsLibraryItem, type SchemeItem } from '@/api/goods-library';
import { listProducts, type Product } from '@/api/product';
import type { Id } from '@/api/values';
import type { SelectOption } from '@/utils/dict';
import { formatDateTime } from '@/utils/format';
import { mapRecords } from '@/utils/records';
import type { ListReply } from '@/utils/request';
import { compactCode } from '@/utils/waybill';

/**
 * What the picker hands over for one choice. `selectionOf` fills in the texts, the type and the
 * scheme items, so only the optional fields need a check before they are read.
 */
export interface PickerSelection {
  /** The product's id, or the barcode of the goods: compact, in upper case. */
  id: string;
  /** The record's own id; absent when only the value was known. */
  goodsId?: Id;
  /** 1 single goods, 2 scheme. */
  goodsType: number;
  schemeItems: SchemeItem[];
  name: string;
  productCode: string;
  barcode: string;
  goodsName: string;
  buySampleImg: string;
  /** Of products only. */
  hasCollectFreightFee?: Product['hasCollectFreightFee'];
}

/**
 * `value` equals `selection.id` for every option built here: the product's id as text for
 * products, the compacted barcode for goods.
 */
export interface PickerOption extends SelectOption {
  /** Absent when only value and name are known. */
  selection?: PickerSelection;
  /** Of goods only. */
  kind?: '单品' | '方案';
  created?: string;
}

type Reply = Promise<ListReply<PickerOption>>;

interface PickerSource {
  readonly label: string;
  readonly searchHint: string;
  readonly list: (query: { keyword?: string; goodsType?: number; pageNo: number; pageSize: number }) => Reply;
  /**
   * Answers with a list, as `list` does, so a caller has to cope with no hit and with several.
   */
  readonly findBarcode: (barcode: string) => Reply;
  /** An item of which only value and name are known. */
  readonly restore: (id: string, name: string) => PickerSelection;
}

/**
 * The spread comes last, so a key that is passed as undefined overwrites its default. The callers
 * therefore replace missing texts by '' themselves.
 */
const selectionOf = (known: Partial<PickerSelection> & { id: string }): PickerSelection => ({
  goodsType: 1,
  schemeItems: [],
  name: '',
  productCode: '',
  barcode: '',
  goodsName: '',
  buySampleImg: '',
  ...known,
});

const firstPage = { pageNo: 1, pageSize: 20 };

/**
 * A type that is missing, 0 or not numeric counts as 1, and scheme items that are no array become
 * an empty list.
 */
function productOption(product: Product): PickerOption {
  const { id, productCode, barcode, goodsType, schemeItems } = product;
  const selection = selectionOf({
    id: String(id),
    goodsId: id,
    goodsType: Number(goodsType) || 1,
    schemeItems: Array.isArray(schemeItems) ? schemeItems : [],
    name: product.name ?? '',
    productCode: productCode ?? '',
    barcode: barcode ?? '',
    goodsName: product.goodsName ?? '',
    hasCollectFreightFee: product.hasCollectFreightFee,
  });
  // Codes that are missing or empty drop out before joining, so a product with only the code A1
  // reads "A1", without a dangling separator.
  return {
    value: selection.id,
    label: selection.name,
    sub: [productCode, barcode].filter(Boolean).join(' · '),
    selection,
  };
}

/**
 * Goods are identified by their barcode, while their record id goes along as `goodsId`. `barcode`
 * keeps the text as it was stored; only `id` is compacted. An empty `goodsName` falls back to
 * `name`.
 */
function goodsOption(goods: GoodsLibraryItem): PickerOption {
  const name = goods.goodsName || goods.name || '';
  const barcode = String(goods.barcode ?? '');
  const selection = selectionOf({
    id: compactCode(barcode),
    goodsId: goods.id,
    goodsType: Number(goods.goodsType) || 1,
    schemeItems: goods.schemeItems ?? [],
    name,
    barcode,
    goodsName: name,
    buySampleImg: goods.img ?? '',
  });
  return {
    value: selection.id,
    label: name,
    sub: barcode,
    selection,
    kind: isScheme(goods) ? '方案' : '单品',
    created: formatDateTime(goods.createTime, 16),
  };
}

export const productSource: PickerSource = {
  label: '产品',
  searchHint: '输入产品名称或条码',
  // The keyword is taken out and sent as `name`; the type and the paging go through unchanged.
  list: ({ keyword, ...query }) => mapRecords(listProducts({ ...query, name: keyword }), productOption),
  findBarcode: (barcode) => mapRecords(listProducts({ ...firstPage, barcode }), productOption),
  // The id of a product says nothing about its barcode, so `barcode` and `goodsName` stay empty
  // here.
  restore: (id, name) => selectionOf({ id, name }),
};

export const goodsSource: PickerSource = {
  label: '商品',
  searchHint: '输入商品名称或条码',
  list: (query) => mapRecords(listGoodsLibraryForPicker(query), goodsOption),
  findBarcode: (barcode) => mapRecords(listGoodsLibrary({ ...firstPage, barcode }), goodsOption),
  // The id of goods is their barcode, so it fills both fields. The type stays 1, even if a scheme
  // had been chosen.
  restore: (id, name) => selectionOf({ id, name, barcode: id, goodsName: name }),
};
