/** Who may see the product: lists of customers and of their roles, white ones or black ones. */
import { listCustomerUsers } from '@/api/customer-user';
import { listRoles } from '@/api/customer-role';
import { customerOption, roleOption } from '@/components/product/members';
import { mapRecords } from '@/utils/records';
import type { PageQuery } from '@/utils/request';

interface AudienceList {
  readonly key: 'whiteUserList' | 'whiteRoleList' | 'blackUserList' | 'blackRoleList';
  readonly label: string;
  readonly kind: 'user' | 'role';
  /** The `visibleRange` under which it counts; under another one it stays as it is. */
  readonly range: string;
}

export const audienceLists: readonly AudienceList[] = [
  { key: 'whiteUserList', label: '白名单用户', kind: 'user', range: '2' },
  { key: 'whiteRoleList', label: '白名单用户类型', kind: 'role', range: '2' },
  { key: 'blackUserList', label: '黑名单用户', kind: 'user', range: '3' },
  { key: 'blackRoleList', label: '黑名单用户类型', kind: 'role', range: '3' },
];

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
