/** Customer orders on the server. Records travel with the server's field names; only the fields that the app reads are named. */
import { isRecord, recordsOf } from '@/utils/records';
import { apiPost, type CallOptions, type ListReply, type ResponseEnvelope } from '@/utils/request';
import type { Figure, Flag, Id } from './values';

export const orderApi = '/quenta/qntOrder';
export const orderPageSize = 20;

export interface Order {
  id: Id;
  orderNo?: string;
  createTime?: string;
  gmtCreate?: string;

  /** Told by `orderStatuses` in order-rules.ts. */
  orderStatus?: Figure;
  orderStatus_dictText?: string;
  auditStatus?: Figure;
  auditStatus_dictText?: string;
  /** Empty: the shop's own goods; else the state at the upstream, 0 = not reported yet. */
  upperOrderStatus?: Figure;
  upperOrderStatus_dictText?: string;
  upperOrgCode?: string;
  upperChannelStatus?: Figure;
  upperChannelStatus_dictText?: string;
  bossSettlementStatus?: Figure;
  /** 1: a push to the upstream has failed and waits for somebody. */
  failProcessStatus?: Figure;
  reportFailReason?: string;
  reportFailReasonType?: Figure;

  projectId?: Id | null;
  projectName?: string;
  productId?: Id | null;
  productName?: string;
  productId_dictText?: string;
  skuText?: string;
  userId?: Id | null;
  account?: string;
  registerWechatNickName?: string;
  userAlias?: string;
  avatarUrl?: string;
  customerNote?: string;

  price?: Figure;
  discount?: Figure;
  refundMoney?: Figure;
  inDiscount?: Figure;
  inRefundMoney?: Figure;
  profit?: Figure;

  trafficOrderNo?: string;
  combinedTrafficStatus?: Figure;
  hasPresale?: Flag;
  hasCollectCommentImg?: Flag;
  /** Stored paths, joined with ",". */
  imgPath?: string;
  orderCompleteImg?: string;
  finalPayImg?: string;
  commentImg?: string;
  guangGuangImg?: string;

  orderImgAiAuditStatus?: Figure;
  orderImgAiAuditFailReason?: string;
  completeImgAiAuditStatus?: Figure;
  completeImgAiAuditFailReason?: string;

  /** Display twins, custom fields and what else the server sends. */
  [field: string]: unknown;
}

/** The filters of the order list as the server takes them, without paging. */
export type OrderQuery = Readonly<Record<string, string | number | boolean>>;

export interface OrderStatistics {
  orderTotalNum: Figure;
  totalCount: Figure;
  todayTotalMoney: Figure;
  orderAvgMoney: Figure;
  orderActualMoney: Figure;
  orderRefundMoney: Figure;
  publicOrderRefundMoney: Figure;
  upperRefundMoney: Figure;
  profit: Figure;
  todayProfit: Figure;
  /** Without any filter the sums cover the last days only. */
  orderStatDefaultRangeApplied: boolean;
  orderStatDefaultRangeDays: number;
}

/** Lists and sums show their own state; nothing covers the screen for them. */
const uncovered: CallOptions = { loading: false };

export const listOrders = (query: object, options: CallOptions = {}): Promise<ListReply<Order>> =>
  apiPost(`${orderApi}/list`, query, options);

export const listOrdersQuietly = (query: object): Promise<ListReply<Order>> => listOrders(query, uncovered);

/** Filters whose sums the server has ready. */
const reportStatisticsKeys = new Set(['gmtCreate_begin', 'gmtCreate_end', 'orderStatuses', 'userIds']);

export function sumOrders(query: OrderQuery): Promise<ResponseEnvelope<Partial<OrderStatistics>>> {
  const ready = Object.keys(query).every((key) => reportStatisticsKeys.has(key));
  return apiPost(`${orderApi}/${ready ? 'staticMoneyFromReport' : 'staticMoney'}`, { pageNo: 1, pageSize: orderPageSize, ...query }, uncovered);
}

/** One order; null when there is none. */
export async function getOrderById(id: Id): Promise<ResponseEnvelope<Order | null>> {
  const { result, ...reply } = await listOrders({ ids: String(id), pageNo: 1, pageSize: 1 });
  return { ...reply, result: (reply.success && recordsOf(result).find((order) => isRecord(order, id))) || null };
}

/** Writes one column, named as in the database ("traffic_order_no"), of the given orders. */
export const batchUpdateOrderField = (change: { ids: readonly Id[]; fieldName: string; fieldValue: string }): Promise<ResponseEnvelope> =>
  apiPost(`${orderApi}/batchUpdateField`, change);
