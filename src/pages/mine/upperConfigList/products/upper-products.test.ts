import { expect, test } from 'vitest';
import { buildUpperLoginLink } from './upper-products';

const account = { id: '1', reportAccount: 'a&b', reportPassword: 'p=#1' };
const signedIn = (site: string, target: string) => `${site}/upper-auto-login.html?account=a%26b&password=p%3D%231&redirect=${encodeURIComponent(target)}`;

test.each([
  ['https://up.example/quenta/link/7', {}, signedIn('https://up.example/quenta', 'https://up.example/quenta/link/7')],
  ['https://up.example', {}, signedIn('https://up.example', 'https://up.example')],
  ['https://up.example/', {}, signedIn('https://up.example', 'https://up.example/')],
  ['https://up.example/p?x=1', {}, signedIn('https://up.example/p?x=1', 'https://up.example/p?x=1')],
  ['', { upperHome: 'http://home.example/b/c' }, signedIn('http://home.example/b', 'http://home.example/b/c')],
  ['https://up.example/a', { reportPassword: '' }, 'https://up.example/a'],
  ['HTTPS://up.example/a', {}, 'HTTPS://up.example/a'],
  ['', {}, ''],
])('the way to %j of %j', (orderFormUrl, config, link) => {
  expect(buildUpperLoginLink({ orderFormUrl }, { ...account, ...config })).toBe(link);
});
