import { computed, type Ref } from 'vue';
import type { SelectOption } from '@/utils/dict';
import { filterByKeywords } from '@/utils/keywords';

/** Options narrowed by the typed words, and no more of them than a phone draws at once. */
export function useLocalOptions<Item extends SelectOption>(
  options: () => readonly Item[],
  keyword: Ref<string>,
  limit: () => number = () => 200,
  fields: () => readonly string[] | undefined = () => undefined,
) {
  const found = computed(() => filterByKeywords(options(), keyword.value, fields()));
  return {
    shown: computed(() => (found.value.length > limit() ? found.value.slice(0, limit()) : found.value)),
    limitTip: computed(() =>
      found.value.length > limit() ? `仅显示前 ${limit()} 条，输入关键词可精确查找` : '',
    ),
  };
}
