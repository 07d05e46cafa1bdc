import { getCurrentScope, onScopeDispose } from 'vue';

/**
 * Numbers requests, so that an overtaken or abandoned reply changes nothing:
 *
 *   const isLatest = latest.begin();
 *   const reply = await …;
 *   if (!isLatest()) return;
 */
export function useLatest() {
  let newest = 0;
  const cancel = () => void newest++;
  if (getCurrentScope()) onScopeDispose(cancel);
  return {
    begin(): () => boolean {
      const own = ++newest;
      return () => own === newest;
    },
    /** Whatever is on its way no longer counts. */
    cancel,
  };
}
