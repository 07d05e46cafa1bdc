import '@/styles/tokens.css';
import '@/styles/base.css';
import { afterEach, vi } from 'vitest';

afterEach(() => {
  vi.useRealTimers();
});

// Nobody could answer the browser's own file chooser, and headless Chromium cancels it; `answerFileChooser` does.
const click = HTMLInputElement.prototype.click;
HTMLInputElement.prototype.click = function (this: HTMLInputElement) {
  if (this.type !== 'file') click.call(this);
};
