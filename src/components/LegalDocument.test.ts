/*
 * Checks that a legal page takes the scroll keys right after opening, with no tap or tab into its
 * text first.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openApp } from '../../test/app';

test('a legal text scrolls by keys as soon as it is open', async () => {
  await openApp('/pages/agreement/index', { as: 'owner' });
  await expect.element(page.getByRole('article')).toBeVisible();
  await userEvent.keyboard('{PageDown}');
  await expect.poll(() => document.querySelector('.phone-body')!.scrollTop).toBeGreaterThan(200);
});
