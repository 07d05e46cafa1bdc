import '@/styles/tokens.css';
import '@/styles/base.css';
import { afterEach, vi } from 'vitest';
import { beforePress } from './presses';

// The browser keeps what the file before has stored.
localStorage.clear();

afterEach(() => {
  vi.useRealTimers();
});

// Machines that run tests are busy: what comes late has come all the same.
for (const wait of ['waitFor', 'waitUntil'] as const) {
  const patiently = vi[wait] as (callback: () => unknown, options?: object | number) => Promise<unknown>;
  vi[wait] = ((callback: () => unknown, options?: object | number) =>
    patiently(callback, typeof options === 'number' ? options : { timeout: 15_000, ...options })) as never;
}

// Nobody could answer the browser's own file chooser, and headless Chromium cancels it; `answerFileChooser` does.
const click = HTMLInputElement.prototype.click;
HTMLInputElement.prototype.click = function (this: HTMLInputElement) {
  if (this.type !== 'file') click.call(this);
};

// All files that run side by side share the machine's clipboard: each reads what it has written itself.
const { clipboard } = navigator;
const write = clipboard.writeText.bind(clipboard);
let copied = '';
clipboard.writeText = async (text) => {
  await write(text);
  copied = text;
};
clipboard.readText = async () => copied;

// What comes up or changes takes no taps for a moment. Tests press at once; `finger.ts` has the moment for those that want it.
const style = document.createElement('style');
style.textContent = '* { animation-duration: 0s !important }';
document.head.append(style);
const { animate } = Element.prototype;
Element.prototype.animate = function (this: Element, ...options) {
  const animation = animate.apply(this, options);
  animation.effect!.updateTiming({ duration: 0 });
  return animation;
};

// Tests press one thing after the other quicker than any hand. Only the two taps of a `dblClick` belong together.
beforePress(['click', 'dblClick'], () => void window.dispatchEvent(new PointerEvent('pointercancel')));
