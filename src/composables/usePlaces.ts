import { computed, shallowRef, watch, type Ref } from 'vue';
import type { Id } from '@/api/values';

/**
 * The rows of a list as they stand on the screen. One that its own button has deleted or restored keeps its place, out of
 * use, until the user asks for the list: whoever goes on tapping down the rows would meet one that stood further below.
 *
 *   <li v-for="row in places.rows.value" :key="row.id" v-bind="places.look(row)">
 *
 * `left` is told of each row that is out of use.
 */
export function usePlaces<Row extends { id: Id }>(rows: Readonly<Ref<readonly Row[]>>, left?: (id: Id) => void) {
  const kept = new Set<string>();
  const shown = shallowRef(rows.value);
  const listed = computed(() => new Set(rows.value.map(({ id }) => String(id))));
  const isGone = ({ id }: Row): boolean => !listed.value.has(String(id));

  watch(
    rows,
    (now) => {
      const places = [...now];
      shown.value.forEach((row, index) => {
        if (!kept.has(String(row.id)) || !isGone(row)) return;
        places.splice(index, 0, row);
        left?.(row.id);
      });
      shown.value = places;
    },
    { flush: 'sync' },
  );

  return {
    rows: shown,
    /** The row may leave the list with the next ones that come. */
    keep: (id: Id): void => void kept.add(String(id)),
    isKept: (id: Id): boolean => kept.has(String(id)),
    /** The next ones stand as they come. */
    clear: (): void => kept.clear(),
    look: (row: Row) => (isGone(row) ? { class: 'settled', inert: true, 'aria-hidden': true } : {}),
  };
}

export type Places<Row extends { id: Id }> = ReturnType<typeof usePlaces<Row>>;
