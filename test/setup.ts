import '@/styles/tokens.css';
import '@/styles/base.css';
import { afterEach, vi } from 'vitest';
import { page, type Locator } from 'vitest/browser';

// The browser keeps what the file before has stored.
localStorage.clear();

afterEach(() => {
  vi.useRealTimers();
});

// Nobody could answer the browser's own file chooser, and headless Chromium cancels it; `answerFileChooser` does.
const click = HTMLInputElement.prototype.click;
HTMLInputElement.prototype.click = function (this: HTMLInputElement) {
  if (this.type !== 'file') click.call(this);
};

// Tests press one thing after the other quicker than any hand. Only a `dblClick` is one.
const locators = prototypeWith('click', page.getByRole('button'));
const clickLocator = locators.click;
locators.click = function (this: Locator, ...options) {
  window.dispatchEvent(new PointerEvent('pointercancel'));
  return clickLocator.apply(this, options);
};

function prototypeWith<Base extends object>(method: keyof Base, object: Base): Base {
  const prototype = Object.getPrototypeOf(object) as Base;
  return Object.prototype.hasOwnProperty.call(prototype, method) ? prototype : prototypeWith(method, prototype);
}
