/**
 * One guard for the whole screen. The second tap of a double tap was meant for what the first one
 * hit, not for the button that has taken its place: on a new page, under a closed dialog, in a
 * question. Found by looking, so nobody has to tell it of a change. A control that Vue reuses for
 * a next step counts as another one once its text has changed; where even that stays, give it a `key`.
 * Keys and screen readers click without touching and are never stopped.
 */
import { isUnderArrival } from './arrivals';

/** The next tap of a run comes within this time … */
const quick = 400;
/** … and this many pixels. */
const near = 40;
/** Whoever goes on tapping means what stands there now. */
const longest = 1000;

interface Control {
  readonly element: Element | null;
  readonly text: string;
}

interface Touch {
  readonly x: number;
  readonly y: number;
  /** What it is meant for. */
  readonly control: Control;
  /** When the finger was last seen. By the event's own clock: a busy phone handles taps late. */
  at: number;
  clicked: boolean;
  /** What taps of the run have met in its place, and since when. */
  readonly other?: Control & { readonly since: number };
  /** It was still coming up when the finger came down. */
  readonly tooSoon: boolean;
}

function controlAt(x: number, y: number): Control {
  const element = document.elementFromPoint(x, y);
  const button = element?.closest('button, a, label, summary, [role=button]');
  // A button that counts is the same one after each tap.
  return { element: button ?? element, text: button?.textContent?.replace(/\d+/g, '') ?? '' };
}

const isSame = (one: Control, other: Control): boolean => one.element === other.element && one.text === other.text;
const isStillThere = ({ x, y, control }: Touch): boolean => isSame(controlAt(x, y), control);

let spoiled = false;
/** For a field that refuses its text when the finger leaves it for a button: the tap agreed to what was typed. */
export const spoilTap = (): void => void (spoiled = true);

/** Drops taps on what has come up under the finger. Returns the way to stop. */
export function guardTaps(): () => void {
  let last: Touch | undefined;

  function onPress({ isPrimary, clientX: x, clientY: y, timeStamp: at, target }: PointerEvent): void {
    if (!isPrimary) return;
    spoiled = false;
    const press = { at, clicked: false, tooSoon: isUnderArrival(target as Element) };
    const follows = last && at - last.at < quick && Math.hypot(x - last.x, y - last.y) < near;
    if (follows && !isStillThere(last!)) {
      const found = controlAt(last!.x, last!.y);
      const other = last!.other && isSame(last!.other, found) ? last!.other : { ...found, since: at };
      if (at - other.since < longest) return void (last = { ...last!, ...press, other });
    }
    last = { x, y, control: controlAt(x, y), ...press };
  }

  function dropStray(event: MouseEvent): void {
    if (!last || last.clicked || event.detail === 0) return;
    last.at = event.timeStamp;
    last.clicked = event.type === 'click';
    if (!spoiled && isStillThere(last) && !last.tooSoon && !isUnderArrival(event.target as Element)) return;
    event.stopPropagation();
    event.preventDefault();
  }

  /** The touch has become a scroll. */
  const forget = () => (last = undefined);

  const listeners = [
    ['pointerdown', onPress],
    ['pointercancel', forget],
    // Before a click the focus would open the keyboard.
    ['mousedown', dropStray],
    ['click', dropStray],
  ] as [string, EventListener][];
  for (const [type, listener] of listeners) window.addEventListener(type, listener, true);
  return () => {
    for (const [type, listener] of listeners) window.removeEventListener(type, listener, true);
  };
}
