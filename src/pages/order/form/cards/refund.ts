/*
 * Lists the cards for the refund sum, the approved discount, the payee's accounts and the payout
 * with its taxes. Row callbacks get the order in the form, while `shown` supplies the figures that
 * are displayed, and the hint on the refund sum compares the two. Payout rows open up as the
 * order's status advances. `calculatedRefund` steers two hints, and `word` keeps the discount's
 * label and placeholder in step with the way the refund is calculated.
 */
import type { Order } from '@/api/order';
import { hasStatus } from '@/api/order-rules';
import { refundWayWord } from '@/api/product-rules';
import type { FormCard } from '@/components/form/cards';
import { isMissing } from '@/utils/format';
import { asText } from '@/utils/records';
import type { OrderPage } from '../context';
import { calculatedRefund } from '../figures';
import { column } from '../record';
import { amount, choice, day, isStored, moment, ownAmount, ownText, ownValue, percent, statusOf, storedValue, text, value } from './rows';

/**
 * The cast serves the type checker alone; the value reaches refundWayWord unconverted.
 */
const word = ({ refundCalWay }: Order): string => refundWayWord(refundCalWay as string);
/**
 * The status alone isn't enough: an order without an id has no payout to describe. The payout time
 * asks for a refundPayWay on top of this.
 */
const isPaid = (order: Order): boolean => isStored(order) && hasStatus(order, 'refunded');
/**
 * One right for the way, the note and the time of payout, so the three are granted or withheld
 * together although their fields differ.
 */
const payout = column('refundPayWay');

/** Beside a refund that is another one. */
function calculation(form: Order, { refundMoney }: Order): string {
  // Numbers are compared, so a calculated 12.5 beside a shown '12.50' gives no hint, while beside
  // 10 it gives '按公式 12.5'. An undefined refundMoney becomes NaN, which equals nothing, so the
  // calculated sum is then shown. An undefined result means there is nothing to compare, and the
  // hint stays empty.
  const refund = calculatedRefund(form);
  return refund === undefined || refund === Number(refundMoney) ? '' : `按公式 ${refund}`;
}

/**
 * `shown.value` is read inside the callbacks, not while the cards are built, so hints and texts
 * follow later changes to it.
 */
export const refundCards = ({ shown, choices, skus }: OrderPage): readonly FormCard<Order>[] => [
  {
    key: 'refund',
    title: '返款金额',
    rows: [
      value('actualPayMoney', '实付金额'),
      {
        key: 'mcount',
        label: '件数',
        kind: 'whole',
        least: 0,
        placeholder: '件数',
        // With several SKUs the count is their sum, which is why the field is locked under the
        // same condition. Otherwise a typed count goes on to skus.takeCount.
        hint: () => (skus.areSeveral() ? '各规格件数之和' : ''),
        disabled: skus.areSeveral,
        changed: skus.takeCount,
      },
      ownAmount('discount', (order) => `销售${word(order)}`, {
        least: 0,
        // Replaces the label that `amount` would repeat as placeholder.
        placeholder: (order) => `请输入${word(order)}`,
        // Appears only when no refund can be calculated. The refundMoney row hints only when one
        // can, so for the same order the two hints never show together.
        hint: (order) => (calculatedRefund(order) === undefined ? '不填则按客户设置' : ''),
      }),
      value('refundCalWay_dictText', '返款计算方式', { shown: isStored, permission: 'productcolumn:refundCalWay_dictText' }),
      value('customerServiceCashback', '客服返现', { shown: (order) => isStored(order) && Number(order.refundCalWay) === 6 }),
      storedValue('salePrice', '商品售价'),
      storedValue('couponAmount', '券额'),
      ownAmount('refundMoney', '返款金额', { hint: (order) => calculation(order, shown.value) }),
      ownAmount('afterSaleDeduction', '售后扣减', { least: 0 }),
      ownText('afterSaleDeductionReason', '售后扣减原因'),
      ownAmount('refundAdjustAmount', '返款调整金额'),
      ownText('refundAdjustReason', '返款调整原因'),
      amount('freightFee', '运费', { shown: ({ hasCollectFreightFee }) => Number(hasCollectFreightFee) === 1 }),
    ],
  },
  {
    key: 'approval',
    title: '折扣核准',
    rows: [
      storedValue('approveBeforeDiscount', '核准前折扣'),
      storedValue('approveAfterDiscount', '核准后折扣'),
      storedValue('approveTime', '折扣核准时间'),
    ],
  },
  {
    key: 'payee',
    title: '收款账号',
    rows: [
      storedValue('registerAlipayName', '支付宝姓名'),
      storedValue('registerAlipayAccount', '支付宝账号'),
      storedValue('bankCardNumber', '银行卡号'),
      storedValue('realName', '银行卡姓名'),
      storedValue('idCardNo', '身份证号'),
      storedValue('phone', '手机号'),
      storedValue('bankName', '银行名'),
      storedValue('bankBranchName', '支行名'),
    ],
  },
  {
    key: 'payout',
    title: '打款与税务',
    rows: [
      ownValue('hasNeedInvoice_dictText', '发票状态'),
      ownValue('payChannel_dictText', '打款渠道'),
      choice('refundPayWay', '打款方式', choices.refundPayWay, { shown: isPaid, permission: payout }),
      text('refundNote', '打款备注', { shown: isPaid, permission: payout }),
      moment('confirmRefundTime', '打款时间', { shown: (order) => isPaid(order) && !isMissing(order.refundPayWay), permission: payout }),
      moment('refundSubmitTime', '客户申请返款时间', { shown: (order) => isStored(order) && statusOf(order) >= 6 }),
      moment('refundAuditTime', '返款审核时间', { shown: (order) => isStored(order) && statusOf(order) > 6 }),
      day('estimatePaymentTime', '预计打款时间', {
        // Strictly above 6, like the audit time, while the request time starts at 6. At status 6
        // only the request time is visible, at 7 all three are. A status that isn't a number fails
        // both comparisons.
        shown: (order) => isStored(order) && statusOf(order) > 6,
        permission: column('estimatePaymentTime'),
      }),
      moment('financialAuditTime', '财务审核通过时间', { shown: isStored, permission: 'order:updateFinancialAuditTime' }),
      ownValue('publicRefundMoney', '补税后返款', { text: () => asText(shown.value.publicRefundMoney) }),
      ownValue('refundFixTaxRate', '补税点', { text: (order) => (isMissing(order.refundFixTaxRate) ? '' : percent('refundFixTaxRate')(order)) }),
      value('taxRate', '税率', { text: percent('taxRate') }),
      value('taxFee', '税费'),
    ],
  },
];
