/**
 * Ties the page stack to the browser's history, so that the browser's back key is a phone's.
 * Below the entry that is open lies at least one for each time the user can go back, leaving
 * the app included. The entries only count; what going back means, the page stack decides.
 * None is put back after a press, unless the page keeps itself: browsers skip entries that were
 * added since the last touch, so the next press would leave the app.
 */
import { watch } from 'vue';
import { addressOf, openFirstPage, pageStack, pressBack, topPage } from './pages';
import { nativeShell } from './shell';

interface EntryState {
  entriesBelow: number;
  /** How many in a row taps and keys have added, this one included. */
  byUser: number;
  /** Addresses of the pages beneath the one that the entry names, for a reload. */
  beneath: readonly string[];
}
const spareEntries = 4;
/** All browsers with its engine. Others load the app anew for each entry of a tab that they have brought back. */
const isSafari = (): boolean => navigator.vendor.startsWith('Apple');
/** Nothing in an entry that isn't ours. */
const stored = (): Partial<EntryState> => (history.state as EntryState | null) ?? {};
const hash = (): string => `#${addressOf(topPage.value!)}`;

/** Opens the page that the address behind "#" names; after a reload over the same pages as before. */
export const openPagesOfAddress = (): void => openFirstPage(location.hash.slice(1), stored().beneath);

/** Starts with the address that is open, follows the stack from then on. Returns the way to stop. */
export function connectHistory(): () => void {
  let entriesBelow = stored().entriesBelow ?? 0;

  const state = (byUser = 0): EntryState => ({ entriesBelow, byUser, beneath: pageStack().slice(0, -1).map(addressOf) });

  function add(byUser?: number): void {
    entriesBelow++;
    history.pushState(state(byUser), '', hash());
  }

  function follow(): void {
    history.replaceState(state(stored().byUser), '', hash());
    while (entriesBelow < pageStack().length) add();
  }

  /**
   * Safari's back leaves the app from an entry that no tap or key has added. So these add what is missing of
   * one for each page, and some for what lies open over them and for presses that a page holds back.
   */
  function onInput(): void {
    for (let byUser = stored().byUser ?? 0; byUser < pageStack().length + spareEntries; ) add(++byUser);
  }

  function onPopState(): void {
    const before = entriesBelow;
    const { entriesBelow: arrived } = stored();
    entriesBelow = arrived ?? before + 1;
    // Someone edited the address by hand.
    if (arrived === undefined) openPagesOfAddress();
    if (entriesBelow < before && pressBack() === 'last') leaveApp();
    else follow();
  }

  function leaveApp(): void {
    const shell = nativeShell();
    if (shell?.exitApp) shell.exitApp();
    // First to the lowest of our entries, from there out.
    else history.go(-entriesBelow || -1);
  }

  /** Where nothing lies before the app, leaving has no effect; the next touch means that the user stays. */
  function onTouch(): void {
    if (entriesBelow < pageStack().length) follow();
  }

  const stop = watch(
    [topPage, () => topPage.value?.title],
    ([page]) => {
      document.title = page?.title ? `${page.title} - Velquo报单` : 'Velquo报单';
      follow();
    },
    { flush: 'sync', immediate: true },
  );
  window.addEventListener('popstate', onPopState);
  window.addEventListener('pointerdown', onTouch, { capture: true, passive: true });
  // A finger that comes down may go on to scroll, which Safari doesn't count.
  const inputs = isSafari() ? ['click', 'keydown'] : [];
  for (const type of inputs) window.addEventListener(type, onInput, true);
  return () => {
    stop();
    window.removeEventListener('popstate', onPopState);
    window.removeEventListener('pointerdown', onTouch, { capture: true });
    for (const type of inputs) window.removeEventListener(type, onInput, true);
  };
}
