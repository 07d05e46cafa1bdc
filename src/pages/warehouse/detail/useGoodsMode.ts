import { readonly, ref } from 'vue';
import { loadDepartFeature } from '@/api/depart-feature';
import { once } from '@/utils/once';
import { succeeded } from '@/utils/request';

/**
 * Whether parcels bring goods of the library, or products. Unknown until the department's settings have come:
 * a page that writes parcels must wait for them, or it writes the wrong kind.
 *
 *   const mode = useGoodsMode();
 *   const library = await mode.ask(); // rejects when there is no answer; the next call asks again
 */
export function useGoodsMode() {
  const library = ref<boolean>();
  const ask = once(async () => (library.value = Number(succeeded(await loadDepartFeature())?.warehouseMatchRule) === 2));
  return { library: readonly(library), ask };
}
