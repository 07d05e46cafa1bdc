import { computed, ref } from 'vue';
import { inBackground, type ResponseEnvelope } from '@/utils/request';
import { useLatest } from './useLatest';

/**
 * Loads what a dialog edits. Until it has come, and after a failure, there is nothing to edit
 * and nothing may be saved over it. It tells its state where the data will stand and covers nothing.
 */
export function useLoad<Result>(
  fetch: () => Promise<ResponseEnvelope<Result>>,
  take: (result: Result | undefined) => void,
) {
  const state = ref<'loading' | 'failed' | 'done'>('loading');
  /** Why the server refused, where it says so. */
  const reason = ref('');
  const latest = useLatest();

  async function load(): Promise<void> {
    const isLatest = latest.begin();
    state.value = 'loading';
    reason.value = '';
    let done = false;
    try {
      const reply = await inBackground(fetch);
      if (!isLatest()) return;
      // What can't be taken has not come.
      if (reply.success) take(reply.result);
      else reason.value = reply.message ?? '';
      done = reply.success;
    } catch {
      if (!isLatest()) return;
    }
    state.value = done ? 'done' : 'failed';
  }
  void load();

  return { load, state, reason, done: computed(() => state.value === 'done') };
}
