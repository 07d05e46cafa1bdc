/** A scanner gun, played key by key. */
import { userEvent } from 'vitest/browser';

export const pause = (milliseconds: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Types as `userEvent.keyboard` does, with a pause in milliseconds after each key; without one a code comes whole, however busy the machine is. */
export async function typeAsGun(keys: string, pace = 0): Promise<void> {
  if (!pace) return typedAt(performance.now(), keys);
  for (const key of keys.match(/\{\w+\}|./g)!) {
    await userEvent.keyboard(key);
    await pause(pace);
  }
}

/** Keys that the page gets to later than they were typed; `time` as in `performance.now()`. */
export function typedAt(time: number, keys: string): void {
  for (const key of keys.match(/\{\w+\}|./g)!) {
    const event = new KeyboardEvent('keydown', { key: key.replace(/[{}]/g, ''), bubbles: true, cancelable: true });
    Object.defineProperty(event, 'timeStamp', { value: time });
    document.activeElement!.dispatchEvent(event);
  }
}
