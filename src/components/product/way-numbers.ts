/**
 * A number says what the refund way makes of it: 0.9 is a discount, or 90 cents. Under a way that calls it something else
 * it goes, and the way put back brings it back, as long as its form is open.
 */
import { ref, type Ref } from 'vue';
import type { WayCode } from '@/api/order-refund';
import { refundWayWord } from '@/api/product-rules';
import { asText } from '@/utils/records';

/** A number by a name of its own, and where it stands. */
export type Place = readonly [name: string, record: object, field: string];

type Numbers = Map<string, unknown>;
const isFilled = (numbers: Numbers): boolean => [...numbers.values()].some((value) => asText(value) !== '');

export interface WayNumbers {
  /** What the user has to fill in anew, as `WayNote` tells: "折扣". */
  readonly gone: Ref<string>;
  readonly move: (places: readonly Place[], from: WayCode, to: WayCode) => void;
}

export function keepWayNumbers(): WayNumbers {
  const kept = new Map<string, Numbers>();
  const gone = ref('');

  function numbersOf(word: string): Numbers {
    const numbers = kept.get(word) ?? new Map<string, unknown>();
    kept.set(word, numbers);
    return numbers;
  }

  function move(places: readonly Place[], from: WayCode, to: WayCode): void {
    const [before, now] = [refundWayWord(from), refundWayWord(to)];
    if (before === now) return;
    const [left, entered] = [numbersOf(before), numbersOf(now)];
    for (const [name, record, field] of places as [string, Record<string, unknown>, string][]) {
      left.set(name, record[field]);
      record[field] = entered.has(name) ? entered.get(name) : '';
    }
    const missed = [...kept.keys()].filter((word) => word !== now && isFilled(kept.get(word)!));
    gone.value = isFilled(entered) ? '' : missed.join('、');
  }

  return { gone, move };
}
