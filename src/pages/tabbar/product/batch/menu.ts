/** What can be done with the selected products, in the order in which it shows. */
import { dialogForSelected, formForSelected, forSelected, openForm } from '@/components/batch/actions';
import type { BatchEntry, BatchGroup } from '@/components/batch/SelectionBar.vue';
import {
  deleteSelected,
  openCompanies,
  openStatusChange,
  putOnShelf,
  splitCompanyRefund,
  takeOffShelf,
} from './actions';
import {
  actShowForm,
  blackWechatForm,
  fieldForm,
  finishForm,
  parentRefundForm,
  presaleForm,
  projectForm,
  reportTimeForm,
  settlementForm,
  showQuotaForm,
} from './forms';
import type { ProductTab } from '../context';

/**
 * Fixes the type parameter to the product tab, so every handler in this menu is checked against
 * the same tab type that the list further down is exported with.
 */
type Entry = BatchEntry<ProductTab>;

/**
 * Lets the table below write a lone right as plain text and still yield a list in `permissions`:
 * 'product:onShelf' becomes ['product:onShelf'], while the two rights of 批量设置公司 pass through as
 * given. A string has to be told apart from an array here, because a bare string is itself
 * iterable and would be walked letter by letter.
 */
const entry = (label: string, permission: string | readonly string[], run: Entry['run']): Entry => ({
  label,
  permissions: typeof permission === 'string' ? [permission] : permission,
  run,
});

/** A yes/no column of its own name, behind that column's right. */
const field = (label: string, name: string, code: string, rowLabel: string, title: string): Entry =>
  entry(label, `productcolumn:${code}_dictText`, formForSelected(fieldForm(name, code, rowLabel, title)));

/**
 * Groups and entries keep the order written here. The `formForSelected`, `dialogForSelected` and
 * `openStatusChange` calls run once, when the module loads, and leave behind the handlers. The
 * parent refund form can't be built that early: its choices come from `tab.refundPayWays`, so it
 * is made inside the callback, anew for each use. Dialog entries name their right twice, once for
 * the entry and once for the handler, so both must change together. In `field` rows the snake_case
 * name goes to the form, while the camelCase one also makes the right, as in
 * 'productcolumn:hasShuahuo_dictText'.
 */
export const batchMenuGroups: readonly BatchGroup<ProductTab>[] = [
  {
    title: '上下架与状态',
    entries: [
      entry('批量上架', 'product:onShelf', putOnShelf),
      entry('批量下架', 'product:offShelf', takeOffShelf),
      entry('标记完结', 'product:markFinished', formForSelected(finishForm)),
      entry('标记结算', 'productcolumn:hasSettlement_dictText', formForSelected(settlementForm)),
      entry('设置可报单时间', 'productcolumn:startTime', formForSelected(reportTimeForm)),
      entry('设置活动显示', 'productcolumn:hasActShow_dictText', formForSelected(actShowForm)),
      entry('设置预售', 'productcolumn:hasPresale_dictText', formForSelected(presaleForm)),
      entry('设置显示额度', 'productcolumn:hasShowQuota_dictText', formForSelected(showQuotaForm)),
    ],
  },
  {
    title: '收集与同步',
    entries: [
      field('修改收集完成图', 'has_collect_complete_img', 'hasCollectCompleteImg', '收集完成图', '修改收集完成图'),
      field('修改收集发货地址', 'has_collect_shipping_address', 'hasCollectShippingAddress', '收集发货地址', '修改收集发货地址'),
      field('修改收集运费', 'has_collect_freight_fee', 'hasCollectFreightFee', '是否收集运费', '修改是否收集运费'),
      field('同步物流给上级', 'sync_traffic_no_to_upper', 'syncTrafficNoToUpper', '物流单同步给上级', '修改物流单同步给上级'),
      field('自动同步到下级', 'auto_sync_to_junior', 'autoSyncToJunior', '自动同步到下级', '修改自动同步到下级'),
      field('修改是否刷货', 'has_shuahuo', 'hasShuahuo', '是否刷货产品', '修改是否刷货'),
    ],
  },
  {
    title: '项目与渠道',
    entries: [
      entry('修改所属项目', 'product:updateProject', formForSelected(projectForm)),
      entry('设置上级返款状态', 'productcolumn:parentRefundStatus_dictText', forSelected(undefined, (tab, ids) => openForm(tab, ids, parentRefundForm(tab.refundPayWays)))),
      entry(
        '设置可见范围',
        'productcolumn:visibleRange_dictText',
        dialogForSelected(['productcolumn:visibleRange_dictText', '设置可见范围'], () => import('./VisibleRangeDialog.vue')),
      ),
      entry('批量设置公司', ['product:companyManage', 'product:singleCompany'], openCompanies),
      entry('修改订单状态', 'order:conditionUpdateOrderStatus', openStatusChange('order')),
      entry('修改渠道状态', 'ordercolumn:upperChannelStatus_dictText', openStatusChange('channel')),
    ],
  },
  {
    title: '字段与高级配置',
    entries: [
      entry('设置微信号黑名单', 'product:setBlackWechatList', formForSelected(blackWechatForm)),
      entry(
        '修改自定义字段',
        'product:batchEditExtendField',
        dialogForSelected(['product:batchEditExtendField', '修改自定义字段'], () => import('./CustomFieldsDialog.vue')),
      ),
      entry(
        '修改固定赚点',
        'product:batchEditProfit',
        dialogForSelected(['product:batchEditProfit', '修改固定赚点'], () => import('./ProfitDialog.vue')),
      ),
      entry(
        '批量修改隐藏字段',
        'product:batchUpdateHiddenFields',
        dialogForSelected(['product:batchUpdateHiddenFields', '批量修改隐藏字段'], () => import('./HiddenFieldsDialog.vue')),
      ),
      entry('自动分配公司打款', 'product:splitCompanyRefund', splitCompanyRefund),
    ],
  },
  { title: '危险操作', danger: true, entries: [entry('批量删除', 'product:delete', deleteSelected)] },
];
