import { computed, onMounted, ref, type ShallowRef } from 'vue';

/** In steps, so that not every pixel draws anew. */
const step = 12;
/** What fits on a phone, and a step or more on either side. */
const mostDrawn = 4 * step;

/**
 * Of a thousand rows or years of days, all of one size, only those near the view are drawn. Their
 * owner leaves room for the others, before `from` and after `to`, and calls `follow` when it is scrolled.
 */
export function useInView(
  area: Readonly<ShallowRef<HTMLElement | null>>,
  axis: 'x' | 'y',
  count: () => number,
  { atEnd = false } = {},
) {
  const [offset, length] = axis === 'x' ? (['scrollLeft', 'scrollWidth'] as const) : (['scrollTop', 'scrollHeight'] as const);
  const start = ref(atEnd ? Infinity : 0);
  const from = computed(() => Math.max(0, Math.min(start.value, count() - mostDrawn)));
  const to = computed(() => Math.min(count(), from.value + mostDrawn));

  function follow(): void {
    // It may still scroll while its page goes.
    if (!area.value) return;
    const { [offset]: hidden, [length]: whole } = area.value;
    const first = (hidden / whole) * count();
    start.value = (Math.floor(first / step) - 1) * step;
  }

  if (atEnd) {
    onMounted(() => {
      area.value![offset] = area.value![length];
      follow();
    });
  }

  return { from, to, follow };
}
