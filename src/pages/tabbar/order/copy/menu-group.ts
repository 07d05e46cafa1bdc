/** What takes numbers and sums of the selected orders along and changes nothing. */
import type { Order } from '@/api/order';
import type { BatchGroup } from '@/components/batch/SelectionBar.vue';
import { showOverlay, toast } from '@/platform/notices';
import { copyText } from '@/utils/copy';
import { forOrders } from '../batch/actions';
import { fetchAllQueryOrders } from '../batch/resolve';
import type { OrderTab, OrderTarget } from '../context';
import { defaultCopyFields, visibleCopyFields } from './fields';
import { orderNumbers, orderTable, profitSummary } from './table';

/** The selected orders as they are now. One that has left the query meanwhile is left out: nothing is changed by that. */
async function selectedOrders({ ids, whole, query, loaded }: OrderTarget): Promise<readonly Order[] | undefined> {
  if (!whole) return loaded;
  const hide = showOverlay('校验订单中');
  try {
    const wanted = new Set(ids.map(String));
    return (await fetchAllQueryOrders(query)).filter(({ id }) => wanted.has(String(id)));
  } catch (error) {
    toast((error as { message?: string }).message || '获取订单失败');
    return undefined;
  } finally {
    hide();
  }
}

async function copyNumbers(_: OrderTab, target: OrderTarget): Promise<void> {
  const orders = await selectedOrders(target);
  if (!orders) return;
  const numbers = orderNumbers(orders);
  if (numbers.length === 0) toast('没有可复制的单号');
  else await copyText(numbers.join('\n'), '单号已复制', 'none');
}

/** The columns that were chosen last, as long as the page lives. */
const chosenFields = new WeakMap<OrderTab, readonly string[]>();

async function copyRows(tab: OrderTab, target: OrderTarget): Promise<void> {
  const orders = await selectedOrders(target);
  if (!orders) return;
  const chosen = chosenFields.get(tab);
  const fields = visibleCopyFields().filter(({ value }) => chosen?.includes(value) ?? true);
  await copyText(orderTable(orders, fields), '整行已复制', 'none');
}

async function chooseFields(tab: OrderTab, target: OrderTarget): Promise<void> {
  const fields = visibleCopyFields();
  const visible = (keys: readonly string[] = []) => keys.filter((key) => fields.some(({ value }) => value === key));
  const before = visible(chosenFields.get(tab));
  const start = before.length > 0 ? before : visible(defaultCopyFields);
  // From now on whole rows are copied in these columns, too.
  chosenFields.set(tab, start);
  const chosen = await tab.dialogs.open(() => import('./CopyFieldsDialog.vue'), { fields, chosen: start });
  if (!chosen) return;
  chosenFields.set(tab, chosen);
  await copyRows(tab, target);
}

async function showProfit(tab: OrderTab, target: OrderTarget): Promise<void> {
  const orders = await selectedOrders(target);
  if (!orders) return;
  const summary = profitSummary(orders);
  if (summary) void tab.dialogs.open(() => import('./ProfitDialog.vue'), { summary });
  else toast('请选择至少一条有效订单');
}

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
