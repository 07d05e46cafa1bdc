/**
 * What the oldest supported browsers (see README) lack and the app takes for granted. The types
 * of the app know exactly this and what those browsers have: see "lib" in tsconfig.json.
 */
function at<Item>(this: ArrayLike<Item>, index: number): Item | undefined {
  const position = Math.trunc(index) || 0;
  return this[position < 0 ? this.length + position : position];
}

for (const { prototype } of [Array, String]) {
  if (!('at' in prototype)) Object.defineProperty(prototype, 'at', { value: at, writable: true, configurable: true });
}

Object.hasOwn ??= (object: object, key: PropertyKey) => Object.prototype.hasOwnProperty.call(object, key);

/** What is inert takes no focus; base.css keeps taps away. */
if (!('inert' in HTMLElement.prototype)) {
  const isInert = (element: Element): boolean => element.closest('[inert]') !== null;

  function leaveInert(): void {
    const focused = document.activeElement as HTMLElement | null;
    if (focused && isInert(focused)) focused.blur();
  }

  Object.defineProperty(HTMLElement.prototype, 'inert', {
    get(this: HTMLElement) {
      return this.hasAttribute('inert');
    },
    set(this: HTMLElement, inert: boolean) {
      this.toggleAttribute('inert', inert);
      // Later, as browsers do it: a dialog that opens notes first where the focus was.
      if (inert) setTimeout(leaveInert);
    },
  });

  let last: HTMLElement | undefined;
  document.addEventListener('focusin', ({ target }) => {
    if (!isInert(target as HTMLElement)) last = target as HTMLElement;
    else if (last?.isConnected && !isInert(last)) last.focus();
    else leaveInert();
  });
}
