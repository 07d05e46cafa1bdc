/** What "导出 ▾" offers, each with its right. An export works on the orders of the tap, whatever is searched for behind its dialog. */
import { withTarget } from '@/components/batch/actions';
import type { ListTool } from '@/components/ListPage.vue';
import { openExportRecords } from '@/composables/useQueuedExport';
import { showOverlay, toast } from '@/platform/notices';
import { findOrderIds } from '../batch/resolve';
import type { OrderTab, OrderTarget } from '../context';
import { alipayExport, imageExport, waybillExport, type ExportForm } from './forms';
import { isPayoutNarrowed, payeeError } from './payout';
import { normalizeExportStatuses, recordsDelay } from './request';

type Tool = ListTool<OrderTab>;

const forTarget = (act: (tab: OrderTab, target: OrderTarget) => unknown): Tool['run'] => withTarget<OrderTab, OrderTarget>((target, tab) => act(tab, target));

const openForm = (form: ExportForm): Tool['run'] =>
  forTarget((tab, target) => tab.dialogs.open(() => import('./ExportFormDialog.vue'), { form, target }));

/** Whoever is paid is named now: by the time the sheet is made, the query may find others. */
async function payoutTarget(target: OrderTarget): Promise<OrderTarget | undefined> {
  const { query } = target;
  if (!query) return target;
  const orderStatuses = normalizeExportStatuses(String(query.orderStatuses ?? ''))!;
  const ids = await findOrderIds({ ...query, orderStatuses }).finally(showOverlay());
  // No ids would mean all orders.
  if (ids?.length === 0) toast(payeeError([])!);
  return ids?.length ? { ids, whole: true, loaded: [] } : undefined;
}

async function openAlipayPayout(tab: OrderTab, target: OrderTarget): Promise<void> {
  const named = await payoutTarget(target);
  if (named) void tab.dialogs.open(() => import('./ExportFormDialog.vue'), { form: alipayExport, target: named });
}

async function openBankPayout(tab: OrderTab, target: OrderTarget): Promise<void> {
  if (!isPayoutNarrowed(target, target.query ?? tab.walkedList().query)) {
    return toast('请至少输入用户或者产品、打款时间或者选中订单的查询条件再导出', { duration: 3000 });
  }
  const named = await payoutTarget(target);
  if (named && (await tab.dialogs.open(() => import('./BankPayoutDialog.vue'), { target: named }))) openExportRecords(recordsDelay);
}

const importing =
  (load: () => Promise<{ default: typeof import('../import/WaybillStatusImport.vue').default }>): Tool['run'] =>
  async (tab) => {
    if (await tab.dialogs.open(load, {})) void tab.reload();
  };

export const exportMenu: readonly Tool[] = [
  {
    label: '导出订单',
    permission: 'order:export',
    run: forTarget((tab, target) => tab.dialogs.open(() => import('./ColumnsDialog.vue'), { target })),
  },
  { label: '导出图片', run: openForm(imageExport) },
  { label: '导出物流单号', run: openForm(waybillExport) },
  { label: '导出支付宝打款', permission: 'order:alipayBatch', run: forTarget(openAlipayPayout) },
  { label: '导出银行卡打款', permission: 'ordercolumn:bankCardNumber', run: forTarget(openBankPayout) },
  { label: '导入物流状态', run: importing(() => import('../import/WaybillStatusImport.vue')) },
  { label: '导入修改', permission: 'order:importUpdate', run: importing(() => import('../import/OrderUpdateImport.vue')) },
];
