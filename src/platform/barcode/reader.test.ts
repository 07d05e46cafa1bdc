import { expect, test, vi } from 'vitest';
import { openPhone, tinyPage } from '../../../test/phone';
import { scanBarcode } from '../scan';
import { prepareReader } from './reader';

test('a decoder that did not load at first is fetched again for the next scan', async () => {
  const Offline = class extends Worker {
    constructor() {
      super('data:text/javascript,throw 1');
    }
  };
  vi.stubGlobal('Worker', Offline);
  const reader = prepareReader();
  await new Promise((resolve) => reader.addEventListener('error', resolve));
  vi.unstubAllGlobals();
  openPhone([tinyPage('/home')]);
  expect(await scanBarcode()).toBe('SF1234567890123');
});
