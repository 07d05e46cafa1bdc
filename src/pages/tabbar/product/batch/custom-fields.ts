/** The custom fields that customers fill in for a product. */
import type { ShelfDefineField } from '@/api/product';
import type { Id } from '@/api/values';

export interface EditableField {
  fieldLabel: string;
  fieldType: string;
  required: string;
  optionValue: string;
  location: number;
  productId?: Id;
}

export const fieldLocations = [
  { value: 1, label: '传订单图', full: '最多五个报单字段' },
  { value: 2, label: '传完成图', full: '最多五个收货字段' },
] as const;
export const mostFields = 5;

export const newField = (location: number): EditableField => toEditableField({ location });

export const toEditableField = (field: ShelfDefineField): EditableField => ({
  fieldLabel: field.fieldLabel ?? '',
  fieldType: field.fieldType === 'select' ? 'select' : 'text',
  required: field.required || 'N',
  optionValue: field.optionValue ?? '',
  location: Number(field.location ?? 1),
  ...(field.productId !== undefined && { productId: field.productId }),
});

/** Fields of another product, the upstream one, can only be looked at. */
export const areInherited = (fields: readonly ShelfDefineField[], productId: Id): boolean =>
  fields.some((field) => field.productId !== null && field.productId !== undefined && String(field.productId) !== String(productId));

/** What keeps the fields from being saved. */
export function fieldsError(fields: readonly EditableField[]): string | undefined {
  for (const { fieldLabel, fieldType, optionValue } of fields) {
    if (!fieldLabel) return '请填写完整';
    if (fieldType !== 'select') continue;
    if (!optionValue) return '下拉框需要填可选值';
    if (/[\r\n]/.test(optionValue)) return '可选值请用英文逗号分隔';
  }
  return undefined;
}
