/** The product as others may have changed it since it was opened, and what this user has changed laid over it. */
import { findProductById } from '@/api/product';
import { currentRecord, layChanges, type Together } from '@/utils/current-record';
import { isRecord } from '@/utils/records';
import type { ProductPage } from '../context';
import { countReported } from '../quota/quotas';
import { toProductForm, type FormKey } from '../record';
import { layRoleChanges } from '../refund/role-values';
import { storedParts, type StoredPart } from '../stored';
import type { ProductDraft, ProductValues } from './draft';

/** With the parts that the form has; one that it lacks is not sent. */
export async function currentProduct({ id, parts }: Pick<ProductPage, 'id' | 'parts'>): Promise<ProductValues> {
  const loaded = (Object.keys(storedParts) as (keyof typeof storedParts)[]).filter((key) => parts[key].done.value);
  const [product, ...results] = await Promise.all([
    currentRecord(async () => {
      const reply = await findProductById(id);
      return { ...reply, success: reply.success && isRecord(reply.result, id) };
    }),
    ...loaded.map((key) =>
      currentRecord(async () => {
        const { result, ...reply } = await storedParts[key].fetch(id);
        return { ...reply, result: { part: result } };
      }),
    ),
  ]);
  const values: ProductValues = { form: toProductForm(product) };
  for (const [index, key] of loaded.entries()) (storedParts[key] as StoredPart<unknown>).take(values, results[index]!.part);
  return values;
}

type Key = FormKey | 'roleDiscounts' | 'roleProfits';
/** What the amounts mean, and these. */
const units: readonly (readonly [unit: FormKey, ...amounts: Key[]])[] = [
  ['refundCalWay', 'discount', 'peerDiscount', 'agentDiscount', 'terminalDiscount', 'roleDiscounts'],
  ['inRefundCalWay', 'inDiscount', 'managerInDiscount', 'profitDiscount', 'roleProfits'],
  ['limitType', 'totalLimitMoney', 'leftLimitMoney', 'dayLimitMoney'],
];
const together: Together<Record<Key, unknown>> = [
  ['totalLimitMoney', 'leftLimitMoney'],
  ['goodsId', 'barcode', 'goodsName'],
  ['hasOwnSku', 'skuList'],
];

export function laidOver(draft: ProductDraft, before: ProductValues, current: ProductValues): ProductDraft {
  const changedUnits = units.filter(([unit]) => [draft, current].some(({ form }) => form[unit] !== before.form[unit]));
  const [mine, opened, now] = [draft, before, current].map(({ form, roleDiscounts, roleProfits }) => ({ ...form, roleDiscounts, roleProfits }));
  const { roleDiscounts, roleProfits, ...form } = layChanges(mine!, opened!, now!, [...together, ...changedUnits]);
  if (form.leftLimitMoney !== current.form.leftLimitMoney) countReported(form, before.form);
  const roles = (key: 'roleDiscounts' | 'roleProfits', laid: ProductValues[typeof key]) =>
    changedUnits.some((unit) => unit.includes(key)) ? laid : draft[key] && layRoleChanges(draft[key], before[key] ?? [], current[key] ?? []);
  return { ...draft, form, roleDiscounts: roles('roleDiscounts', roleDiscounts), roleProfits: roles('roleProfits', roleProfits), before: current };
}
