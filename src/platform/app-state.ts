import { coverPages } from './pages';

/** Begins from scratch at the address that is open. */
export const restartApp = (): void => location.reload();

/** Hides the page on top while the app is in the background. Returns the way to stop. */
export function followVisibility(): () => void {
  let uncover: (() => void) | undefined;
  function follow(): void {
    if (document.visibilityState === 'hidden') uncover ??= coverPages();
    else {
      uncover?.();
      uncover = undefined;
    }
  }
  follow();
  document.addEventListener('visibilitychange', follow);
  return () => {
    document.removeEventListener('visibilitychange', follow);
    uncover?.();
  };
}

/** Calls back when the phone is online again, or back in the user's hand. Returns the way to stop. */
export function onReturn(callback: () => void): () => void {
  const follow = () => document.visibilityState === 'visible' && callback();
  window.addEventListener('online', callback);
  document.addEventListener('visibilitychange', follow);
  return () => {
    window.removeEventListener('online', callback);
    document.removeEventListener('visibilitychange', follow);
  };
}

/**
 * Runs a system screen (chooser, preview, viewer): the page is hidden once and shown once, whatever its outcome.
 * A screen that we draw ourselves says how the back key closes it.
 */
export async function withSystemScreen<T>(run: () => Promise<T>, close?: () => void): Promise<T> {
  const uncover = coverPages(close, { systemScreen: true });
  try {
    return await run();
  } finally {
    uncover();
  }
}
