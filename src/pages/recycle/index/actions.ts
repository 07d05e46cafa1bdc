/** What can be done with deleted records. */
import type { Order } from '@/api/order';
import type { Id } from '@/api/values';
import { forRow, showOutcome, showsRemoval, withTarget } from '@/components/batch/actions';
import type { ListTool } from '@/components/ListPage.vue';
import { orderChangeLog } from '@/components/order/change-log';
import type { RecordAction } from '@/components/record/actions';
import type { ListTarget } from '@/components/useListPage';
import { useAction } from '@/composables/useAction';
import { useQueuedExport } from '@/composables/useQueuedExport';
import { toast } from '@/platform/notices';
import { formatText } from '@/utils/format';
import { hasPermission, isColumnVisible, requirePermission, type NamedPermission } from '@/utils/permissions';
import { apiPost } from '@/utils/request';
import { recycleApi, type RecycledRecord, type RecycleTab } from './context';

/**
 * Restoring has a right of its own for 'user' alone. The other kinds give undefined here, which
 * restoreRecycled hands to requirePermission as it is.
 */
const restoreRight = ({ kind }: RecycleTab): NamedPermission | undefined => (kind === 'user' ? ['user:ddl', '恢复'] : undefined);
/**
 * Shared by mayPurge and openPurgeDialog, so that the tool's visibility and the check at the tap
 * ask for the same right.
 */
const purgeRight = 'order:removeOrder';

/**
 * The silent counterpart of restoreRight, for deciding whether a button shows. The two have to
 * agree: an order passes without asking, a user needs 'user:ddl' in both.
 */
export const mayRestore = ({ kind }: RecycleTab): boolean => kind !== 'user' || hasPermission('user:ddl');
/** Customers stay: their orders and bills go on naming them. */
export const mayPurge = ({ kind }: RecycleTab): boolean => kind !== 'user' && hasPermission(purgeRight);

/** `record` is one whose own button was tapped. */
const restore = useAction<[RecycleTab, readonly Id[], RecycledRecord | undefined]>({
  // A batch has no record, so its subject is undefined; a single restore is named after its
  // record.
  subject: ({ nameOf }, _, record) => record && nameOf(record),
  // For one order named A1 the text speaks of 订单「A1」; for three selected ones it says 选中的 3 条订单,
  // taking unit and label from the tab's texts.
  question: ({ texts: { label, unit }, nameOf }, ids, record) => ({
    title: `恢复${label}`,
    content: `确定将${record ? `${label}「${nameOf(record)}」` : `选中的 ${ids.length} ${unit}${label}`}恢复到${label}列表吗？`,
    confirmText: '恢复',
  }),
  // One record and a whole selection go out in the same form, an array of ids as strings.
  call: ({ kind }, ids) => apiPost(`${recycleApi[kind]}/recover`, ids.map(String)),
  done: '恢复成功',
  doneByServer: true,
  refused: '恢复失败',
  failed: '恢复失败，请稍后重试',
  ...showsRemoval,
});

/**
 * Serves a single card and the selection alike. Rights are checked before the ids, so a user
 * without them is not told to select something first.
 */
export function restoreRecycled(tab: RecycleTab, record?: RecycledRecord): void {
  if (!requirePermission(restoreRight(tab))) return;
  // A tapped record goes alone, even while others are ticked. It then runs against forRow's target
  // for that id instead of the whole tab.
  const ids = record ? [record.id] : tab.selection.ids.value;
  if (ids.length === 0) toast('请先选择要恢复的数据');
  else void restore.run(record ? forRow(tab, record.id) : tab, ids, record);
}

/**
 * Checks the right and the selection, then loads the dialog on demand and passes whatever it
 * resolves to on to showOutcome.
 */
export async function openPurgeDialog(tab: RecycleTab): Promise<void> {
  if (!requirePermission([purgeRight, '彻底删除'])) return;
  const ids = tab.selection.ids.value;
  if (ids.length === 0) return toast('请先选择要删除的数据');
  const [first] = tab.selection.loaded.value;
  // The dialog names a record when exactly one id is selected and its row is loaded. With three
  // ids, or with one whose row isn't loaded, the subtitle stays undefined.
  const subtitle = first && ids.length === 1 ? tab.nameOf(first) : undefined;
  showOutcome(tab, await tab.dialogs.open(() => import('./PurgeDialog.vue'), { kind: tab.kind, ids, subtitle }));
}

/** Titles with the columns that they need. */
const recycleExportColumns: readonly (readonly [title: string, column: string])[] = [
  ['订单号', 'orderNo'],
  ['创建时间', 'gmtCreate'],
  ['项目', 'projectId_dictText'],
  ['产品', 'productId_dictText'],
  ['账号', 'registerAccount'],
  ['微信号', 'account'],
  ['微信昵称', 'registerWechatNickName'],
  ['金额', 'price'],
  ['状态', 'orderStatus_dictText'],
  ['件数', 'mcount'],
  ['实付', 'actualPayMoney'],
  ['折扣', 'discount'],
  ['返款额', 'refundMoney'],
  ['利润', 'profit'],
  ['备注', 'note'],
];

const exportRecycledOrders = useQueuedExport({
  // A target that carries a query is exported by its conditions; without one the ids are listed,
  // so 7 and 8 become selections '7,8'.
  call({ ids, query }: ListTarget<RecycledRecord, object>) {
    // The right is looked up by column, but the server is sent titles: whoever may see
    // 'ordercolumn:price' gets 金额 in the list.
    const inclusions = recycleExportColumns.filter(([, column]) => isColumnVisible(`ordercolumn:${column}`)).map(([title]) => title);
    // The order of the keys counts. inclusions stands after the spread query, so nothing in the
    // query can bring a hidden column back.
    return apiPost('/order/exportXlsByEasy', {
      exportType: 1,
      imgType: 2,
      hasDelete: 1,
      ...(query ?? { selections: ids.join(',') }),
      inclusions: inclusions.join(','),
    });
  },
  failed: '导出失败，请稍后重试',
});

/**
 * With no rows loaded there is nothing to toggle, so the user is told instead.
 */
function selectLoadedRows({ list, selection }: RecycleTab): void {
  if (list.rows.value.length === 0) toast('当前没有可选择的数据');
  else selection.togglePage();
}

/**
 * Decides between 取消选择 and 全选本页, which therefore don't show together.
 */
const isSelecting = ({ selection }: RecycleTab): boolean => selection.active.value;

/**
 * Exporting depends on the kind alone, not on a selection. 彻底删除 needs both the right and an active
 * selection, and is not offered for users because mayPurge refuses that kind.
 */
export const tools: readonly ListTool<RecycleTab>[] = [
  { label: '导出订单', shown: ({ kind }) => kind === 'order', run: withTarget(exportRecycledOrders.run) },
  { label: '彻底删除', shown: (tab) => mayPurge(tab) && isSelecting(tab), run: openPurgeDialog },
  { label: '取消选择', shown: isSelecting, run: ({ selection }) => selection.clear() },
  { label: '全选本页', shown: (tab) => !isSelecting(tab), run: selectLoadedRows },
];

/**
 * The cast holds because the action that runs this is shown for the kind 'order' alone. Showing it
 * elsewhere would pass other records off as orders.
 */
function openOrderChangeLog({ dialogs }: RecycleTab, record: RecycledRecord): void {
  const order = record as Order;
  void dialogs.open(() => import('@/components/ChangeLogDialog.vue'), { ...orderChangeLog(order), subtitle: formatText(order.orderNo) });
}

/**
 * run is given the tab and the tapped record, so restoreRecycled takes its single-record path
 * here.
 */
export const cardActions: readonly RecordAction<RecycleTab, RecycledRecord>[] = [
  { label: '恢复', shown: (_, tab) => mayRestore(tab), run: restoreRecycled },
  { label: '变更轨迹', permission: 'order:changeAuditLog', shown: (_, { kind }) => kind === 'order', run: openOrderChangeLog },
];
