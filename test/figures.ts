/** Reading figures off the screen, and telling what has become of them. */
import { expect } from 'vitest';
import type { Locator } from 'vitest/browser';

type Figures = Readonly<Record<string, number>>;

/** The numbers that stand behind or before these words, as soon as they are all there. */
export async function figures(part: Locator, words: readonly string[], place: 'behind' | 'before' = 'behind'): Promise<Figures> {
  const number = '(-?[\\d,]+(?:\\.\\d+)?)';
  const read = (word: string): number => {
    const element = part.query();
    const text = element?.ariaBusy === 'true' ? '' : (element?.textContent ?? '');
    const found = new RegExp(place === 'behind' ? `${word}\\s*¥?${number}` : `${number}\\s*${word}`).exec(text);
    return Number(found?.[1]!.replaceAll(',', ''));
  };
  await expect.poll(() => words.filter((word) => Number.isNaN(read(word)))).toEqual([]);
  return Object.fromEntries(words.map((word) => [word, read(word)]));
}

/** By how much figures have moved; those that stand still are left out. */
export const changesSince = (before: Figures, now: Figures): Figures =>
  Object.fromEntries(
    Object.entries(now)
      .map(([name, value]): [string, number] => [name, Math.round((value - before[name]!) * 100) / 100])
      .filter(([, change]) => change !== 0),
  );
