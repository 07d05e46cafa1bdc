/**
 * Ties the page stack to the browser's history. The history always holds two entries of ours:
 * one below and the page on top. Going back lands on the lower one, which asks the page stack
 * as a phone's back key does and then puts the upper one back.
 */
import { watch } from 'vue';
import { addressOf, openFirstPage, pressBack, topPage } from './pages';
import { nativeShell } from './shell';

type Entry = 'below' | 'top';
const entry = (): Entry | undefined => (history.state as { velquo?: Entry } | null)?.velquo;
const hash = (): string => `#${topPage.value ? addressOf(topPage.value) : '/'}`;

/** The address behind "#" that the app was opened with. */
export const openedAddress = (): string => location.hash.slice(1);

function putTopEntry(): void {
  if (entry() === 'top') return;
  if (entry() !== 'below') history.replaceState({ velquo: 'below' }, '', hash());
  history.pushState({ velquo: 'top' }, '', hash());
}

function leaveApp(): void {
  const shell = nativeShell();
  if (shell?.exitApp) shell.exitApp();
  else history.back();
}

/** Starts with the address that is open, follows the stack from then on. Returns the way to stop. */
export function connectHistory(): () => void {
  function onPopState(): void {
    if (entry() === 'below') {
      if (pressBack() === 'last') leaveApp();
      else putTopEntry();
    } else if (entry() === undefined) {
      // Someone edited the address by hand.
      openFirstPage(openedAddress());
      putTopEntry();
    }
  }

  putTopEntry();
  const stop = watch([topPage, () => topPage.value?.title], ([page]) => {
    if (!page) return;
    document.title = page.title ? `${page.title} - Velquo报单` : 'Velquo报单';
    history.replaceState(history.state, '', hash());
  }, { flush: 'sync', immediate: true });
  window.addEventListener('popstate', onPopState);
  // Where nothing lies before the app, leaving has no effect; the next touch means that the user stays.
  window.addEventListener('pointerdown', putTopEntry, { capture: true, passive: true });
  return () => {
    stop();
    window.removeEventListener('popstate', onPopState);
    window.removeEventListener('pointerdown', putTopEntry, { capture: true });
  };
}
