import { shallowReactive } from 'vue';
import { useLatest } from '@/composables/useLatest';
import type { ResponseEnvelope } from '@/utils/request';

/**
 * One kind of figures: the newest request counts, and a failed one leaves what is shown, unless
 * that answers another question.
 */
export function useStatistics<Result>(fetch: () => Promise<ResponseEnvelope<Result>>): Statistics<Result> {
  const latest = useLatest();
  /** The figures on show are those of a former question. */
  let answered = true;
  const state = shallowReactive<Statistics<Result>>({
    figures: undefined,
    updated: undefined,
    loading: false,
    failed: false,
    async load({ newQuestion = false } = {}) {
      if (newQuestion) answered = false;
      const isLatest = latest.begin();
      state.loading = true;
      const reply = await fetch().catch(() => undefined);
      if (!isLatest()) return;
      state.loading = false;
      state.failed = !reply?.success || typeof reply.result !== 'object' || !reply.result;
      if (state.failed && !answered) state.figures = undefined;
      if (state.failed) return;
      answered = true;
      state.figures = reply!.result;
      state.updated = new Date();
    },
    async retry() {
      if (!state.loading) await state.load();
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
  load: (options?: { newQuestion?: boolean }) => Promise<void>;
  /** For buttons: a tap while a request runs sends no other. */
  retry: () => Promise<void>;
}
