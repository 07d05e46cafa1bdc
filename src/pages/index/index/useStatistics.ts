import { shallowReactive } from 'vue';
import { useLatest } from '@/composables/useLatest';
import type { ResponseEnvelope } from '@/utils/request';

/** One kind of figures: the newest request counts, and a failed one leaves what is shown. */
export function useStatistics<Result>(fetch: () => Promise<ResponseEnvelope<Result>>): Statistics<Result> {
  const latest = useLatest();
  const state = shallowReactive<Statistics<Result>>({
    figures: undefined,
    updated: undefined,
    loading: false,
    failed: false,
    async load() {
      const isLatest = latest.begin();
      state.loading = true;
      const reply = await fetch().catch(() => undefined);
      if (!isLatest()) return;
      state.loading = false;
      state.failed = !reply?.success || !reply.result;
      if (state.failed) return;
      state.figures = reply!.result;
      state.updated = new Date();
    },
  });
  return state;
}

export interface Statistics<Result> {
  /** Those of the last good reply. */
  figures: Result | undefined;
  updated: Date | undefined;
  loading: boolean;
  /** The newest request brought nothing: the figures are older than they look. */
  failed: boolean;
  load: () => Promise<void>;
}
