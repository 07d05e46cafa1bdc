/** Customers and their roles, as the choosers of the product tab list them. */
import { listCustomerUsers, type CustomerUser } from '@/api/customer-user';
import { listRoles, type CustomerRole } from '@/api/customer-role';
import type { SelectOption } from '@/utils/dict';
import { mapRecords } from '@/utils/records';

interface Search {
  keyword: string;
  pageNo: number;
  pageSize: number;
}

const like = (text: string): string => `*${text}*`;

export type CustomerOption = SelectOption & { user?: CustomerUser };

/**
 * The id becomes text, so 7 and '7' give the same value. `||` passes over empty names as well as
 * absent ones: account '' and username 'li' give the label 'li', and the id stands in when no name
 * is filled.
 */
export const customerOption = (user: CustomerUser): CustomerOption => ({
  value: String(user.id),
  label: user.account || user.username || user.realname || String(user.id),
  sub: user.wechatNickName || user.realname,
  user,
});

export const roleOption = (role: CustomerRole): SelectOption => ({
  value: String(role.id),
  label: role.roleName || role.name || String(role.id),
});

/**
 * An empty keyword spreads to nothing, so the query has no `account` at all; 'li' goes out as
 * '*li*'.
 */
export const searchCustomers = ({ keyword, ...page }: Search) =>
  mapRecords(listCustomerUsers({ ...page, ...(keyword && { account: like(keyword) }) }), customerOption);

export const searchRoles = ({ keyword, ...page }: Search) =>
  mapRecords(listRoles({ ...page, ...(keyword && { roleName: like(keyword) }) }), roleOption);
