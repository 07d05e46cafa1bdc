import { computed } from 'vue';
import type { SelectOption } from '@/utils/dict';

/**
 * The choice of a picker as forms keep it: ids joined with ",", names joined with "、" in the
 * same order. A name that was chosen here stays whole, whatever signs it holds.
 */
export function useChosen(
  props: { modelValue?: string | number | null; multiple?: boolean },
  names: () => string | null | undefined,
  separator: string | RegExp = '、',
) {
  const known = new Map<string, string>();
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
    remember(options: readonly SelectOption[]): void {
      for (const { value, label } of options) if (label !== value) known.set(value, label);
    },
  };
}
