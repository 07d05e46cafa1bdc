/** What an order's codes mean and allow. */
import { toast } from '@/platform/notices';
import { formatText, isFlagOn, isMissing } from '@/utils/format';
import { hasPermission } from '@/utils/permissions';
import type { Tone } from '@/utils/tone';
import type { Order } from './order';

export const orderStatuses = {
  reported: 1,
  followed: 2,
  lost: 3,
  submitted: 4,
  /** Its refund waits to be audited. */
  refunding: 6,
  refundAudited: 9,
  refunded: 10,
  refused: 21,
  financeAudited: 24,
} as const;

export type Status = keyof typeof orderStatuses;

export const hasStatus = ({ orderStatus }: Order, ...statuses: readonly Status[]): boolean =>
  statuses.some((status) => orderStatuses[status] === Number(orderStatus));

/** Whoever is kept from touching orders whose refund has been decided. */
export const isRefundRestricted = (): boolean => hasPermission('restrict:refund_update_forbidden');
export const isRefundLocked = (order: Order): boolean => hasStatus(order, 'refundAudited', 'refunded');
/** Also while its refund stands in a settlement that waits for its audit. */
export const isInFinance = (order: Order): boolean => order.financeLocked === true || isRefundLocked(order);

/** Whether money and images of the order may be changed; tells when not. */
export function guardRefundedOrderEdit(order: Order): boolean {
  const allowed = !isRefundRestricted() || !hasStatus(order, 'refunded');
  if (!allowed) toast('已返款订单禁止修改');
  return allowed;
}

const orderTones: Readonly<Record<string, Tone>> = { 1: 'amber', 2: 'green', 3: 'plain', 6: 'amber', 9: 'green', 10: 'green', 21: 'red' };
export const orderStatusTone = ({ orderStatus, auditStatus }: Order): Tone => orderTones[String(orderStatus ?? auditStatus)] ?? 'brand';
export const orderStatusText = (order: Order): string => order.orderStatus_dictText || order.auditStatus_dictText || '-';

const upperTones: Readonly<Record<string, Tone>> = { 1: 'amber', 2: 'brand', 3: 'green', 4: 'green' };
/** Of the state at the upstream, or in its channel. */
export const upperStatusTone = (status: unknown): Tone => upperTones[String(status)] ?? 'plain';

/** Comes from an upstream channel and has a state there; others are the shop's own. */
export const isBrickOrder = ({ upperOrderStatus }: Order): boolean => !isMissing(upperOrderStatus);
/** A push to the upstream has failed and nobody has seen to it. */
export const hasPushFailed = (order: Order): boolean => isBrickOrder(order) && Number(order.failProcessStatus) === 1;

export const createTimeOf = ({ createTime, gmtCreate }: Order): string | undefined => createTime || gmtCreate;
export const orderProductName = (order: Order): string => formatText(order.productName || order.productId_dictText);
/** What is asked of the platform for an order: its refund, unless somebody has typed another amount. */
export const requestedAmount = ({ requestAmount, refundMoney }: Order) => (isMissing(requestAmount) ? refundMoney : requestAmount);
/** Which order a dialog works on. */
export const describeOrder = (order: Order): string => `${formatText(order.orderNo)}　${orderProductName(order)}`;

/** One field of pictures, as cards and editors name it. */
export interface OrderImageKind {
  /** Stands for it on a card. */
  readonly letter: string;
  readonly title: string;
  /** The server's column. */
  readonly column: string;
  /** Where the record holds it; some servers send it under the second name. */
  readonly fields: readonly string[];
  readonly permission?: string;
  readonly shown?: (order: Order) => boolean;
}

const wanted = (flag: string, field: string) => (order: Order) => isFlagOn(order[flag]) || !isMissing(order[field]);

export const orderImageKinds: readonly OrderImageKind[] = [
  { letter: '订', title: '订单图', column: 'img_path', fields: ['imgPath'] },
  { letter: '完', title: '完成图', column: 'order_complete_img', fields: ['orderCompleteImg'] },
  {
    letter: '尾',
    title: '尾款图',
    column: 'final_pay_img',
    fields: ['finalPayImg'],
    permission: 'ordercolumn:finalPayImg',
    shown: wanted('hasPresale', 'finalPayImg'),
  },
  {
    letter: '评',
    title: '评价图',
    column: 'comment_img',
    fields: ['commentImg'],
    permission: 'ordercolumn:commentImg',
    shown: wanted('hasCollectCommentImg', 'commentImg'),
  },
  {
    letter: '逛',
    title: '逛逛图',
    column: 'guang_guang_img',
    fields: ['guangGuangImg', 'guanguangImg'],
    permission: 'ordercolumn:guangGuangImg',
  },
];

/** Stored paths, joined with ",". */
export const imagesOf = (order: Order, { fields }: OrderImageKind): string =>
  String(fields.map((field) => order[field]).find((stored) => !isMissing(stored)) ?? '');

/** Parcels are expected, or known. */
export const tracksWaybills = (order: Order): boolean =>
  isFlagOn(order.hasCollectTrafficNo) ||
  isFlagOn(order.productHasCollectTrafficNo) ||
  ['1', '2'].includes(String(order.trafficOrderNoCollectStatus)) ||
  isFlagOn(order.hasShuahuo) ||
  Boolean(order.trafficOrderNo?.trim());

const combinedWaybillStates: Readonly<Record<string, { readonly text: string; readonly tone: Tone }>> = {
  0: { text: '物流单未报', tone: 'red' },
  1: { text: '未签收', tone: 'plain' },
  2: { text: '部分签收', tone: 'amber' },
  3: { text: '全部签收', tone: 'green' },
  5: { text: '问题签收', tone: 'red' },
};

/** Older servers tell "all signed" by 4. */
const waybillStateOf = (status: unknown) => combinedWaybillStates[Number(status) === 4 ? 3 : String(status)];

export const combinedWaybillText = (status: unknown): string => waybillStateOf(status)?.text ?? '未知';

/** How far all parcels of an order have come; nothing while there is no telling. */
export function combinedWaybillState({ combinedTrafficStatus: status, combinedTrafficStatus_dictText: text }: Order) {
  if (isMissing(status)) return undefined;
  const state = waybillStateOf(status);
  return { text: String(text || state?.text || status), tone: state?.tone ?? 'plain' };
}
