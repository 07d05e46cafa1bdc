/** Every right that the app asks for, by family, and what the demo roles hold of them. */

const menus = [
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

const actions = {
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

const columns = {
  departcolumn: 'userInitState',
  goodsLibraryColumn: 'schemeTotalPrice unitPrice',
  ordercolumn: `
    account actualPayMoney afterSaleDeduction afterSaleDeductionReason afterSalesStatusStr agentNote
    agentSecondNote approveAfterDiscount approveBeforeDiscount approveBeforeMoney approveTime bankBranchName
    bankCardNumber bankLinkNo bankName barcode belongAssistantId_dictText belongChannelBossId_dictText
    belongEmployeeId_dictText belongGroupOwner bossRecyclePrice bossSettlementStatus_dictText brandName
    combinedTrafficStatus_dictText commentImg commission commissionRate companyChangeTime companyName
    completeImgAiAuditStatus confirmRefundTime couponAmount customerNote customerWechatNumber discount
    estimatePaymentTime exceptionStatus_dictText expressCompanyName extendField1 extendField5 finalPayImg
    financialAuditTime financialTag_dictText followTime forwardingAddressInfo guangGuangImg
    hasCompleteImgAudit_dictText hasNeedInvoice_dictText hasOrderImgAudit_dictText hasRefundAdjust
    hasRefundUpper_dictText hasReportUpper_dictText hasSettlement_dictText hasShuahuo_dictText
    hasSupportInvoice_dictText hasToLedger_dictText idCardNo inDiscount inRefundCalWay_dictText inRefundMoney
    inRefundNote inRefundPayWay_dictText inRefundTime internalSettleDiscount invoiceFileName itemNum jdAccount
    labelIds lostOrderReason managerInDiscount maxSettlePrice mcount note orderImgAiAuditStatus orderNo
    orderSource_dictText parentPutOrderName parentRefundStatus_dictText payChannel_dictText payTime phone
    platMatchStatus_dictText platOrderStatusDesc platPaymentTime platPrice platformName price productCode
    productId_dictText productNote productNote2 profit projectId_dictText projectPlatSource_dictText
    publicRefundMoney realName receiptTime receiveMode receiverInfo receiverPhone refundAdjustAmount
    refundAdjustReason refundAuditTime refundCalWay_dictText refundFixTaxRate refundMoney refundPayWay
    refundSubmitTime refundUpperTime registerAccount registerAlipayAccount registerAlipayName
    registerWechatNickName reportUpperTime requestAmount requestOrderCount salePrice settleStatus_dictText
    settleTime shippingAddressInfo shopName skuText sourceCompanyName sourceProductName taoGiftMoney thirdPartyUid
    trafficOrderNo trafficStatusText upperAmount upperChannelStatus_dictText upperConfirmRefundTime upperDiscount
    upperOrderNo upperOrderStatus_dictText upperProductId upperRefundMoney userType_dictText whoDelete_dictText`,
  productcolumn: `
    adminNote2 agentDiscount autoSyncToJunior_dictText barcode blackWechatList bossRecyclePrice
    companyIds_dictText couponRebateRate customerServiceCashback dayLimitMoney discount gmtCreate goodsName
    hasActShow_dictText hasAutoSyncUpperLink hasCollectCommentImg_dictText hasCollectCompleteImg_dictText
    hasCollectFreightFee_dictText hasCollectShippingAddress_dictText hasCollectTrafficNo_dictText
    hasFaxCalProfit_dictText hasFollowUpperExtendField_dictText hasOver_dictText hasPremiseDiscount
    hasPresale_dictText hasSettlementNeedImg_dictText hasSettlement_dictText hasShelf_dictText
    hasShowQuota_dictText hasShuahuo_dictText id inDiscount inRefundCalWay_dictText incomeTaxRate limitType
    managerInDiscount maxSettlePrice minOrderPrice name parentRefundStatus_dictText productCode profitDiscount
    projectId_dictText promotionInfo refundCalWay_dictText salePrice skuList startTime
    syncTrafficNoToUpper_dictText taxRate_dictText totalTaoGiftMoney upperProductId upperProductName upperQuota
    upperReportAccount upperReportName upperReportPassword upperReportPlatform upperShelfStatus_dictText
    visibleRange_dictText`,
  projectcolumn: 'platSource_dictText',
  upperproductcolumn: 'discount',
  usercolumn: `
    account alipayAccount alipayName bankCardNumber belongChannelBossId_dictText channelSource_dictText
    employeeName hasGroupOwner_dictText hasSupportInvoice_dictText hasTalent_dictText introducerId_dictText
    kefuSystemUserId_dictText lastOrderTime remark roleId_dictText state_dictText taxPayerType_dictText
    userType_dictText wechatName wechatNickName`,
  warehouseBarcodeColumn: `
    aiCheckStatus allocationStatus matchStatus matchTime orderNo relatedOrderCount relatedOrderType
    schemeStatusText userName`,
  warehouseBarcodeItemColumn: `
    amount matchStatus orderNo relatedOrderCount relatedOrderType schemeGoodsName unitPrice`,
};

const features = {
  feature: `
    autoUpdateProductInfoFollowUpper hasAllowSupportCopyPlan hasAutoRecordOrder hasExtendUpperBuyLink
    hasFaxCalProfit hasInheritUpdateInDiscount hasRegisterTalent hasStopJuniorPush hasSupportDeleteOrder
    maxReportInterval miniOrderTaskQueryDays switchReportLinkType`,
};

/** Whoever holds one of these is kept from something. */
const prohibitions = ['restrict:refund_update_forbidden', 'order:disableUpdateOrderStatus'];

function codesOf(family: Record<string, string>): string[] {
  return Object.entries(family).flatMap(([scope, names]) =>
    names.trim().split(/\s+/).map((name) => `${scope}:${name}`),
  );
}

const rights = [actions, columns, features].flatMap(codesOf);

/** What the back office knows, besides the menus. */
export const declaredCodes = [...rights, ...prohibitions];

/** Rights by role. "*" would grant the prohibitions too, so that the owner holds each right by its name. */
const roles = {
  owner: { menus: menus.map((menu) => menu.path), codes: rights },
  clerk: {
    menus: ['/quenta/product', '/quenta/order'],
    codes: rights.filter((code) => /^(order:(edit|statInfo|userSelectSearch)|product:search|product(column):(name|productCode|projectId_dictText|hasShelf_dictText)|ordercolumn:(orderNo|price|note|productId_dictText|payTime|trafficOrderNo|platformName|account|discount|refundMoney))$/.test(code)),
  },
  packer: {
    menus: ['/tarsel/warehouse-barcodes', '/tarsel/warehouse-entry-detail'],
    codes: rights.filter((code) => /^(warehouse|quenta:trafficCollect:)/.test(code)),
  },
};

export type Role = keyof typeof roles;

const held = new Map(Object.entries(roles).map(([role, { menus, codes }]) => [role, new Set([...menus, ...codes])]));

export const permissionsOf = (role: Role): ReadonlySet<string> => held.get(role)!;

/** The three lists as the app fetches them. A menu that the user may not open is declared only. */
export function permissionLists(role: Role) {
  const action = (code: string) => ({ action: code });
  return {
    auth: roles[role].codes.map(action),
    allAuth: [...menus.map((menu) => menu.path), ...declaredCodes].map(action),
    menu: menus
      .filter((menu) => roles[role].menus.includes(menu.path))
      .map(({ path, name }) => ({ path, name, meta: { title: name }, children: [] })),
  };
}
