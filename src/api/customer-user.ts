import { apiGet, type ListReply, type PageQuery } from '@/utils/request';
import type { Figure, Flag, Id } from './values';

/** A customer of the business: retail, agent or peer account. */
export interface CustomerUser {
  id: Id;
  account?: string;
  username?: string;
  realname?: string;
  wechatName?: string;
  wechatNickName?: string;
  nickname?: string;
  realName?: string;
  phone?: string;
  avatarUrl?: string;
  /** A `CustomerRole`. */
  roleId?: Id | null;
  roleId_dictText?: string;
  /** 1 retail, 2 agent, 3 peer; further roles have others or none. */
  userType?: Figure;
  userType_dictText?: string;
  /** 1 enabled, 0 disabled. */
  state?: Figure;
  state_dictText?: string;
  /** 1: a general taxpayer. */
  taxPayerType?: Figure;
  taxPayerType_dictText?: string;
  autoAdjustCompany?: Flag;
  autoAdjustCompany_dictText?: string;
  channelSource?: Figure;
  channelSource_dictText?: string;
  hasSupportInvoice?: Flag;
  hasSupportInvoice_dictText?: string;
  hasGroupOwner?: Flag;
  hasGroupOwner_dictText?: string;
  hasTalent?: Flag;
  hasTalent_dictText?: string;
  /** Made by the server for group leaders. */
  talentCode?: string;
  /** Bound to the WeChat official account, and to the mini-program. */
  openId?: string;
  miniOpenid?: string;
  alipayName?: string;
  alipayAccount?: string;
  wechatPayCode?: string;
  aliPayCode?: string;
  /** A back-office user who assists. */
  kefuSystemUserId?: Id | null;
  kefuSystemUserId_dictText?: string;
  /** The back-office user id of an employee. */
  belongEmployeeId?: Id | null;
  employeeName?: string;
  belongChannelBossId?: Id | null;
  belongChannelBossId_dictText?: string;
  introducerId?: Id | null;
  introducerId_dictText?: string;
  /** Bank cards on file. */
  bankCount?: Figure;
  bankCardAddStatus?: Figure;
  bankCardAddStatus_dictText?: string;
  lastOrderTime?: string;
  gmtCreate?: string;
  createTime?: string;
  remark?: string;
  /** The older twin of `remark`. */
  note?: string;
}

export const customerUserApi = '/quenta/qntUser';

export const listCustomerUsers = (
  query: PageQuery = {},
): Promise<ListReply<CustomerUser>> =>
  apiGet(`${customerUserApi}/list`, { pageNo: 1, pageSize: 20, ...query });
