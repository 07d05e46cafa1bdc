/*
 * Checks that `parseAddress` undoes encoding exactly once and reads back what `pageAddress`
 * writes.
 */
import { expect, test } from 'vitest';
import { pageAddress, parseAddress } from './address';

// Decoding twice would turn the first name into `100%&名`.
test.each([
  ['encoded values are decoded once', '/pages/a/b?name=100%2525%26%E5%90%8D', { name: '100%25&名' }],
  ['a broken encoding stays as it is', '/pages/a/b?name=50%&id=7', { name: '50%', id: '7' }],
  ['a value may hold further marks', '/pages/a/b?to=x?y=z', { to: 'x?y=z' }],
])('%s', (_, address, query) => {
  expect(parseAddress(address)).toEqual({ path: '/pages/a/b', query });
});

test('what pageAddress writes, parseAddress reads', () => {
  // `none` must vanish, not return as the text "undefined".
  const query = { name: '甲 & 乙=100%?#', id: '0' };
  expect(parseAddress(pageAddress('/pages/a/b', { ...query, none: undefined }))).toEqual({ path: '/pages/a/b', query });
});
