/*
 * Wraps press methods where locators inherit them: prototypeWith climbs from one button's locator
 * to the prototype that owns click, and beforePress replaces the named methods there.
 */
import { page, type Locator } from 'vitest/browser';

type Press = 'click' | 'dblClick' | 'fill' | 'clear' | 'selectOptions';
type Presses = Record<Press, (this: Locator, ...options: unknown[]) => Promise<void>>;

/** From now on does something before each press. */
export function beforePress(presses: readonly Press[], prepare: (pressed: Locator) => void | Promise<void>): void {
  const locators = prototypeWith('click', page.getByRole('button')) as unknown as Presses;
  for (const name of presses) {
    const press = locators[name];
    // Not an arrow function, because this must be the pressed locator.
    locators[name] = async function (...options) {
      await prepare(this);
      return press.apply(this, options);
    };
  }
}

function prototypeWith<Base extends object>(method: keyof Base, object: Base): Base {
  const prototype = Object.getPrototypeOf(object) as Base;
  return Object.prototype.hasOwnProperty.call(prototype, method) ? prototype : prototypeWith(method, prototype);
}
