/** The columns that an order export may have: their titles name them, in presets too. */
import type { Order } from '../../src/api/order.ts';

/**
 * Keeps the export columns as one text and parses it once into a map from title to order field,
 * with a second map for the way back. An export checks its titles with isExportColumn first and
 * then fills each cell with cellOf. The change log's labels use the way back through
 * exportTitleOf. Each entry is a title, a space and a field, and entries are parted by a semicolon
 * or a line break, so neither may occur inside a title.
 */
const list = `
  创建时间 gmtCreate; 付款日期 payTime; 收货日期 receiptTime; 订单号 orderNo; 订单源 orderSource_dictText; 发货地址 shippingAddressInfo; 转寄地址 forwardingAddressInfo
  助手 belongAssistantId_dictText; 所属员工 belongEmployeeId_dictText; 所属渠道总 belongChannelBossId_dictText; 账号 registerAccount; 群主 belongGroupOwner
  用户类型 userType_dictText; 能否开票 hasSupportInvoice_dictText; 状态 orderStatus_dictText; 匹配状态 platMatchStatus_dictText
  marnex上级单状态 upperOrderStatus_dictText; marnex上级返款时间 upperConfirmRefundTime; 项目 projectName; 上级报单名 parentPutOrderName; 产品 productName
  产品编码 productCode; 产品备注 productNote; 产品备注2 productNote2; 所属公司 companyName; 推手ID thirdPartyUid; 源产品名 sourceProductName; 品牌名称 brandName
  店铺名称 shopName; 可结算时间 settleTime; 平台结算状态 settleStatus_dictText; 媒体名 mediaName; 是否已结算 hasSettlement_dictText
  老板结算状态 bossSettlementStatus_dictText; (项目名) agentNote; 商品名称 goodsName; (折扣) agentSecondNote; 京东账号 jdAccount; 收件省市 receiveGoodCity
  微信号 account; 微信昵称 registerWechatNickName; 用户别名 userAlias; 支付宝名称 alipayName; 金额 price; 老板回收价 bossRecyclePrice; 淘礼金 taoGiftMoney
  最大结算金额 maxSettlePrice; 佣金 commission; 佣金比例 commissionRate; 实际服务费比 internalSettleDiscount; 后台金额 platPrice; 请款金额 requestAmount
  平台付款时间 platPaymentTime; 平台订单状态 platOrderStatusDesc; 售后状态 afterSalesStatusStr; 同请求单量 requestOrderCount; 风险标识 riskType_dictText; 商品数量 itemNum
  件数 mcount; 规格 skuText; 实付 actualPayMoney; 商品售价 salePrice; 券额 couponAmount; 核准前金额 approveBeforeMoney; 税率 taxRate; 税费 taxFee
  收款税率 incomeTaxRate; 收款税费 incomeTaxFee; 核准前折扣 approveBeforeDiscount; 核准后折扣 approveAfterDiscount; 折扣 discount; 返款计算方式 refundCalWay_dictText
  客服返现 customerServiceCashback; 返款额 refundMoney; 补税点 refundFixTaxRate; 补税后返款 publicRefundMoney; 成本折扣 inDiscount
  成本计算方式 inRefundCalWay_dictText; 真实成本折扣 managerInDiscount; velquo上级金额 upperAmount; velquo上级折扣 upperDiscount; velquo上级订单号 upperOrderNo
  velquo上级返款 upperRefundMoney; 上级返款 inRefundMoney; 售后扣减 afterSaleDeduction; 运费 freightFee; 售后扣减原因 afterSaleDeductionReason
  上级返款状态 parentRefundStatus_dictText; 上级返款时间 inRefundTime; 上级打款方式 inRefundPayWay_dictText; 上级打款备注 inRefundNote
  是否已报单给上级 hasReportUpper_dictText; 报单给上级时间 reportUpperTime; 是否已向上级申请返款 hasRefundUpper_dictText; 向上级申请返款时间 refundUpperTime; 利润 profit
  返款申请时间 refundSubmitTime; 返款审核时间 refundAuditTime; 打款时间 confirmRefundTime; 打款方式 refundPayWay_dictText; 打款备注 refundNote; 备注 note
  审核失败原因 auditFailReason; 客户备注 customerNote; 财务标签 financialTag_dictText; 物流单号 trafficOrderNo; 收货地址 receiverInfo; 收货电话 receiverPhone
  支付宝姓名 registerAlipayName; 支付宝账号 registerAlipayAccount; 银行卡号 bankCardNumber; 银行卡姓名 realName; 身份证号 idCardNo; 手机号 phone; 银行名 bankName
  支行名 bankBranchName; 联行号 bankLinkNo; 客户微信号 customerWechatNumber; 客户名 customerRealName; 订单图是否已确认 hasOrderImgAudit_dictText
  完成图是否已确认 hasCompleteImgAudit_dictText; 是否登记到台账 hasToLedger_dictText; 标签 labelNames; 扩展字段1 extendField1; 扩展字段2 extendField2
  扩展字段3 extendField3; 扩展字段4 extendField4; 扩展字段5 extendField5; 收货扩展1 completeExtendField1; 收货扩展2 completeExtendField2
  收货扩展3 completeExtendField3; 收货扩展4 completeExtendField4; 收货扩展5 completeExtendField5; 渠道状态 upperChannelStatus_dictText; 订单图 imgPath
  尾款图 finalPayImg; 完成图 orderCompleteImg; 评价图 commentImg; 逛逛图 guangGuangImg; 打款渠道 payChannel_dictText; 产品ID productId`;

/**
 * The trim drops the leading line break, which would otherwise make an empty first entry. The
 * split also swallows the blanks around each separator, so the indentation of the list doesn't get
 * into the titles.
 */
const fieldByTitle = new Map(
  list
    .trim()
    .split(/\s*[;\n]\s*/)
    .map((column): [title: string, field: string] => {
      // Cuts at the last space: "订单号 orderNo" has it at 3, which gives the title "订单号" and the
      // field "orderNo".
      const gap = column.lastIndexOf(' ');
      return [column.slice(0, gap), column.slice(gap + 1)];
    }),
);

/**
 * The suffix goes, so that orderStatus_dictText is found as orderStatus, the name the order itself
 * uses. If two columns came down to the same name, the later title would win.
 */
const titleByField = new Map([...fieldByTitle].map(([title, field]) => [field.replace('_dictText', ''), title]));
/**
 * Takes the bare field name; a name that still ends in _dictText finds nothing.
 */
export const exportTitleOf = (field: string): string | undefined => titleByField.get(field);

/** Counts the rows. */
const sequence = '序号';

/**
 * The row number is asked for separately because it belongs to no field and so isn't in the map.
 */
export const isExportColumn = (title: string): boolean => title === sequence || fieldByTitle.has(title);

/**
 * The index counts from 0 and the shown number from 1. Fields in _dictText must already be on the
 * order that is passed in, which is why byColumns hands over records. Only null and undefined
 * become blank, so an amount of 0 is still written as 0.
 */
export const cellOf = (title: string, order: Order, index: number): string | number =>
  title === sequence ? index + 1 : ((order[fieldByTitle.get(title)!] as string | number | null | undefined) ?? '');
