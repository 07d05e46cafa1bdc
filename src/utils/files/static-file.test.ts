/*
 * Checks which stored paths gain the static-file prefix and which pass through, with a table row
 * for each form that a path can take.
 */
import { expect, test } from 'vitest';
import { apiBaseUrl } from '@/settings';
import { staticFileUrl } from './static-file';

test.each([
  ['', ''],
  [null, ''],
  ['temp/a.jpg', `${apiBaseUrl}/sys/common/static/temp/a.jpg`],
  ['/temp/系统 a.jpg ', `${apiBaseUrl}/sys/common/static/temp/系统 a.jpg`],
  ['/sys/common/static/temp/a.jpg', `${apiBaseUrl}/sys/common/static/temp/a.jpg`],
  ['/jeecg-boot/sys/common/static/temp/a.jpg', `${apiBaseUrl}/sys/common/static/temp/a.jpg`],
  ['HTTPS://img.example.com/a.jpg', 'HTTPS://img.example.com/a.jpg'],
  ['//img.example.com/a.jpg', '//img.example.com/a.jpg'],
  ['data:image/png;base64,AA==', 'data:image/png;base64,AA=='],
  ['blob:http://localhost/1', 'blob:http://localhost/1'],
  ['httpdocs/a.jpg', `${apiBaseUrl}/sys/common/static/httpdocs/a.jpg`],
])('%j is shown from %j', (path, address) => {
  expect(staticFileUrl(path)).toBe(address);
});
