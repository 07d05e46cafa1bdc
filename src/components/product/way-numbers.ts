/**
 * A number says what the refund way makes of it: 0.9 is a discount, or 90 cents. Under a way that calls it something else
 * it goes, and the way put back brings it back, as long as its form is open.
 */
import { ref } from 'vue';
import type { WayCode } from '@/api/order-refund';
import { refundWayWord } from '@/api/product-rules';
import { followSource } from '@/utils/follow-source';
import { asText } from '@/utils/records';

/** Where a number stands. */
export type Place = readonly [record: object, field: string];

export function keepWayNumbers() {
  /** What there were numbers for. */
  const words = new Set<string>();
  /** What the user has to fill in anew, as `WayNote` tells: "折扣". */
  const gone = ref('');

  function move(places: readonly Place[], from: WayCode, to: WayCode): void {
    const [before, now] = [refundWayWord(from), refundWayWord(to)];
    if (before === now) return;
    const isFilled = () => places.some(([record, field]) => asText((record as Record<string, unknown>)[field]) !== '');
    if (isFilled()) words.add(before);
    for (const [record, field] of places) followSource(record, field as never, before, now, '');
    gone.value = isFilled() ? '' : [...words].filter((word) => word !== now).join('、');
  }

  return { gone, move };
}
