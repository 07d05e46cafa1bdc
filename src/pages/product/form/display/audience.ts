/** Who may see the product: lists of customers and of their roles, white ones or black ones. */
import { listCustomerUsers } from '@/api/customer-user';
import { listRoles } from '@/api/customer-role';
import { customerOption, roleOption } from '@/components/product/members';
import { mapRecords } from '@/utils/records';
import type { PageQuery } from '@/utils/request';
import type { ProductForm } from '../record';

export interface AudienceList {
  readonly key: 'whiteUserList' | 'whiteRoleList' | 'blackUserList' | 'blackRoleList';
  readonly label: string;
  readonly kind: 'user' | 'role';
}

/** By `visibleRange`; the lists of the other range stay as they are. */
const lists: Readonly<Record<string, readonly AudienceList[]>> = {
  2: [
    { key: 'whiteUserList', label: '白名单用户', kind: 'user' },
    { key: 'whiteRoleList', label: '白名单用户类型', kind: 'role' },
  ],
  3: [
    { key: 'blackUserList', label: '黑名单用户', kind: 'user' },
    { key: 'blackRoleList', label: '黑名单用户类型', kind: 'role' },
  ],
};

export const audienceLists = (form: ProductForm): readonly AudienceList[] => lists[form.visibleRange] ?? [];

export const splitIdList = (text: string): string[] =>
  text
    .split(',')
    .map((id) => id.trim())
    .filter(Boolean);

export function selectedCountText(ids: string): string {
  const count = splitIdList(ids).length;
  return count > 0 ? `已选 ${count} 个` : '';
}

interface Search extends PageQuery {
  keyword: string;
}

const withKeyword = ({ keyword, ...page }: Search): PageQuery => ({ ...page, ...(keyword && { keyword }) });

export const searchAudience = {
  user: (search: Search) => mapRecords(listCustomerUsers(withKeyword(search)), customerOption),
  role: (search: Search) => mapRecords(listRoles(withKeyword(search)), roleOption),
};
