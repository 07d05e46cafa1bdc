/** What the ledger offers: above its cards, on a card, for the selected orders. */
import { changeForwardingOrders, forwardingOrderApi, type ForwardingOrder } from '@/api/forwarding';
import { askedChange, formForSelected, forRow, forSelected, openForm, showOutcome, withQuery, withWholeResult, type BatchForm } from '@/components/batch/actions';
import type { BatchGroup } from '@/components/batch/SelectionBar.vue';
import type { ListTool } from '@/components/ListPage.vue';
import type { RecordAction } from '@/components/record/actions';
import { useAction } from '@/composables/useAction';
import { openExportRecords, useQueuedExport } from '@/composables/useQueuedExport';
import { toast } from '@/platform/notices';
import { apiGet } from '@/utils/request';
import type { Ledger } from './context';
import { copyNumbers } from './copy';
import { countForm, priceForm, problemForm, returnForm, settleForm, signForm } from './forms';

/**
 * Hands the query to the queued export as it comes; the tool below wraps `run` in
 * `withWholeResult`, which supplies that query.
 */
const exportOrders = useQueuedExport({ call: (query: object) => apiGet(`${forwardingOrderApi}/exportXls`, query) });

/**
 * Builds the run of a payout tool: the dialog gets the type and the query together. The export
 * records open once the dialog hands back something truthy; closed without a result, it ends the
 * action there.
 */
const openPayout = (type: 2 | 3) =>
  withWholeResult(async (query: object, { dialogs }: Ledger) => {
    if (await dialogs.open(() => import('./PayoutDialog.vue'), { type, query })) openExportRecords();
  });

export const tools: readonly ListTool<Ledger>[] = [
  {
    label: '多单',
    // The numbers already in the search line are passed to the dialog. Its answer is written to
    // the filter inside the callback given to `search`, so the change and the search it belongs to
    // go together. No answer leaves the filter as it was.
    run: async (ledger) => {
      const props = { title: '多物流单号查询', noun: '物流单号', numbers: ledger.line.keyword };
      const found = await ledger.dialogs.open(() => import('@/components/NumbersDialog.vue'), props);
      if (found) void ledger.search(() => (ledger.filter.values.trafficOrderNos = found.numbers));
    },
  },
  { label: '导出', run: withWholeResult(exportOrders.run) },
  { label: '支付宝', run: openPayout(2) },
  { label: '银行卡', run: openPayout(3) },
  {
    label: '已删除',
    run: withQuery(async (query: object, { dialogs, reload }: Ledger) => {
      // A truthy answer from the dialog reloads the list; without one the list stays as loaded.
      if (await dialogs.open(() => import('./DeletedDialog.vue'), { query })) void reload();
    }),
  },
];

/**
 * `Number` lets a status match whether it comes as a number or as text: with `hasStatus(1, 2)`,
 * `'2'` passes. A missing status becomes NaN, which is in none of the lists used below, so the
 * action is not offered.
 */
const hasStatus =
  (...statuses: readonly number[]) =>
  ({ orderStatus }: ForwardingOrder): boolean =>
    statuses.includes(Number(orderStatus));

/** Begins with the order as it stands now, if that still allows it. */
const formFor = <Values extends object>(
  label: string,
  formOf: (order: ForwardingOrder) => BatchForm<Values>,
  shown: (order: ForwardingOrder) => boolean = () => true,
): RecordAction<Ledger, ForwardingOrder> => ({
  label,
  shown,
  // `shown` is asked twice: for the card as loaded, and here for the order just fetched. If
  // somebody has settled an order meanwhile, its card may still offer 签收, but this second test
  // stops it with a notice. When `current` gives nothing, no form opens. The form is built from
  // the fetched order because `saveIfAsSeen` later gets that same object.
  run: async (ledger, order) => {
    const current = await ledger.current(order);
    if (current && !shown(current)) toast(`订单状态已变化，不能${label}`);
    else if (current) await openForm(forRow(ledger, order.id), [order.id], formOf(current));
  },
});

/**
 * Deletes one order through the batch call, as a list with a single id.
 */
const remove = useAction({
  subject: (_, { orderNo }) => orderNo,
  question: (_, { orderNo }) => ({ title: '确认删除', content: `确定删除订单 ${orderNo ?? ''} 吗？`, danger: true }),
  call: (_: Ledger, { id }: ForwardingOrder) => changeForwardingOrders('batchDelete', { ids: [id] }),
  done: '删除成功',
  refused: '删除失败',
  // The id has to leave the selection too, or a later batch action would still send the id of a
  // deleted order.
  after: (_, { selection }, { id }) => selection.drop(id),
  refresh: ({ settle }, { id }) => settle(id),
});

export const cardActions: readonly RecordAction<Ledger, ForwardingOrder>[] = [
  { label: '详情', run: ({ dialogs }, order) => dialogs.open(() => import('./DetailDialog.vue'), { order }) },
  {
    label: '编辑',
    // `props` is built before the test, hence the `!`; the `if` below keeps the dialog closed when
    // there is no current order. The goods type of the filter goes along for an order that has
    // none of its own.
    run: async (ledger, order) => {
      const current = await ledger.current(order);
      const props = { order: current!, goodsType: ledger.filter.values.goodsType ?? '' };
      if (current) showOutcome(forRow(ledger, order.id), await ledger.dialogs.open(() => import('./EditDialog.vue'), props));
    },
  },
  formFor('签收', signForm, hasStatus(1)),
  formFor('退货', returnForm, hasStatus(1)),
  formFor('结算', settleForm, hasStatus(1, 2)),
  formFor('问题', problemForm),
  { label: '删除', danger: true, run: remove.run },
];

/** Begins with what all of them have, as far as that is known. */
const formForKnown = <Values extends object>(formOf: (order: undefined, selected: readonly ForwardingOrder[]) => BatchForm<Values>) =>
  forSelected<Ledger>(undefined, (ledger, ids) => {
    // A partly loaded selection counts as unknown. With 3 ids and 2 loaded orders the form gets an
    // empty list, so it does not begin with a pay way that the third order may not share.
    const { value: loaded } = ledger.selection.loaded;
    return openForm(ledger, ids, formOf(undefined, loaded.length === ids.length ? loaded : []));
  });

const deleteSelected = askedChange<Ledger>({
  question: (ids) => ({ title: '批量删除', content: `确定删除选中的 ${ids.length} 条订单吗？`, danger: true }),
  call: (ids) => changeForwardingOrders('batchDelete', { ids }),
  done: '操作成功',
});

/**
 * `signForm()` and `returnForm()` are built once, when the module loads; their `start` still reads
 * the clock at the time it is called. Settling and problems go through `formForKnown`, since those
 * forms depend on the orders selected at the click, and `problemForm` also keeps state that must
 * not outlive one opening.
 */
export const batchGroups: readonly BatchGroup<Ledger>[] = [
  {
    title: '流转',
    entries: [
      { label: '签收', run: formForSelected(signForm()) },
      { label: '退货', run: formForSelected(returnForm()) },
      { label: '结算', run: formForKnown(settleForm) },
    ],
  },
  {
    title: '修改',
    entries: [
      { label: '改收货价', run: formForSelected(priceForm) },
      { label: '改件数', run: formForSelected(countForm) },
      { label: '问题', run: formForKnown(problemForm) },
    ],
  },
  {
    title: '复制',
    entries: [
      { label: '复制单号', run: (ledger) => copyNumbers(ledger, 'orderNo') },
      { label: '复制物流', run: (ledger) => copyNumbers(ledger, 'trafficOrderNo') },
    ],
  },
  { title: '删除', danger: true, entries: [{ label: '删除', run: deleteSelected }] },
];
