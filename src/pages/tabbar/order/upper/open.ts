/** What a card opens about its order's copy at the upstream, and pushes of many. */
import type { Order } from '@/api/order';
import type { Id } from '@/api/values';
import { useAction } from '@/composables/useAction';
import { useLatest } from '@/composables/useLatest';
import { toast } from '@/platform/notices';
import { hasPermission, type NamedPermission } from '@/utils/permissions';
import type { OrderTab } from '../context';
import { orderFailAsPushFailRow, orderPush, type UpperPush } from './push';
import { openPushFix as openFix, permittedPushFixSpec } from './push-fix';
import { getUpperOrder, syncTexts, syncUpperOrder } from './upper-order';

/** Resolves when the dialog has gone. Nothing: it never opened. */
const openPush = (tab: OrderTab, push: { push: UpperPush; ids: readonly Id[]; order?: Order; permission?: NamedPermission; sent?: () => void }) =>
  tab.dialogs.open(() => import('./PushDialog.vue'), {
    ...push,
    failTypes: tab.options.dictionary('order_push_fail_reason_type'),
    fix: (failure) => void openFix(tab, failure),
  });

function openSinglePush(tab: OrderTab, order: Order): void {
  if (!hasPermission(orderPush.permission)) return toast('没有推单权限');
  void openPush(tab, { push: orderPush, ids: [order.id], order, sent: () => void tab.refreshOrderRow(order.id) });
}

/** Afterwards the list is new, whether anything was sent or not. */
export async function openBatchPush(tab: OrderTab, push: UpperPush, ids: readonly Id[], permission: NamedPermission): Promise<void> {
  if (await openPush(tab, { push, ids, permission })) void tab.reload();
}

const details = useLatest();

async function openDetail(tab: OrderTab, order: Order): Promise<void> {
  const isLatest = details.begin();
  const reply = await getUpperOrder(order.id, { loadingTitle: '加载中' }).catch(() => undefined);
  if (!isLatest()) return;
  if (!reply?.success) return toast(reply?.message || '请求失败');
  await tab.edit(order, () => import('./UpperOrderDialog.vue'), {
    orderId: order.id,
    start: reply.result!,
    synced: () => void tab.refreshOrderRow(order.id),
  });
}

/** Reports an order that the upstream doesn't know yet; shows the copy of any other. */
export const openUpper = (tab: OrderTab, order: Order): void =>
  void (String(order.upperOrderStatus) === '0' ? openSinglePush(tab, order) : openDetail(tab, order));

const sync = useAction({
  call: (_: OrderTab, { id }: Order) => syncUpperOrder(id),
  ...syncTexts,
  refresh: (tab, { id }) => void tab.refreshOrderRow(id),
});

/** Asks the upstream whether it knows the order by now. */
export const syncUpper = (tab: OrderTab, order: Order): void => void sync.run(tab, order);

/** Whether this user can mend what the last push failed for. */
export const canFixPush = (order: Order): boolean => permittedPushFixSpec(orderFailAsPushFailRow(order)) !== undefined;
export const openPushFix = (tab: OrderTab, order: Order): void => void openFix(tab, orderFailAsPushFailRow(order));
