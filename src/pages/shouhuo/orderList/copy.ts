import { listForwardingOrders, type ForwardingOrder } from '@/api/forwarding';
import { showOverlay, toast } from '@/platform/notices';
import { copyText } from '@/utils/copy';
import { fetchEvery } from '@/utils/records';
import type { Ledger } from './context';

/**
 * The selected orders. The server doesn't find any by their ids: those of a whole result that have not loaded come with
 * all that the list was asked for.
 */
async function selectedOrders({ selection, requireQuery }: Ledger): Promise<readonly ForwardingOrder[] | undefined> {
  const [ids, loaded] = [selection.ids.value, selection.loaded.value];
  if (loaded.length === ids.length) return loaded;
  const query = requireQuery();
  if (!query) return undefined;
  const hide = showOverlay();
  try {
    const wanted = new Set(ids.map(String));
    const found = (await fetchEvery(listForwardingOrders, query, '获取单号失败')).filter(({ id }) => wanted.has(String(id)));
    if (found.length === wanted.size) return found;
    toast('部分订单已有变化，请重新查询后再选择');
  } catch (error) {
    toast((error as { message?: string }).message || '获取单号失败');
  } finally {
    hide();
  }
  return undefined;
}

/** The numbers of the selected orders, a line each. */
export async function copyNumbers(ledger: Ledger, field: 'orderNo' | 'trafficOrderNo'): Promise<void> {
  const orders = await selectedOrders(ledger);
  if (!orders) return;
  const numbers = orders.map((order) => order[field]).filter(Boolean);
  if (numbers.length === 0) toast('请先选择有数据的订单');
  else await copyText(numbers.join('\n'));
}
