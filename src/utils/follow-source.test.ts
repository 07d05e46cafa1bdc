/*
 * Walks one form through three prices and back: 11 is kept under 12.5 and returns when the text
 * "12.5" names that source again.
 */
import { expect, test } from 'vitest';
import { followSource } from './follow-source';

test('each source has its own value, and the source put back brings back what there was', () => {
  const form: { paid: string | number } = { paid: 11 };
  const typed = (price: string, before: unknown) => (followSource(form, 'paid', before, price, price), form.paid);
  expect([typed('12', 12.5), typed('100', '12'), typed('12.5', '100')]).toEqual(['12', '100', 11]);
});
