/** Further fields that a card can show, by the stored choice of the user. */
export const extraCardFields: Readonly<Record<string, string>> = {
  companyIds_dictText: '所属公司',
  upperProductId: '上级产品ID',
  upperShelfStatus_dictText: '上级上架状态',
  hasSettlement_dictText: '是否已结算',
  hasShowQuota_dictText: '是否显示额度',
  dayLimitMoney: '日限额',
  maxSettlePrice: '最大结算金额',
  todayOrderMoney: '今日订单金额',
  orderRefundMoney: '总应返金额',
  orderInRefundMoney: '上级应返款',
  parentRefundStatus_dictText: '上级返款状态',
  startTime: '开始可报单时间',
  endTime: '结束可报单时间',
  visibleRange_dictText: '可见范围',
};
