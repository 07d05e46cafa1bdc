/** The filters of the order list, in the order in which their chips show. */
import ProductPicker from '@/components/choice/ProductPicker.vue';
import ProjectPicker from '@/components/choice/ProjectPicker.vue';
import UserPicker from '@/components/choice/UserPicker.vue';
import type { FilterField, FilterQuery } from '@/components/filter/useFilter';
import { flagOptions, ynOptions } from '@/components/form/yes-no';
import type { OrderOptions } from '@/components/order/options';
import type { OptionSource } from '@/composables/useOptions';
import type { SelectOption } from '@/utils/dict';

/** Every value is a text; flags are "true" or empty. */
export type OrderFilterValues = Record<string, string>;
/**
 * A filter of the shared filter component plus one mark of this drawer. Among the helpers below
 * only search sets it, and orderFilterLayout reads it to split the advanced filters between the
 * user tab and the property tab.
 */
type Field = FilterField<OrderFilterValues> & {
  /** Whom or what the order belongs to: the drawer shows it with the users, not with the order's own states. */
  readonly besideUsers?: boolean;
};

/**
 * Column permissions share one prefix: column('agentNote') gives "ordercolumn:agentNote". A few
 * filters have a permission of another form, such as 'order:queryByNote', and pass it whole.
 */
const column = (name: string): string => `ordercolumn:${name}`;

/**
 * A filter without a kind, unlike those of the other helpers. Left out, the permission stays
 * undefined.
 */
const text = (key: string, label: string, permission?: string): Field => ({ key, label, permission });

/** Several options as fixed pairs of label and value. */
const fixed = (...pairs: readonly (readonly [label: string, value: string])[]): readonly SelectOption[] =>
  pairs.map(([label, value]) => ({ label, value }));

/** One of a list that opens above the drawer. */
const choice = (key: string, label: string, options: readonly SelectOption[] | OptionSource, permission?: string, multiple = false): Field => ({
  key,
  label,
  kind: 'search',
  title: `选择${label}`,
  emptyText: '暂无可选项',
  options,
  permission,
  multiple,
});

/**
 * Like choice, but with a hint for searching and the mark that puts the filter on the user tab.
 * The last parameter is a pair that is replaced as a whole: label "客户" gives "搜索客户" and "暂无客户"
 * unless the caller passes both texts himself. The mark only counts for filters that come from
 * advancedOrderFilters; upperConfigIds is built here too, yet the layout names it by hand.
 */
const search = (
  key: string,
  label: string,
  options: OptionSource,
  permission: string,
  multiple = false,
  [searchHint, emptyText] = [`搜索${label}`, `暂无${label}`],
): Field => ({
  key,
  label,
  kind: 'search',
  title: `选择${label}`,
  searchHint,
  emptyText,
  options,
  permission,
  multiple,
  besideUsers: true,
});

/**
 * One filter over two values: dates('payTime', …) has the key "payTime_begin" and the end
 * "payTime_end". The filter is known by its begin key, so a layout has to name it with that
 * suffix.
 */
const dates = (name: string, label: string, permission?: string): Field => ({
  key: `${name}_begin`,
  end: `${name}_end`,
  label,
  kind: 'dateRange',
  chipPerEnd: true,
  permission,
});

/** What the server gets for each choice of the picture filter. */
const imageFlags = ['hasOrderImg', 'hasFinalPayImg', 'hasCommentImg', 'hasGuangGuangImg', 'hasCompleteImage'];
/**
 * Two numbers for each picture, odd for uploaded and even for not uploaded: "评价图" at index 2 gets
 * "5" and "6". The names must stand in the same order as imageFlags, because imageFlag finds the
 * flag by position alone.
 */
const imageOptions = ['订单图', '尾款图', '评价图', '逛逛图', '完成图'].flatMap((name, index) =>
  fixed([`${name}已传`, String(index * 2 + 1)], [`${name}未传`, String(index * 2 + 2)]),
);
/**
 * Undoes the numbering of imageOptions: "5" gives index 2 and so { hasCommentImg: 1 }, "6" gives
 * the same index and { hasCommentImg: 0 }.
 */
function imageFlag(value: string): FilterQuery {
  // An empty text counts as 0 and leads to index -1, a text that is no number to NaN, and "11" to
  // index 5. None of them finds a flag, so nothing is added to the query.
  const flag = imageFlags[Math.floor((Number(value) - 1) / 2)];
  // The remainder is the flag's value: odd numbers send 1, even ones 0.
  return flag ? { [flag]: Number(value) % 2 } : {};
}

/** "搬砖" comes from an upstream and has a state there, "自营" has none. */
export function applyProductSource(values: OrderFilterValues): void {
  // Both flags are written on each change, so the two are never "true" together after it, and
  // clearing the source or changing it also clears what the former choice had set.
  values.upperOrderStatusNotNull = values.productSource === 'brick' ? 'true' : '';
  values.upperOrderStatusNull = values.productSource === 'self' ? 'true' : '';
}

/**
 * A filter for one of the two flags that applyProductSource sets. It has no kind and stands on no
 * card of the drawer; it is there to send its flag and, at times, to show a chip.
 */
const upperState = (key: string, chipText: string): Field => ({
  key,
  label: '上级状态',
  // With a product source chosen the flag is a consequence of it, and a second chip would tell the
  // same thing twice. The chip shows only when the flag was set without a source.
  chipText: (values) => (values[key] && !values.productSource ? chipText : ''),
  // The server gets the boolean true, not the text "true" that the values hold.
  send: () => ({ [key]: true }),
});

/**
 * The drawer's layout takes its keys from this list, so a filter added here also appears on the
 * user tab; trafficOrderNo is the exception and has a card of its own. A key and its column may
 * differ, as upperProductIds and upperProductId do.
 */
export const keywordOrderFilters: readonly Field[] = [
  text('note', '管理备注', 'order:queryByNote'),
  text('userLikeKey', '用户', 'order:userLikeSearch'),
  text('agentNote', '(项目名)', column('agentNote')),
  text('thirdPartyUid', '推手ID', column('thirdPartyUid')),
  text('sourceProductName', '源产品名', column('sourceProductName')),
  text('productCode', '产品编码', column('productCode')),
  text('barcode', '商品条码', column('barcode')),
  text('upperProductIds', '上级产品ID', column('upperProductId')),
  text('platformName', '上级平台', column('platformName')),
  text('trafficOrderNo', '物流单号', column('trafficOrderNo')),
  text('shippingAddressInfo', '发货地址', column('shippingAddressInfo')),
];

/** The AI audit is not offered everywhere, and neither are its filters. */
const aiFilters = new Set(['orderImgAiAuditStatus', 'completeImgAiAuditStatus']);

/**
 * Builds the filters anew from the given options. orderFilterFields calls it for the full list,
 * and orderFilterLayout takes a result of it to fill two cards, so both need the same
 * aiAuditAvailable: otherwise the drawer names filters that the list lacks, or leaves out some
 * that it has.
 */
export function advancedOrderFilters(options: OrderOptions, aiAuditAvailable: boolean): readonly Field[] {
  // A choice from a dictionary of the server, with the bare column name as permission. The &&
  // keeps a missing permission undefined; without it the filter would ask for
  // "ordercolumn:undefined".
  const dict = (key: string, label: string, code: string, permission?: string) =>
    choice(key, label, options.dictionary(code), permission && column(permission));
  // The order here is also the order within the drawer's cards, since the layout keeps it when it
  // splits the list by besideUsers. The picture filter overrides send because its numbers from 1
  // to 10 mean something only to imageFlag.
  const fields: readonly Field[] = [
    { ...choice('imageFilter', '图片筛选', imageOptions), send: imageFlag },
    dict('projectPlatSourceList', '项目类型', 'project_plat_source', 'projectPlatSource_dictText'),
    dict('invoiceStatuses', '发票状态', 'invoice_status', 'hasNeedInvoice_dictText'),
    dict('payChannel', '打款渠道', 'pay_channel', 'payChannel_dictText'),
    dict('hasShelf', '产品上架', 'shelf_status'),
    choice('hasSettlement', '已结算', flagOptions, column('hasSettlement_dictText')),
    dict('bossSettlementStatus', '老板结算状态', 'boss_settlement_status', 'bossSettlementStatus_dictText'),
    dict('hasSupportInvoice', '能否开票', 'has_support_invoice', 'hasSupportInvoice_dictText'),
    dict('financialTag', '财务标签', 'financial_tag', 'financialTag_dictText'),
    dict('platOrderStatusDesc', '平台订单状态', 'plat_order_status', 'platOrderStatusDesc'),
    dict('settleStatus', '平台结算状态', 'settle_status', 'settleStatus_dictText'),
    dict('exceptionStatus', '异常状态', 'exception_status', 'exceptionStatus_dictText'),
    dict('platMatchStatuses', '匹配状态', 'all_plat_match_status', 'platMatchStatus_dictText'),
    dict('orderSourceList', '订单源', 'all_order_source', 'orderSource_dictText'),
    dict('parentRefundStatus', '上级返款状态', 'parent_refund_status', 'parentRefundStatus_dictText'),
    choice('hasOrderImgAudit', '订单图确认', ynOptions, column('hasOrderImgAudit_dictText')),
    choice('hasCompleteImgAudit', '完成图确认', ynOptions, column('hasCompleteImgAudit_dictText')),
    choice('hasToLedger', '登记台账', flagOptions, column('hasToLedger_dictText')),
    dict('hasReportUpper', '已报上级', 'channel_status', 'hasReportUpper_dictText'),
    choice('failProcessStatus', '推送失败处理', fixed(['待处理', '1'], ['已处理', '0'])),
    dict('hasRefundUpper', '已申上级返款', 'is_open', 'hasRefundUpper_dictText'),
    choice('hasAfterSaleDeduction', '售后扣减', flagOptions, column('afterSaleDeduction')),
    choice('hasRefundAdjust', '调整返款', flagOptions, column('hasRefundAdjust')),
    dict('hasUploadGuangGuangImg', '已传逛逛图', 'is_open', 'guangGuangImg'),
    choice('hasShuahuo', '刷货单', flagOptions, column('hasShuahuo_dictText')),
    dict('trafficOrderNoCollectStatus', '物流单号收集', 'info_collect_status'),
    dict('combinedTrafficStatuses', '合并物流状态', 'combined_traffic_status', 'combinedTrafficStatus_dictText'),
    dict('refundPayWay', '打款方式', 'refund_pay_way'),
    dict('refundCalWay', '返款计算方式', 'all_refund_cal_way', 'refundCalWay_dictText'),
    choice('receiveMoneyType', '收款信息', fixed(['包含银行卡', '1'], ['不包含银行卡', '2']), column('bankCardNumber')),
    choice('hasChangedCompany', '变更公司', flagOptions, column('sourceCompanyName')),
    dict('disMatchUpperDataType', '上级核对', 'disMatchUpperDataType', 'upperAmount'),
    dict('discountApproveStatus', '折扣核准', 'discountApproveStatus', 'approveAfterDiscount'),
    choice('receiveMode', '收单模式', fixed(['报订单+提交物流', '1'], ['组合转寄', '2']), column('receiveMode')),
    dict('orderImgAiAuditStatus', 'AI审核（订单图）', 'order_img_ai_audit_status', 'orderImgAiAuditStatus'),
    dict('completeImgAiAuditStatus', 'AI审核（完成图）', 'order_img_ai_audit_status', 'completeImgAiAuditStatus'),
    choice('forwardingAddressId', '转寄地址', options.forwardingAddresses, column('forwardingAddressInfo')),
    search('companyIds', '所属公司', options.companies, column('companyName'), true),
    search('beforeCompanyId', '源公司', options.companies, column('sourceCompanyName')),
    search('belongChannelBossId', '所属渠道总', options.dictionary('all_channel_boss'), column('belongChannelBossId_dictText')),
    search('belongAssistantId', '助手', options.assistants, column('belongAssistantId_dictText')),
    search('belongEmployeeIds', '所属员工', options.employees, column('belongEmployeeId_dictText'), true),
    search('belongGroupId', '群主', options.groupOwners, column('belongGroupOwner')),
    search('invoiceId', '发票', options.dictionary('velquo_user_invoice,invoice_file_name,id,sys_org_code=_sys_org_code_'), column('invoiceFileName')),
    search(
      'expressCompanyName',
      '快递公司',
      options.dictionary('qnt_express_company where status=1 order by sort_no asc,company_name,company_name'),
      column('expressCompanyName'),
    ),
    search('customerInfoIds', '客户', options.customers, column('customerWechatNumber'), true),
    choice('labelId', '标签', options.labels, column('labelIds')),
  ];
  // The two AI filters are taken out by key, so a renamed key has to be changed in aiFilters as
  // well.
  return aiAuditAvailable ? fields : fields.filter(({ key }) => !aiFilters.has(key));
}

/**
 * The layout puts all of these on the card "其他时间". The ranges that it names one by one, such as
 * gmtCreate, stand in orderFilterFields instead, and one added here needs no change there.
 */
export const dateRangeOrderFilters: readonly Field[] = [
  dates('companyChangeTime', '公司变更', column('companyChangeTime')),
  dates('financialAuditTime', '财务审核通过时间', column('financialAuditTime')),
  dates('payTime', '付款时间'),
  dates('receiptTime', '收货日期'),
  dates('refundSubmitTime', '返款申请'),
  dates('refundAuditTime', '返款审核'),
  dates('estimatePaymentTime', '预计打款', column('estimatePaymentTime')),
  dates('platPaymentTime', '平台支付', column('platPaymentTime')),
  dates('settleTime', '可结算', column('settleTime')),
];

/**
 * The full list, and the place where each key is defined that the drawer's layout writes by hand.
 * upperOrderStatuses and the two upperOrderStatusNull and upperOrderStatusNotNull flags stand on
 * no card, so in the drawer they cannot be set directly.
 */
export const orderFilterFields = (options: OrderOptions, aiAuditAvailable: boolean): readonly Field[] => [
  {
    key: 'projectIds',
    label: '项目',
    kind: 'own',
    component: ProjectPicker,
    props: { multiple: true },
    models: { projectName: 'projectName' },
    permission: column('projectId_dictText'),
    // The ids decide whether there is a chip, the name only what it says. A name left over without
    // ids shows nothing, and ids that came without a name show themselves.
    chipText: ({ projectIds, projectName }) => projectIds && (projectName || projectIds),
  },
  {
    key: 'productIds',
    label: '产品',
    kind: 'own',
    component: ProductPicker,
    props: { multiple: true },
    models: { productName: 'productName' },
    // With productIds "3,5" and no productName the chip reads "3,5".
    chipText: ({ productIds, productName }) => productIds && (productName || productIds),
  },
  {
    key: 'productSource',
    label: '产品来源',
    kind: 'choice',
    options: fixed(['搬砖', 'brick'], ['自营', 'self']),
    changed: applyProductSource,
    with: ['upperOrderStatusNull', 'upperOrderStatusNotNull'],
    // The source itself is never sent. What reaches the server are the two flags that
    // applyProductSource derives from it, each through the send of its own field.
    send: () => ({}),
  },
  choice('upperOrderStatus', '上级状态', options.upperOrderStatuses, column('upperOrderStatus_dictText')),
  // Only other pages set it.
  text('upperOrderStatuses', '上级状态'),
  {
    ...choice('upperChannelStatus', '渠道状态', options.channelStatuses, column('upperChannelStatus_dictText')),
    // The value is kept under the singular key but asked for under the plural one, so the key
    // alone doesn't tell the name in the query.
    send: (value) => ({ upperChannelStatuses: value }),
  },
  choice('orderStatuses', '订单状态', options.orderStatuses, undefined, true),
  upperState('upperOrderStatusNull', '为空'),
  upperState('upperOrderStatusNotNull', '不为空'),
  dates('gmtCreate', '报单时间'),
  dates('confirmRefundTime', '打款时间'),
  dates('upperConfirmRefundTime', '上级打款', column('upperConfirmRefundTime')),
  dates('inRefundTime', '渠道打款'),
  text('account', '微信号', column('account')),
  text('registerWechatNickName', '微信昵称', column('registerWechatNickName')),
  choice('roleIds', '用户类型', options.userTypes, column('userType_dictText')),
  {
    key: 'userIds',
    label: '用户',
    kind: 'own',
    component: UserPicker,
    props: { multiple: true, placeholder: '选择用户' },
    models: { userName: 'userName' },
    permission: 'order:userSelectSearch',
    // An empty userIds ends the expression at once, whatever userName still holds.
    chipText: ({ userIds, userName }) => userIds && (userName || userIds),
  },
  search('upperConfigIds', '上级', options.upperConfigs, 'productcolumn:upperReportPlatform', false, ['搜索平台/上级名/账号', '暂无上级配置']),
  ...keywordOrderFilters,
  ...advancedOrderFilters(options, aiAuditAvailable),
  ...dateRangeOrderFilters,
];
