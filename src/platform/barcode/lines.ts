/**
 * Draws lines across bars for the decoder, which was made for clean black and white lines. Bars are
 * tall, so several neighbouring lines say the same: their mean has little noise. Each is then split
 * into black and white by what surrounds each point, which holds in dim light, under a shadow and for
 * bars of little more than a pixel.
 */
import type { Bars } from './bars';
import { fromMiddle, type GreyPicture } from './picture';

/** Neighbours that make one line. */
const together = 8;
const apart = 4;
/** Points that a bar's edge may lie apart in the result, per pixel. */
const stretch = 2;
/** Pixels to both sides that decide between black and white: wider than the widest bar. */
const reach = 15;
/** Share of the line's contrast below which its surroundings count as plain paper. */
const plain = 0.4;
/** Bars at the ends that were not found, and the white that the decoder wants to see beside a code. */
const margin = 40;

interface Lines {
  /** A picture file in the plainest format that the decoder takes (PGM). */
  readonly file: Uint8Array<ArrayBuffer>;
  /** How far one of its points lies from the middle of the camera picture. */
  readonly distance: (x: number, y: number) => number;
}

/**
 * Lines across all of the bars. On a label that leans away from the camera, bars are not upright on
 * their row: the lines then climb by `slope` against the bars' own direction.
 */
export function drawLines(picture: GreyPicture, bars: Bars, slope: number): Lines {
  const { pixels, width, height } = picture;
  const { x: cos, y: sin } = bars.across;
  const length = Math.ceil(bars.length) + 2 * margin;
  const count = Math.ceil(bars.height / apart);
  const stepX = cos - slope * sin;
  const stepY = sin + slope * cos;
  /** Where a line has its point, counted from the middle of the bars. */
  const place = (along: number, down: number) => ({
    x: bars.x + along * stepX - down * sin,
    y: bars.y + along * stepY + down * cos,
  });

  const lineSize = length * stretch;
  // Each line also sharpened, which brings back bars that a blurred picture has merged.
  const head = new TextEncoder().encode(`P5 ${lineSize} ${2 * count} 255\n`);
  const file = new Uint8Array(head.length + 2 * count * lineSize).fill(255);
  file.set(head);
  const line = new Int32Array(length);
  const sharp = new Int32Array(length);
  const scratch = Array.from({ length: 4 }, () => new Int32Array(length)) as Extremes;

  for (let index = 0; index < count; index++) {
    line.fill(0);
    for (let part = 0; part < together; part++) {
      let { x, y } = place(-length / 2, (index + 0.5 - count / 2) * apart + part + 0.5 - together / 2);
      for (let at = 0; at < length; at++, x += stepX, y += stepY) {
        const column = x < 0 ? 0 : x < width ? x | 0 : width - 1;
        const row = y < 0 ? 0 : y < height ? y | 0 : height - 1;
        line[at]! += pixels[row * width + column]!;
      }
    }
    split(line, scratch, file, head.length + 2 * index * lineSize);
    sharpen(line, sharp);
    split(sharp, scratch, file, head.length + (2 * index + 1) * lineSize);
  }
  return {
    file,
    distance(x, y) {
      const point = place(x / stretch - length / 2, (y / 2 - count / 2) * apart);
      return fromMiddle(picture, point.x, point.y);
    },
  };
}

function sharpen(line: Int32Array, sharp: Int32Array): void {
  const distance = 2;
  sharp.set(line);
  for (let x = distance; x < line.length - distance; x++) {
    sharp[x] = line[x]! + 0.75 * (2 * line[x]! - line[x - distance]! - line[x + distance]!);
  }
}

/** Lowest and highest value of each block up to a point, and from that point on. */
type Extremes = [lowUpTo: Int32Array, highUpTo: Int32Array, lowFrom: Int32Array, highFrom: Int32Array];

/** Writes black points where the line is darker than halfway between the extremes around. */
function split(line: Int32Array, extremes: Extremes, file: Uint8Array, start: number): void {
  const { length } = line;
  const [lowUpTo, highUpTo, lowFrom, highFrom] = extremes;
  let darkest = Infinity;
  let brightest = -Infinity;
  // With blocks as long as the surroundings, two values give the extreme of any stretch of that length.
  const block = 2 * reach + 1;
  for (let first = 0; first < length; first += block) {
    const last = Math.min(length, first + block) - 1;
    let low = line[first]!;
    let high = low;
    for (let x = first; x <= last; x++) {
      const value = line[x]!;
      if (value < low) low = value;
      else if (value > high) high = value;
      lowUpTo[x] = low;
      highUpTo[x] = high;
    }
    if (low < darkest) darkest = low;
    if (high > brightest) brightest = high;
    low = high = line[last]!;
    for (let x = last; x >= first; x--) {
      const value = line[x]!;
      if (value < low) low = value;
      else if (value > high) high = value;
      lowFrom[x] = low;
      highFrom[x] = high;
    }
  }

  const leastContrast = (brightest - darkest) * plain;
  for (let x = reach; x < length - reach; x++) {
    const low = Math.min(lowFrom[x - reach]!, lowUpTo[x + reach]!);
    const high = Math.max(highFrom[x - reach]!, highUpTo[x + reach]!);
    if (high - low < leastContrast) continue;
    const twiceMiddle = low + high;
    const point = start + x * stretch;
    if (2 * line[x]! < twiceMiddle) file[point] = 0;
    // Halfway to the next pixel.
    if (line[x]! + line[x + 1]! < twiceMiddle) file[point + 1] = 0;
  }
}
