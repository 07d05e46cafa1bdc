/*
 * Draws labels with known codes, turns each drawing into camera pixels and sends them through the
 * same `greyPicture` and `readBarcode` that the worker uses. Each test reads two pictures in a
 * row, so it can ask for a result at once or within two.
 */
import { expect, test } from 'vitest';
import { cameraPixels, drawScene, type Scene } from '../../../test/labels';
import { prepareDecoder, readBarcode } from './decode';
import { greyPicture } from './picture';

const code = { text: 'SF1234567890123' };

/** What two pictures of a scene give, one after the other. */
async function read(scene: Partial<Scene>): Promise<(string | undefined)[]> {
  const [width, height] = [800, 500];
  const drawn = drawScene({ codes: [code], scale: 5, ...scene }, width, height);
  await prepareDecoder();
  const texts = [];
  // The count also picks the slope of the second attempt: 0.2 for picture 0, -0.2 for picture 1.
  for (const count of [0, 1]) {
    const picture = greyPicture({ data: cameraPixels(drawn, 4, count), width, height });
    texts.push(await readBarcode(picture, ['CODE128', 'ITF'], count));
  }
  return texts;
}

test.each([0, 30, 45, 90, 200, 300])('a label at %d degrees is read at once', async (degrees) => {
  expect(await read({ degrees })).toEqual([code.text, code.text]);
});

test.each([
  ['leans away from the camera', { degrees: 30, lean: 40 }],
  ['leans to the other side', { degrees: -30, lean: 40 }],
  ['lies in the dark', { degrees: 50, light: 0.2 }],
  ['is blurred', { degrees: 50, blur: 0.2 }],
  ['is covered but for a strip', { degrees: 50, cover: { x: -50, y: -7, width: 70, height: 10 } }],
])('a label that %s is read within two pictures', async (_, scene) => {
  // One slope may suit a lean where the other does not, so either picture may give undefined.
  expect(await read(scene)).toContain(code.text);
});

const around = [
  { text: 'YT8812345678901', x: -42, module: 0.3, height: 10, degrees: 90 },
  { text: 'JT5512345678901', y: 32, degrees: 15 },
];

test('among several codes the one nearest to the middle is read', async () => {
  expect(await read({ degrees: 40, codes: [...around, code] })).toEqual([code.text, code.text]);
});

test('a code that cannot be read does not give way to its neighbour', async () => {
  const cover = { x: 5, y: -10, width: 6, height: 20 };
  // The covered bars set `longestUnread`, and bars less than three times as long are then passed
  // over: after unread bars of 100 pixels, a neighbour of 250 gives nothing.
  expect(await read({ degrees: 40, codes: [...around, code], cover })).toEqual([undefined, undefined]);
});
