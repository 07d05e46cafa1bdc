/** An order as the server keeps it. What follows from product, customer and dictionaries is added when it is sent. */
import { calculateRefund, profitOf, withTaxTopUp, type RefundTerms } from '../../src/api/order-refund.ts';

type YN = 'Y' | 'N';

export interface Order {
  id: string;
  orderNo: string;
  gmtCreate: string;
  productId: string;
  productName: string;
  userId: string;
  mcount: number;
  /** 1 reported, 2 followed up, 3 lost, 4 submitted, 6 refund asked for, 9 passed, 24 passed by finance, 10 paid, 13 after-sale, 21 refused. */
  orderStatus: number;
  /** Its refund is part of a settlement. */
  inSettlement: boolean;

  price: number;
  /** What the platform says was paid. */
  platPrice: number;
  requestAmount: number | null;
  taoGiftMoney: number | null;
  /** In the unit of the refund way. */
  discount: number | null;
  refundCalWay: number;
  /** The same from the upstream toward the business. */
  inDiscount: number | null;
  inRefundCalWay: number;
  taxRate: number;
  /** The refund is reckoned after tax. */
  hasFaxCalProfit: boolean;
  customerServiceCashback: number;
  salePrice: number;
  couponRebateRate: number | null;
  bossRecyclePrice: number;
  afterSaleDeduction: number;
  afterSaleDeductionReason: string;
  freightFee: number;
  /** Part of the refund: so much more or less is paid. */
  refundAdjustAmount: number;
  refundAdjustReason: string;
  /** Percent on top of the refund for whoever sends an invoice. */
  refundFixTaxRate: number;
  /** These four follow from those above; somebody may have typed another refund. */
  refundMoney: number;
  publicRefundMoney: number;
  inRefundMoney: number;
  profit: number;
  /** What the refund was when it was last worked out. */
  reckonedRefund?: number;
  /** What the refund holds of `refundAdjustAmount`. */
  countedAdjustment?: number;

  /** Absent: the shop's own goods; else the state at the upstream, 0 = not reported yet. */
  upperOrderStatus: number | null;
  /** What the upstream itself says, until it is synced; in the codes of `orderStatus`, 77 = deleted. */
  upperFinalStatus: number | null;
  upperChannelStatus: number;
  /** 1: a push to the upstream has failed and nobody has seen to it. */
  failProcessStatus: number;
  reportFailReason: string;
  reportFailReasonType: number | null;
  hasReportUpper: YN;
  hasRefundUpper: YN;
  parentRefundStatus: number;
  bossSettlementStatus: number;
  hasOrderImgAudit: YN;
  hasCompleteImgAudit: YN;
  hasToLedger: number;
  financialTag: number | null;
  payChannel: number;
  refundPayWay: number | null;
  platOrderStatusDesc: string;
  settleStatus: number;
  exceptionStatus: number;
  orderSource: number;
  /** 0 none wanted, 1 to be written, 2 written. */
  hasNeedInvoice: number;
  invoiceId: string;
  discountApproveStatus: number;
  orderImgAiAuditStatus: number;
  orderImgAiAuditFailReason: string;
  completeImgAiAuditStatus: number;
  completeImgAiAuditFailReason: string;

  companyId: string;
  sourceCompanyId: string;
  belongAssistantId: string;
  belongEmployeeId: string;
  belongChannelBossId: string;
  belongGroupId: string;
  customerInfoId: string;
  forwardingAddressId: string;
  shippingAddressId: string;
  labelIds: string;

  payTime: string;
  followTime: string;
  reportUpperTime: string;
  receiptTime: string;
  refundSubmitTime: string;
  refundAuditTime: string;
  estimatePaymentTime: string;
  financialAuditTime: string;
  confirmRefundTime: string;
  refundUpperTime: string;
  inRefundTime: string;
  inRefundPayWay: number | null;
  inRefundNote: string;
  upperConfirmRefundTime: string;
  companyChangeTime: string;
  platPaymentTime: string;
  settleTime: string;

  imgPath: string;
  orderCompleteImg: string;
  finalPayImg: string;
  commentImg: string;
  guangGuangImg: string;

  /** Several parcels are joined by commas. */
  trafficOrderNo: string;
  combinedTrafficStatus: number | null;
  expressCompanyName: string;

  note: string;
  customerNote: string;
  agentNote: string;
  agentSecondNote: string;
  thirdPartyUid: string;
  sourceProductName: string;
  auditFailReason: string;
  lostOrderReason: string;
  refundNote: string;
  receiverInfo: string;
  receiverPhone: string;
  extendField1: string;
  extendField2: string;
  extendField3: string;
  extendField4: string;
  extendField5: string;
  completeExtendField1: string;

  /** Most orders never get them. */
  completeExtendField2?: string;
  completeExtendField3?: string;
  completeExtendField4?: string;
  completeExtendField5?: string;
  approveBeforeMoney?: number | null;
  /** Until somebody says otherwise the product tells the first, and the platform's payment the second. */
  maxSettlePrice?: number | null;
  platMatchStatus?: number | null;
  exceptionReason?: string;
  jdAccount?: string;
  receiveGoodCity?: string;
  goodName?: string;
  alipayName?: string;
}

export const cents = (value: number): number => Math.round(value * 100) / 100;

/** Works out again what customer, upstream and business get. A refund that was typed stands until its terms change; an adjustment adds to either. */
export function reckon(order: Order): Order {
  const terms: Omit<RefundTerms, 'value' | 'way'> = {
    pay: order.price,
    count: order.mcount,
    tax: order.hasFaxCalProfit ? order.taxRate / 100 : 0,
    afterSale: order.afterSaleDeduction,
    cashback: order.customerServiceCashback,
    salePrice: order.salePrice,
    couponRebateRate: order.couponRebateRate,
  };
  const refund = calculateRefund({ ...terms, value: order.discount, way: order.refundCalWay });
  if (refund !== order.reckonedRefund) Object.assign(order, { refundMoney: refund, reckonedRefund: refund, countedAdjustment: 0 });
  order.refundMoney = cents(order.refundMoney + order.refundAdjustAmount - (order.countedAdjustment ?? 0));
  order.countedAdjustment = order.refundAdjustAmount;
  order.inRefundMoney = calculateRefund({ ...terms, value: order.inDiscount, way: order.inRefundCalWay, freight: order.freightFee });
  order.publicRefundMoney = withTaxTopUp(order.refundMoney, order.refundFixTaxRate);
  order.profit = profitOf(order.inRefundMoney, order.refundMoney, order.bossRecyclePrice);
  return order;
}

/** Lost orders count in no sum. */
export const isLost = ({ orderStatus }: Pick<Order, 'orderStatus'>): boolean => orderStatus === 3;
/** The refund is approved or paid. */
export const isRefundSettled = ({ orderStatus }: Pick<Order, 'orderStatus'>): boolean => [9, 10, 24].includes(orderStatus);
export const isInFinance = (order: Order): boolean => order.orderStatus === 24 || order.inSettlement;
