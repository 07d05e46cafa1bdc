/** What each customer role has for the product: a discount, a fixed profit. Entries that are hidden are saved too. */
import type { RoleDiscountEntry } from '@/api/product';
import { resolveRoleDiscountColumn, type RoleDiscountColumn } from '@/api/product-rules';
import { isNumberOrEmpty } from '@/utils/numbers';
import { isColumnVisible } from '@/utils/permissions';
import { asText } from '@/utils/records';

/**
 * The result holds the very same entry objects, so a change to one of them also changes `entries`.
 */
export const visibleRoleValues = (
  entries: readonly RoleDiscountEntry[],
  columnsByRoleId: ReadonlyMap<string, RoleDiscountColumn>,
): RoleDiscountEntry[] =>
  entries.filter((entry) => {
    // The column is looked up with the full list, not with what the filter has kept so far.
    const column = resolveRoleDiscountColumn(entry, columnsByRoleId, entries);
    // An entry without a column is hidden, as there is no permission to ask for.
    return column !== null && isColumnVisible(column.permission);
  });

/**
 * The key by which entries are matched: the name counts only where there is no id.
 */
export const roleOf = ({ roleId, roleName }: RoleDiscountEntry): string => asText(roleId) || asText(roleName);

/** Writes what a dialog's copy of the entries holds into the entries. */
export function applyRoleValues(entries: readonly RoleDiscountEntry[], edited: readonly RoleDiscountEntry[]): void {
  const values = new Map(edited.map((entry) => [roleOf(entry), entry.discount]));
  // Asking `has` lets an emptied value through, while roles missing from the copy keep theirs.
  for (const entry of entries) if (values.has(roleOf(entry))) entry.discount = values.get(roleOf(entry));
}

export function sameRoleValues(a: readonly RoleDiscountEntry[], b: readonly RoleDiscountEntry[]): boolean {
  // Compared as texts and by role, so 90 equals '90' and the order doesn't matter.
  const values = new Map(a.map((entry) => [roleOf(entry), asText(entry.discount)]));
  return a.length === b.length && b.every((entry) => values.get(roleOf(entry)) === asText(entry.discount));
}

export function roleValuesError(entries: readonly RoleDiscountEntry[], word: string): string | undefined {
  // Only the first wrong entry is named; without one the result is undefined.
  const wrong = entries.find((entry) => !isNumberOrEmpty(asText(entry.discount)));
  return wrong && `${wrong.roleName ?? ''}${word}格式错误`;
}
