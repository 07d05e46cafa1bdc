/*
 * Runs whole scans through `scanBarcode` with real workers, replacing globals to imitate a decoder
 * that can't load and a browser without `OffscreenCanvas`. The reader keeps its worker between
 * scans, so each test must leave none behind.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { openPhone, tinyPage } from '../../../test/phone';
import { scanBarcode } from '../scan';
import { prepareReader } from './reader';

afterEach(() => {
  vi.unstubAllGlobals();
  // The next scan starts a new one.
  prepareReader().dispatchEvent(new Event('error'));
});

test('a decoder that did not load at first is fetched again for the next scan', async () => {
  const Offline = class extends Worker {
    constructor() {
      super('data:text/javascript,throw 1');
    }
  };
  vi.stubGlobal('Worker', Offline);
  const reader = prepareReader();
  // `prepareReader` added its own listener first, so the broken worker is already discarded when
  // this resolves, and the scan creates a new one.
  await new Promise((resolve) => reader.addEventListener('error', resolve));
  vi.unstubAllGlobals();
  openPhone([tinyPage('/home')]);
  expect(await scanBarcode()).toBe('SF1234567890123');
});

test('phones whose browser draws only on the page read barcodes, too', async () => {
  // A worker from a text has no address of its own.
  const older = `
    delete self.OffscreenCanvas;
    const load = self.fetch;
    self.fetch = (file, options) => load(new URL(file, '${location.origin}'), options);`;
  const fileOf = (script: string) => URL.createObjectURL(new Blob([script], { type: 'text/javascript' }));
  const Older = class extends Worker {
    constructor(address: URL) {
      // Imports run in order: the globals are changed before the worker's own module is evaluated.
      super(fileOf(`import '${fileOf(older)}'; import '${address.href}';`), { type: 'module' });
    }
  };
  vi.stubGlobal('Worker', Older);
  // The worker has globals of its own, so the page's is removed separately.
  vi.stubGlobal('OffscreenCanvas', undefined);
  openPhone([tinyPage('/home')]);
  expect(await scanBarcode()).toBe('SF1234567890123');
});
