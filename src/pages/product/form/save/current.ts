/** The product as others may have changed it since it was opened, and what this user has changed laid over it. */
import { findProductById, type RoleDiscountEntry } from '@/api/product';
import { changedUnits, currentRecord, currentResult, layChanges, layRowChanges, type Together } from '@/utils/current-record';
import { isRecord } from '@/utils/records';
import type { ProductPage } from '../context';
import { countReported } from '../quota/quotas';
import { toProductForm, type ProductForm } from '../record';
import { roleOf } from '../refund/role-values';
import { wayKeys, wayUnits } from '../refund/ways';
import { storedParts, type StoredPart } from '../stored';
import type { ProductDraft, ProductValues } from './draft';

/** With the parts that the form has; one that it lacks is not sent. */
export async function currentProduct({ id, parts }: Pick<ProductPage, 'id' | 'parts'>): Promise<ProductValues> {
  // A part that did not load in the form is not fetched either, so its list stays undefined here
  // as in the draft.
  const loaded = (Object.keys(storedParts) as (keyof typeof storedParts)[]).filter((key) => parts[key].done.value);
  // The results keep the order of `loaded`, by which the loop below matches them to their parts.
  // If one request rejects, the whole call does, and nothing is merged from half an answer.
  const [product, ...results] = await Promise.all([
    currentRecord(async () => {
      const reply = await findProductById(id);
      // A reply also has to hold the record with this id before it counts as a success.
      return { ...reply, success: reply.success && isRecord(reply.result, id) };
    }),
    ...loaded.map((key) => currentResult<unknown>(() => storedParts[key].fetch(id))),
  ]);
  const values: ProductValues = { form: toProductForm(product) };
  for (const [index, key] of loaded.entries()) (storedParts[key] as StoredPart<unknown>).take(values, results[index]);
  return values;
}

/**
 * Puts the role lists beside the form's fields, so that a group can name both.
 */
type Flat = ProductForm & Omit<ProductValues, 'form'>;
const flat = ({ form, roleDiscounts, roleProfits }: ProductValues): Flat => ({ ...form, roleDiscounts, roleProfits });

const units: Together<Flat> = [
  ...wayKeys.map((way) => [way, ...wayUnits[way].amounts, wayUnits[way].roles]),
  ['limitType', 'totalLimitMoney', 'leftLimitMoney', 'dayLimitMoney'],
];
/**
 * These always come from one side. Mixed, a product could have the `goodsId` of one article and
 * the name of another.
 */
const together: Together<Flat> = [
  ['totalLimitMoney', 'leftLimitMoney'],
  ['goodsId', 'barcode', 'goodsName'],
  ['hasOwnSku', 'skuList'],
];

export function laidOver(draft: ProductDraft, before: ProductValues, current: ProductValues): ProductDraft {
  const versions = [flat(draft), flat(before), flat(current)] as const;
  // Where a way's unit has changed, its numbers no longer mean the same in all versions, so the
  // whole unit is taken from one side.
  const changed = changedUnits(units, ...versions);
  const { roleDiscounts, roleProfits, ...form } = layChanges(...versions, before, [...together, ...changed]);
  // If what is left differs from the server's figure, it is the user's own, reckoned with the
  // orders known on opening. The orders reported since are then counted in, as when 1700 becomes
  // 1600.
  if (form.leftLimitMoney !== current.form.leftLimitMoney) countReported(form, before.form);
  // Under an unchanged way the lists are merged role by role. Otherwise the list goes with its
  // unit as a whole. A list missing from the draft stays missing in the merge by role.
  const roles = (key: 'roleDiscounts' | 'roleProfits', whole: RoleDiscountEntry[] | undefined) =>
    changed.some((unit) => unit.includes(key)) ? whole : draft[key] && layRowChanges(draft[key], before[key] ?? [], current[key] ?? [], roleOf);
  // The current values become the new base, so hidden fields and the questions about orders go by
  // them from here on.
  return { ...draft, form, roleDiscounts: roles('roleDiscounts', roleDiscounts), roleProfits: roles('roleProfits', roleProfits), before: current };
}
