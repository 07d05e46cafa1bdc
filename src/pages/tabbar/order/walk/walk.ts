/**
 * From one order of a list to the next, without closing what shows it; pages that the list hasn't
 * loaded are fetched on the way. It keeps to the list as it was at the start.
 *
 *   const walk = useOrderWalk({ orders, total, query }, order);
 *   <OrderWalkBar :walk="walk" />
 */
import { computed, ref, shallowRef } from 'vue';
import { listOrdersQuietly, orderPageSize, type Order, type OrderQuery } from '@/api/order';
import { toast } from '@/platform/notices';
import { recordsOf } from '@/utils/records';

export interface WalkedList {
  readonly orders: readonly Order[];
  /** As the server counts them. */
  readonly total: number;
  readonly query: OrderQuery;
}

const atLast = '已经是最后一单了';
const isSame = (one: Order, other: Order): boolean => String(one.id) === String(other.id);

export function useOrderWalk(list: WalkedList, start: Order) {
  const orders = shallowRef(list.orders);
  const total = ref(Math.max(list.total, list.orders.length));
  const index = ref(list.orders.findIndex((order) => isSame(order, start)));
  const loading = ref(false);
  let pagesLoaded = Math.floor(list.orders.length / orderPageSize);

  /** Tells why no further orders have come. */
  async function loadPage(): Promise<string | undefined> {
    loading.value = true;
    const reply = await listOrdersQuietly({ ...list.query, pageNo: pagesLoaded + 1, pageSize: orderPageSize }).catch(() => undefined);
    loading.value = false;
    if (!reply?.success) return reply?.message || '加载失败';
    const records = recordsOf(reply.result);
    if (records.length === 0) return atLast;
    pagesLoaded++;
    total.value = (!Array.isArray(reply.result) && Number(reply.result?.total)) || total.value;
    // New orders shift the pages of the server: some of these may be known.
    orders.value = [...orders.value, ...records.filter((record) => !orders.value.some((order) => isSame(order, record)))];
    return undefined;
  }

  function refuse(text: string): false {
    toast(text);
    return false;
  }

  return {
    order: computed(() => orders.value[index.value] ?? start),
    index,
    total,
    loading,
    atStart: computed(() => index.value <= 0),
    atEnd: computed(() => index.value >= total.value - 1),
    /** False when there is no such order, after telling so. */
    async step(by: 1 | -1): Promise<boolean> {
      if (loading.value) return false;
      const next = index.value + by;
      if (next < 0) return refuse('已经是第一单了');
      if (next >= total.value) return refuse(atLast);
      while (next >= orders.value.length) {
        const refusal = await loadPage();
        if (refusal) return refuse(refusal);
      }
      index.value = next;
      return true;
    },
  };
}

export type OrderWalk = ReturnType<typeof useOrderWalk>;
