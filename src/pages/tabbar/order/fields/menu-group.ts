/** One field of all selected orders: the table of what can be changed, how it is entered and where it goes. */
import { batchUpdateOrderField, orderApi } from '@/api/order';
import type { ShelfDefineField } from '@/api/product';
import type { Id } from '@/api/values';
import { forSelected, openForm, type BatchForm } from '@/components/batch/actions';
import type { BatchEntry, BatchGroup } from '@/components/batch/SelectionBar.vue';
import ProductPicker from '@/components/choice/ProductPicker.vue';
import type { FormRow } from '@/components/form/rows';
import { flagOptions } from '@/components/form/yes-no';
import type { OptionSource } from '@/composables/useOptions';
import { hasPermission } from '@/utils/permissions';
import { apiPost, type ResponseEnvelope } from '@/utils/request';
import { batchEntry } from '../batch/actions';
import type { OrderTab } from '../context';
import { customFields, loadCustomFields } from './custom';
import { parseFieldOptions, toSnakeFieldName } from './names';

interface Value {
  value: string;
}
type Send<Values = Value> = (ids: readonly Id[], values: Values) => Promise<ResponseEnvelope>;
/** Without its label, which the entry's title tells. */
type Row<Each = FormRow<Value>> = Each extends unknown ? Omit<Each, 'label'> : never;
type RowOf = (tab: OrderTab) => Row;

const missing = '请填写必要参数';
const texts = { counted: '操作单数', done: '修改成功', doneByServer: false, refused: '操作失败', busyText: '处理中...' };

function entry<Values extends object>(title: string, code: string, form: (tab: OrderTab) => Omit<BatchForm<Values>, 'title'>): BatchEntry<OrderTab> {
  return batchEntry(title, code, (permission) =>
    forSelected(permission, (tab: OrderTab, ids) => openForm(tab, ids, { title, permission, ...texts, ...form(tab) })),
  );
}

/** What the entry changes: "批量修改售后扣减" → "售后扣减". */
const fieldOf = (title: string): string => title.replace(/^(批量)?(修改?|标记|调整)/, '');

/** One value, entered by one row. */
const valueEntry = (title: string, code: string, row: RowOf, send: Send, note?: string): BatchEntry<OrderTab> =>
  entry<Value>(title, code, (tab) => ({ note, rows: [{ ...row(tab), label: fieldOf(title) }], start: () => ({ value: '' }), send }));

const column = (name: string): string => `ordercolumn:${name}`;
const base = { key: 'value', required: missing } as const;
const decimal: RowOf = () => ({ ...base, kind: 'decimal', least: 0, placeholder: '请输入' });
const whole: RowOf = () => ({ ...base, kind: 'whole', least: 0, placeholder: '请输入' });
const waybills: RowOf = () => ({ ...base, kind: 'waybills', placeholder: '请输入' });
const multiline: RowOf = () => ({ ...base, kind: 'multiline', placeholder: '请输入' });
const time: RowOf = () => ({ ...base, kind: 'dateTime' });
const dictionary = (code: string): RowOf => ({ options }) => ({ ...base, kind: 'choice', options: options.dictionary(code) });
const optionSearch = { kind: 'search', searchHint: '搜索选项...', noMatchText: '无匹配选项' } as const;
const search = (source: (options: OrderTab['options']) => OptionSource): RowOf => ({ options }) => ({
  ...base,
  ...optionSearch,
  title: '请选择',
  options: source(options),
});

/** The server wants the ids as a text or as a list, each endpoint under a name of its own. */
const withText = (path: string, key: string, idKey = 'orderIds'): Send => (ids, { value }) =>
  apiPost(path, { [idKey]: ids.join(','), [key]: value });
const withList = (path: string, key: string, idKey: string): Send => (ids, { value }) => apiPost(path, { [idKey]: ids, [key]: value });
/** Any other column of the order. */
const field = (fieldName: string): Send => (ids, { value }) => batchUpdateOrderField({ ids, fieldName, fieldValue: value });

const discountNote = (way: string, whose: string): string =>
  `该字段含义取决于${way}类型：按折扣时修改${whose}折扣，按到手价时修改${whose}到手价，按固定金额（按件数）时修改${whose}每件固定金额，按固定金额（整单）时修改${whose}整单固定金额。`;

const labelEntry = entry<{ labels: string[] }>('修改标签', column('labelIds'), ({ options }) => ({
  note: '所选标签会替换订单现有的全部标签。',
  rows: [{ key: 'labels', label: '标签', kind: 'choice', options: options.labels, multiple: true, required: '请至少选择一个标签' }],
  start: () => ({ labels: [] }),
  send: (ids, { labels }) => apiPost(`${orderApi}/batchSetLabels`, { ids, labelIds: labels }),
}));

interface ProductChange {
  productId: string;
  productName: string;
  hasUpdateDiscount: boolean;
  updateOrderCompanyToProductCompany: boolean;
}
const productEntry = entry<ProductChange>('修改所属产品', column('productId_dictText'), () => ({
  counted: (count) => `${count}笔订单将统一切换到新产品`,
  note: '修改订单所属产品后，如果选择沿用新产品折扣，订单的折扣和成本将会修改为新产品设置的折扣。可选择是否同步目标产品的折扣和成本配置，请核对清楚后再修改。',
  rows: [
    { key: 'productId', label: '目标产品', kind: 'own', component: ProductPicker, models: { productName: 'productName' }, required: missing },
    { key: 'hasUpdateDiscount', label: '沿用新产品折扣', hint: '勾选后订单折扣和成本将修改为目标产品设置', kind: 'switch' },
    {
      key: 'updateOrderCompanyToProductCompany',
      label: '同步订单公司',
      hint: '将订单公司同步为目标产品绑定公司',
      kind: 'switch',
      permission: 'product:singleCompany',
    },
  ],
  start: () => ({ productId: '', productName: '', hasUpdateDiscount: true, updateOrderCompanyToProductCompany: false }),
  send: (ids, { productId, hasUpdateDiscount, updateOrderCompanyToProductCompany: company }) =>
    apiPost('/order/updateOrderProduct', {
      ids,
      productId,
      hasUpdateDiscount,
      updateOrderCompanyToProductCompany: company && hasPermission('product:singleCompany'),
    }),
}));

interface Adjustment {
  amount: string;
  reason: string;
}
/** The reason goes first: an amount never stands without one. */
async function adjustRefunds(ids: readonly Id[], { amount, reason }: Adjustment): Promise<ResponseEnvelope> {
  const explained = await batchUpdateOrderField({ ids, fieldName: 'refund_adjust_reason', fieldValue: reason.trim() });
  return explained.success ? batchUpdateOrderField({ ids, fieldName: 'refund_adjust_amount', fieldValue: amount }) : explained;
}
const adjustmentEntry = entry<Adjustment>('修改返款调整', column('refundAdjustAmount'), () => ({
  rows: [
    { key: 'amount', label: '调整金额', kind: 'signed', placeholder: '正数增加，负数减少', required: '请填写返款调整金额' },
    { key: 'reason', label: '调整原因', placeholder: '必填', required: '请填写返款调整原因' },
  ],
  start: () => ({ amount: '', reason: '' }),
  send: adjustRefunds,
}));

const updateInvoices: Send = (ids, { value }) =>
  apiPost('/order/condition/updateInvoiceStatus', {
    queryParams: { idList: ids },
    hasNeedInvoice: value,
    businessPayType: 1,
    invoiceAddTaxRate: 1,
    totalRecordCount: ids.length,
  });

const fixedEntries: readonly BatchEntry<OrderTab>[] = [
  valueEntry(
    '修改上级返款状态',
    column('parentRefundStatus_dictText'),
    dictionary('parent_refund_status'),
    withText('/quenta/qntRefundOrder/batchUpdateParentRefundStatus', 'parentRefundStatus'),
  ),
  valueEntry(
    '标记是否报单给上级',
    column('hasReportUpper_dictText'),
    dictionary('channel_status'),
    withText(`${orderApi}/batchUpdateHasReportUpper`, 'hasReportUpper'),
  ),
  valueEntry(
    '标记是否已申请返款',
    column('hasRefundUpper_dictText'),
    dictionary('is_open'),
    withText(`${orderApi}/batchUpdateHasRefundUpper`, 'hasRefundUpper'),
  ),
  valueEntry(
    '修改所属助手',
    column('belongAssistantId_dictText'),
    search(({ assistants }) => assistants),
    withList(`${orderApi}/batchUpdateAssistantId`, 'belongAssistantId', 'orderIdList'),
  ),
  valueEntry(
    '修改所属群主',
    column('belongGroupOwner'),
    search(({ groupOwners }) => groupOwners),
    withList(`${orderApi}/updateBelongGroupOwner`, 'belongGroupOwnerId', 'orderIdList'),
  ),
  valueEntry(
    '批量修改所属用户',
    'order:batchUpdateBelongUser',
    search(({ users }) => users),
    withList(`${orderApi}/batchUpdateUserId`, 'userId', 'ids'),
  ),
  labelEntry,
  productEntry,
  valueEntry('修改折扣/佣金', column('discount'), decimal, withText(`${orderApi}/batchUpdateDiscount`, 'discount'), discountNote('订单返款计算', '')),
  valueEntry(
    '修改上级折扣/佣金',
    column('inDiscount'),
    decimal,
    withText(`${orderApi}/batchUpdateInDiscount`, 'discount'),
    discountNote('上级返款计算', '上级'),
  ),
  valueEntry('修改管理员备注', column('note'), multiline, field('note')),
  valueEntry('修改订单金额', column('price'), decimal, field('price')),
  valueEntry('修改老板回收价', column('bossRecyclePrice'), decimal, field('boss_recycle_price')),
  valueEntry(
    '修改老板结算状态',
    column('bossSettlementStatus_dictText'),
    dictionary('boss_settlement_status'),
    field('boss_settlement_status'),
  ),
  valueEntry('修改报单时间', 'order:updateReportTime', time, field('gmt_create')),
  valueEntry('修改付款时间', 'order:updatePayTime', time, field('pay_time')),
  valueEntry('修改件数', column('mcount'), whole, field('mcount')),
  valueEntry('修改打款渠道', column('payChannel_dictText'), dictionary('pay_channel'), field('pay_channel')),
  valueEntry('修改物流单号', column('trafficOrderNo'), waybills, field('traffic_order_no')),
  valueEntry('修改物流状态', column('trafficStatusText'), dictionary('traffic_status'), field('traffic_status')),
  valueEntry('修改财务标签', column('financialTag_dictText'), dictionary('financial_tag'), field('financial_tag')),
  valueEntry(
    '修改是否登记台账',
    column('hasToLedger_dictText'),
    () => ({ ...base, kind: 'choice', options: flagOptions }),
    field('has_to_ledger'),
  ),
  valueEntry('修改开票补税点', 'order:batchUpdateInvoiceFixRate', decimal, field('invoice_fix_rate')),
  valueEntry(
    '批量修改售后扣减',
    column('afterSaleDeduction'),
    () => ({ ...base, kind: 'decimal', least: 0, placeholder: '售后扣减金额' }),
    withList(`${orderApi}/batchUpdateAfterSaleDeduction`, 'afterSaleDeduction', 'ids'),
  ),
  adjustmentEntry,
  valueEntry('修改发票状态', column('hasNeedInvoice_dictText'), dictionary('invoice_status'), updateInvoices),
  valueEntry(
    '批量修改转寄地址',
    column('forwardingAddressInfo'),
    search(({ forwardingAddresses }) => forwardingAddresses),
    withList(`${orderApi}/batchUpdateForwardingAddress`, 'forwardingAddressId', 'orderIds'),
  ),
  valueEntry(
    '批量修公司',
    'order:batchFixCompany',
    search(({ companies }) => companies),
    withList(`${orderApi}/batchFixCompany`, 'targetCompanyId', 'orderIds'),
  ),
  valueEntry(
    '调整公司',
    column('sourceCompanyName'),
    search(({ companies }) => companies),
    withList(`${orderApi}/adjustCompany`, 'targetCompanyId', 'orderIds'),
  ),
];

function customEntry({ fieldName = '', fieldLabel, fieldType, optionValue }: ShelfDefineField): BatchEntry<OrderTab> {
  const label = fieldLabel || fieldName;
  const row: Row =
    fieldType === 'select' && optionValue
      ? { ...base, ...optionSearch, title: label, options: parseFieldOptions(optionValue) }
      : { ...base, placeholder: `请输入${label}` };
  return valueEntry(`修改${label}`, column('extendField1'), () => row, field(toSnakeFieldName(fieldName)));
}

export const fieldGroup: BatchGroup<OrderTab> = {
  title: '字段修改',
  lasting: true,
  opened: loadCustomFields,
  entries: (tab) => [...fixedEntries, ...customFields(tab).map(customEntry)],
};
