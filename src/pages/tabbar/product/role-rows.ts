/** The rules of the discount and quota dialogs. */
import type { RoleDiscountEntry, UserProductLimit } from '@/api/product';
import type { Id } from '@/api/values';
import { roundDecimal } from '@/utils/decimal';
import { asText } from '@/utils/records';

/** A role's or a customer's own value while it is edited; empty = none. */
export interface RoleRow {
  roleId?: Id | null;
  roleName?: string;
  discount: string;
}

export interface CustomerRow {
  id?: Id;
  userId: Id;
  account: string;
  wechatName: string;
  value: string;
}

export const toRoleRow = ({ roleId, roleName, discount }: RoleDiscountEntry): RoleRow => ({
  roleId,
  roleName,
  discount: asText(discount),
});

export const toCustomerRow = (limit: UserProductLimit, value: unknown): CustomerRow => ({
  id: limit.id,
  userId: limit.userId,
  account: limit.account ?? '',
  wechatName: limit.wechatName ?? '',
  value: asText(value),
});

export const customerLabel = ({ account, wechatName, userId }: CustomerRow): string =>
  account || wechatName || `用户${userId}`;

/** 0.50 and 0.5 are the same discount. */
function normalizeDiscountText(value: unknown): string {
  const text = asText(value);
  return text.trim() === '' || Number.isNaN(Number(text)) ? text : String(Number(text));
}

/** Whether orders that already exist could be given other discounts than they have. */
export function discountChanged(
  before: { discount: string; roles: readonly RoleRow[] },
  now: { discount: string; roles: readonly RoleRow[] },
): boolean {
  if (normalizeDiscountText(before.discount) !== normalizeDiscountText(now.discount)) return true;
  const byRole = (roles: readonly RoleRow[]) =>
    new Map(roles.filter((role) => asText(role.roleId)).map((role) => [asText(role.roleId), normalizeDiscountText(role.discount)]));
  const [old, current] = [byRole(before.roles), byRole(now.roles)];
  return [...new Set([...old.keys(), ...current.keys()])].some((id) => (old.get(id) ?? '') !== (current.get(id) ?? ''));
}

/** Adds to a typed amount; what is no number counts as nothing. Cents stay cents. */
export const addToAmount = (text: string, amount: number): string =>
  String(roundDecimal((Number(text) || 0) + amount, 6));

/** A typed amount; the text tells what is wrong with it. */
export function parseAmount(text: string, label: string, required = false): { value?: number; error?: string } {
  if (text.trim() === '') return required ? { error: `请填写${label}` } : {};
  const value = Number(text);
  return Number.isFinite(value) && value >= 0 ? { value } : { error: `${label}格式错误` };
}
