import { nextTick } from 'vue';

/**
 * A tapped box has changed its tick by itself. Its owner may want another one, and where that is the one from before, Vue
 * sees nothing to draw.
 *
 *   <input type="checkbox" :checked="on" @change="emit('tap'), showTick($event, () => on)" />
 */
export const showTick = ({ target }: Event, stands: () => boolean | null | undefined): Promise<void> =>
  nextTick(() => void ((target as HTMLInputElement).checked = Boolean(stands())));
