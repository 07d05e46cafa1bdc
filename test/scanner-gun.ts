/** A scanner gun, played key by key. */
import { vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const split = (keys: string) => keys.match(/\{\w+\}|./g)!;

/** Types as `userEvent.keyboard` does; a code comes whole, however busy the machine is. */
export const typeAsGun = async (keys: string): Promise<void> => typedAt(performance.now(), keys);

/** Keys that the page gets to later than they were typed; `time` as in `performance.now()`. */
export function typedAt(time: number, keys: string): void {
  for (const key of split(keys)) {
    const event = new KeyboardEvent('keydown', { key: key.replace(/[{}]/g, ''), bubbles: true, cancelable: true });
    Object.defineProperty(event, 'timeStamp', { value: time });
    document.activeElement!.dispatchEvent(event);
  }
}

/** Real keys, which also press buttons. The result types on, each key so many milliseconds after the one before, however long it takes. */
export function keyboard(): (keys: string, pace: number) => Promise<void> {
  let time = performance.now();
  vi.spyOn(Event.prototype, 'timeStamp', 'get').mockImplementation(() => time);
  return async (keys, pace) => {
    for (const key of split(keys)) {
      time += pace;
      await userEvent.keyboard(key);
    }
  };
}

/** The field that has the focus gets the text; anywhere else it is lost. */
const insert = (text: string): void => void document.execCommand('insertText', false, text);

/** A key and what it writes, unless the page takes it. An input method doesn't say which key it was. */
function strike(letter: string, key = letter): void {
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
  if (document.activeElement!.dispatchEvent(event)) insert(letter);
}

const writers: Readonly<Record<string, (code: string) => void>> = {
  'one text': insert,
  letters: (code) => [...code].forEach(insert),
  'letters of an input method': (code) => [...code].forEach((letter) => strike(letter, 'Unidentified')),
  // The last: for a second, an Enter would end its code.
  keys: (code) => [...code].forEach((letter) => strike(letter)),
};

/** The ways in which scan heads write their codes: the name of each, and what writes a code. */
export const scanHeads = Object.entries(writers).flatMap(([name, write]): [string, (code: string) => Promise<void>][] => [
  [
    `${name}, with Enter`,
    async (code) => {
      write(code);
      // A real one, which also presses buttons.
      await userEvent.keyboard('{Enter}');
    },
  ],
  [`${name}, without Enter`, async (code) => write(code)],
]);
