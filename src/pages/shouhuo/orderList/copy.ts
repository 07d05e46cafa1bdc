import { listForwardingOrders, type ForwardingOrder } from '@/api/forwarding';
import { showOverlay, toast } from '@/platform/notices';
import { copyText } from '@/utils/copy';
import { recordsOf } from '@/utils/records';
import type { Ledger } from './context';

const pageSize = 3000;

/** All orders that the query finds, up to as many as were selected; undefined when one page could not be had. */
async function fetchWhole(query: object, wanted: number): Promise<ForwardingOrder[] | undefined> {
  const found = new Map<string, ForwardingOrder>();
  for (let pageNo = 1; ; pageNo++) {
    const reply = await listForwardingOrders({ ...query, pageNo, pageSize }).catch(() => undefined);
    if (!reply?.success) return void toast(reply?.message || '获取单号失败');
    const records = recordsOf(reply.result);
    for (const order of records) found.set(String(order.id), order);
    const total = Array.isArray(reply.result) ? 0 : Number(reply.result?.total) || 0;
    const isLast = records.length === 0 || found.size >= wanted || (total > 0 ? found.size >= total : records.length < pageSize);
    if (isLast) return [...found.values()];
  }
}

/** The numbers of the selected orders, a line each. */
export async function copyNumbers({ requireTarget }: Ledger, field: 'orderNo' | 'trafficOrderNo'): Promise<void> {
  const target = requireTarget();
  if (!target) return;
  const { ids, whole, query, loaded } = target;
  const hide = whole ? showOverlay() : undefined;
  const orders = whole ? await fetchWhole(query, ids.length).finally(hide) : loaded;
  if (!orders) return;
  const numbers = orders.map((order) => order[field]).filter(Boolean);
  if (numbers.length === 0) toast('请先选择有数据的订单');
  else await copyText(numbers.join('\n'));
}
