import { vibrateScan } from '@/utils/scan/scan-feedback';

const pressTime = 700;
/** A finger in a glove never rests quite still. */
const slack = 12;
/** The tap that ends a long press is none, nor is what a trembling hand adds to it. */
const guardTime = 600;

interface Press {
  readonly key: string;
  readonly x: number;
  readonly y: number;
  readonly at: number;
}

/**
 * Long presses on the rows of a list, told as the finger lifts. The list listens for all of its rows, which name
 * themselves; taps on them are held back for a moment afterwards. The menu key and the right mouse button do the same.
 *
 *   const press = useLongPress((id) => openSheet(id));
 *   <ul v-on="press"><li v-for="row in rows" :key="row.id" :data-press="row.id">…</li></ul>
 */
export function useLongPress(open: (key: string) => void) {
  let press: Press | undefined;
  let openedAt = -Infinity;

  const keyOf = (event: Event): string | undefined => (event.target as Element).closest<HTMLElement>('[data-press]')?.dataset.press;
  const cancel = () => void (press = undefined);

  function tell(key: string, at: number): void {
    cancel();
    openedAt = at;
    vibrateScan();
    open(key);
  }

  return {
    pointerdown({ target, isPrimary, pointerType, clientX: x, clientY: y, timeStamp: at }: PointerEvent): void {
      const key = isPrimary && pointerType !== 'mouse' ? keyOf({ target } as Event) : undefined;
      press = key === undefined ? undefined : { key, x, y, at };
    },
    pointermove({ clientX, clientY }: PointerEvent): void {
      if (press && (Math.abs(clientX - press.x) > slack || Math.abs(clientY - press.y) > slack)) cancel();
    },
    /** The touch has become a scroll. */
    pointercancel: cancel,
    pointerup({ timeStamp }: PointerEvent): void {
      if (press && timeStamp - press.at >= pressTime) tell(press.key, timeStamp);
      else cancel();
    },
    /** A finger that rests asks for a menu as well: it opens when it lifts. */
    contextmenu(event: MouseEvent): void {
      const key = keyOf(event);
      if (key === undefined) return;
      event.preventDefault();
      if (!press) tell(key, event.timeStamp);
    },
    clickCapture(event: MouseEvent): void {
      if (event.timeStamp - openedAt >= guardTime || keyOf(event) === undefined) return;
      event.stopPropagation();
      event.preventDefault();
    },
  };
}
