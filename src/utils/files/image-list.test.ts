/*
 * Checks that toImageList splits a stored text at its commas but keeps those that belong to an
 * address.
 */
import { expect, test } from 'vitest';
import { toImageList } from './image-list';

// In the third row "w_200/quality" has a slash but no picture ending, so it continues the address
// before it, while "//img.example/b.png" begins a new one.
test.each<[string, string[]]>([
  [' temp/a.jpg, ,temp/b.jpg ', ['temp/a.jpg', 'temp/b.jpg']],
  ['https://img.example/a,1.jpg,temp/b.jpg', ['https://img.example/a,1.jpg', 'temp/b.jpg']],
  [
    'https://img.example/a.jpg?process=image/resize,w_200/quality,q_80,//img.example/b.png,/static/c.png',
    ['https://img.example/a.jpg?process=image/resize,w_200/quality,q_80', '//img.example/b.png', '/static/c.png'],
  ],
  ['https://img.example/head/0,,https://img.example/head/1,temp/b.jpg', ['https://img.example/head/0', 'https://img.example/head/1', 'temp/b.jpg']],
  ['data:image/png;base64,iVBO/Rw0=,temp/b.jpg', ['data:image/png;base64,iVBO/Rw0=', 'temp/b.jpg']],
])('%s', (stored, urls) => {
  expect(toImageList(stored).map(({ url }) => url)).toEqual(urls);
});
