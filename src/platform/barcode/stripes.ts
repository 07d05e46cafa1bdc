/**
 * Prepares a camera picture for the decoder, which was made for clean black and white lines.
 * Bars are tall, so several rows say the same: their mean has little noise and is quick to
 * read. Each line is then split into black and white by what surrounds each point, which holds
 * in dim light, under a shadow and for bars of little more than a pixel.
 */

/** A grey picture, one byte a pixel. */
export interface GreyPicture {
  readonly pixels: Uint8Array;
  readonly width: number;
  readonly height: number;
}

export function greyPicture({ data, width, height }: ImageData): GreyPicture {
  const pixels = new Uint8Array(width * height);
  // Green makes up most of what looks bright, and has the least noise.
  for (let index = 0; index < pixels.length; index++) pixels[index] = data[4 * index + 1]!;
  return { pixels, width, height };
}

export function onItsSide({ pixels, width, height }: GreyPicture): GreyPicture {
  const turned = new Uint8Array(pixels.length);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) turned[x * height + y] = pixels[y * width + x]!;
  }
  return { pixels: turned, width: height, height: width };
}

/** One way to look at a picture. */
export interface Look {
  /** The lines rise to the right or fall, for labels held askew; one covers about ten degrees to both sides. */
  readonly degrees?: number;
  /** Brings back bars that a blurred picture has merged, at the price of more noise. */
  readonly sharpen?: boolean;
}

/** Picture rows that make one line. */
const rowsPerLine = 6;
/** Points that a bar's edge may lie apart in the result, per pixel. */
const stretch = 2;
/** Pixels to both sides that decide between black and white: wider than the widest bar. */
const reach = 15;
/** Share of the line's contrast below which its surroundings count as plain paper. */
const plain = 0.4;
const shortestLine = 100;

export interface Stripes {
  /** A picture file in the plainest format that the decoder takes (PGM). */
  readonly file: Uint8Array<ArrayBuffer>;
  /** How far a point of it is from the middle, in pixels of the camera picture. */
  readonly fromMiddle: (point: { x: number; y: number }) => number;
}

export function stripes({ pixels, width, height }: GreyPicture, { degrees = 0, sharpen = false }: Look): Stripes {
  const slope = Math.tan((degrees * Math.PI) / 180);
  const rise = Math.ceil(Math.abs(slope) * width);
  const lineCount = Math.floor((height + rise) / rowsPerLine);
  const head = new TextEncoder().encode(`P5 ${width * stretch} ${lineCount} 255\n`);
  const file = new Uint8Array(head.length + width * stretch * lineCount).fill(255);
  file.set(head);

  /** Where a line's points lie, counted from its left end. */
  const course = Int32Array.from({ length: width }, (_, x) => Math.round(slope * x) * width + x);
  const line = new Int32Array(width);
  const scratch = Array.from({ length: 4 }, () => new Int32Array(width)) as Extremes;

  for (let index = 0; index < lineCount; index++) {
    const top = index * rowsPerLine - (slope > 0 ? rise : 0);
    const [from, to] = insidePart(top, slope, width, height);
    const length = to - from;
    if (length < shortestLine) continue;

    line.fill(0);
    for (let row = 0; row < rowsPerLine; row++) {
      // The next row starts a little aside, along the bars.
      const start = (top + row) * width - Math.round((row - (rowsPerLine - 1) / 2) * slope);
      for (let x = 0; x < length; x++) line[x]! += pixels[start + course[from + x]!]!;
    }
    if (sharpen) sharpened(line, length, scratch[0]);
    split(line, length, scratch, file, head.length + (index * width + from) * stretch);
  }
  return {
    file,
    fromMiddle: ({ x, y }) => Math.hypot(x / stretch - width / 2, (y - lineCount / 2) * rowsPerLine),
  };
}

/** The part of a line that runs inside the picture, as its first column and the one after its last. */
function insidePart(top: number, slope: number, width: number, height: number): [number, number] {
  if (slope === 0) return [0, width];
  const ends = [(1 - top) / slope, (height - rowsPerLine - 1 - top) / slope].sort((a, b) => a - b);
  return [Math.max(0, Math.ceil(ends[0]!)) + rowsPerLine, Math.min(width, Math.floor(ends[1]!)) - rowsPerLine];
}

function sharpened(line: Int32Array, length: number, copy: Int32Array): void {
  const distance = 2;
  copy.set(line);
  for (let x = distance; x < length - distance; x++) {
    line[x] = copy[x]! + 0.75 * (2 * copy[x]! - copy[x - distance]! - copy[x + distance]!);
  }
}

/** Lowest and highest value of each block up to a point, and from that point on. */
type Extremes = [lowUpTo: Int32Array, highUpTo: Int32Array, lowFrom: Int32Array, highFrom: Int32Array];

/** Writes black points where the line is darker than halfway between the extremes around. */
function split(line: Int32Array, length: number, extremes: Extremes, file: Uint8Array, start: number): void {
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
