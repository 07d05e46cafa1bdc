import { listForwardingOrders, type ForwardingOrder } from '@/api/forwarding';
import { currentOrders } from '@/components/batch/actions';
import { toast } from '@/platform/notices';
import { copyText } from '@/utils/copy';
import { fetchEvery } from '@/utils/records';
import type { Ledger } from './context';

/** The numbers of the selected orders, a line each. */
export async function copyNumbers({ selection, requireQuery }: Ledger, field: 'orderNo' | 'trafficOrderNo'): Promise<void> {
  const ids = selection.ids.value;
  let orders: readonly ForwardingOrder[] | undefined = selection.loaded.value;
  if (orders.length < ids.length) {
    // The server finds none by their ids: they come with all that the list was asked for.
    const query = requireQuery();
    orders = query && (await currentOrders(ids, () => fetchEvery(listForwardingOrders, query, '获取单号失败'), '获取单号失败'));
  }
  if (!orders) return;
  const numbers = orders.map((order) => order[field]).filter(Boolean);
  if (numbers.length === 0) toast('请先选择有数据的订单');
  else await copyText(numbers.join('\n'));
}
