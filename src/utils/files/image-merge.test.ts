/*
 * Checks the layout as plain arithmetic, then a merge of real pictures by reading pixels back,
 * then the cases in which nothing is drawn. The merged file is found again through the path that
 * the merge returns. The shell that one test sets is removed after each.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { keepFile, keptFile } from '@/platform/files';
import { pictureFile } from '../../../test/files';
import { imageMergeDefaults, layOutSideBySide, mergeImagesSideBySide } from './image-merge';

afterEach(() => delete window.velquoShell);

type Box = [x: number, y: number, width: number, height: number];

// In the first row 1000×2000 shrinks by 0.7 to 700×1400 and 3000×1000 by 0.3 to 900×300, which
// then sits at (1400 − 300) / 2 = 550. In the uneven row the scale is 10/21, so the right edges
// fall at 3, 7 and 10 and the widths are 3, 4 and 3. In the last, 200×100 is four times the
// allowed area, so both sides are halved.
test.each<[string, [number, number][], Partial<typeof imageMergeDefaults>, [number, number], Box[]]>([
  ['a wide one is centred', [[1000, 2000], [3000, 1000]], {}, [1600, 1400], [[0, 0, 700, 1400], [700, 550, 900, 300]]],
  ['three photos', [[900, 1400], [900, 1400], [900, 1400]], {}, [1800, 933], [[0, 0, 600, 933], [600, 0, 600, 933], [1200, 0, 600, 933]]],
  ['four', [[600, 800], [600, 800], [600, 800], [600, 800]], {}, [1800, 600], [[0, 0, 450, 600], [450, 0, 450, 600], [900, 0, 450, 600], [1350, 0, 450, 600]]],
  ['small ones are not enlarged', [[10, 10], [5, 4]], {}, [15, 10], [[0, 0, 10, 10], [10, 3, 5, 4]]],
  ['uneven widths fill the whole', [[7, 7], [7, 7], [7, 7]], { maxCanvasWidth: 10 }, [10, 3], [[0, 0, 3, 3], [3, 0, 4, 3], [7, 0, 3, 3]]],
  ['the area has its own limit', [[100, 100], [100, 100]], { maxPixels: 5000 }, [100, 50], [[0, 0, 50, 50], [50, 0, 50, 50]]],
])('%s', (_, sizes, options, [width, height], boxes) => {
  const images = sizes.map(([width, height]) => ({ path: 'a', width, height }));
  expect(layOutSideBySide(images, { ...imageMergeDefaults, ...options })).toEqual({
    width,
    height,
    places: boxes.map(([x, y, width, height]) => ({ path: 'a', x, y, width, height })),
  });
});

test('pictures of the server, of the phone and of a native shell become one JPEG', async () => {
  const stored = await pictureFile(40, 40, { color: '#0000ff' });
  const taken = await pictureFile(10, 10);
  window.velquoShell = { readFile: (path) => (path === '/storage/label.jpg' ? Promise.resolve(taken) : Promise.reject()) };
  const fetching = vi.spyOn(window, 'fetch').mockResolvedValue(new Response(stored));
  const local = keepFile(await pictureFile(60, 20, { color: '#ff0000' }));
  // The empty source is skipped. The others give 60 + 40 + 10 = 110 in width, and the tallest
  // gives the height of 40.
  const merged = await keptFile(await mergeImagesSideBySide([local, '', 'https://files.example/a.jpg', '/storage/label.jpg']));
  expect(fetching.mock.calls[0]![0]).toBe('https://files.example/a.jpg');
  expect(merged.type).toBe('image/jpeg');

  const drawn = await createImageBitmap(merged);
  const canvas = document.createElement('canvas').getContext('2d')!;
  canvas.drawImage(drawn, 0, 0);
  // JPEG changes colours slightly, so each channel is rounded to 0 or 1 before it is compared.
  const colourAt = (x: number, y: number) => Array.from(canvas.getImageData(x, y, 1, 1).data.slice(0, 3), (part) => Math.round(part / 255));
  expect([drawn.width, drawn.height]).toEqual([110, 40]);
  // The red picture is 20 high and centred, so it covers 10 to 30: the point at y = 2 lies above
  // it and is white.
  expect([colourAt(30, 20), colourAt(30, 2), colourAt(80, 20)]).toEqual([[1, 0, 0], [1, 1, 1], [0, 0, 1]]);
});

test('a picture alone is not drawn, an unreadable one stops the merge', async () => {
  // With the empty one gone a single source is left, which comes back unchanged without being
  // loaded.
  expect(await mergeImagesSideBySide(['', 'https://files.example/a.jpg'])).toBe('https://files.example/a.jpg');
  expect(await mergeImagesSideBySide([''])).toBe('');
  vi.spyOn(window, 'fetch').mockResolvedValue(new Response('', { status: 404 }));
  await expect(mergeImagesSideBySide(['//img.example/a.jpg', '//img.example/b.jpg'])).rejects.toThrow('404');
});
