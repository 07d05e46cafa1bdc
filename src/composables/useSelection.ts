import { computed, ref, shallowRef, type Ref } from 'vue';

type Id = string | number;

/**
 * Ticked rows of a list. Ids are compared as texts and travel as they came. While the whole page
 * is selected, rows that load later belong to it too, until one box is ticked by hand.
 */
export function useSelection(rows: Readonly<Ref<readonly { id: Id }[]>>) {
  const ticked = shallowRef<readonly Id[]>([]);
  const wholePage = ref(false);
  const idsOfRows = () => rows.value.map((row) => row.id);
  const ids = computed<readonly Id[]>(() => (wholePage.value ? idsOfRows() : ticked.value));
  const texts = computed(() => new Set(ids.value.map(String)));

  function clear(): void {
    ticked.value = [];
    wholePage.value = false;
  }

  return {
    ids,
    wholePage: computed(() => wholePage.value),
    active: computed(() => wholePage.value || ticked.value.length > 0),
    has: (id: Id): boolean => texts.value.has(String(id)),
    toggle(id: Id): void {
      const others = ticked.value.filter((other) => String(other) !== String(id));
      // Every box of a whole page is ticked, so a tap can only untick.
      ticked.value = wholePage.value || others.length < ticked.value.length ? others : [...others, id];
      wholePage.value = false;
    },
    togglePage(): void {
      if (wholePage.value) return clear();
      ticked.value = idsOfRows();
      wholePage.value = true;
    },
    clear,
  };
}

export type Selection = ReturnType<typeof useSelection>;
