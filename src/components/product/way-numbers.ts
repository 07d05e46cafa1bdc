/**
 * A number says what the refund way makes of it: 0.9 is a discount, or 90 cents. Under a way that takes it for something
 * else it goes, and the way put back brings it back, as long as its form is open.
 */
import { ref } from 'vue';
import { refundUnit, type WayCode } from '@/api/order-refund';
import type { Question } from '@/platform/notices';
import { followSource } from '@/utils/follow-source';
import { asText } from '@/utils/records';

/** Where a number stands. */
export type Place = readonly [record: object, field: string];

export function keepWayNumbers() {
  let hadNumbers = false;
  /** There are none for the way that was chosen last, as `WayNote` tells. */
  const gone = ref(false);

  function move(places: readonly Place[], from: WayCode, to: WayCode): void {
    const [before, now] = [refundUnit(from), refundUnit(to)];
    if (before === now) return;
    const isFilled = () => places.some(([record, field]) => asText((record as Record<string, unknown>)[field]) !== '');
    hadNumbers ||= isFilled();
    for (const [record, field] of places) followSource(record, field as never, before, now, '');
    gone.value = hadNumbers && !isFilled();
  }

  /** For a save that leaves the main one empty: with a template, or on a small screen, they go out of sight. */
  const question = (label: string, number: string): Question | undefined =>
    gone.value && number.trim() === '' ? { title: '确认保存', content: `计算方式已改，${label}还没有填写。确认继续保存吗？` } : undefined;

  return { gone, move, question };
}
