/** The order's fields as people know them, for the change log, and those that can be written one by one. */
import { isFlagOn } from '../../src/utils/format.ts';
import { text } from '../area.ts';
import { companies } from '../companies.ts';
import { dictText, hasDictValue } from '../dictionaries.ts';
import type { DataSet } from '../store.ts';
import { exportTitleOf } from './export-columns.ts';
import type { Order } from './order.ts';

/**
 * Holds two tables about order fields: one to name and read them for people, one to say which can
 * be written singly and how. labelOf and readField work on the first, with the export titles as a
 * fallback for names. The second goes by database column name and gives the order's field, the
 * right it takes and a function that turns the sent text into the stored value. Both use the same
 * dictionaries, so a code that is accepted can also be read back.
 */
interface Field {
  label: string;
  /** Dictionary of the codes. */
  code?: string;
  /**
   * Used only for a field without a dictionary code; readField looks at the code first.
   */
  read?: (value: unknown) => string;
}

/**
 * A company that isn't in the table is shown by its id.
 */
const company: Field['read'] = (value) => companies[text(value)] ?? text(value);
const flag: Field['read'] = (value) => (isFlagOn(value) ? '是' : '否');

/**
 * Fields may be left out here: their label then comes from the export titles and their value is
 * shown as plain text.
 */
const fields: Partial<Record<keyof Order, Field>> = {
  gmtCreate: { label: '报单时间' },
  payTime: { label: '付款时间' },
  orderNo: { label: '订单号' },
  orderStatus: { label: '订单状态', code: 'query_order_status' },
  productName: { label: '产品' },
  price: { label: '金额' },
  mcount: { label: '件数' },
  discount: { label: '折扣' },
  inDiscount: { label: '成本折扣' },
  refundMoney: { label: '返款额' },
  afterSaleDeduction: { label: '售后扣减' },
  refundAdjustAmount: { label: '返款调整金额' },
  refundAdjustReason: { label: '调整原因' },
  refundFixTaxRate: { label: '补税点' },
  bossRecyclePrice: { label: '老板回收价' },
  upperOrderStatus: { label: '上级单状态', code: 'all_order_status' },
  upperChannelStatus: { label: '渠道状态', code: 'upper_channel_status' },
  bossSettlementStatus: { label: '老板结算状态', code: 'boss_settlement_status' },
  parentRefundStatus: { label: '上级返款状态', code: 'parent_refund_status' },
  hasReportUpper: { label: '是否已报单给上级', code: 'channel_status' },
  hasRefundUpper: { label: '是否已向上级申请返款', code: 'is_open' },
  hasOrderImgAudit: { label: '订单图是否已确认', code: 'is_open' },
  hasCompleteImgAudit: { label: '完成图是否已确认', code: 'is_open' },
  hasToLedger: { label: '是否登记到台账', read: flag },
  financialTag: { label: '财务标签', code: 'financial_tag' },
  payChannel: { label: '打款渠道', code: 'pay_channel' },
  refundPayWay: { label: '打款方式', code: 'refund_pay_way' },
  hasNeedInvoice: { label: '发票状态', code: 'invoice_status' },
  settleStatus: { label: '平台结算状态', code: 'settle_status' },
  platPrice: { label: '后台金额' },
  companyId: { label: '所属公司', read: company },
  sourceCompanyId: { label: '源公司', read: company },
  belongAssistantId: { label: '助手', code: 'sys_user,realname,id,org_code=_sys_org_code_' },
  belongChannelBossId: { label: '所属渠道总', code: 'all_channel_boss' },
  belongGroupId: { label: '群主' },
  userId: { label: '所属用户' },
  labelIds: { label: '标签' },
  trafficOrderNo: { label: '物流单号' },
  combinedTrafficStatus: { label: '合并物流状态', code: 'combined_traffic_status' },
  confirmRefundTime: { label: '打款时间' },
  refundNote: { label: '打款备注' },
  note: { label: '备注' },
  sourceProductName: { label: '源产品名' },
  auditFailReason: { label: '审核失败原因' },
  lostOrderReason: { label: '丢单原因' },
  receiverInfo: { label: '收货地址' },
  receiverPhone: { label: '收货电话' },
  receiptTime: { label: '收货日期' },
  followTime: { label: '跟单时间' },
  estimatePaymentTime: { label: '预计打款时间' },
  financialAuditTime: { label: '财务审核通过时间' },
  companyChangeTime: { label: '公司变更时间' },
  // The upstream's own word, which nobody here has changed.
  upperFinalStatus: { label: '', read: () => '' },
  orderImgAiAuditStatus: { label: 'AI审核（订单图）', code: 'order_img_ai_audit_status' },
  completeImgAiAuditStatus: { label: 'AI审核（完成图）', code: 'order_img_ai_audit_status' },
  imgPath: { label: '订单图' },
  orderCompleteImg: { label: '完成图' },
  finalPayImg: { label: '尾款图' },
  commentImg: { label: '评价图' },
  guangGuangImg: { label: '逛逛图' },
  extendField1: { label: '扩展字段1' },
  extendField2: { label: '扩展字段2' },
  extendField3: { label: '扩展字段3' },
  extendField4: { label: '扩展字段4' },
  extendField5: { label: '扩展字段5' },
};

/**
 * brandName has no entry here and gets its export title "品牌名称"; a name known to neither table is
 * returned as it is. An empty label counts as found, so upperFinalStatus stays blank and doesn't
 * fall through to its name.
 */
export const labelOf = (name: string): string => fields[name as keyof Order]?.label ?? exportTitleOf(name) ?? name;

/**
 * Gives one value as the change log shows it; a name without an entry is no error.
 */
export function readField(data: DataSet, name: string, value: unknown): string {
  const { code, read } = fields[name as keyof Order] ?? {};
  // Returns early, so neither the dictionary nor a read function is asked about a blank value.
  // Without this a flag that was never set would go through the yes or no reading.
  if (text(value) === '') return '';
  // An empty text from read is kept, because only null or undefined leads on to the plain value.
  return code ? dictText(data, code, value) : (read?.(value) ?? text(value));
}

/**
 * Ties a database column to the order's field. The test for a refused value must be for undefined,
 * since 0 and an empty text are values that some columns keep.
 */
interface Column {
  field: keyof Order;
  /** Whoever may write it; without one everybody who sees orders. */
  right?: string;
  /** The value to keep, or undefined for one that isn't taken. */
  take: (value: string, data: DataSet) => unknown;
}

/**
 * Takes an empty text too, so a note or waybill number can be cleared.
 */
const anyText: Column['take'] = (value) => value;
/**
 * An empty text becomes undefined and is refused, so these columns can be changed but not emptied.
 */
const filled: Column['take'] = (value) => value || undefined;
/**
 * "12.5" gives 12.5 and "-3" gives -3, while "1e3" or "12元" is refused. Each part of the pattern
 * is optional, so an empty text or a lone "-" passes as well; the latter parses to NaN, and the
 * fallback makes it 0.
 */
const amount: Column['take'] = (value) => (/^-?\d*\.?\d*$/.test(value) ? Number(value) || 0 : undefined);
/**
 * Whole numbers from 1 without leading zeros: "12" is taken, "0", "03" and "1.5" are refused.
 */
const count: Column['take'] = (value) => (/^[1-9]\d*$/.test(value) ? Number(value) : undefined);
/**
 * Seconds are required and each part has a fixed width. Times are compared as text elsewhere, as
 * with gmtCreate for the recycle bin, and that works only while all have this form.
 */
const time: Column['take'] = (value) => (/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/.test(value) ? value : undefined);
/**
 * Makes a take function for one dictionary. The text is looked up as it was sent and stored as a
 * number, so a known "2" is kept as 2 and an unknown code is refused.
 */
const codeOf =
  (code: string): Column['take'] =>
  (value, data) =>
    hasDictValue(data, code, value) ? Number(value) : undefined;
/**
 * The rights are named after the columns of the order table, some of which end in _dictText, so
 * the name passed in can differ from the field.
 */
const column = (name: string): string => `ordercolumn:${name}`;

/** By the names that the database has for them; any other name is refused. */
export const orderColumns: Readonly<Record<string, Column>> = {
  price: { field: 'price', right: column('price'), take: amount },
  order_no: { field: 'orderNo', right: 'order:edit', take: filled },
  gmt_create: { field: 'gmtCreate', right: 'order:updateReportTime', take: time },
  pay_time: { field: 'payTime', right: 'order:updatePayTime', take: time },
  mcount: { field: 'mcount', right: column('mcount'), take: count },
  note: { field: 'note', right: column('note'), take: anyText },
  traffic_order_no: { field: 'trafficOrderNo', right: column('trafficOrderNo'), take: anyText },
  boss_recycle_price: { field: 'bossRecyclePrice', right: column('bossRecyclePrice'), take: amount },
  boss_settlement_status: {
    field: 'bossSettlementStatus',
    right: column('bossSettlementStatus_dictText'),
    take: codeOf('boss_settlement_status'),
  },
  pay_channel: { field: 'payChannel', right: column('payChannel_dictText'), take: codeOf('pay_channel') },
  financial_tag: { field: 'financialTag', right: column('financialTag_dictText'), take: codeOf('financial_tag') },
  has_to_ledger: {
    field: 'hasToLedger',
    right: column('hasToLedger_dictText'),
    // Both "0" and "1" are values to keep, the first as the number 0; anything else is refused.
    take: (value) => (['0', '1'].includes(value) ? Number(value) : undefined),
  },
  invoice_fix_rate: { field: 'refundFixTaxRate', right: 'order:batchUpdateInvoiceFixRate', take: amount },
  refund_adjust_reason: { field: 'refundAdjustReason', right: column('refundAdjustAmount'), take: filled },
  refund_adjust_amount: { field: 'refundAdjustAmount', right: column('refundAdjustAmount'), take: amount },
  source_product_name: { field: 'sourceProductName', right: column('sourceProductName'), take: filled },
  img_path: { field: 'imgPath', take: filled },
  order_complete_img: { field: 'orderCompleteImg', take: filled },
  final_pay_img: { field: 'finalPayImg', take: filled },
  comment_img: { field: 'commentImg', take: filled },
  guang_guang_img: { field: 'guangGuangImg', right: column('guangGuangImg'), take: filled },
  ...Object.fromEntries(
    ([1, 2, 3, 4, 5] as const).map((place): [string, Column] => [
      `extend_field${place}`,
      { field: `extendField${place}`, right: column('extendField1'), take: filled },
    ]),
  ),
};
