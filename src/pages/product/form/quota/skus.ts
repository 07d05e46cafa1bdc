/** Specifications: a product has its own, or those of its upstream product. Its own stay in the form meanwhile. */
import type { ProductSku } from '@/api/product';
import { isFlagOn } from '@/utils/format';
import { exactNumber, isNumberOrEmpty } from '@/utils/numbers';
import { asText, listFrom } from '@/utils/records';
import type { ProductForm } from '../record';

export const mostSkus = 10;

/** Undefined: what came can't be read. */
export function normalizeSkuRows(rows: unknown): ProductSku[] | undefined {
  const list = rows === null || rows === undefined || rows === '' ? [] : listFrom<Partial<ProductSku>>(rows);
  return list?.map(({ id, skuName, limitCount, leftLimitCount, sortOrder }, index) => ({
    id,
    skuName: skuName || '',
    limitCount: limitCount ?? '',
    leftLimitCount,
    sortOrder: sortOrder ?? index,
  }));
}

/** What the server tells of a product's specifications: lists, or their JSON texts. */
export interface SkuInfo {
  ownSkuList?: unknown;
  upperSkuList?: unknown;
  /** Those in force. */
  skuList?: unknown;
  hasUpperSku?: unknown;
  isInheritedSku?: unknown;
  hasOwnSku?: unknown;
}

export interface UpperSkus {
  /** Then there is a choice. */
  readonly exist: boolean;
  readonly rows: readonly ProductSku[];
}

const listsOf = ({ ownSkuList, upperSkuList, skuList }: SkuInfo) => [ownSkuList, upperSkuList, skuList].map(normalizeSkuRows);
/** Whether it can be read. */
export const isSkuInfo = (info: SkuInfo): boolean => !listsOf(info).includes(undefined);

/** Puts the product's own specifications into the form. */
export function takeSkuInfo(form: ProductForm, info: SkuInfo): void {
  const [own = [], , inForce = []] = listsOf(info);
  // Rows in force that nobody inherited are the product's own, whatever its flag says: saving must not drop them.
  const isOwn = !isFlagOn(info.isInheritedSku) && inForce.length > 0;
  form.hasOwnSku = isFlagOn(info.hasOwnSku) || isOwn;
  form.skuList = own.length === 0 && isOwn ? inForce : own;
}

export const upperSkusIn = (info: SkuInfo): UpperSkus => ({ exist: isFlagOn(info.hasUpperSku), rows: normalizeSkuRows(info.upperSkuList) ?? [] });

/** Then the upstream's are shown and none can be changed. */
export const inheritsSkus = (form: ProductForm, upper: UpperSkus): boolean => !form.hasOwnSku && upper.rows.length > 0;

export function shownSkuRows(form: ProductForm, upper: UpperSkus): readonly ProductSku[] {
  return form.hasOwnSku ? form.skuList : upper.rows;
}

/** The text tells why there is no further row. */
export function addSkuRow(form: ProductForm): string | undefined {
  if (!form.hasOwnSku) form.skuList = [];
  if (form.skuList.length >= mostSkus) return `规格最多只能配置${mostSkus}个`;
  form.hasOwnSku = true;
  form.skuList.push({ skuName: '', limitCount: '', sortOrder: form.skuList.length });
  return undefined;
}

export function skuQuotaText({ limitCount, leftLimitCount }: ProductSku): string {
  return Number(limitCount) > 0 ? `剩余 ${leftLimitCount ?? limitCount} / ${limitCount}` : '不限量';
}

export function skusError(form: ProductForm): string | undefined {
  if (!form.hasOwnSku) return undefined;
  const names = form.skuList.map((row) => row.skuName.trim());
  const nameless = names.indexOf('');
  if (nameless >= 0) return `第${nameless + 1}个规格必须填写名称`;
  if (new Set(names).size < names.length) return '规格名称不能重复';
  const wrong = form.skuList.findIndex((row) => !isNumberOrEmpty(asText(row.limitCount)));
  return wrong < 0 ? undefined : `第${wrong + 1}个规格件数额度格式错误`;
}

export const skusToSend = ({ hasOwnSku, skuList }: ProductForm) => ({
  hasOwnSku: hasOwnSku ? 1 : 0,
  skuList: hasOwnSku
    ? skuList.map(({ id, skuName, limitCount }, sortOrder) => ({
        id,
        skuName: skuName.trim(),
        limitCount: exactNumber(asText(limitCount)) ?? 0,
        sortOrder,
      }))
    : [],
});
