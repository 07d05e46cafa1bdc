/** What takes numbers and sums of the selected orders along and changes nothing. */
import { reactive } from 'vue';
import type { Order } from '@/api/order';
import type { BatchGroup } from '@/components/batch/SelectionBar.vue';
import { toast } from '@/platform/notices';
import { copyText } from '@/utils/copy';
import { forOrders } from '../batch/actions';
import { resolveOrders } from '../batch/resolve';
import type { OrderTab, OrderTarget } from '../context';
import { defaultCopyFields, visibleCopyFields, type FieldChoice } from './fields';
import { orderNumbers, orderTable, profitSummary } from './table';

/** Of a whole result not all have loaded. */
const selectedOrders = async (target: OrderTarget): Promise<readonly Order[] | undefined> =>
  target.loaded.length === target.ids.length ? target.loaded : resolveOrders(target);

/**
 * Copies one number a line. Numbers are made unique first, so fewer lines than orders may come
 * out.
 */
async function copyNumbers(_: OrderTab, target: OrderTarget): Promise<void> {
  const orders = await selectedOrders(target);
  // Undefined means the orders could not be had; it ends here without a message, unlike an empty
  // list.
  if (!orders) return;
  const numbers = orderNumbers(orders);
  if (numbers.length === 0) toast('没有可复制的单号');
  else await copyText(numbers.join('\n'), '单号已复制', 'none');
}

/** The columns that were chosen last, as long as the page lives. */
const choices = new WeakMap<OrderTab, FieldChoice>();

async function copyRows(tab: OrderTab, target: OrderTarget): Promise<void> {
  const orders = await selectedOrders(target);
  if (!orders) return;
  if (orders.length === 0) return toast('请选择订单');
  // No choice and an empty choice are alike: both copy every visible column, so a chooser left
  // with nothing ticked doesn't lead to empty rows.
  const chosen = choices.get(tab)?.fields ?? [];
  // Filtering the visible fields, not the chosen keys, keeps the columns in their fixed order
  // however they were ticked, and leaves out a chosen column that is no longer visible.
  const fields = visibleCopyFields().filter(({ value }) => chosen.length === 0 || chosen.includes(value));
  await copyText(orderTable(orders, fields), '整行已复制', 'none');
}

/**
 * Starts from the last choice, or from the default columns if nothing of it is left, and copies
 * once the dialog is confirmed.
 */
async function chooseFields(tab: OrderTab, target: OrderTarget): Promise<void> {
  const fields = visibleCopyFields();
  // Drops keys that are not on offer now; they could be neither seen nor unticked in the dialog.
  const visible = (keys: readonly string[]) => keys.filter((key) => fields.some(({ value }) => value === key));
  const before = visible(choices.get(tab)?.fields ?? []);
  // What is ticked counts for whole rows, too, also when the chooser is left without copying.
  const choice = reactive<FieldChoice>({ fields: before.length > 0 ? before : visible(defaultCopyFields) });
  // Must be stored before the dialog opens: the dialog changes this same reactive object, so
  // `copyRows` finds the ticks without being handed them.
  choices.set(tab, choice);
  if (await tab.dialogs.open(() => import('./CopyFieldsDialog.vue'), { fields, choice })) await copyRows(tab, target);
}

async function showProfit(tab: OrderTab, target: OrderTarget): Promise<void> {
  const orders = await selectedOrders(target);
  if (!orders) return;
  const summary = profitSummary(orders);
  // No summary means that all selected orders were lost or none was there. The dialog isn't
  // awaited, so the entry is done as soon as it opens.
  if (summary) void tab.dialogs.open(() => import('./ProfitDialog.vue'), { summary });
  else toast('请选择至少一条有效订单');
}

/**
 * Profit alone names a permission, the same one that its column has.
 */
export const copyGroup: BatchGroup<OrderTab> = {
  title: '复制与统计',
  lasting: true,
  entries: [
    { label: '复制单号', run: forOrders(undefined, copyNumbers) },
    { label: '复制整行', run: forOrders(undefined, copyRows) },
    { label: '选择复制', run: forOrders(undefined, chooseFields) },
    { label: '利润统计', permissions: ['ordercolumn:profit'], run: forOrders(undefined, showProfit) },
  ],
};
