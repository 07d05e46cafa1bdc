/** The user looks something up in another app. */
import { expect } from 'vitest';
import { cdp } from 'vitest/browser';

/** Another page comes in front, and this one again once `meanwhile` is over. Only then can a page of a test lose the focus. */
export async function lookAway(meanwhile?: () => unknown): Promise<void> {
  await cdp().send('Emulation.setFocusEmulationEnabled', { enabled: false });
  // In a process of its own, or the page isn't told.
  window.open('about:blank', '_blank', 'noopener');
  try {
    await expect.poll(() => document.hasFocus()).toBe(false);
    await meanwhile?.();
    await cdp().send('Page.bringToFront');
    await expect.poll(() => document.hasFocus()).toBe(true);
  } finally {
    await cdp().send('Emulation.setFocusEmulationEnabled', { enabled: true });
  }
}
