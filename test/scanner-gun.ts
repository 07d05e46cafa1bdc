/** A scanner gun, played key by key. */
import { userEvent } from 'vitest/browser';

export const pause = (milliseconds: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Types as `userEvent.keyboard` does, with a pause in milliseconds after each key. */
export async function typeAsGun(keys: string, pace = 0): Promise<void> {
  if (!pace) return userEvent.keyboard(keys);
  for (const key of keys.match(/\{\w+\}|./g)!) {
    await userEvent.keyboard(key);
    await pause(pace);
  }
}
