/** As if it were typed: the field tells of it, and the user can take it back. */
const insert = (text: string): void => void document.execCommand('insertText', false, text);

/** Between a number that stands there and one that comes beside it. */
const joint = (neighbour: string): string => (/[^\s,，]/.test(neighbour) ? ',' : '');

/**
 * For the `beforeinput` of a one-line field for numbers: copied from a sheet they come in lines, which a browser would
 * join to one number with blanks. A field for a single one takes the first with a digit: a heading may stand above.
 * Phone keyboards insert what was copied without a `paste`.
 */
export function partLines(event: Event, { single = false } = {}): void {
  const { data, target } = event as InputEvent;
  const lines = data?.trim() ?? '';
  if (!event.cancelable || !/[\r\n]/.test(lines)) return;
  event.preventDefault();
  const { value, selectionStart, selectionEnd } = target as HTMLInputElement;
  const numbers = lines.split(/\s*[\r\n]\s*/);
  const first = numbers.find((line) => /\d/.test(line)) ?? numbers[0]!;
  const text = single ? first : joint(value.charAt(selectionStart! - 1)) + numbers.join() + joint(value.charAt(selectionEnd!));
  insert(text);
}

/**
 * For the `beforeinput` of a password field: a copied password is whole, and behind dots nobody would see it joined to
 * what stood there. It comes in one piece, with a `paste` or without.
 */
export function replaceByCopied(event: InputEvent): void {
  const { data, target } = event;
  const field = target as HTMLInputElement;
  // Safari asks once more for what is inserted here.
  const isReplaced = field.selectionStart === 0 && field.selectionEnd === field.value.length;
  if (!event.cancelable || !data || data.length === 1 || isReplaced) return;
  // Selecting alone comes too late in Safari, which has chosen already where the text goes.
  event.preventDefault();
  field.select();
  insert(data);
}
