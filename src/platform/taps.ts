/**
 * One guard for the whole screen. The second tap of a double tap was meant for what the first one
 * hit, not for the button that has taken its place: on a new page, under a closed dialog, in a
 * question. Found by looking, so nobody has to tell it of a change. A control that Vue reuses for
 * a next step counts as another one once its text has changed; where even that stays, give it a `key`.
 * Keys and screen readers click without touching and are never stopped.
 */

/** The next tap of a run comes within this time … */
const quick = 400;
/** … and this many pixels. */
const near = 40;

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
}

function controlAt(x: number, y: number): Control {
  const element = document.elementFromPoint(x, y);
  const button = element?.closest('button, a, label, summary, [role=button]');
  // A button that counts is the same one after each tap.
  return { element: button ?? element, text: button?.textContent?.replace(/\d+/g, '') ?? '' };
}

function isStillThere({ x, y, control }: Touch): boolean {
  const now = controlAt(x, y);
  return now.element === control.element && now.text === control.text;
}

/** Not the endless ones of what waits, nor the transitions of a pressed button. */
const isComingUp = (element: Element): boolean =>
  element.getAnimations().some((animation) => animation instanceof CSSAnimation && animation.effect?.getTiming().iterations !== Infinity);

function isUnderArrival(target: Element | null): boolean {
  for (let element = target; element; element = element.parentElement) if (isComingUp(element)) return true;
  return false;
}

/** Drops taps on what has come up under the finger. Returns the way to stop. */
export function guardTaps(): () => void {
  let last: Touch | undefined;

  function onPress({ isPrimary, clientX: x, clientY: y, timeStamp: at }: PointerEvent): void {
    if (!isPrimary) return;
    const follows = last && at - last.at < quick && Math.hypot(x - last.x, y - last.y) < near;
    last = follows && !isStillThere(last!) ? { ...last!, at, clicked: false } : { x, y, control: controlAt(x, y), at, clicked: false };
  }

  function dropStray(event: MouseEvent): void {
    if (!last || last.clicked || event.detail === 0) return;
    last.at = event.timeStamp;
    last.clicked = event.type === 'click';
    if (isStillThere(last) && !isUnderArrival(event.target as Element)) return;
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
