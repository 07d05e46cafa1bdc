import { apiGet, type ListReply, type PageQuery } from '@/utils/request';
import type { Figure, Id } from './values';

/** A role of customer users. */
export interface CustomerRole {
  id?: Id | null;
  roleName?: string;
  name?: string;
  /** 1 retail, 2 agent, 3 peer; others and none occur. */
  userType?: Figure;
  createTime?: string;
}

export const listRoles = (query: PageQuery = {}): Promise<ListReply<CustomerRole>> =>
  apiGet('/quenta/qntRole/list', { pageNo: 1, pageSize: 20, ...query });
