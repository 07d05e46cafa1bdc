/**
 * The orders whose refunds wait for an audit, one after another. The server tells their ids; the
 * orders come in blocks, the next one before the auditor gets there.
 */
import { computed, ref, shallowReactive, shallowRef } from 'vue';
import { listOrdersQuietly, type Order } from '@/api/order';
import type { Id } from '@/api/values';
import { useLatest } from '@/composables/useLatest';
import { toast } from '@/platform/notices';
import { readStorage, removeStorage } from '@/platform/storage';
import { asText, mapRecords, recordsOf } from '@/utils/records';
import { apiPost, succeeded } from '@/utils/request';

/** What the order tab leaves for this page. */
interface ImmersiveAuditPayload {
  /** The filters of its list, where no orders are selected. */
  readonly params?: object;
  /** The selected orders; none: all that the filters find. */
  readonly ids?: readonly Id[];
  /** The pictures to begin with. */
  readonly tab?: string;
}

const payloadKey = 'immerse_audit_payload';

/** Gives it once; without one all orders are meant. Nothing: it was there before the app was loaded anew, and nobody knows what was chosen. */
export function takePayload({ from }: { from?: string }): ImmersiveAuditPayload | undefined {
  const text = readStorage(payloadKey);
  removeStorage(payloadKey);
  try {
    const { params, ids, tab } = JSON.parse(text);
    return { params, ids: Array.isArray(ids) ? ids : [], tab: tab && String(tab) };
  } catch {
    return from ? undefined : {};
  }
}

const immersiveAuditPageSize = 20;
const blockStart = (at: number): number => at - (at % immersiveAuditPageSize);
/** So many orders before the end of a block the next one is asked for. */
const reserve = 5;

interface Notice {
  readonly title: string;
  readonly text: string;
  readonly retry?: () => void;
}

export function useAuditQueue(payload: ImmersiveAuditPayload | undefined) {
  const { params, ids: selected = [] } = payload ?? {};
  const phase = ref<'ids' | 'orders' | 'ready'>('ids');
  const queue = shallowRef<readonly string[]>([]);
  const index = ref(0);
  /** As the server had them; whoever changes one takes it out. */
  const orders = shallowReactive(new Map<string, Order>());
  /** The requests under way, by the orders that they will bring. */
  const loads = new Map<string, Promise<void>>();
  /** Stands in place of an order. */
  const notice = shallowRef<Notice>();
  const latest = useLatest();

  const orderAt = (at: number): Order | undefined => orders.get(queue.value[at] ?? '');

  async function loadAuditQueue(): Promise<void> {
    phase.value = 'ids';
    notice.value = undefined;
    const query = { ...(selected.length > 0 ? { idList: selected } : params), pageNo: 1, pageSize: 1 };
    const reply = await mapRecords(apiPost<Id[]>('/order/queryImmerseAuditOrderIds', query, { loading: false }), asText).catch(() => undefined);
    if (reply?.success) queue.value = recordsOf(reply.result).filter(Boolean);
    if (queue.value.length > 0) {
      phase.value = 'orders';
      await loadOrderBlock(0);
    } else if (!reply?.success) {
      const text = reply ? reply.message || '待审队列加载失败' : '待审队列加载失败，请返回重试';
      notice.value = { title: '订单加载失败', text, retry: loadAuditQueue };
    }
    phase.value = 'ready';
    await showOrderAt(0);
  }

  /** Asks for what is missing in the block around that place; resolves once the order there has come or won't come. */
  function loadOrderBlock(at: number): Promise<void> {
    const start = blockStart(at);
    const missing = queue.value.slice(start, start + immersiveAuditPageSize).filter((id) => !orders.has(id) && !loads.has(id));
    if (missing.length > 0) {
      const load = fetchOrders(missing).then((found) => {
        // What was taken out meanwhile is older here than it should be.
        const awaited = missing.filter((id) => loads.get(id) === load);
        for (const id of awaited) {
          loads.delete(id);
          const order = found?.find((order) => String(order.id) === id);
          if (order) orders.set(id, order);
        }
        if (found) leaveOut(awaited.filter((id) => !orders.has(id)));
      });
      for (const id of missing) loads.set(id, load);
    }
    return loads.get(queue.value[at] ?? '') ?? Promise.resolve();
  }

  /** Undefined when they did not come. */
  async function fetchOrders(ids: readonly string[]): Promise<readonly Order[] | undefined> {
    return listOrdersQuietly({ ids: ids.join(','), pageNo: 1, pageSize: immersiveAuditPageSize })
      .then((reply) => recordsOf(succeeded(reply)))
      .catch(() => undefined);
  }

  /** Somebody has deleted them. The one on the screen stays there. */
  function leaveOut(gone: readonly string[]): void {
    index.value -= queue.value.slice(0, index.value).filter((id) => gone.includes(id)).length;
    queue.value = queue.value.filter((id) => !gone.includes(id));
  }

  async function showOrderAt(wanted: number): Promise<void> {
    const id = queue.value[wanted];
    if (queue.value.length === 0) {
      notice.value ??= { title: '没有需要审核的订单', text: selected.length > 0 ? '所选订单没有需要审核的记录' : '当前查询条件下没有待审订单' };
    }
    if (!id) return;
    const isLatest = latest.begin();
    index.value = wanted;
    notice.value = undefined;
    if (!orderAt(wanted)) await loadOrderBlock(wanted);
    if (!isLatest()) return;
    const at = index.value;
    if (queue.value[at] !== id) {
      toast('该订单已被删除');
      return showOrderAt(Math.min(at, queue.value.length - 1));
    }
    if (!orderAt(at)) notice.value = { title: '订单加载失败', text: '这一批订单没加载成功，可重试或返回列表', retry: () => showOrderAt(index.value) };
    else if (blockStart(at + reserve + 1) > blockStart(at)) void loadOrderBlock(at + reserve + 1);
  }

  /** The order on the screen has changed, or may have: it is shown as the server has it the next time. */
  const forgetOrder = (): void => void (orders.delete(queue.value[index.value]!), loads.delete(queue.value[index.value]!));

  if (payload) void loadAuditQueue();
  else notice.value = { title: '审单已中断', text: '请返回列表，重新选择订单' };

  return {
    phase,
    notice,
    index,
    total: computed(() => queue.value.length),
    order: computed(() => orderAt(index.value)),
    next: computed(() => orderAt(index.value + 1)),
    showOrderAt,
    /** Shows it as it stands now. */
    updateOrder: (order: Order): void => void orders.set(String(order.id), order),
    forgetOrder,
  };
}
