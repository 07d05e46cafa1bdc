import { onBeforeUnmount, onMounted } from 'vue';

/**
 * To where it was: also the caret, or what was typed there by half would be replaced. But what a field has filled in
 * since is, as after any other visit.
 */
function giveFocusBack(element: HTMLElement, text: unknown): void {
  const { selectionStart = null, selectionEnd, value } = element as Partial<HTMLInputElement>;
  element.focus({ preventScroll: true });
  if (selectionStart !== null && value === text) (element as HTMLInputElement).setSelectionRange(selectionStart, selectionEnd!);
}

/**
 * For a dialog: the focus goes to the given place, unless a field there has taken it already, and
 * is back where it was once the dialog has gone.
 */
export function useDialogFocus(place?: () => HTMLElement | null): void {
  const before = document.activeElement;
  const text = (before as Partial<HTMLInputElement> | null)?.value;
  onMounted(() => {
    const element = place?.();
    if (element && !element.contains(document.activeElement)) element.focus({ preventScroll: true });
  });
  // Not sooner: until then the page beneath takes no focus.
  onBeforeUnmount(() => before instanceof HTMLElement && giveFocusBack(before, text));
}

const hasFocus = (selector: string): boolean => Boolean(document.activeElement?.matches(selector));
/** A ticked box keeps the focus, but takes no text; nobody writes where no keyboard comes up. */
const writable = ':read-write:not([inputmode="none"])';

/** Whether the user is writing somewhere on the screen. */
export const isTyping = (): boolean => hasFocus(writable);
/** Whether the user would miss the focus: also an open list of options closes without it. */
export const isFocusInUse = (): boolean => hasFocus(`${writable}, select`);

/** A dialog has the focus as long as it is open. */
export const isInDialog = (): boolean => Boolean(document.activeElement?.closest('[aria-modal]'));

/** False when the element can't have the focus, as beneath a dialog. */
export function takeFocus(element: HTMLElement): boolean {
  element.focus({ preventScroll: true });
  return document.activeElement === element;
}
