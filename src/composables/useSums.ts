import { ref, shallowRef } from 'vue';
import { inBackground, type ResponseEnvelope } from '@/utils/request';
import { isSameQuery } from './usePagedList';
import { useLatest } from './useLatest';

/**
 * Sums over all that a list was asked for, loaded beside its first page. While new ones are on their way the old ones stand
 * there under a mask (`loading`); under another query they never pass for its own.
 */
export function useSums<Sums extends object, Query extends object>(
  fetch: (query: Query) => Promise<ResponseEnvelope<Sums>>,
  /** Called when they don't come, with the server's reason where it gives one. */
  failed?: (text: string | undefined) => void,
) {
  const sums = shallowRef<Partial<Sums>>();
  const loading = ref(false);
  const latest = useLatest();
  let asked: Query | undefined;
  let summed: Query | undefined;

  async function load(query: Query): Promise<void> {
    const isLatest = latest.begin();
    asked = query;
    loading.value = true;
    const reply = await inBackground(() => fetch(query)).catch(() => undefined);
    if (!isLatest()) return;
    loading.value = false;
    const isSame = isSameQuery(summed, query);
    if (reply?.success && reply.result) {
      sums.value = { ...(isSame && sums.value), ...reply.result };
      summed = query;
    } else {
      if (!isSame) sums.value = undefined;
      failed?.(reply?.message);
    }
  }

  return {
    sums,
    loading,
    load,
    /** After a change of rows. */
    reload: async (): Promise<void> => (asked ? load(asked) : undefined),
  };
}
