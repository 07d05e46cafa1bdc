/** Settings that are kept under a name, to start other products with. `applyProductDefaultsJson` brings them back. */
import { collectsTrafficNo } from '../interlocks';
import { sentFields, type ProductForm } from '../record';

export interface ProductTemplate {
  id: string;
  name: string;
}

const templateFields = [
  'refundCalWay',
  'hasShelf',
  'hasShowQuota',
  'hasSettlement',
  'hasActShow',
  'hasPresale',
  'hasCollectCommentImg',
  'hasCollectTrafficNo',
  'syncTrafficNoToUpper',
  'hasCollectFreightFee',
  'hasShuahuo',
  'hasPremiseDiscount',
  'maxReportInterval',
  'reportHiddenFields',
  'minOrderPrice',
  'maxOrderPrice',
] as const;

/** Flags are written as in the product. */
export function templateContent(form: ProductForm): string {
  const sent = sentFields({ ...form, hasCollectTrafficNo: collectsTrafficNo(form) });
  const valueOf = (key: keyof ProductForm) => (typeof form[key] === 'boolean' ? sent[key] : form[key]);
  return JSON.stringify(Object.fromEntries(templateFields.map((key) => [key, valueOf(key)])));
}
