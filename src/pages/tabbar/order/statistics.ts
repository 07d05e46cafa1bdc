import { ref, shallowRef } from 'vue';
import { sumOrders, type OrderQuery, type OrderStatistics } from '@/api/order';
import { useLatest } from '@/composables/useLatest';

/** The sums of the list's query. Until those of a new query have come there are none: old sums never stand under new filters. */
export function useOrderStatistics(query: () => OrderQuery) {
  const sums = shallowRef<Partial<OrderStatistics>>({});
  const loading = ref(false);
  const latest = useLatest();
  let summed = '';

  async function load(): Promise<void> {
    const isLatest = latest.begin();
    const asked = query();
    loading.value = true;
    const reply = await sumOrders(asked).catch(() => undefined);
    if (!isLatest()) return;
    loading.value = false;
    const same = summed === JSON.stringify(asked);
    if (!reply?.success || !reply.result) {
      if (!same) sums.value = {};
      return;
    }
    sums.value = { ...(same && sums.value), ...reply.result };
    summed = JSON.stringify(asked);
  }

  return { sums, loading, load };
}
