/** What the detail page shows of an order. */
import type { Order } from '@/api/order';
import { orderStatusTone } from '@/api/order-rules';
import type { InfoRow } from '@/components/record/InfoRows.vue';
import { formatDateTime, formatMoney, formatText, isMissing } from '@/utils/format';
import { firstText } from '@/utils/records';
import type { Tone } from '@/utils/tone';

/** Nothing: the order has no such row. */
type Read = (order: Order) => string | undefined;

/**
 * Takes the first field with a text and falls back to "-", so its row stays even on an empty
 * order.
 */
const text =
  (...fields: string[]): Read =>
  (order) =>
    firstText(order, fields) || '-';
/**
 * The number 0 reads "-", not "0.00"; other amounts go through the formatter, so "12.5" becomes
 * "12.50".
 */
const money =
  (field: string): Read =>
  ({ [field]: amount }) =>
    amount === 0 ? '-' : formatMoney(amount);
/**
 * The 10 keeps the date alone: "2026-12-01 08:30:00" becomes "2026-12-01".
 */
const day =
  (field: string): Read =>
  ({ [field]: time }) =>
    formatDateTime(time, 10);

/**
 * Drops the row for a missing value and for the number 0, before `read` could turn either into
 * "-".
 */
const ifSet = (field: string, read = text(field)): Read => (order) => (isMissing(order[field]) || order[field] === 0 ? undefined : read(order));
/**
 * Asks whether the key is there, not whether it has a value: a null amount keeps its row and reads
 * "-", an absent key drops it.
 */
const ifSent = (field: string, read: Read): Read => (order) => (field in order ? read(order) : undefined);

/**
 * The keys of `rows` are the labels, and their order is the order on the page. Without `shown` a
 * section depends only on its rows.
 */
interface Section {
  readonly title: string;
  readonly rows: Readonly<Record<string, Read>>;
  readonly shown?: (order: Order) => boolean;
}

const sections: readonly Section[] = [
  {
    title: '基础信息',
    rows: {
      订单号: text('orderNo'),
      产品: text('productId_dictText', 'productName'),
      产品编码: text('productCode'),
      用户: text('userId_dictText', 'userName', 'realname'),
      项目: ifSet('projectId_dictText'),
      公司: ifSet('companyName'),
    },
  },
  {
    title: '金额信息',
    rows: {
      金额: money('price'),
      淘礼金: ifSet('taoGiftMoney', money('taoGiftMoney')),
      实付: ifSent('actualPayMoney', money('actualPayMoney')),
      折扣: text('discount'),
      佣金: ifSent('commission', money('commission')),
      件数: text('mcount'),
    },
  },
  {
    title: '返款信息',
    // A `refundMoney` of null is enough to open the section. A tax rate alone is not, so its row
    // does not appear without a refund or a way of calculating it.
    shown: (order) => 'refundMoney' in order || !isMissing(order.refundCalWay_dictText),
    rows: {
      返款金额: ifSent('refundMoney', money('refundMoney')),
      返款方式: ifSet('refundCalWay_dictText'),
      售后扣减: ifSet('afterSaleDeduction', money('afterSaleDeduction')),
      税: ifSent('taxRate', ({ taxRate }) => `${formatText(taxRate)}%`),
    },
  },
  {
    title: '状态 & 时间',
    rows: {
      订单状态: text('orderStatus_dictText'),
      匹配状态: ifSet('platMatchStatus_dictText'),
      创建: day('gmtCreate'),
      付款: ifSet('payTime', day('payTime')),
      收货: ifSet('receiptTime', day('receiptTime')),
    },
  },
  {
    title: '备注',
    rows: { 管理员备注: ifSet('note'), 客户备注: ifSet('customerNote'), 失败原因: ifSet('auditFailReason') },
  },
];

/**
 * Rows are read before empty sections are dropped, because only reading tells whether a row
 * exists. The remarks, made of `ifSet` rows alone, vanish when none of their three fields is set,
 * while the basics stay thanks to their `text` rows.
 */
export const sectionsOf = (order: Order) =>
  sections
    .filter(({ shown }) => shown?.(order) ?? true)
    .map(({ title, rows }) => ({
      title,
      rows: Object.entries(rows)
        .map(([label, read]): InfoRow => ({ label, value: read(order) }))
        .filter(({ value }) => value !== undefined),
    }))
    .filter(({ rows }) => rows.length > 0);

/** Codes of `auditStatus`; those of `orderStatus` mean other things. */
const orderStatusBadges: Readonly<Record<string, { text: string; tone: Tone }>> = {
  0: { text: '待审核', tone: 'amber' },
  1: { text: '已通过', tone: 'green' },
  2: { text: '已驳回', tone: 'red' },
  3: { text: '已退款', tone: 'brand' },
};

/** The number 0 says that there was no audit, the text "0" that one is waiting. */
export const statusOf = (order: Order): { text: string; tone: Tone } =>
  (order.auditStatus && orderStatusBadges[String(order.auditStatus)]) || {
    text: order.orderStatus_dictText || order.auditStatus_dictText || '--',
    tone: orderStatusTone(order),
  };
