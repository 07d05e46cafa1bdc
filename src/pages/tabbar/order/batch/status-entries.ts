/** Where the selected orders stand, and their refunds. */
import { orderApi, type Order } from '@/api/order';
import { hasStatus, type Status } from '@/api/order-rules';
import { askedChange } from '@/components/batch/actions';
import type { BatchEntry } from '@/components/batch/SelectionBar.vue';
import { useAction } from '@/composables/useAction';
import { currentDateTimeText } from '@/utils/format';
import type { NamedPermission } from '@/utils/permissions';
import { apiPost } from '@/utils/request';
import type { OrderTab, OrderTarget } from '../context';
import { batchEntry, checkOrders, forOrders, openForOrders, setOrderStatus } from './actions';
import { maySignByHand, signByHand } from './manual-sign';
import { findPayable } from './refund-confirm';
import { statusChanges, type StatusKind } from './status-change';

/** All orders must stand at one of these; else the first other one is named. */
const standingAt =
  (statuses: readonly Status[], refusal: string) =>
  (orders: readonly Order[]): string | undefined => {
    // `find` stops at the first order outside the list. If there is none, the `undefined` is
    // passed on and means no objection. An order without a number still gives a message, just
    // without the number.
    const other = orders.find((order) => !hasStatus(order, ...statuses));
    return other && `订单${other.orderNo ?? ''}${refusal}`;
  };

/**
 * Both status entries open the same dialog; `kind` picks the permission and the options here, and
 * later the endpoint in `submitStatusByCondition`.
 */
const statusEntry = (label: string, kind: StatusKind): BatchEntry<OrderTab> =>
  batchEntry(label, statusChanges[kind].permission, (permission) =>
    forOrders(permission, (tab, target) => {
      const options = kind === 'order' ? tab.options.updatableOrderStatuses : tab.options.channelStatuses;
      void openForOrders(tab, () => import('./StatusDialog.vue'), { target, kind, options });
    }),
  );

/**
 * Looks up the payable orders first and opens the dialog with those, not with the selection: of
 * five selected orders with three payable, three are handed on. If none is payable, `findPayable`
 * answers with a failure and its own message.
 */
function confirmRefunds(permission: NamedPermission) {
  const { run } = useAction({
    call: (_: OrderTab, target: OrderTarget) => findPayable(target.ids),
    failed: '获取返款数据失败',
    // `result!` relies on `findPayable`, which reports success only together with at least one
    // order.
    after({ result }, tab) {
      const { dictionary } = tab.options;
      void openForOrders(tab, () => import('./RefundConfirmDialog.vue'), {
        orders: result!,
        permission,
        payWays: dictionary('refund_pay_way'),
        financialTags: dictionary('financial_tag'),
      });
    },
  });
  // The permission is used twice: here before the lookup, and by the dialog that receives it.
  return forOrders(permission, run);
}

export const statusEntries: readonly BatchEntry<OrderTab>[] = [
  batchEntry('置为返款中', 'order:applyRefund', (permission) =>
    askedChange({
      permission,
      // The target is read from the tab when the check runs, not when the menu is built. One order
      // at another status is enough to refuse the whole batch.
      check: (tab: OrderTab) =>
        checkOrders(tab.requireTarget()!, standingAt(['followed', 'submitted', 'refunding', 'refundAudited', 'refused'], '状态不支持重置为返款中')),
      question: ({ length: count }) => ({ title: '批量置为返款中', content: `确认将选中的 ${count} 个订单置为返款中？` }),
      // This change has an endpoint of its own and doesn't go through `setOrderStatus`; no status
      // is sent.
      call: (ids) => apiPost(`${orderApi}/batchApplyRefund`, { orderIds: ids.join(',') }),
      done: '操作成功',
    }),
  ),
  batchEntry('置为已提交', 'order:batchSetHasSubmit', (permission) =>
    askedChange({
      permission,
      // The accepted statuses differ from those of the entry above: `reported` and `lost` are
      // allowed here, `refunding`, `refundAudited` and `refused` are not.
      check: (tab: OrderTab) =>
        checkOrders(tab.requireTarget()!, standingAt(['reported', 'followed', 'lost', 'submitted'], '的状态不支持修改为已提交')),
      question: ({ length: count }) => ({ title: '批量置为已提交', content: `确认将所选订单置为已提交状态？\n操作单数 ${count}` }),
      call: (ids) => setOrderStatus(ids, '4'),
      done: '操作成功',
    }),
  ),
  batchEntry('返款审核', 'order:batchRefundAudit', (permission) =>
    forOrders(permission, (tab, { ids, loaded }) =>
      openForOrders(tab, () => import('@/components/order/RefundAuditDialog.vue'), {
        ids,
        seen: loaded,
        payWays: tab.options.dictionary('refund_pay_way'),
        permission,
      }),
    ),
  ),
  batchEntry('财务确认', 'order:batchFinancialConfirm', (permission) =>
    askedChange({
      permission,
      // Just one status will do, and the refusal names no order, unlike `standingAt`.
      check: (tab: OrderTab) =>
        checkOrders(tab.requireTarget()!, (orders) =>
          orders.every((order) => hasStatus(order, 'refundAudited')) ? undefined : '只能确认返款审核通过的订单',
        ),
      question: ({ length: count }) => ({ title: '批量财务确认', content: `确认将选中的 ${count} 条订单置为“财务审核通过”？` }),
      // The time is taken when the change is sent, so it doesn't include an earlier moment such as
      // the opening of the menu.
      call: (ids) => setOrderStatus(ids, 24, { actionDate: currentDateTimeText() }),
      done: '操作成功',
      doneByServer: false,
    }),
  ),
  batchEntry('确认返款', 'order:confirmRefund', confirmRefunds),
  statusEntry('修改订单状态', 'order'),
  statusEntry('修改渠道状态', 'channel'),
  { label: '批量人工签收', shown: maySignByHand, run: signByHand },
];
