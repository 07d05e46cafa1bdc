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

/** Nothing under an inert element takes the focus; base.css keeps taps away. */
if (!('inert' in HTMLElement.prototype)) {
  Object.defineProperty(HTMLElement.prototype, 'inert', {
    get(this: HTMLElement) {
      return this.hasAttribute('inert');
    },
    set(this: HTMLElement, inert: boolean) {
      this.toggleAttribute('inert', inert);
      if (inert && this.contains(document.activeElement)) (document.activeElement as HTMLElement).blur();
    },
  });
  document.addEventListener('focusin', ({ target, relatedTarget }) => {
    const isInert = (place: EventTarget | null) => place instanceof Element && place.closest('[inert]') !== null;
    if (!isInert(target)) return;
    if (relatedTarget instanceof HTMLElement && !isInert(relatedTarget)) relatedTarget.focus();
    else (target as HTMLElement).blur();
  });
}
