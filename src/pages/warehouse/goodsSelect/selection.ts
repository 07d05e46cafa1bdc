/** The goods that the coming parcels bring. Every change is stored at once: the page for single parcels reads it. */
import { computed, shallowRef } from 'vue';
import { getGoodsLibraryDetail, isScheme, type GoodsLibraryItem } from '@/api/goods-library';
import { persistGoodsSelection, preselect, preselectedComponents, type PreselectedComponent, type PreselectedGoods } from '@/api/preselected-goods';
import { completeScheme } from '@/api/scheme-lines';
import type { Id } from '@/api/values';

/** The composition of a scheme; empty when there is none, or none came. */
export async function fetchComponents(id: Id): Promise<PreselectedComponent[]> {
  const reply = await getGoodsLibraryDetail(id, { loading: false, silentError: true }).catch(() => undefined);
  return reply?.success ? preselectedComponents(reply.result?.schemeItems) : [];
}

const lacksComponents = (goods: PreselectedGoods): boolean => isScheme(goods) && goods.schemeItems.length === 0;

export function createGoodsSelection(groupId: Id) {
  const goods = shallowRef<readonly PreselectedGoods[]>([]);
  const ids = computed(() => new Set(goods.value.map(({ id }) => String(id))));
  const has = (id: Id): boolean => ids.value.has(String(id));

  function set(next: readonly PreselectedGoods[]): void {
    goods.value = next;
    persistGoodsSelection(groupId, next);
  }

  function change(id: Id, values: Partial<PreselectedGoods>): void {
    set(goods.value.map((one) => (String(one.id) === String(id) ? { ...one, ...values } : one)));
  }

  return {
    goods,
    has,
    set,
    change,
    toggle(item: GoodsLibraryItem): void {
      set(has(item.id) ? goods.value.filter(({ id }) => String(id) !== String(item.id)) : [...goods.value, preselect(item)]);
    },
    /** Fetches what is missing. False when a scheme has no composition even then. */
    async complete(): Promise<boolean> {
      await Promise.all(
        goods.value.filter(lacksComponents).map(async (scheme) => {
          const complete = await completeScheme(scheme).catch(() => undefined);
          if (complete) change(scheme.id, { schemeItems: complete.schemeItems });
        }),
      );
      return !goods.value.some(lacksComponents);
    },
  };
}
