/** The custom fields that customers fill in for a product. */
import { listShelfDefineFields, type ShelfDefineField } from '@/api/product';
import type { Id } from '@/api/values';
import { currentResult } from '@/utils/current-record';
import { recordsOf } from '@/utils/records';
import { apiPost, type ResponseEnvelope } from '@/utils/request';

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

export const inOrder = (fields: readonly EditableField[]): EditableField[] =>
  fieldLocations.flatMap(({ value }) => fields.filter(({ location }) => location === value));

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

/** As another product can get it. */
const asNew = (field: ShelfDefineField): EditableField => toEditableField({ ...field, productId: undefined });

async function storedFields(id: Id): Promise<{ id: Id; fields: readonly EditableField[] }> {
  return { id, fields: recordsOf(await currentResult(() => listShelfDefineFields(id))).map(asNew) };
}

/**
 * Gives products these fields in place of all that they have. Of several products each keeps those of a step for which
 * there are no new ones; without any new field all are cleared.
 */
export async function saveFields(ids: readonly Id[], fields: readonly EditableField[]): Promise<ResponseEnvelope> {
  const save = (productIds: readonly Id[], all: readonly EditableField[]) =>
    apiPost('/quenta/qntShelfDefineField/batchEditProductFields', { productIds, fields: inOrder(all) });
  const isGiven = (step: number): boolean => fields.some(({ location }) => location === step);
  if (ids.length === 1 || fields.length === 0 || fieldLocations.every(({ value }) => isGiven(value))) return save(ids, fields);

  /** Products that keep the same fields are saved together. */
  const groups = new Map<string, Id[]>();
  const atOnce = 6;
  for (let from = 0; from < ids.length; from += atOnce) {
    for (const { id, fields: stored } of await Promise.all(ids.slice(from, from + atOnce).map(storedFields))) {
      const kept = JSON.stringify(stored.filter(({ location }) => !isGiven(location)));
      groups.set(kept, [...(groups.get(kept) ?? []), id]);
    }
  }
  let reply: ResponseEnvelope = { success: true };
  for (const [kept, productIds] of groups) {
    reply = await save(productIds, [...fields, ...(JSON.parse(kept) as EditableField[])]);
    if (!reply.success) break;
  }
  return reply;
}
