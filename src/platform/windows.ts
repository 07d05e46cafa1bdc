import { shallowRef, watch, type FunctionalComponent } from 'vue';
import { onNextBack, topPage } from './pages';

/** The window that fills the screen, such as the camera's. The page beneath counts as shown. */
export const currentWindow = shallowRef<FunctionalComponent>();
let endCurrent: (() => void) | undefined;

/** Ends the open window as the user's back does. */
export const closeWindow = (): void => endCurrent?.();

/** `closed` is called when the window ends by the user's back, a change of pages or another window, not by the returned function. */
export function openWindow(view: FunctionalComponent, closed: () => void): () => void {
  closeWindow();
  const stops = [onNextBack(end), watch(topPage, end, { flush: 'sync' })];
  currentWindow.value = view;
  endCurrent = end;

  function close(): void {
    if (currentWindow.value !== view) return;
    currentWindow.value = undefined;
    endCurrent = undefined;
    for (const stop of stops) stop();
  }
  function end(): void {
    close();
    closed();
  }
  return close;
}
