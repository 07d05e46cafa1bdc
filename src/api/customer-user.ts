import { apiGet, type ListReply, type PageQuery } from '@/utils/request';

/** A customer of the business: retail, agent or peer account. */
export interface CustomerUser {
  id: string | number;
  account?: string;
  username?: string;
  realname?: string;
  wechatName?: string;
  wechatNickName?: string;
  nickname?: string;
  realName?: string;
}

export const listCustomerUsers = (
  query: PageQuery = {},
): Promise<ListReply<CustomerUser>> =>
  apiGet('/quenta/qntUser/list', { pageNo: 1, pageSize: 20, ...query });
