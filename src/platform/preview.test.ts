/*
 * Opens three pictures over a page and checks that the browser's back ends the preview while the
 * page stays.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { openApp } from '../../test/app';
import { pictureFile } from '../../test/files';
import { keepFile } from './files';
import { topRoute } from './pages';
import { previewImages } from './preview';

test('pictures open at the tapped one, and going back closes them, not the page', async () => {
  await openApp('/pages/agreement/index', { as: 'owner' });
  const pictures = await Promise.all([200, 300, 400].map((width) => pictureFile(width, 300)));
  // The start index counts from zero, so 1 shows as "2 / 3".
  const preview = previewImages(pictures.map(keepFile), 1);
  await expect.element(page.getByRole('dialog', { name: '图片预览' })).toHaveTextContent('2 / 3');
  await expect.element(page.getByRole('button', { name: '关闭' })).toHaveFocus();
  history.back();
  // This promise resolves only through the preview's close function, so a back that missed it
  // would hang here.
  await preview;
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(topRoute()).toBe('pages/agreement/index');
});
