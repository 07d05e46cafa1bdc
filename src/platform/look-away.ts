/**
 * A text field isn't left while its user looks something up in another app: they come back and type on. Browsers tell it
 * so all the same, and that its text has changed. Here that waits until the field is really left. Only text fields: a
 * phone's own pickers for dates and options may take the focus from the window.
 */

/** What the field hears in place of `focus` when its user is back. */
export const comeBack = 'comeback';

const isTextField = (target: EventTarget | null): boolean => ((target as Partial<HTMLInputElement>).selectionStart ?? null) !== null;

/** Returns the way to stop. */
export function followLooksAway(): () => void {
  /** From the last look away until the field is left. */
  let away: { readonly field: HTMLInputElement; readonly text: string; readonly untold: Map<string, Event> } | undefined;

  function tell(...types: string[]): void {
    const { field, untold } = away!;
    away = undefined;
    for (const type of types) if (untold.has(type)) field.dispatchEvent(untold.get(type)!);
  }

  function onLeave(event: Event): void {
    const { target, type } = event;
    if (isTextField(target) && target === document.activeElement && !document.hasFocus()) {
      event.stopImmediatePropagation();
      const field = target as HTMLInputElement;
      const untold = away?.field === field ? away.untold : new Map<string, Event>();
      away = { field, text: field.value, untold: untold.set(type, event) };
    } else if (target === away?.field) {
      // Of what was typed since the browser tells itself.
      if (type === 'change') away.untold.delete(type);
      else tell('change');
    }
  }

  function onFocus(event: Event): void {
    if (event.target === away?.field) {
      event.stopImmediatePropagation();
      away.field.dispatchEvent(new Event(comeBack));
    } else if (away && document.activeElement !== away.field) {
      // The app has moved the focus meanwhile, as for a question, which browsers don't tell.
      tell('change', 'blur', 'focusout');
    }
  }

  /** Enter ends a visit, too, but the browser has told this change already. */
  function onKeydown({ key, target }: KeyboardEvent): void {
    if (key === 'Enter' && target === away?.field && away.text === away.field.value) tell('change');
  }

  const listeners = [
    ['change', onLeave],
    ['blur', onLeave],
    ['focusout', onLeave],
    ['focus', onFocus],
    ['focusin', onFocus],
    ['keydown', onKeydown],
  ] as [string, EventListener][];
  for (const [type, listener] of listeners) window.addEventListener(type, listener, true);
  return () => {
    for (const [type, listener] of listeners) window.removeEventListener(type, listener, true);
  };
}
