/*
 * Checks what `chooseImages` makes of the browser's file chooser: it gives local paths, whose
 * files `keptFile` returns. The cases are scaling, the limit on the number and a choice that is
 * given up.
 */
import { expect, test } from 'vitest';
import { answerFileChooser, pictureFile } from '../../test/files';
import { chooseImages } from './choosers';
import { keptFile } from './files';
import { imageSize } from './images';
import { currentToast } from './notices';

test('a photo of the camera comes scaled down, a small picture as it is', async () => {
  const photo = await pictureFile(2400, 3200, { noise: true });
  const small = await pictureFile(300, 200);
  const choosing = chooseImages(9);
  await answerFileChooser(photo, small);
  const [photoPath, smallPath] = await choosing;
  // The height follows the width: 3200 × 1280 / 2400 = 1706.7, rounded to 1707.
  expect(await imageSize(photoPath!)).toEqual({ width: 1280, height: 1707 });
  const uploaded = await keptFile(photoPath!);
  expect(uploaded.size).toBeLessThan(photo.size / 2);
  expect(uploaded.name).toBe('photo.jpg');
  // The very same File object: a small picture is not encoded again.
  expect(await keptFile(smallPath!)).toBe(small);
});

test('what the browser lets the user choose beyond the limit is left out aloud', async () => {
  const choosing = chooseImages(2);
  await answerFileChooser(...(await Promise.all([1, 2, 3].map((side) => pictureFile(side, side)))));
  expect(await choosing).toHaveLength(2);
  expect(currentToast.value?.text).toBe('最多选 2 张，已取前 2 张');
});

test('backing out chooses nothing, also where the browser does not tell', async () => {
  const backedOut = chooseImages();
  await answerFileChooser();
  expect(await backedOut).toEqual([]);

  const untold = chooseImages();
  await Promise.resolve();
  // Here the chooser gives no answer; a tap on the page is the only sign that the user is back.
  window.dispatchEvent(new PointerEvent('pointerdown'));
  expect(await untold).toEqual([]);
  expect(document.querySelector('input[type=file]')).toBeNull();
});
