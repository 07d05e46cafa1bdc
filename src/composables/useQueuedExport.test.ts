/*
 * Checks that the delayed opening of the export records happens only if the user has neither
 * changed the page nor entered a dialog meanwhile.
 */
import { h } from 'vue';
import { afterEach, expect, test, vi } from 'vitest';
import { openPhone, settled, tinyPage } from '../../test/phone';
import { navigateTo, topRoute } from '@/platform/pages';
import { openExportRecords } from './useQueuedExport';

const records = '/pages/mine/exportList';
afterEach(() => vi.useRealTimers());

test('the records open where the user waits for them, and nowhere else', async () => {
  const dialog = tinyPage('/list', () => () => h('section', { 'aria-modal': true, tabindex: -1 }));
  for (const [moved, expected] of [
    [() => undefined, records],
    [() => navigateTo('/other'), '/other'],
    [() => document.querySelector<HTMLElement>('[aria-modal]')!.focus(), '/list'],
  ] as const) {
    openPhone([dialog, tinyPage(records), tinyPage('/other')]);
    await settled();
    // Faked only now, so that the pages settle in real time; the 1300 milliseconds below then pass
    // the default delay of 1200.
    vi.useFakeTimers();
    openExportRecords();
    moved();
    await vi.advanceTimersByTimeAsync(1300);
    vi.useRealTimers();
    expect(`/${topRoute()}`).toBe(expected);
  }
});
