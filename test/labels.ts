/** Draws pictures of parcel labels as a camera sees them. Plain arithmetic, so that it runs in Node and in the browser. */

/** Bars and gaps of the 106 symbols, six widths each. */
const symbols =
  '212222222122222221121223121322131222122213122312132212221213221312231212112232122132122231113222123122123221' +
  '223211221132221231213212223112312131311222321122321221312212322112322211212123212321232121111323131123131321' +
  '112313132113132311211313231113231311112133112331132131113123113321133121313121211331231131213113213311213131' +
  '311123311321331121312113312311332111314111221411431111111224111422121124121421141122141221112214112412122114' +
  '122411142112142211241211221114413111241112134111111242121142121241114212124112124211411212421112421211212141' +
  '214121412121111143111341131141114113114311411113411311113141114131311141411131211412211214211232';
const stop = '2331112';
const startB = 104;
const startC = 105;
const toC = 99;

/** The Code 128 of capital letters followed by digits, one entry per module: true is a bar. */
export function code128(text: string): boolean[] {
  const [, letters = '', digits = ''] = /^(.*?)((?:\d\d)*)$/.exec(text)!;
  const pairs = (digits.match(/../g) ?? []).map(Number);
  const values = letters
    ? [startB, ...[...letters].map((letter) => letter.charCodeAt(0) - 32), ...(pairs.length > 0 ? [toC, ...pairs] : [])]
    : [startC, ...pairs];
  const check = values.reduce((sum, value, index) => sum + value * Math.max(1, index), 0) % 103;
  const widths = [...values, check].map((value) => symbols.slice(value * 6, value * 6 + 6)).join('') + stop;
  return [...widths].flatMap((width, index) => Array<boolean>(Number(width)).fill(index % 2 === 0));
}

/** Repeatable chance: numbers from 0 to 1. */
export function dice(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** Lengths in millimetres; the origin is the middle of the label, or of the picture for `aside` and `below`. */
export interface Scene {
  readonly codes: readonly { text: string; y?: number; height?: number; module?: number }[];
  /** Camera pixels per millimetre: fewer from farther away. */
  readonly scale: number;
  readonly degrees?: number;
  readonly aside?: number;
  readonly below?: number;
  /** Radius over which points run together. */
  readonly blur?: number;
  /** Brightness of white paper, from 0 to 1. */
  readonly light?: number;
  /** Something grey over the label. */
  readonly cover?: { x: number; y: number; width: number; height: number };
}

const label = { width: 100, height: 150 };
const cardboard = 0.5;

/** A label of 100 × 150 mm on a parcel, in shades of grey from 0 to 255. */
export function drawScene(scene: Scene, width: number, height: number): Uint8ClampedArray {
  const { scale, degrees = 0, aside = 0, below = 0, blur = 0.05, light = 0.85, cover } = scene;
  const codes = scene.codes.map(({ text, y = 0, height = 14, module = 0.45 }) => {
    const bars = code128(text);
    return { bars, module, y, height, width: bars.length * module };
  });
  const print = smallPrint(scene.codes[0]!.text);

  function brightness(x: number, y: number): number {
    if (Math.abs(x) > label.width / 2 || Math.abs(y) > label.height / 2) return cardboard;
    if (cover && x > cover.x && x < cover.x + cover.width && y > cover.y && y < cover.y + cover.height) return 0.45;
    for (const code of codes) {
      // No print comes nearer to a code than this.
      if (Math.abs(y - code.y) > code.height / 2 + 2 || Math.abs(x) > code.width / 2 + 4) continue;
      const bar = Math.abs(y - code.y) < code.height / 2 && code.bars[Math.floor((x + code.width / 2) / code.module)];
      return bar ? 0.05 : 1;
    }
    return print(x, y) ? 0.1 : 1;
  }

  const cos = Math.cos((degrees * Math.PI) / 180);
  const sin = Math.sin((degrees * Math.PI) / 180);
  const points = new Float32Array(width * height);
  // Several samples a pixel, as each sensor cell sees a small area.
  const samples = [-1 / 3, 0, 1 / 3];
  for (let index = 0; index < points.length; index++) {
    const y = (Math.floor(index / width) - height / 2) / scale - below;
    for (const sample of samples) {
      const x = ((index % width) + sample - width / 2) / scale - aside;
      points[index]! += brightness(x * cos + y * sin, y * cos - x * sin) / samples.length;
    }
  }
  const seen = blurred(blurred(points, 1, blur * scale), width, blur * scale);
  return Uint8ClampedArray.from(seen, (point) => 255 * light * (0.1 + 0.9 * point));
}

/** Lines of letter-like marks, different for each label. */
function smallPrint(seed: string): (x: number, y: number) => boolean {
  const chance = dice(Number(seed.replaceAll(/\D/g, '').slice(-6)));
  const columns = label.width * 2;
  const marks = new Uint8Array(columns * label.height * 2);
  for (let line = 0; line < 40; line++) {
    const top = Math.floor(chance() * (label.height * 2 - 5));
    const left = Math.floor(chance() * 60);
    for (let mark = 0; mark < 10 + chance() * 50; mark++) {
      for (let row = 0; row < 5; row++) if (chance() < 0.6) marks[(top + row) * columns + left + mark * 2] = 1;
    }
  }
  return (x, y) => marks[Math.floor((y + label.height / 2) * 2) * columns + Math.floor((x + label.width / 2) * 2)] === 1;
}

/** Spreads each point over its neighbours at a distance of `step` (1 beside, the width above and below). */
function blurred(points: Float32Array, step: number, radius: number): Float32Array {
  const reach = Math.ceil(radius * 3);
  const weights = Array.from({ length: 2 * reach + 1 }, (_, index) => Math.exp(-((index - reach) ** 2) / (2 * radius ** 2)));
  const sum = weights.reduce((a, b) => a + b);
  return points.map((_, index) => {
    let value = 0;
    for (let at = -reach; at <= reach; at++) value += weights[at + reach]! * (points[index + at * step] ?? points[index]!);
    return value / sum;
  });
}

/** Grain of a camera, long enough that no pattern shows. */
const grains = Float32Array.from({ length: 65_521 }, ((chance) => () => chance() + chance() + chance() - 1.5)(dice(1)));

/** A picture in shades of grey as a canvas holds it, with the camera's grain; each seed gives another. */
export function cameraPixels(picture: Uint8ClampedArray, grain = 0, seed = 0): Uint8ClampedArray<ArrayBuffer> {
  const pixels = new Uint8ClampedArray(picture.length * 4).fill(255);
  for (let index = 0; index < picture.length; index++) {
    const at = index * 4;
    pixels[at] = picture[index]! + 2 * grain * grains[(index + seed * 7919) % grains.length]!;
    pixels[at + 1] = pixels[at + 2] = pixels[at]!;
  }
  return pixels;
}
