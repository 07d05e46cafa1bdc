/** An item of the goods library while it is edited. */
import { isScheme, type GoodsLibraryItem, type SchemeItem } from '@/api/goods-library';
import type { Id } from '@/api/values';
import { roundDecimal } from '@/utils/decimal';
import type { ImageEntry } from '@/utils/files/image-list';
import { isColumnVisible } from '@/utils/permissions';
import { asText } from '@/utils/records';

/** A component of a scheme. */
export interface SchemeFormRow {
  /** Identifies the row on the page. */
  readonly rowKey: string;
  /** Typed by hand; otherwise it stands for goods of the library. */
  inputMode: boolean;
  componentGoodsId: Id | null;
  componentGoodsName: string;
  componentBarcode: string;
  /** Pieces in one set, as typed. */
  requiredQty: string | number;
  unitPrice: string;
}

export interface GoodsForm {
  goodsType: 1 | 2;
  goodsName: string;
  barcode: string;
  detail: string;
  /** The text that was last made from the components. */
  generatedDetail: string;
  unitPrice: string;
  /** Stay when the item becomes a single goods, in case it becomes a scheme again. */
  schemeItems: SchemeFormRow[];
  img: ImageEntry[];
}

let lastRow = 0;

export const newSchemeRow = (values: Partial<SchemeFormRow>): SchemeFormRow => ({
  rowKey: `scheme_item_${++lastRow}`,
  inputMode: false,
  componentGoodsId: null,
  componentGoodsName: '',
  componentBarcode: '',
  requiredQty: 1,
  unitPrice: '',
  ...values,
});

/** Without an item: that of a new one. */
export const goodsForm = (item: Partial<GoodsLibraryItem> = {}): GoodsForm => ({
  goodsType: isScheme(item) ? 2 : 1,
  goodsName: asText(item.goodsName),
  barcode: asText(item.barcode),
  detail: asText(item.detail),
  generatedDetail: '',
  unitPrice: asText(item.unitPrice),
  schemeItems: (item.schemeItems ?? []).map((component, index) =>
    newSchemeRow({
      // The same each time, so that a component can be compared with itself.
      rowKey: `stored_${index}`,
      componentGoodsId: component.componentGoodsId ?? null,
      componentGoodsName: asText(component.componentGoodsName),
      componentBarcode: asText(component.componentBarcode),
      requiredQty: Number(component.requiredQty) > 0 ? component.requiredQty : 1,
      unitPrice: asText(component.unitPrice),
    }),
  ),
  // One picture: its address may hold commas.
  img: item.img ? [{ url: item.img }] : [],
});

/** Digits with one point and three decimals at most, as far as they are typed. */
export function sanitizePriceInput(typed: string): string {
  const [whole = '', ...decimals] = typed.replace(/[^\d.]/g, '').split('.');
  return decimals.length > 0 ? `${whole}.${decimals.join('').slice(0, 3)}` : whole;
}

/** Null for no price, and for what is none. */
export function parsePrice(text: string): number | null {
  const price = text.trim() === '' ? NaN : Number(text);
  return Number.isFinite(price) && price >= 0 ? roundDecimal(price, 3) : null;
}

const isWrongPrice = (text: string): boolean => text.trim() !== '' && parsePrice(text) === null;

/** The whole number with which the typed text begins: pieces are not divided. */
export const quantityOf = ({ requiredQty }: SchemeFormRow): number => Number.parseInt(String(requiredQty), 10) || 0;

/** For single goods; schemes are priced by their components. */
export const hasUnitPrice = ({ goodsType }: GoodsForm): boolean =>
  goodsType === 1 && isColumnVisible('goodsLibraryColumn:unitPrice');

function schemeRowFault(row: SchemeFormRow): string | undefined {
  if (row.inputMode) {
    if (!row.componentGoodsName.trim() || !row.componentBarcode.trim()) return '手动新增组成单品时，商品名称和商品条码必填';
  } else if (!row.componentGoodsId) return '请选择每个方案组成商品';
  if (quantityOf(row) < 1) return '每组数量必须大于 0';
  return isWrongPrice(row.unitPrice) ? '组成单品单价不能小于 0' : undefined;
}

function schemeFault(rows: readonly SchemeFormRow[]): string | undefined {
  if (rows.length === 0) return '方案商品至少需要配置一个组成单品';
  for (const row of rows) {
    const fault = schemeRowFault(row);
    if (fault) return fault;
  }
  const goods = new Set(rows.map((row) => (row.inputMode ? `barcode:${row.componentBarcode.trim()}` : `id:${row.componentGoodsId}`)));
  return goods.size < rows.length ? '方案组成商品不能重复' : undefined;
}

/** What keeps the item from being saved, as the user is told. */
export function goodsFault(form: GoodsForm): string | undefined {
  if (!form.goodsName.trim()) return '请输入商品名称';
  if (!form.barcode.trim()) return '请输入商品条码';
  if (form.goodsType === 2) return schemeFault(form.schemeItems);
  return hasUnitPrice(form) && isWrongPrice(form.unitPrice) ? '请输入正确的单品单价' : undefined;
}

/** What is saved, but for the picture, which may still have to be stored. */
export const goodsItem = (form: GoodsForm): Omit<GoodsLibraryItem, 'id' | 'img'> => ({
  goodsName: form.goodsName.trim(),
  barcode: form.barcode.trim(),
  goodsType: form.goodsType,
  detail: form.detail,
  schemeItems: form.goodsType === 2 ? form.schemeItems.map(schemeItem) : [],
  // Left out, the stored price stays.
  ...(hasUnitPrice(form) && { unitPrice: parsePrice(form.unitPrice) }),
});

/** Also the prices that this user may not see go back as they came. */
const schemeItem = (row: SchemeFormRow, index: number): SchemeItem => ({
  componentGoodsId: row.componentGoodsId,
  componentGoodsName: row.componentGoodsName.trim(),
  componentBarcode: row.componentBarcode.trim(),
  requiredQty: quantityOf(row),
  unitPrice: parsePrice(row.unitPrice),
  sortNo: index + 1,
  enabled: 1,
});
