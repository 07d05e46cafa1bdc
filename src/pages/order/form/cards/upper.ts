/** What platform, channel and upstream say of an order. */
import type { Order } from '@/api/order';
import { refundWayWord } from '@/api/product-rules';
import type { FormCard } from '@/components/form/cards';
import type { OrderPage } from '../context';
import { serviceFeeRatio } from '../figures';
import { column } from '../record';
import { choice, isStored, moment, ownAmount, ownText, ownValue, storedValue, yesNo } from './rows';

/**
 * No row here asks for a stored order, so the rights alone are set as conditions. The service fee
 * ratio is worked out from `shown` and ignores the order passed to the row; the two sums at the
 * end are amount fields, unlike the values above them.
 */
export const platformCard = ({ shown }: OrderPage): FormCard<Order> => ({
  key: 'platform',
  title: '平台信息',
  rows: [
    ownValue('orderSource_dictText', '订单源'),
    ownValue('sourceProductName', '源产品名'),
    ownValue('brandName', '品牌名称'),
    ownValue('shopName', '店铺名称'),
    ownValue('commission', '佣金'),
    ownValue('commissionRate', '佣金比例'),
    ownValue('platPaymentTime', '平台付款时间'),
    ownValue('platOrderStatusDesc', '平台订单状态'),
    ownValue('afterSalesStatusStr', '售后状态'),
    ownValue('requestOrderCount', '同请求单量'),
    ownValue('itemNum', '商品数量'),
    ownValue('settleTime', '可结算时间'),
    ownValue('settleStatus_dictText', '平台结算状态'),
    ownValue('internalSettleDiscount', '实际服务费比', { text: () => serviceFeeRatio(shown.value) }),
    ownAmount('platPrice', '后台金额'),
    ownAmount('requestAmount', '请款金额'),
  ],
});

/**
 * Goes by the upstream's own way of calculating, inRefundCalWay, which may differ from the
 * customer's refundCalWay.
 */
const word = ({ inRefundCalWay }: Order): string => refundWayWord(inRefundCalWay as string);
/**
 * A missing status becomes NaN and fails the comparisons below, so the flags beside them decide.
 */
const channelStatus = ({ upperChannelStatus }: Order): number => Number(upperChannelStatus);
/**
 * Either sign is enough: status 2 counts even when the flag is 'N', and flag 'Y' counts even at
 * status 1. 'Y' is the value `yesNo` stores by default.
 */
const isReported = (order: Order): boolean => isStored(order) && (channelStatus(order) > 1 || order.hasReportUpper === 'Y');
/**
 * One step later than isReported, so a status of 3 satisfies both.
 */
const isRefundAsked = (order: Order): boolean => isStored(order) && (channelStatus(order) > 2 || order.hasRefundUpper === 'Y');
/**
 * The channel status must be exactly 4 here, not 4 or above. A parentRefundStatus of 1 or more
 * counts whatever the channel says.
 */
const isRefunded = (order: Order): boolean => isStored(order) && (Number(order.parentRefundStatus) >= 1 || channelStatus(order) === 4);

/**
 * The rows open up in stages. On a stored order with no flags set and no parentRefundStatus,
 * channel status 2 shows the report time, 3 adds the time the refund was asked for, and 4 adds the
 * way, time and note of the refund. Both of those first times use the right of the yes/no row
 * before them, so they are granted with it. The note's empty placeholder keeps `text` from
 * repeating the label.
 */
export const upperCard = ({ choices }: OrderPage): FormCard<Order> => ({
  key: 'upper',
  title: '上级信息',
  rows: [
    storedValue('inRefundCalWay_dictText', '上级返款方式'),
    { key: 'inDiscount', label: (order) => `上级${word(order)}`, kind: 'decimal', least: 0, shown: isStored, permission: column('inDiscount') },
    storedValue('managerInDiscount', (order) => `真实上级${word(order)}`),
    storedValue('inRefundMoney', '上级返款'),
    ownAmount('bossRecyclePrice', '老板回收价', { least: 0 }),
    storedValue('profit', '利润'),
    ownValue('parentPutOrderName', '上级报单名'),
    choice('upperChannelStatus', '渠道状态', choices.upperChannelStatus, { permission: column('upperChannelStatus_dictText') }),
    yesNo('hasReportUpper', '报单给上级'),
    moment('reportUpperTime', '报单给上级时间', { shown: isReported, permission: column('hasReportUpper_dictText') }),
    yesNo('hasRefundUpper', '向上级申请返款'),
    moment('refundUpperTime', '申请返款时间', { shown: isRefundAsked, permission: column('hasRefundUpper_dictText') }),
    choice('parentRefundStatus', '上级返款状态', choices.parentRefundStatus, {
      shown: isStored,
      permission: column('parentRefundStatus_dictText'),
    }),
    choice('inRefundPayWay', '上级打款方式', choices.inRefundPayWay, {
      shown: isRefunded,
      permission: column('inRefundPayWay_dictText'),
    }),
    moment('inRefundTime', '上级返款时间', { shown: isRefunded, permission: column('inRefundTime') }),
    ownText('inRefundNote', '上级打款备注', { shown: isRefunded, placeholder: '' }),
  ],
});

/**
 * A constant and not a function, since no row needs anything from the page. The status row depends
 * on its right alone, while the others also wait until the order is stored.
 */
export const upstreamCard: FormCard<Order> = {
  key: 'upstream',
  title: 'velquo上级单信息',
  rows: [
    ownValue('upperOrderStatus_dictText', 'velquo上级状态'),
    storedValue('upperConfirmRefundTime', 'velquo上级返款时间'),
    storedValue('upperAmount', 'velquo上级金额'),
    storedValue('upperDiscount', 'velquo上级折扣'),
    storedValue('upperOrderNo', 'velquo上级订单号'),
    storedValue('upperRefundMoney', 'velquo上级返款'),
  ],
};
