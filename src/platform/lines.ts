/** Between a number that stands there and one that comes beside it. */
const joint = (neighbour: string): string => (/[^\s,，]/.test(neighbour) ? ',' : '');

/**
 * For the `beforeinput` of a one-line field that may hold several numbers: copied from a sheet they come in lines, which a
 * browser would join to one number with blanks. Phone keyboards insert what was copied without a `paste`.
 */
export function partLines(event: Event): void {
  const { data, target } = event as InputEvent;
  const lines = data?.trim() ?? '';
  if (!event.cancelable || !/[\r\n]/.test(lines)) return;
  event.preventDefault();
  const { value, selectionStart, selectionEnd } = target as HTMLInputElement;
  const text = joint(value.charAt(selectionStart! - 1)) + lines.replace(/\s*[\r\n]\s*/g, ',') + joint(value.charAt(selectionEnd!));
  // As if it were typed: the field tells of it, and the user can take it back.
  document.execCommand('insertText', false, text);
}
