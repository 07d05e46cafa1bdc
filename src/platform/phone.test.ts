/*
 * Opens a dialog, toast, question, picture preview and overlay at once on a wide viewport and
 * measures that they stay within the app's column.
 */
import { h } from 'vue';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import DialogFrame from '@/components/DialogFrame.vue';
import { openPhone, tinyPage } from '../../test/phone';
import { ask, cancelQuestions, showOverlay, toast } from './notices';
import { previewImages } from './preview';

const { innerWidth: width, innerHeight: height } = window;
// The viewport outlasts a test, so the size read at load is put back.
afterEach(() => page.viewport(width, height));

test('on a wide screen the app stands in the middle with all that lies over it', async () => {
  await page.viewport(1280, 800);
  openPhone([tinyPage('/home', () => () => h(DialogFrame, { title: '筛选' }))]);
  toast('已保存');
  void ask({ title: '删除？' });
  void previewImages(['/static/app-icon.png']);
  const hide = showOverlay();
  await expect.element(page.getByRole('img')).toBeVisible();
  for (const element of document.querySelectorAll('body *')) {
    const { left, right } = element.getBoundingClientRect();
    // A 480-pixel column centred in 1280 runs from 400 to 880. Elements without width are skipped,
    // and the class name in the pair tells which one failed.
    if (left !== right) expect([element.className, left >= 400 && right <= 880]).toEqual([element.className, true]);
  }
  hide();
  cancelQuestions();
});
