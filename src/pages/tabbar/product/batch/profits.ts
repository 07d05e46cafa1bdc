import type { CustomerRole } from '@/api/customer-role';
import type { RoleDiscountEntry } from '@/api/product';
import type { Id } from '@/api/values';
import { isNumberOrEmpty } from '@/utils/numbers';
import type { RoleRow } from '../role-rows';

/** The role "0" stands for everybody and has no profit of its own. */
export const profitRows = (roles: readonly CustomerRole[]): RoleRow[] =>
  roles
    .filter((role) => String(role.id) !== '0')
    .map((role) => ({
      roleId: role.id,
      roleName: String(role.roleName || role.name || role.id),
      discount: '',
    }));

interface ProfitChange {
  productIds: readonly Id[];
  roleProfits: RoleDiscountEntry[];
  defaultProfit?: number;
}

/** What was typed, as the server takes it; or the text that tells what is wrong. */
export function profitChange(ids: readonly Id[], defaultProfit: string, roles: readonly RoleRow[]): ProfitChange | string {
  const typed = roles.filter((role) => role.discount.trim() !== '');
  if (typed.length === 0 && defaultProfit.trim() === '') return '请至少填写一项赚点';
  if (!isNumberOrEmpty(defaultProfit)) return '默认赚点格式错误';
  const wrong = typed.find((role) => !isNumberOrEmpty(role.discount));
  if (wrong) return `${wrong.roleName}赚点格式错误`;
  return {
    productIds: ids,
    roleProfits: typed.map((role) => ({ ...role, discount: Number(role.discount) })),
    ...(defaultProfit.trim() !== '' && { defaultProfit: Number(defaultProfit) }),
  };
}
