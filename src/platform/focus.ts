import { onBeforeUnmount, onMounted } from 'vue';

/**
 * For a dialog: the focus goes to the given place, unless a field there has taken it already, and
 * is back where it was once the dialog has gone.
 */
export function useDialogFocus(place?: () => HTMLElement | null): void {
  const before = document.activeElement;
  onMounted(() => {
    const element = place?.();
    if (element && !element.contains(document.activeElement)) element.focus({ preventScroll: true });
  });
  // Not sooner: until then the page beneath takes no focus.
  onBeforeUnmount(() => before instanceof HTMLElement && before.focus({ preventScroll: true }));
}

/** Whether the user is writing somewhere on the screen. A ticked box keeps the focus, but takes no text. */
export const isTyping = (): boolean => Boolean(document.activeElement?.matches(':read-write, select'));

/**
 * Calls back before a character is typed outside of all fields: a field that takes the focus then
 * still gets it. Returns the way to stop.
 */
export function onStrayKey(callback: () => void): () => void {
  function listener({ key, ctrlKey, altKey, metaKey }: KeyboardEvent): void {
    // The space bar presses buttons.
    const isCharacter = key.length === 1 && key !== ' ' && !ctrlKey && !altKey && !metaKey;
    if (isCharacter && !isTyping()) callback();
  }
  document.addEventListener('keydown', listener);
  return () => document.removeEventListener('keydown', listener);
}
