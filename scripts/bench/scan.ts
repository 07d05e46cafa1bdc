/*
 * Measures how well and how fast barcodes are read from made-up camera pictures. A table of
 * hardships yields 24 labels of each kind, which are drawn in the page and then read there,
 * picture after picture, on a slowed processor. A second measurement runs the whole scan window
 * with a canvas as its camera. The outcomes come back in the order of the labels, and the shares
 * of missed and wrong ones are worked out by that shared index.
 */
import type { Page } from 'playwright-core';
import { createServer } from 'vite';
import { dice, type Scene } from '../../test/labels.ts';
import type { Bench, Row } from '../bench.ts';
import { openBrowser, openPhone } from '../phone.ts';

/** What the aiming frame shows of a camera with 1080 pixels across. */
const frame = { width: 996, height: 620 };
const labelsPerKind = 24;
/** Pictures until the user gives up: a second at the least speed that we accept. */
const patience = 10;
/**
 * The factor for the browser's processor throttling: 4 leaves a quarter of the speed.
 */
const slowness = 4;

interface HardLabel {
  readonly kind: string;
  readonly scene: Scene;
  readonly grain: number;
}

/**
 * What a kind changes in the usual scene. The grain is kept apart because it goes to the camera's
 * pixels, not to the drawing.
 */
type Hardship = Partial<Scene> & { grain?: number };

/** What makes a label hard to read, at any angle; `degree` runs from 0 (little) to 1 (as good as lost). */
const kinds: Record<string, (degree: number, chance: () => number, waybill: string) => Hardship> = {
  ordinary: () => ({}),
  // The scale falls from 5.4 to 3, all of it below the 5.7 to 7.2 that other labels get.
  small: (degree) => ({ scale: 5.4 - 2.4 * degree }),
  leaning: (degree) => ({ lean: 15 + 35 * degree }),
  blurred: (degree) => ({ blur: 0.1 + 0.3 * degree }),
  // The light falls from 0.35 to 0.13 while the grain grows from 6 to 10, against the usual 4.
  dim: (degree) => ({ light: 0.35 - 0.22 * degree, grain: 6 + 4 * degree }),
  'partly covered': (degree, chance) => {
    // The cover is 4.2 to 11.2 high and lies against one edge of the band from -7 to 7. At degree
    // 1 it spans -7 to 4.2 or -4.2 to 7, so a strip of 2.8 stays free.
    const height = 14 * (0.3 + 0.5 * degree);
    return { cover: { x: -50, y: chance() < 0.5 ? -7 : 7 - height, width: 30 + 60 * chance(), height } };
  },
  'beside another code': (_, chance, text) => ({
    codes: [{ text }, { text: waybillNumber(chance), y: (25 + 20 * chance()) * either(chance) }],
  }),
  'among codes at other angles': (_, chance, text) => ({
    codes: [
      { text },
      { text: waybillNumber(chance), x: 42 * either(chance), module: 0.3, height: 10, degrees: 90 },
      { text: waybillNumber(chance), y: 50 * either(chance), degrees: 360 * chance() },
    ],
  }),
};

const either = (chance: () => number): number => (chance() < 0.5 ? -1 : 1);

/**
 * Makes 15 characters whatever the carrier: "SF" is followed by 13 digits, "7" by 14.
 */
function waybillNumber(chance: () => number): string {
  const carrier = ['SF', 'YT', 'JT', 'ZTO', 'STO', '7'][Math.floor(chance() * 6)]!;
  return carrier + Array.from({ length: 15 - carrier.length }, () => Math.floor(chance() * 10)).join('');
}

const labels: HardLabel[] = Object.entries(kinds).flatMap(([kind, hardship], row) =>
  Array.from({ length: labelsPerKind }, (_, index) => {
    // Each label has its own seed: row 2, index 3 gives 2 * 24 + 3 = 51. The order of the draws
    // below matters, since one more or one less changes everything drawn after it for that label.
    const chance = dice(row * labelsPerKind + index);
    const text = waybillNumber(chance);
    // The degree goes from 0 for the first label of a kind to 1 for the last, in steps of 1/23.
    // What the hardship returns is spread last into the scene and wins; its codes replace the
    // whole list, so such labels lose the random module and height.
    const { grain = 4, ...special } = hardship(index / (labelsPerKind - 1), chance, text);
    const scene = {
      codes: [{ text, module: 0.42 + 0.06 * chance(), height: 12 + 4 * chance() }],
      scale: 5.7 + 1.5 * chance(),
      degrees: 360 * chance(),
      aside: 20 * (chance() - 0.5),
      below: 20 * (chance() - 0.5),
      ...special,
    };
    return { kind, scene, grain };
  }),
);

/**
 * Hard labels before the camera. The scan window reads in a worker, which a browser doesn't slow
 * down; here the same code runs on the slowed main thread.
 */
export default async function scan({ medians }: Bench): Promise<Row[]> {
  const server = await createServer({ logLevel: 'error', server: { port: 0 } });
  await server.listen();
  const browser = await openBrowser();
  const phone = await openPhone(browser, server.resolvedUrls!.local[0]!);
  const page = await phone.newPage();
  await page.goto('/', { waitUntil: 'networkidle' });
  const { outcomes, times } = await readLabels(page);
  const [wait] = await medians(async () => [await page.evaluate(timeScan)]);
  await browser.close();
  await server.close();

  // Counts a label as missed if it was never read or took more pictures than given. One read in
  // its third picture is missed in two pictures, but not in ten.
  const missedIn = (pictures: number, kind?: string) => {
    const ofKind = outcomes.filter((_, index) => !kind || labels[index]!.kind === kind);
    return (100 * ofKind.filter(({ text, count }) => !text || count > pictures).length) / ofKind.length;
  };
  // The first code is the one wanted, so reading a neighbour's number counts as wrong too.
  const wrong = outcomes.filter(({ text }, index) => text && text !== labels[index]!.scene.codes[0]!.text);
  times.sort((a, b) => a - b);
  return [
    { name: 'ms from a label before the camera to its code, the decoder at full speed', value: wait },
    { name: 'ms to read a camera picture', value: times[Math.floor(times.length / 2)]!, aim: 100 },
    { name: 'ms to read a camera picture, slowest of twenty', value: times[Math.floor(times.length * 0.95)]!, aim: 100 },
    ...Object.keys(kinds).map((kind) => ({ name: `% of labels missed in two pictures: ${kind}`, value: missedIn(2, kind) })),
    { name: `% of all labels missed in ${patience} pictures`, value: missedIn(patience) },
    { name: 'labels read wrongly', value: wrong.length, aim: 0 },
  ];
}

/**
 * The pictures are drawn before the processor is slowed, as drawing them isn't measured. The
 * session isn't detached, so the main thread is still slowed when the scan window is timed on this
 * page.
 */
async function readLabels(page: Page) {
  const task = { labels, frame, patience };
  await page.evaluate(drawPictures, task);
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: slowness });
  return page.evaluate(readPictures, task);
}

// The rest runs in the page, so it can't use anything of this file.

interface Task {
  readonly labels: readonly HardLabel[];
  readonly frame: { readonly width: number; readonly height: number };
  readonly patience: number;
}

async function drawPictures({ labels, frame }: Task): Promise<void> {
  const path = '/test/labels.ts';
  const { drawScene } = (await import(path)) as typeof import('../../test/labels.ts');
  // The pictures stay in the page as a global, where the reading step picks them up by the index
  // of their label. Both steps must therefore run in the same document.
  Object.assign(globalThis, { pictures: labels.map(({ scene }) => drawScene(scene, frame.width, frame.height)) });
}

async function readPictures({ labels, frame, patience }: Task) {
  const [labelsPath, barcodePath] = ['/test/labels.ts', '/src/platform/barcode'];
  const { cameraPixels } = (await import(labelsPath)) as typeof import('../../test/labels.ts');
  const { greyPicture } = (await import(`${barcodePath}/picture.ts`)) as typeof import('../../src/platform/barcode/picture.ts');
  const { prepareDecoder, readBarcode } = (await import(`${barcodePath}/decode.ts`)) as typeof import('../../src/platform/barcode/decode.ts');
  const { pictures } = globalThis as unknown as { pictures: Uint8ClampedArray[] };
  // Comes before the clock first starts, so that getting the decoder ready doesn't count for the
  // first picture.
  await prepareDecoder();
  const [camera, canvas] = [0, 1].map(() => {
    const element = Object.assign(document.createElement('canvas'), frame);
    return element.getContext('2d', { willReadFrequently: true })!;
  }) as [CanvasRenderingContext2D, CanvasRenderingContext2D];
  const times: number[] = [];
  const outcomes: { text?: string; count: number }[] = [];
  for (const [index, { grain }] of labels.entries()) {
    let text: string | undefined;
    let count = 0;
    // The count goes up after a successful picture too, so it holds the number of pictures used: 1
    // if the first was read, and the full patience without a text if none was.
    for (; count < patience && !text; count++) {
      // Gives each picture grain of its own: label 3, try 4 has seed 34, and label 4 starts at 40.
      const seed = index * patience + count;
      camera.putImageData(new ImageData(cameraPixels(pictures[index]!, grain, seed), frame.width), 0, 0);
      const start = performance.now();
      // The measured part begins with copying from the camera's canvas, as from a video. Adding
      // the grain lies before it.
      canvas.drawImage(camera.canvas, 0, 0);
      const picture = greyPicture(canvas.getImageData(0, 0, frame.width, frame.height));
      text = await readBarcode(picture, ['CODE128', 'CODE39', 'CODE93', 'ITF', 'EAN13'], count);
      times.push(performance.now() - start);
    }
    outcomes.push({ text, count });
  }
  return { outcomes, times };
}

/** With a canvas in place of the camera. */
async function timeScan(): Promise<number> {
  const [labelsPath, scanPath] = ['/test/labels.ts', '/src/platform/scan.ts'];
  const { cameraPixels, drawScene } = (await import(labelsPath)) as typeof import('../../test/labels.ts');
  const { scanBarcode } = (await import(scanPath)) as typeof import('../../src/platform/scan.ts');
  const canvas = Object.assign(document.createElement('canvas'), { width: 1080, height: 1920 });
  const context = canvas.getContext('2d')!;
  // Must be replaced before the scan starts, which would otherwise ask for a real camera.
  navigator.mediaDevices.getUserMedia = () => {
    const film = canvas.captureStream();
    // The camera is on when its first picture comes.
    context.fillRect(0, 0, canvas.width, canvas.height);
    return Promise.resolve(film);
  };
  const label = drawScene({ codes: [{ text: 'SF1234567890123' }], scale: 7 }, canvas.width, canvas.height);
  const picture = new ImageData(cameraPixels(label), canvas.width);

  // Not awaited yet: the label comes into the picture only further down, once the video is shown,
  // and the clock starts just before that.
  const scan = scanBarcode();
  while (!document.querySelector('video:not(.off)')) await new Promise(requestAnimationFrame);
  const start = performance.now();
  context.putImageData(picture, 0, 0);
  await scan;
  return performance.now() - start;
}
