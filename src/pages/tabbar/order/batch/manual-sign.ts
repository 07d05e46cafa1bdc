/** Signs for every waybill of the selected orders by hand. It takes the server minutes. */
import { isInFinance, isRefundRestricted } from '@/api/order-rules';
import { showsOutcome } from '@/components/batch/actions';
import { useAction } from '@/composables/useAction';
import { showOverlay, toast } from '@/platform/notices';
import { hasStrictPermission } from '@/utils/permissions';
import { apiPost } from '@/utils/request';
import type { OrderTab, OrderTarget } from '../context';
import { checkOrders, forOrders } from './actions';

/**
 * The limit itself is allowed: 3000 orders pass, 3001 are refused.
 */
const mostOrders = 3000;

export const maySignByHand = (): boolean => hasStrictPermission('order:manualSign');

/**
 * This state belongs to the module, so every caller of `signByHand` shares one `busy`.
 */
const { busy, run } = useAction<[OrderTab, OrderTarget]>({
  check(_, target) {
    const count = target.ids.length;
    if (count > mostOrders) return `一次最多人工签收 ${mostOrders} 个订单，当前已选 ${count} 个，请缩小查询条件后再操作`;
    // Without the restriction the finance check is skipped, and `checkOrders` isn't called at all.
    if (!isRefundRestricted()) return undefined;
    return checkOrders(target, (orders) =>
      orders.some(isInFinance)
        ? '所选订单处于财务流程中（财务审核通过 / 已返款 / 已提交结算待审核），禁止操作'
        : undefined,
    );
  },
  question: (_, { ids }) => ({
    title: '确认批量人工签收？',
    content: `将所选 ${ids.length} 个订单下的全部物流单改为人工签收；没有物流单或订单状态不支持的会自动跳过。`,
    confirmText: '确认签收',
  }),
  async call(_, { ids }) {
    const hide = showOverlay('人工签收中，请稍候');
    try {
      // The limit is 300,000 ms, five minutes. The ids go as a bare list, not under a name.
      return await apiPost('/quenta/qntOrderTrafficNo/batchManualSignOrders', ids, { timeout: 300_000, loading: false });
    } finally {
      // This runs after a failure or a timeout too; otherwise the overlay would stay over the
      // page.
      hide();
    }
  },
  done: '批量人工签收成功',
  doneByServer: true,
  doneIcon: 'none',
  doneDuration: 2500,
  refused: '批量人工签收失败',
  failed: '批量人工签收失败',
  ...showsOutcome,
});

/**
 * The permission is checked again at the tap, which is why `forOrders` gets `undefined` in its
 * place. A tap during a running request ends in a notice.
 */
export function signByHand(tab: OrderTab): void {
  if (!maySignByHand()) toast('暂无该批量操作权限');
  else if (busy.value) toast('批量人工签收处理中，请稍候');
  else forOrders(undefined, run)(tab);
}
