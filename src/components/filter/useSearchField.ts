import { ref, watch } from 'vue';
import type { Filter } from './useFilter';

/**
 * A search box that stands for one field of the filter: what is typed counts once it is searched for, and the box
 * follows when the field changes in the drawer or with its chip.
 *
 *   const searchText = useSearchField(filter, 'trafficNo');
 *   function search() { searchText.apply(); return list.reload(); }
 */
export function useSearchField(filter: Filter, key: string) {
  const text = ref(String(filter.values[key] ?? ''));
  watch(
    () => filter.values[key],
    (value) => (text.value = String(value ?? '')),
    { flush: 'sync' },
  );
  return { text, apply: () => void (filter.values[key] = text.value.trim()) };
}
