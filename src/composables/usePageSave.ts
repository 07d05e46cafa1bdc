import { computed, ref } from 'vue';
import { onShow } from '@/platform/pages';
import { useAction, type ActionOptions } from './useAction';
import { useBackWhileSaving } from './useBackWhileSaving';
import { useLeave } from './useLeave';

interface PageSave<Result> extends ActionOptions<[], Result> {
  /** Opened where there is nothing to go back to. */
  readonly otherwise: string;
  /** Milliseconds in which the user reads that it is saved. */
  readonly delay?: number;
}

/**
 * The save of a page that goes once it is done. It stays busy until then: a second tap would store a second record.
 * Pictures are uploaded within `duringUpload`, so that the user can give them up.
 */
export function usePageSave<Result = unknown>({ otherwise, delay = 1000, ...options }: PageSave<Result>) {
  const leave = useLeave(otherwise);
  const saved = ref(false);
  // The page had been covered when it was to go.
  onShow(() => saved.value && leave());

  const { busy, run } = useAction<[], Result>({
    ...options,
    async after(reply) {
      saved.value = true;
      await options.after?.(reply);
      leave(delay);
    },
  });

  return {
    saving: computed(() => busy.value || saved.value),
    save: run,
    leave,
    duringUpload: useBackWhileSaving(() => busy.value),
  };
}
