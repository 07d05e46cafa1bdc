/** What an auditor sees of an order, as far as he may. */
import type { Order } from '@/api/order';
import { orderImageKinds } from '@/api/order-rules';
import type { InfoRow } from '@/components/record/InfoRows.vue';
import { formatDateTime, formatMoney, formatText } from '@/utils/format';
import { hasPermission } from '@/utils/permissions';
import type { Tone } from '@/utils/tone';

/** Whatever a card hides of them: a refund is judged by its pictures. Only the last kind has a right here, too. */
const immersiveImageTabs = orderImageKinds.map((kind, index) => ({ value: String(index + 1), label: kind.title, kind }));
/**
 * The values count positions from 1, so '5' means the fifth entry of orderImageKinds. Inserting or
 * reordering kinds before it would move the permission check to another picture. The right is
 * asked for at each call, not once when the module loads.
 */
export const shownImageTabs = () => immersiveImageTabs.filter(({ value, kind }) => value !== '5' || hasPermission(kind.permission));

/**
 * Number keys become strings in an object, so the lookup by String(orderStatus) finds the same
 * entry for 6 and '6'.
 */
const immersiveStatusTable: Readonly<Record<string, { text: string; tone: Tone }>> = {
  6: { text: '待审核', tone: 'amber' },
  9: { text: '审核通过', tone: 'green' },
  10: { text: '已确认', tone: 'brand' },
  21: { text: '审核不通过', tone: 'red' },
};

/**
 * The server's own wording wins over the table's text, while the tone comes from the table alone.
 * An unlisted status still shows its server text, but in the plain tone.
 */
export function immersiveStatus({ orderStatus, orderStatus_dictText: named }: Order): { text: string; tone: Tone } {
  const { text, tone } = immersiveStatusTable[String(orderStatus)] ?? { text: '-', tone: 'plain' };
  const shown = named || text;
  // A rejection must be readable as one whatever the server calls it: status 21 named '已审核'
  // becomes '已审核 · 不通过', while '审核不通过' stays as it is.
  return { text: String(orderStatus) === '21' && !shown.includes('不通过') ? `${shown} · 不通过` : shown, tone };
}

/**
 * The field serves twice: it picks the value from the order and completes the right
 * `ordercolumn:<field>`. Without a format the row falls back to formatText.
 */
type Row = readonly [label: string, field: string, format?: (value: unknown) => string, look?: 'copy' | 'profit'];

/**
 * Sections and rows appear in this order. Rows are dropped for a missing right, not for an empty
 * value, so a permitted field without a value keeps its row.
 */
const sections: readonly (readonly [title: string, rows: readonly Row[]])[] = [
  [
    '订单信息',
    [
      ['付款时间', 'payTime', formatDateTime],
      ['实付金额', 'actualPayMoney', formatMoney],
      ['折扣/返款方式', 'discount'],
      ['返款计算方式', 'refundCalWay_dictText'],
      ['返款金额', 'refundMoney', formatMoney],
      ['件数', 'mcount'],
      ['申请返款时间', 'refundSubmitTime', formatDateTime],
    ],
  ],
  [
    '上级与盈亏',
    [
      ['上级订单名', 'parentPutOrderName', formatText, 'copy'],
      ['上级返款折扣', 'inDiscount'],
      ['利润', 'profit', formatMoney, 'profit'],
      ['上级返款状态', 'parentRefundStatus_dictText'],
      ['渠道状态', 'upperChannelStatus_dictText'],
    ],
  ],
  [
    '备注',
    [
      ['审核备注', 'note'],
      ['产品备注', 'productNote'],
      ['产品备注2', 'productNote2'],
      ['客户备注', 'customerNote'],
      ['丢单原因', 'lostOrderReason'],
    ],
  ],
  [
    '下单账号',
    [
      ['注册账号', 'registerAccount', formatText, 'copy'],
      ['下单账号', 'account', formatText, 'copy'],
      ['微信昵称', 'registerWechatNickName'],
      ['用户类型', 'userType_dictText'],
    ],
  ],
  ['扩展字段', [1, 2, 3, 4, 5].map((number): Row => [`扩展${number}`, `extendField${number}`])],
];

/** The key of a row names its look. */
export const buildInfoSections = (order: Order) =>
  sections
    .map(([title, rows]) => ({
      title,
      rows: rows
        .filter(([, field]) => hasPermission(`ordercolumn:${field}`))
        .map(([label, field, format = formatText, look]): InfoRow => ({ label, value: format(order[field]), key: look })),
    }))
    .filter(({ rows }) => rows.length > 0);
