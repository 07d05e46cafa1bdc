/** Goods that customers send in to be received and sent on: the products that they report for, and their orders. */
import { findListed } from '@/utils/current-record';
import { isMissing } from '@/utils/format';
import type { Tone } from '@/utils/tone';
import { asText, isRecord, recordsOf } from '@/utils/records';
import { apiDelete, apiGet, apiPost, apiPut, type ListReply, type ResponseEnvelope } from '@/utils/request';
import type { Figure, Flag, Id } from './values';

export const forwardingProductApi = '/quenta/shouhuoProduct';
export const forwardingOrderApi = '/quenta/shouhuoOrder';

export interface ForwardingProduct {
  id: Id;
  /** 1 single goods, 2 scheme. */
  goodsType?: Figure;
  /** Names the product in its report link. */
  code?: string;
  goodsName?: string;
  barcode?: string;
  detail?: string;
  note?: string;
  img?: string;
  receivePrice?: Figure;
  outPrice?: Figure;
  hasCollectFreightFee?: Flag;
  /** Pieces; nothing: no quota. */
  totalCount?: Figure;
  dayCount?: Figure;
  leftCount?: Figure;
  leftDayCount?: Figure;
  totalReceivedCount?: Figure;
  todayReceivedCount?: Figure;
  totalSettleAmount?: Figure;
  settledAmount?: Figure;
  unsettledAmount?: Figure;
  hasShelf?: Flag;
  reportStartTime?: string | null;
  reportEndTime?: string | null;
}

export const listForwardingProducts = (query: object): Promise<ListReply<ForwardingProduct>> => apiGet(`${forwardingProductApi}/list`, query);
/** A product as it stands now; only its barcode finds it. */
export const getForwardingProduct = ({ id, barcode }: ForwardingProduct): Promise<ResponseEnvelope<ForwardingProduct>> =>
  findListed(listForwardingProducts, id, { barcode });
export const saveForwardingProduct = (body: Partial<ForwardingProduct>): Promise<ResponseEnvelope> =>
  body.id ? apiPut(`${forwardingProductApi}/edit`, body) : apiPost(`${forwardingProductApi}/add`, body);
export const deleteForwardingProduct = (id: Id): Promise<ResponseEnvelope> => apiDelete(`${forwardingProductApi}/delete`, { id });
export const batchShelfForwardingProducts = (ids: readonly Id[], hasShelf: 0 | 1): Promise<ResponseEnvelope> =>
  apiPost(`${forwardingProductApi}/batchShelf`, { ids, hasShelf });

export interface ForwardingOrder {
  id: Id;
  orderNo?: string;
  productId?: Id | null;
  /** The product's name when it was chosen. */
  activityName?: string;
  goodsName?: string;
  barcode?: string;
  goodsType?: Figure;
  mcount?: Figure;
  receivePrice?: Figure;
  outPrice?: Figure;
  outOtherCost?: Figure;
  outTotalAmount?: Figure;
  /** Paid by the sender. */
  shippingFee?: Figure;
  deductAmount?: Figure;
  /** As the server works it out; without it the app does. */
  expectedSettleAmount?: Figure;
  profitAmount?: Figure;
  trafficOrderNo?: string;
  forwardingAddress?: string;
  orderStatus?: Figure;
  isProblem?: Flag;
  problemReason?: string;
  /** Stored paths, joined with ",". */
  shippingImg?: string;
  signImg?: string;
  problemImg?: string;
  reportTime?: string;
  signTime?: string;
  returnTime?: string;
  settleTime?: string;
  settlePayWay?: Figure;
  settleNote?: string;
  remark?: string;
  sourceAccount?: string;
  sourceWechatName?: string;
  sourceWechatNickname?: string;
  sourceUserName?: string;
  alipayName?: string;
  alipayAccount?: string;
  bankCardName?: string;
  bankCardNumber?: string;
  bankName?: string;
  bankBranchName?: string;
  /** Of a deleted order: when it was deleted. */
  updateTime?: string;
}

export const listForwardingOrders = (query: object): Promise<ListReply<ForwardingOrder>> => apiGet(`${forwardingOrderApi}/list`, query);

/** One order as it stands now. Only its numbers find it; somebody may have corrected one of them meanwhile. */
export async function getForwardingOrder(order: ForwardingOrder): Promise<ResponseEnvelope<ForwardingOrder>> {
  const numbers = Object.entries({ orderNos: order.orderNo, trafficOrderNos: order.trafficOrderNo }).filter(([, number]) => number);
  if (numbers.length === 0) return { success: true, result: order };
  for (const [filter, number] of numbers) {
    const { result, ...reply } = await listForwardingOrders({ [filter]: number, pageNo: 1, pageSize: 100 });
    if (!reply.success) return reply;
    const found = recordsOf(result).find((one) => isRecord(one, order.id));
    if (found) return { ...reply, result: found };
  }
  return { success: false, message: '订单已有变化，请刷新列表' };
}

/** What is paid for an order, and whether it has been. */
const judged = ['orderStatus', 'mcount', 'receivePrice', 'shippingFee', 'deductAmount', 'updateTime'] as const;

/** Somebody else may have changed or settled the order since the user saw it: then nothing is saved over it. */
export async function saveIfAsSeen(seen: ForwardingOrder, save: () => Promise<ResponseEnvelope>): Promise<ResponseEnvelope> {
  const { result: now, ...reply } = await getForwardingOrder(seen);
  if (!reply.success) return reply;
  const isAsSeen = judged.every((field) => asText(now![field]) === asText(seen[field]));
  return isAsSeen ? save() : { success: false, message: '订单已有变化，请关闭后重新操作' };
}

/** Long lists keep the server busy. */
const patience = { timeout: 120_000 };
export const changeForwardingOrders = (action: string, body: object): Promise<ResponseEnvelope> =>
  apiPost(`${forwardingOrderApi}/${action}`, body, patience);

const forwardingOrderStatuses: readonly { code: number; label: string; tone: Tone }[] = [
  { code: 1, label: '已发货', tone: 'brand' },
  { code: 2, label: '已签收', tone: 'green' },
  { code: 3, label: '已退货', tone: 'red' },
  // Settled, and not yet seen by everybody.
  { code: 4, label: '已结算', tone: 'amber' },
  { code: 5, label: '已结算', tone: 'green' },
];
export const forwardingStatusOf = (status: unknown) => forwardingOrderStatuses.find(({ code }) => code === Number(status));

/** Those that a user can choose. */
export const forwardingStatusOptions = forwardingOrderStatuses.filter(({ code }) => code !== 4).map(({ code, label }) => ({ label, value: String(code) }));

export const settlePayWayOptions = [
  { label: '支付宝', value: '1' },
  { label: '微信', value: '2' },
  { label: '银行卡', value: '3' },
];

/** Nothing is 0; what is no number gives no amount, rather than a wrong one. */
const amount = (value: unknown): number => (isMissing(value) ? 0 : Number(value));

/** What the goods and their freight come to, before anything is deducted. */
export const grossAmount = ({ receivePrice, mcount, shippingFee }: ForwardingOrder): number =>
  amount(receivePrice) * amount(mcount) + amount(shippingFee);
export const netAmount = (order: ForwardingOrder): number => Math.max(0, grossAmount(order) - amount(order.deductAmount));

export function orderSettleAmount(order: ForwardingOrder): number {
  const { expectedSettleAmount: told } = order;
  return told === null || told === undefined ? netAmount(order) : Number(told);
}

export const reporterLabel = ({ sourceAccount, sourceWechatName, sourceWechatNickname, sourceUserName }: ForwardingOrder): string =>
  [sourceAccount, sourceWechatName, sourceWechatNickname].filter(Boolean).join(' / ') || sourceUserName || '-';

/** What the money and the counts of all orders come to. */
interface ForwardingTotals {
  orderCount?: Figure;
  totalCount?: Figure;
  totalAmount?: Figure;
  settledAmount?: Figure;
  unsettledAmount?: Figure;
}
export interface ForwardingStatistics {
  status?: { status: Figure; count: Figure }[];
  total?: ForwardingTotals;
}
