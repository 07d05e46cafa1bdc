/** Deleting the selected orders; whoever is kept from touching decided refunds can't delete those either. */
import { isRefundLocked, isRefundRestricted } from '@/api/order-rules';
import { toast } from '@/platform/notices';
import type { OrderTarget } from '../context';
import { batchEntry, checkOrders, forOrders, openForOrders } from './actions';

/**
 * Three answers: undefined lets the deletion go on, a text is the refusal to show, and an empty
 * text stops without a word.
 */
export async function checkDeleteRefundLock(target: OrderTarget): Promise<string | undefined> {
  // Whoever isn't restricted is spared loading the orders.
  if (!isRefundRestricted()) return undefined;
  return checkOrders(target, (orders) => (orders.some(isRefundLocked) ? '所选订单包含返款审核通过或已返款，禁止删除' : undefined));
}

export const deleteEntries = [
  batchEntry('批量删除', 'order:delete', (permission) =>
    forOrders(permission, async (tab, target) => {
      const refusal = await checkDeleteRefundLock(target);
      if (refusal) toast(refusal);
      // Compares with undefined because the empty text is falsy too, yet must not open the dialog.
      if (refusal === undefined) await openForOrders(tab, () => import('./DeleteDialog.vue'), { target, permission });
    }),
  ),
];
