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
function code128(text: string): boolean[] {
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

interface Code {
  readonly text: string;
  /** Its middle on the label. */
  readonly x?: number;
  readonly y?: number;
  readonly height?: number;
  readonly module?: number;
  /** Printed at an angle to the label, or on another parcel. */
  readonly degrees?: number;
}

/** Lengths in millimetres; the origin is the middle of the label, or of the picture for `aside` and `below`. */
export interface Scene {
  readonly codes: readonly Code[];
  /** Camera pixels per millimetre: fewer from farther away. */
  readonly scale: number;
  readonly degrees?: number;
  /** Degrees by which the picture's lower side is nearer to the camera than its upper side. */
  readonly lean?: number;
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
const cameraDistance = 250;

/** A label of 100 × 150 mm on a parcel, in shades of grey from 0 to 255. */
export function drawScene(scene: Scene, width: number, height: number): Uint8ClampedArray {
  const { scale, degrees = 0, lean = 0, aside = 0, below = 0, blur = 0.05, light = 0.85, cover } = scene;
  const codes = scene.codes.map(placed);
  const print = labelPrint(scene.codes[0]!.text);

  function brightness(x: number, y: number): number {
    if (cover && x > cover.x && x < cover.x + cover.width && y > cover.y && y < cover.y + cover.height) return 0.45;
    for (const code of codes) {
      const along = (x - code.x) * code.cos + (y - code.y) * code.sin;
      const across = Math.abs((y - code.y) * code.cos - (x - code.x) * code.sin);
      // No print comes nearer to a code than this.
      if (across > code.height / 2 + 2 || Math.abs(along) > code.width / 2 + 4) continue;
      const bar = across < code.height / 2 && code.bars[Math.floor((along + code.width / 2) / code.module)];
      return bar ? 0.05 : 1;
    }
    if (Math.abs(x) > label.width / 2 || Math.abs(y) > label.height / 2) return cardboard;
    return print(x, y) ? 0.1 : 1;
  }

  const [cos, sin] = direction(degrees);
  const [upright, away] = direction(lean);
  const points = new Float32Array(width * height);
  // Several samples a pixel, as each sensor cell sees a small area.
  const samples = [-1 / 3, 0, 1 / 3];
  for (let index = 0; index < points.length; index++) {
    const seenY = (Math.floor(index / width) - height / 2) / scale;
    const nearness = upright + (seenY * away) / cameraDistance;
    const y = seenY / nearness - below;
    for (const sample of samples) {
      const x = (((index % width) + sample - width / 2) / scale) * (upright / nearness) - aside;
      points[index]! += brightness(x * cos + y * sin, y * cos - x * sin) / samples.length;
    }
  }
  const seen = blurred(blurred(points, 1, blur * scale), width, blur * scale);
  return new Uint8ClampedArray(seen.map((point) => 255 * light * (0.1 + 0.9 * point)));
}

function placed({ text, x = 0, y = 0, height = 14, module = 0.45, degrees = 0 }: Code) {
  const bars = code128(text);
  const [cos, sin] = direction(degrees);
  return { bars, module, x, y, height, width: bars.length * module, cos, sin };
}

function direction(degrees: number): [cos: number, sin: number] {
  const angle = (degrees * Math.PI) / 180;
  return [Math.cos(angle), Math.sin(angle)];
}

/** Text of several sizes and the rules of a table, different for each label. */
function labelPrint(seed: string): (x: number, y: number) => boolean {
  const chance = dice(Number(seed.replaceAll(/\D/g, '').slice(-6)));
  const perMillimetre = 4;
  const [columns, rows] = [label.width * perMillimetre, label.height * perMillimetre];
  const ink = new Uint8Array(columns * rows);
  const fill = (left: number, top: number, width: number, height: number) => {
    for (let row = top; row < Math.min(rows, top + height); row++) {
      ink.fill(1, row * columns + left, row * columns + Math.min(columns, left + width));
    }
  };
  for (let line = 0; line < 40; line++) {
    // Letters of six by six strokes, most of them small.
    const stroke = chance() < 0.8 ? 2 : 5;
    const top = Math.floor(chance() * rows);
    const start = Math.floor(chance() * 0.6 * columns);
    const end = start + (0.1 + 0.5 * chance()) * columns;
    for (let left = start; left < end; left += 7 * stroke) {
      for (let part = 0; part < 4; part++) {
        const [across, down] = [Math.floor(chance() * 6) * stroke, Math.floor(chance() * 6) * stroke];
        if (chance() < 0.5) fill(left, top + down, 6 * stroke, stroke);
        else fill(left + across, top, stroke, 6 * stroke);
      }
    }
  }
  for (let rule = 0; rule < 6; rule++) {
    if (chance() < 0.6) fill(0, Math.floor(chance() * rows), columns, 1);
    else fill(Math.floor(chance() * columns), 0, 1, rows);
  }
  return (x, y) =>
    ink[Math.floor((y + label.height / 2) * perMillimetre) * columns + Math.floor((x + label.width / 2) * perMillimetre)] === 1;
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
