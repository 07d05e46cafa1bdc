/*
 * Drives the pickers through the real file input, which a helper answers in the user's place. A
 * pick stays pending until that answer or the next pick, so the tests start it without awaiting
 * it, act, and only then look at the result.
 */
import { expect, test } from 'vitest';
import { answerFileChooser, pictureFile } from '../../test/files';
import { openPhone, settled, tinyPage } from '../../test/phone';
import { chooseFile, chooseImages } from './user-files';
import { keptFile } from './files';
import { imageSize } from './images';
import { currentToast, overlayTitle } from './notices';
import { onHide, onShow } from './pages';

test('a photo of the camera comes scaled down, a small picture as it is', async () => {
  const photo = await pictureFile(2400, 3200, { noise: true });
  const small = await pictureFile(300, 200);
  const choosing = chooseImages(9);
  await answerFileChooser(photo, small);
  // Has to be seen before `choosing` is awaited, because the overlay is hidden before the paths
  // are returned.
  await expect.poll(() => overlayTitle.value).toBe('图片处理中');
  const [photoPath, smallPath] = await choosing;
  // The width shrinks from 2400 to 1280, and 3200 × 1280 / 2400 = 1706.7 rounds to 1707.
  expect(await imageSize(photoPath!)).toEqual({ width: 1280, height: 1707 });
  const uploaded = await keptFile(photoPath!);
  expect(uploaded.size).toBeLessThan(photo.size / 2);
  expect(uploaded.name).toBe('photo.jpg');
  expect(await keptFile(smallPath!)).toBe(small);
});

test('a document is no picture, whatever its name says', async () => {
  const choosing = chooseImages(9);
  const picture = await pictureFile(30, 20);
  // Only the PDF is refused, despite its picture name and type; the picture without extension or
  // type and the SVG both count.
  await answerFileChooser(new File(['%PDF-1.7'], '发票.png', { type: 'image/png' }), new File([picture], '照片'), new File(['<svg xmlns="http://www.w3.org/2000/svg"/>'], 'a.svg', { type: 'image/svg+xml' }));
  expect(await choosing).toHaveLength(2);
  expect(currentToast.value?.text).toBe('请选择图片');
});

test('what the browser lets the user choose beyond the limit is left out aloud', async () => {
  const choosing = chooseImages(2);
  await answerFileChooser(...(await Promise.all([1, 2, 3].map((side) => pictureFile(side, side)))));
  expect(await choosing).toHaveLength(2);
  expect(currentToast.value?.text).toBe('最多选 2 张，已取前 2 张');
});

test('a touch shows the page again, but only the chooser ends the pick', async () => {
  const log: string[] = [];
  openPhone([tinyPage('/home', () => (onShow(() => log.push('show')), onHide(() => log.push('hide'))))]);
  await settled();
  const picking = chooseFile(['xlsx']);
  await settled();
  // Wins the race in `choose`, which ends the system screen and shows the page again, while the
  // input stays open for the answer below.
  window.dispatchEvent(new PointerEvent('pointerdown'));
  await settled();
  expect(log).toEqual(['show', 'hide', 'show']);
  const sheet = new File([''], 'a.xlsx');
  await answerFileChooser(sheet);
  expect(await picking).toBe(sheet);
});

test('backing out chooses nothing; where the browser does not tell, the next pick does', async () => {
  const untold = chooseImages();
  await settled();
  // Opening the second chooser ends the first with no files. The wait before it makes sure that
  // the first one is already open.
  const backedOut = chooseImages();
  await settled();
  await answerFileChooser();
  expect(await Promise.all([untold, backedOut])).toEqual([[], []]);
  expect(document.querySelector('input[type=file]')).toBeNull();
});
