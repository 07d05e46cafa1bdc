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
