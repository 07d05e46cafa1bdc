/** What the back office calls the rights in its tree, by their last name; another name in one scope stands under the whole code. */
const texts = `
  resetPassword=重置密码 add=新增 delete=删除 edit=编辑 export=导出 import=导入 home:profit=利润统计
  alipayBatch=导出支付宝打款 applyRefund=置为返款中 batchFinancialConfirm=财务确认 batchFixCompany=批量修公司
  batchRefundAudit=返款审核 batchSetHasSubmit=置为已提交 batchUpdateBelongUser=批量修改所属用户
  batchUpdateInvoiceFixRate=修改开票补税点 changeAuditLog=变更轨迹 conditionUpdateChannelStatus=批量修改渠道状态
  conditionUpdateOrderStatus=批量修改订单状态 confirmRefund=确认返款 deleteUpperOrder=删除上级订单 immerseAudit=沉浸审单
  importUpdate=导入修改 manualSign=人工签收 pushCommentImg=推送评价图 pushCompleteImg=推送完成图 pushFinalPayImg=推送尾款图
  pushOrder2Parent=推单给上级 pushRefund2Parent=申请上级返款 queryByNote=按管理备注查询 recordOrder=跟单 removeOrder=彻底删除订单
  statInfo=统计信息 updateFinancialAuditTime=修改财务审核通过时间 updatePayTime=修改付款时间 updateReportTime=修改报单时间
  userLikeSearch=用户模糊查询 userSelectSearch=用户选择查询 disableUpdateOrderStatus=禁止修改订单状态
  refund_update_forbidden=禁止修改返款
  auditLog=变更轨迹 batchEditExtendField=修改自定义字段 batchEditProfit=修改固定赚点 batchOperate=批量操作
  batchUpdateHiddenFields=批量修改隐藏字段 companyManage=批量设置公司 conditionBatch=按条件批量操作 configBuyAddress=刷货地址
  configInvoice=发票配置 editExtendField=扩展字段 insert=新增 linkAddCode=链接带口令 markFinished=标记完结
  multiBuyLink=购买链接 multiBuyLink111=报单可选购买链接 multiCouponLink=优惠券链接 offShelf=下架 onShelf=上架
  refundCalByServiceFee=按服务费算返款 save4Template=存为模板 search=查询 setBlackWechatList=设置微信号黑名单 setTop=置顶
  singleCompany=单公司 sortRule=排序规则 splitCompanyRefund=自动分配公司打款 syncUpperOrderStatus=同步上级订单状态
  updateProject=修改所属项目 updateUpper=修改上级
  audit=审核 cancel=作废 create=新建 list=查看 pay=打款 changeOwner=改归属 retry=补绑入库 scan=扫码揽件 quickBind=快速绑定
  accountType6=渠道总视角 user:belongChannelBossId=修改所属渠道总 configAvailableProduct=可见产品 ddl=增删改用户
  batchMatch=批量匹配 itemEdit=修改商品明细 log=修改日志 oneClickScheme=一键建方案 schemeConvert=单品转方案
  schemeConvertLog=转换记录 settlePrice=确认结算价 statistics=统计 rematch=重新匹配 forceOverride=强制覆盖
  userInitState=注册默认启用 schemeTotalPrice=方案总价 unitPrice=单品单价

  account=账号 actualPayMoney=实付 afterSaleDeduction=售后扣减 afterSaleDeductionReason=售后扣减原因
  afterSalesStatusStr=售后状态 agentNote=代理备注 agentSecondNote=代理备注2 alipayName=支付宝名称
  approveAfterDiscount=核准后折扣 approveBeforeDiscount=核准前折扣 approveBeforeMoney=核对前金额 approveTime=折扣核准时间
  auditFailReason=审核失败原因 bankBranchName=支行名 bankCardNumber=银行卡号 bankLinkNo=联行号 bankName=银行名 barcode=商品条码
  belongAssistantId=助手 belongChannelBossId=所属渠道总 belongEmployeeId=所属员工 belongGroupOwner=群主 bossRecyclePrice=老板回收价
  bossSettlementStatus=老板结算状态 brandName=品牌名称 businessPayType=打款对象 combinedTrafficStatus=合并物流状态
  commentImg=评价图 commission=佣金 commissionRate=佣金比例 companyChangeTime=公司变更时间 companyName=所属公司
  completeExtendField1=收货扩展1 completeExtendField2=收货扩展2 completeExtendField3=收货扩展3 completeExtendField4=收货扩展4
  completeExtendField5=收货扩展5 completeImgAiAuditStatus=完成图AI审核 confirmRefundTime=打款时间 couponAmount=券额
  customerNote=客户备注 customerRealName=客户名 customerServiceCashback=客服返现 customerWechatNumber=客户微信号
  deleteReason=删除原因 deleteTime=删除时间 discount=折扣 estimatePaymentTime=预计打款时间 exceptionStatus=异常状态
  expressCompanyName=快递公司 extendField1=扩展字段1 extendField2=扩展字段2 extendField3=扩展字段3 extendField4=扩展字段4
  extendField5=扩展字段5 finalPayImg=尾款图 financialAuditTime=财务审核通过时间 financialTag=财务标签 followTime=跟单时间
  forwardingAddressInfo=转寄地址 freightFee=运费 gmtCreate=创建时间 goodName=商品名称 goodsName=商品名称 guangGuangImg=逛逛图
  hasCompleteImgAudit=完成图已确认 hasNeedInvoice=发票状态 hasOrderImgAudit=订单图已确认 hasRefundAdjust=返款有调整
  hasRefundUpper=已向上级申请返款 hasReportUpper=已报单给上级 hasSettlement=已结算 hasShuahuo=刷货单 hasSupportInvoice=能否开票
  hasToLedger=已登记台账 idCardNo=身份证号 imgPath=订单图 inDiscount=成本折扣 inRefundCalWay=成本计算方式 inRefundMoney=上级返款
  inRefundNote=上级打款备注 inRefundPayWay=上级打款方式 inRefundTime=上级返款时间 incomeTaxFee=收款税费 incomeTaxRate=收款税率
  internalSettleDiscount=实际服务费比 invoiceFileName=发票 itemNum=商品数量 jdAccount=京东账号 labelIds=标签 labelNames=标签名称
  lostOrderReason=丢单原因 managerInDiscount=真实成本折扣 maxSettlePrice=最大结算金额 mcount=件数 mediaName=媒体名称 note=备注
  orderCompleteImg=完成图 orderImgAiAuditStatus=订单图AI审核 orderNo=订单号 orderSource=订单源 orderStatus=订单状态
  parentPutOrderName=上级报单名 parentRefundStatus=上级返款状态 payChannel=打款渠道 payTime=付款时间 phone=手机号
  platMatchStatus=匹配状态 platOrderStatusDesc=平台订单状态 platPaymentTime=平台支付时间 platPrice=后台金额 platformName=平台
  price=金额 productCode=产品编码 productId=产品名 productNote=产品备注 productNote2=产品备注2 profit=利润 projectId=项目
  projectPlatSource=项目平台 publicRefundMoney=补税后返款 realName=银行卡姓名 receiptTime=收货时间 receiveGoodCity=收件省市
  receiveMode=收单模式 receiverInfo=收货地址 receiverPhone=收货电话 refundAdjustAmount=返款调整金额 refundAdjustReason=调整原因
  refundAuditTime=返款审核时间 refundCalWay=返款计算方式 refundFixTaxRate=补税点 refundMoney=预计返款 refundNote=打款备注
  refundPayWay=打款方式 refundSubmitTime=返款申请时间 refundUpperTime=向上级申请返款时间 registerAccount=报单账号
  registerAlipayAccount=支付宝账号 registerAlipayName=支付宝姓名 registerWechatNickName=微信昵称 reportUpperTime=报单给上级时间
  requestAmount=请款金额 requestOrderCount=同请求单量 riskType=风险标识 salePrice=商品售价 schemeStatusText=方案进度
  settleStatus=平台结算状态 settleTime=结算时间 shippingAddressInfo=发货地址 shopName=店铺名称 skuText=规格 sourceCompanyName=源公司
  sourceProductName=链接名 taoGiftMoney=淘礼金 taxFee=税费 taxRate=税率 thirdPartyUid=推手ID trafficOrderNo=物流单号
  trafficStatusText=物流状态 upperAmount=上级金额 upperChannelStatus=渠道状态 upperConfirmRefundTime=上级打款时间
  upperDiscount=上级折扣 upperOrderNo=上级订单号 upperOrderStatus=上级订单状态 upperProductId=上级产品ID upperRefundMoney=上级返款金额
  userAlias=用户别名 userType=用户类型 whoDelete=删除人

  adminNote2=管理员备注2 agentDiscount=代理折扣 autoSyncToJunior=自动同步给下级 blackWechatList=微信号黑名单 companyIds=所属公司
  couponRebateRate=返券比例 dayLimitMoney=日限额 endTime=结束报单 extendDiscount1=扩展折扣1 extendDiscount2=扩展折扣2
  extendDiscount3=扩展折扣3 extendDiscount4=扩展折扣4 extendDiscount5=扩展折扣5 gmtModified=修改时间 hasActShow=活动页显示
  hasAutoSyncUpperLink=自动同步上口令 hasCollectCommentImg=收集评价图 hasCollectCompleteImg=收集完成图
  hasCollectExpressCompany=收集快递公司 hasCollectFreightFee=收集报销运费 hasCollectGuanguangImg=收集逛逛图
  hasCollectMcount=收集件数 hasCollectMultiOrder=支持收集多单 hasCollectShippingAddress=收集发货地址
  hasCollectTrafficNo=收集物流单号 hasFaxCalProfit=扣税后计算返款 hasFollowUpperExtendField=跟随上级自定义字段
  hasOptionalOrderImg=订单图非必填 hasOver=已完结 hasPremiseDiscount=报单时填折扣 hasPresale=预售 hasRefundFillTraffic=已返款可填物流/运费
  hasRefundedUploadOverImg=已返款支持传完成图 hasSettlementNeedImg=需收图结算 hasShelf=上架状态 hasShowQuota=显示额度
  hasSupportUpdatePrice=支持修改金额 id=编号 leftLimitMoney=剩余额度 limitType=限额类型 minOrderPrice=最低金额 name=名称
  orderActualMoney=实付总额 orderTotalNum=总单数 peerDiscount=同行折扣 profitDiscount=固定赚点 promotionInfo=优惠信息
  skuList=规格列表 startTime=开始报单 syncTrafficNoToUpper=物流单同步给上级 terminalDiscount=散客折扣 todayOrderMoney=今日已报
  todayTotalNum=今日单数 totalLimitMoney=总额度 totalTaoGiftMoney=总淘礼金 upperProductName=上级产品名 upperQuota=上级额度
  upperReportAccount=报单账号 upperReportName=报单上级 upperReportPassword=报单密码 upperReportPlatform=上级平台
  upperShelfStatus=上级上架状态 visibleRange=可见范围 platSource=平台来源

  aliPayCode=支付宝收款码 alipayAccount=支付宝账号 autoAdjustCompany=自动调整公司 channelSource=渠道来源 employeeName=所属员工
  hasGroupOwner=群主 hasTalent=团长 introducerId=介绍人 kefuSystemUserId=客服助手 lastOrderTime=最后报单时间 remark=备注 roleId=角色
  state=状态 talentCode=团长编码 taxPayerType=纳税人分类 wechatName=微信号 wechatNickName=微信昵称 wechatPayCode=微信收款码
  aiCheckStatus=核对结论 allocationStatus=分配状态 matchStatus=匹配状态 matchTime=匹配时间 relatedOrderCount=关联订单
  relatedOrderType=匹配类型 userName=货主 amount=金额 schemeGoodsName=所属方案

  autoUpdateProductInfoFollowUpper=自动跟随上级产品 hasAllowSupportCopyPlan=允许继承方案链接 hasAutoRecordOrder=自动跟单
  hasExtendUpperBuyLink=继承上级购买链接 hasInheritUpdateInDiscount=继承成本折扣 hasRegisterTalent=注册后即团长
  hasStopJuniorPush=暂停下级推单 hasSupportDeleteOrder=客户可删除订单 maxReportInterval=付款天数限制
  miniOrderTaskQueryDays=小程序待办范围 switchReportLinkType=切换报单链接`;

/**
 * Entries are separated by any run of spaces or line breaks, so line breaks and blank lines in the
 * text carry no meaning, but a title can't contain a space: its second half would become an entry
 * of its own. The trim keeps the leading line break from making an empty first entry. The first
 * "=" ends the name; whatever follows a second one is dropped, because the Map reads just two
 * elements of a pair. If a name is listed twice the later title wins without any error, so look
 * for an existing entry before adding one.
 */
const names = new Map(
  texts
    .trim()
    .split(/\s+/)
    .map((entry) => entry.split('=') as [string, string]),
);

/**
 * Looks for the most specific title first. "home:profit" has an entry under its whole code and
 * gives 利润统计, while "productcolumn:profit" has none, falls back to "profit" and gives 利润. In the
 * same way "user:belongChannelBossId" gives 修改所属渠道总, but under another scope the name reads 所属渠道总.
 * A right without any entry is shown by its bare last name, so a missing title never stops the
 * tree from being built; it just shows up untranslated. The function keeps no state, and callers
 * pass the full code, scope included.
 */
export function rightName(code: string): string {
  // Takes what follows the last colon, however many scopes come before it:
  // "quenta:claimSettle:bill:audit" becomes "audit". Without a colon lastIndexOf gives -1, the
  // slice starts at 0 and the whole code remains, as with a plain "refund_update_forbidden".
  // Columns may be named after the text field that dictionaries put beside a coded one; dropping
  // the suffix lets "orderStatus_dictText" share the title 订单状态 with "orderStatus", so the table
  // needs one entry for both. The pattern is tied to the end, so the same letters elsewhere in a
  // name stay.
  const last = code.slice(code.lastIndexOf(':') + 1).replace(/_dictText$/, '');
  // The order matters: with the short name first, an entry such as "home:profit" could never be
  // reached, since "profit" has a title too. The whole code is looked up as it came, suffix
  // included, so a special title for a column ending in "_dictText" must be entered with that
  // ending. The last step returns the shortened name, not the code, so an unlisted
  // "order:someName" appears as "someName". An entry with nothing after its "=" would count as
  // found and give an empty title, because ?? passes over just null and undefined.
  return names.get(code) ?? names.get(last) ?? last;
}
