import { computed, watch } from 'vue';
import type { SelectOption } from '@/utils/dict';

/** Many names at a length that leaves the rest of the form in view. */
export const someNames = (names: readonly string[]): string =>
  names.slice(0, 2).join('、') + (names.length > 2 ? ` 等${names.length}个` : '');

/**
 * The choice of a picker as forms keep it: ids joined with ",", names joined with "、" in the
 * same order. A name that was chosen here stays whole, whatever signs it holds, until the form
 * gives other names.
 */
export function useChosen(
  props: { modelValue?: string | number | null; multiple?: boolean },
  names: () => string | null | undefined,
  separator: string | RegExp = '、',
) {
  const known = new Map<string, string>();
  /** The names that the form was last told; they come back from it. */
  let told: string | undefined;
  watch(names, (given) => (given ?? '') !== told && known.clear(), { flush: 'sync' });

  const chosen = computed(() => {
    const ids = String(props.modelValue ?? '').split(',');
    const texts = props.multiple ? (names() ?? '').split(separator) : [names() ?? ''];
    return ids
      .map((id) => id.trim())
      .filter(Boolean)
      .map((value, index): SelectOption => ({ value, label: known.get(value) || (texts[index] ?? '').trim() }));
  });
  return {
    chosen,
    /** Call it before the form hears of the choice. */
    remember(options: readonly SelectOption[], names: string): void {
      told = names;
      for (const { value, label } of options) if (label !== value) known.set(value, label);
    },
  };
}
