/** Every right that the app asks for, by family: each line a scope and the names within it. */

/** Pages and tabs. */
export const menus = [
  { path: '/dashboard/analysis', name: '首页' },
  { path: '/quenta/product', name: '产品管理' },
  { path: '/projection/my-product', name: '我的产品' },
  { path: '/quenta/goods-library', name: '商品库' },
  { path: '/quentagoods/guanwang-product', name: '官网产品' },
  { path: '/quentagoods/shouhuo-product', name: '收货产品' },
  { path: '/quentagoods/product-fangan', name: '方案产品' },
  { path: '/quentagoods/product-sanhuo', name: '散货产品' },
  { path: '/quenta/order', name: '订单管理' },
  { path: '/quenta/qntOrderQuery', name: '订单查询' },
  { path: '/quenta/workbench', name: '审单工作台' },
  { path: '/quenta/simpleOrder', name: '简易订单' },
  { path: '/quenta/order-guanwang', name: '官网订单' },
  { path: '/quenta/order-fangan', name: '方案订单' },
  { path: '/quenta/order-sanhuo', name: '散货订单' },
  { path: '/shouhuo/order', name: '收货订单' },
  { path: '/tarsel/warehouse-barcodes', name: '入库管理' },
  { path: '/tarsel/warehouse-entry-detail', name: '入库明细' },
  { path: '/tarsel/warehouse-daily-report', name: '入库商品日报' },
  { path: '/tarsel/logistics-claim', name: '认领列表' },
  { path: '/tarsel/warehouse-settle-confirm', name: '结算确认' },
  { path: '/tarsel/claim-settle-bill', name: '结算单' },
  { path: '/finance-manage/claim-settle-bill', name: '财务结算单' },
  { path: '/isystem/depart', name: '部门管理' },
  { path: '/isystem/user', name: '后台用户管理' },
  { path: '/quenta/employeeManage', name: '员工管理' },
  { path: '/notice/exception-order', name: '通知管理' },
  { path: '/quenta/QntOrderRecycle', name: '订单回收站' },
  { path: '/recyclebin/product', name: '产品回收站' },
  { path: '/recyclebin/user', name: '用户回收站' },
];

/**
 * `codesOf` in permissions.ts joins scope and name with a colon and splits names at white space,
 * so line breaks mean nothing. A scope may contain colons: "quenta:claimSettle:bill" with "audit"
 * becomes "quenta:claimSettle:bill:audit". A name added here goes to `admin` and `channel_boss` at
 * once, unless it also stands in `variants`. `packer` receives whatever starts with "warehouse" or
 * "quenta:trafficCollect:", so the choice of a scope can already grant a right. Code that asks for
 * a right spells it out, as the password reset does with "employee:resetPassword", and has to
 * follow a renaming.
 */
export const actions = {
  employee: 'resetPassword',
  goodsLibrary: 'add delete edit export import',
  home: 'profit',
  order: `
    alipayBatch applyRefund batchFinancialConfirm batchFixCompany batchRefundAudit batchSetHasSubmit
    batchUpdateBelongUser batchUpdateInvoiceFixRate changeAuditLog conditionUpdateChannelStatus
    conditionUpdateOrderStatus confirmRefund delete deleteUpperOrder edit export immerseAudit importUpdate
    manualSign pushCommentImg pushCompleteImg pushFinalPayImg pushOrder2Parent pushRefund2Parent queryByNote
    recordOrder removeOrder statInfo updateFinancialAuditTime updatePayTime updateReportTime userLikeSearch
    userSelectSearch`,
  product: `
    auditLog batchEditExtendField batchEditProfit batchOperate batchUpdateHiddenFields companyManage
    conditionBatch configBuyAddress configInvoice delete edit editExtendField export import insert linkAddCode
    markFinished multiBuyLink multiBuyLink111 multiCouponLink offShelf onShelf refundCalByServiceFee save4Template
    search setBlackWechatList setTop singleCompany sortRule splitCompanyRefund syncUpperOrderStatus updateProject
    updateUpper`,
  project: 'delete edit',
  qntuser: 'add export',
  'quenta:claimSettle:bill': 'audit cancel create list pay',
  'quenta:trafficClaim': 'changeOwner retry',
  'quenta:trafficCollect': 'delete edit list scan',
  upperConfig: 'edit quickBind',
  user: 'accountType6 belongChannelBossId configAvailableProduct ddl',
  warehouseBarcode: `
    batchMatch create delete export import itemEdit log oneClickScheme schemeConvert schemeConvertLog settlePrice
    statistics`,
  'warehouseBarcode:batchMatch': 'rematch',
  'warehouseBarcode:import': 'forceOverride',
  warehouseNode: 'delete',
};

/**
 * Codes are formed as for the actions, and the scope is part of the right: "ordercolumn:discount",
 * "productcolumn:discount" and "upperproductcolumn:discount" are three separate ones. Scopes
 * differ in their capitals, which count. Prefixes hand out whole groups: `user_viewer` gets all of
 * "usercolumn:", and `packer` both scopes that start with "warehouse". The recorder, service and
 * finance roles instead share a short list typed out in permissions.ts, so a new order or product
 * column stays unseen by them until it is named there, and a renamed one must be changed in both
 * places.
 */
export const columns = {
  departcolumn: 'userInitState',
  goodsLibraryColumn: 'schemeTotalPrice unitPrice',
  ordercolumn: `
    account actualPayMoney afterSaleDeduction afterSaleDeductionReason afterSalesStatusStr agentNote
    agentSecondNote alipayName approveAfterDiscount approveBeforeDiscount approveBeforeMoney approveTime
    auditFailReason bankBranchName bankCardNumber bankLinkNo bankName barcode belongAssistantId_dictText
    belongChannelBossId_dictText belongEmployeeId_dictText belongGroupOwner bossRecyclePrice
    bossSettlementStatus_dictText brandName businessPayType_dictText combinedTrafficStatus_dictText commentImg
    commission commissionRate companyChangeTime companyName completeExtendField1 completeExtendField2
    completeExtendField3 completeExtendField4 completeExtendField5 completeImgAiAuditStatus confirmRefundTime
    couponAmount customerNote customerRealName customerServiceCashback customerWechatNumber deleteReason
    deleteTime discount estimatePaymentTime exceptionStatus_dictText expressCompanyName extendField1 extendField2
    extendField3 extendField4 extendField5 finalPayImg financialAuditTime financialTag_dictText followTime
    forwardingAddressInfo freightFee gmtCreate goodName goodsName guangGuangImg hasCompleteImgAudit_dictText
    hasNeedInvoice_dictText hasOrderImgAudit_dictText hasRefundAdjust hasRefundUpper_dictText
    hasReportUpper_dictText hasSettlement_dictText hasShuahuo_dictText hasSupportInvoice_dictText
    hasToLedger_dictText idCardNo imgPath inDiscount inRefundCalWay_dictText inRefundMoney inRefundNote
    inRefundPayWay_dictText inRefundTime incomeTaxFee incomeTaxRate internalSettleDiscount invoiceFileName itemNum
    jdAccount labelIds labelNames lostOrderReason managerInDiscount maxSettlePrice mcount mediaName note
    orderCompleteImg orderImgAiAuditStatus orderNo orderSource_dictText orderStatus_dictText parentPutOrderName
    parentRefundStatus_dictText payChannel_dictText payTime phone platMatchStatus_dictText platOrderStatusDesc
    platPaymentTime platPrice platformName price productCode productId productId_dictText productNote productNote2
    profit projectId_dictText projectPlatSource_dictText publicRefundMoney realName receiptTime receiveGoodCity
    receiveMode receiverInfo receiverPhone refundAdjustAmount refundAdjustReason refundAuditTime
    refundCalWay_dictText refundFixTaxRate refundMoney refundNote refundPayWay refundPayWay_dictText
    refundSubmitTime refundUpperTime registerAccount registerAlipayAccount registerAlipayName
    registerWechatNickName reportUpperTime requestAmount requestOrderCount riskType_dictText salePrice
    schemeStatusText settleStatus_dictText settleTime shippingAddressInfo shopName skuText sourceCompanyName
    sourceProductName taoGiftMoney taxFee taxRate thirdPartyUid trafficOrderNo trafficStatusText upperAmount
    upperChannelStatus_dictText upperConfirmRefundTime upperDiscount upperOrderNo upperOrderStatus_dictText
    upperProductId upperRefundMoney userAlias userType_dictText whoDelete_dictText`,
  productcolumn: `
    adminNote2 agentDiscount autoSyncToJunior_dictText barcode blackWechatList bossRecyclePrice
    companyIds_dictText couponRebateRate customerServiceCashback dayLimitMoney deleteTime discount endTime
    extendDiscount1 extendDiscount2 extendDiscount3 extendDiscount4 extendDiscount5 gmtCreate gmtModified
    goodsName hasActShow_dictText hasAutoSyncUpperLink hasCollectCommentImg_dictText
    hasCollectCompleteImg_dictText hasCollectExpressCompany_dictText hasCollectFreightFee_dictText
    hasCollectGuanguangImg_dictText hasCollectMcount_dictText hasCollectMultiOrder_dictText
    hasCollectShippingAddress_dictText hasCollectTrafficNo_dictText hasFaxCalProfit_dictText
    hasFollowUpperExtendField_dictText hasOptionalOrderImg_dictText hasOver_dictText hasPremiseDiscount
    hasPresale_dictText hasRefundFillTraffic_dictText hasRefundedUploadOverImg_dictText
    hasSettlementNeedImg_dictText hasSettlement_dictText hasShelf_dictText hasShowQuota_dictText
    hasShuahuo_dictText hasSupportUpdatePrice_dictText id inDiscount inRefundCalWay_dictText incomeTaxRate
    leftLimitMoney limitType managerInDiscount maxSettlePrice minOrderPrice name note orderActualMoney
    orderTotalNum parentRefundStatus_dictText peerDiscount productCode profitDiscount projectId_dictText
    promotionInfo refundCalWay_dictText salePrice skuList startTime syncTrafficNoToUpper_dictText taxRate_dictText
    terminalDiscount todayOrderMoney todayTotalNum totalLimitMoney totalTaoGiftMoney upperProductId
    upperProductName upperQuota upperReportAccount upperReportName upperReportPassword upperReportPlatform
    upperShelfStatus_dictText visibleRange_dictText`,
  projectcolumn: 'platSource_dictText',
  upperproductcolumn: 'discount',
  usercolumn: `
    account aliPayCode alipayAccount alipayName autoAdjustCompany_dictText bankCardNumber
    belongChannelBossId_dictText channelSource_dictText employeeName gmtCreate hasGroupOwner_dictText
    hasSupportInvoice_dictText hasTalent_dictText introducerId_dictText kefuSystemUserId_dictText lastOrderTime
    remark roleId_dictText state_dictText talentCode taxPayerType_dictText userType_dictText wechatName
    wechatNickName wechatPayCode`,
  warehouseBarcodeColumn: `
    aiCheckStatus allocationStatus matchStatus matchTime orderNo relatedOrderCount relatedOrderType
    schemeStatusText userName`,
  warehouseBarcodeItemColumn: `
    amount matchStatus orderNo relatedOrderCount relatedOrderType schemeGoodsName unitPrice`,
};

/**
 * A single scope, giving codes such as "feature:hasAutoRecordOrder". None of them is in
 * `variants`, so `admin` and `channel_boss` hold all twelve unless their department was refused
 * one; the other roles hold none, as neither their lists nor their prefixes reach this scope. A
 * switch that should stay off for the two leading roles has to be added to `variants` as well.
 * Rights that take something away belong in `prohibitions` below, which stays out of the list
 * those roles are built from; put here, they would restrict whoever is meant to do everything.
 */
export const features = {
  feature: `
    autoUpdateProductInfoFollowUpper hasAllowSupportCopyPlan hasAutoRecordOrder hasExtendUpperBuyLink
    hasFaxCalProfit hasInheritUpdateInDiscount hasRegisterTalent hasStopJuniorPush hasSupportDeleteOrder
    maxReportInterval miniOrderTaskQueryDays switchReportLinkType`,
};

/** Whoever holds one of these is kept from something. */
export const prohibitions = ['restrict:refund_update_forbidden', 'order:disableUpdateOrderStatus'];
