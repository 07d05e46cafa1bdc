/** A finger on the glass, where `click` is a mouse that waits until nothing moves. */
import { expect, vi } from 'vitest';
import { cdp, type Locator } from 'vitest/browser';

/** The fingers' own clock, in seconds: taps of a run follow as quickly on a busy machine. */
let clock = 0;

/** The movements of what has just changed. */
const held: Animation[] = [];
const isMoving = (animation: Animation): boolean =>
  animation.playState === 'running' && animation.effect?.getTiming().iterations !== Infinity && !held.includes(animation);

/** Taps where a control has come to rest, as quickly as taps come unless there is a pause before each. */
export async function tap(control: Locator, times = 1, { pause = 0.2 } = {}): Promise<void> {
  await expect.element(control).toBeVisible();
  await expect.poll(() => document.getAnimations().some(isMoving)).toBe(false);
  const { left, top, width, height } = control.element().getBoundingClientRect();
  // The test's frame is drawn smaller than it is.
  const frame = window.frameElement!.getBoundingClientRect();
  const scale = frame.width / innerWidth;
  const point = { x: frame.left + (left + width / 2) * scale, y: frame.top + (top + height / 2) * scale };
  clock = Math.max(clock, (performance.timeOrigin + performance.now()) / 1000);
  for (let count = 0; count < times; count++) {
    const timestamp = (clock += pause);
    await cdp().send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [point], timestamp });
    await cdp().send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp: timestamp + 0.05 });
  }
}

/** From now on the moment in which something has just changed in a dialog lasts until the returned function is called. */
export function holdChanges(): () => void {
  const { animate } = Element.prototype;
  vi.spyOn(Element.prototype, 'animate').mockImplementation(function (this: Element, ...options) {
    const animation = animate.apply(this, options);
    animation.effect!.updateTiming({ duration: 3_600_000 });
    held.push(animation);
    return animation;
  });
  return () => {
    for (const animation of held.splice(0)) animation.finish();
  };
}
