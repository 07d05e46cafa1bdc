/*
 * Checks how pasted order numbers are split and counted, and when a search for them is refused.
 */
import { expect, test } from 'vitest';
import { parsePasted } from '@/utils/pasted';
import { normalizeSearchText } from './search';

// The count includes repeats, the list doesn't: A1 stands twice, so 4 against 3.
test.each([
  ['', 0, []],
  ['A1，B2+A1\nC3\t\r\n', 4, ['A1', 'B2', 'C3']],
  [' 12 34 ', 1, ['12 34']],
])('the numbers of %j', (text, count, list) => {
  expect(parsePasted(text)).toEqual({ count, list });
});

test('two thousand numbers are searched for, repeats counted; one more is refused', () => {
  // 1999 different numbers and a repeated 7 make exactly 2000.
  const numbers = Array.from({ length: 1999 }, (_, index) => String(index));
  expect(normalizeSearchText([...numbers, '7'].join('\n'))).toBe(numbers.join(','));
  expect(normalizeSearchText([...numbers, '7', '8'].join('，'))).toBeUndefined();
  expect(normalizeSearchText(' A1 ')).toBe('A1');
});
