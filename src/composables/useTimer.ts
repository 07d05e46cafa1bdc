import { onScopeDispose } from 'vue';
import { onHide, onShow } from '@/platform/pages';

/**
 * A timer that ends with the component or page that set it; each start replaces the one before.
 * While the page is covered, or the app in the background, it waits: what is due by then runs
 * as the page shows again.
 *
 *   const refresh = useTimer();
 *   refresh.every(10_000, reload);
 */
export function useTimer({ whileHidden = false } = {}) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let hidden = false;
  let due: (() => void) | undefined;

  function stop(): void {
    clearTimeout(timer);
    due = undefined;
  }

  /** Once, after so many milliseconds. */
  function after(delay: number, action: () => void): void {
    stop();
    timer = setTimeout(() => {
      if (hidden) due = action;
      else action();
    }, delay);
  }

  function every(interval: number, action: () => void): void {
    after(interval, () => {
      every(interval, action);
      action();
    });
  }

  if (!whileHidden) {
    onHide(() => (hidden = true));
    onShow(() => {
      hidden = false;
      const action = due;
      due = undefined;
      action?.();
    });
  }
  onScopeDispose(stop);

  return { after, every, stop };
}
