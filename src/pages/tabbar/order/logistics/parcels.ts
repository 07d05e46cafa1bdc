/** The waybills of the order that is on the screen and, where the warehouse takes in goods of the library, the sets that they make up. */
import { computed, ref, shallowRef } from 'vue';
import { mergeTrafficDetails, type KitMatchSummary, type TrafficMatchDetail } from '@/api/kit-match';
import type { Order } from '@/api/order';
import { getTrafficDetail, listOrderWaybills, type OrderTrafficNo } from '@/api/order-waybills';
import { useLatest } from '@/composables/useLatest';
import { toast } from '@/platform/notices';
import { mapRecords, recordsOf } from '@/utils/records';

export function useParcels(goodsLibraryMode: () => Promise<boolean>) {
  const rows = shallowRef<readonly OrderTrafficNo[]>([]);
  const summary = shallowRef<KitMatchSummary>();
  const state = ref<'loading' | 'failed' | 'done'>('loading');
  /** Whether there are sets to tell of. */
  const hasKits = ref(false);
  const latest = useLatest();

  async function load({ id }: Order): Promise<void> {
    const isLatest = latest.begin();
    state.value = 'loading';
    const [reply, withKits] = await Promise.all([mapRecords(listOrderWaybills(id), (row) => row).catch(() => undefined), goodsLibraryMode()]);
    if (!isLatest()) return;
    hasKits.value = withKits;
    if (!reply?.success) {
      state.value = 'failed';
      return toast(reply ? reply.message || '获取物流单失败' : '请求失败');
    }
    rows.value = recordsOf(reply.result);
    const details = withKits ? await Promise.all(rows.value.map((row) => detailOf(row, id))) : [];
    if (!isLatest()) return;
    summary.value = mergeTrafficDetails(details.filter((detail) => detail !== undefined));
    state.value = 'done';
  }

  return {
    rows,
    summary,
    hasKits,
    failed: computed(() => state.value === 'failed'),
    loading: computed(() => state.value === 'loading'),
    load,
    /** Another order: nothing of the last one stays. */
    show(order: Order): void {
      rows.value = [];
      summary.value = undefined;
      void load(order);
    },
    patch(id: OrderTrafficNo['id'], trafficStatus: OrderTrafficNo['trafficStatus']): void {
      rows.value = rows.value.map((row) => (row.id === id ? { ...row, trafficStatus } : row));
    },
  };
}

/** One that doesn't come leaves its parcel out. */
async function detailOf({ trafficOrderNo }: OrderTrafficNo, orderId: Order['id']): Promise<TrafficMatchDetail | undefined> {
  if (!trafficOrderNo) return undefined;
  const reply = await getTrafficDetail(trafficOrderNo, orderId).catch(() => undefined);
  return reply?.success ? (reply.result ?? {}) : undefined;
}
