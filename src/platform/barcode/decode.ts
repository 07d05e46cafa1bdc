import { prepareZXingModule, readBarcodes, type ReaderOptions } from 'zxing-wasm/reader';
import decoderFile from 'zxing-wasm/reader/zxing_reader.wasm?url';
import { findBars, type Bars } from './bars';
import { barcodeFormats, type BarcodeFormat } from './formats';
import { drawLines } from './lines';
import type { GreyPicture } from './picture';

/** Loads the decoder, so that the first picture need not wait for it. */
export async function prepareDecoder(): Promise<void> {
  await prepareZXingModule({ overrides: { locateFile: () => decoderFile }, fireImmediately: true });
}

const settings: ReaderOptions = {
  tryHarder: true,
  // The lines are level, dark on white and of the right size.
  tryRotate: false,
  tryInvert: false,
  tryDownscale: false,
  // In a single line the decoder may see a code where there is none. Each comes plain and sharpened.
  minLineCount: 3,
  textMode: 'Plain',
};

/** Besides level lines, one of these in each picture: they find codes that lean up to 50 degrees away from the camera. */
const slopes = [0.2, -0.2];

interface Code {
  readonly text: string;
  /** From the middle of the picture. */
  readonly distance: number;
  /** Of the bars in which it was read. */
  readonly length: number;
}

/**
 * The text of the barcode nearest to the middle of a picture, if there is one. Who aims at a code that
 * can't be read gets none, and not its neighbour. `count` tells how many pictures came before.
 */
export async function readBarcode(
  picture: GreyPicture,
  formats: readonly BarcodeFormat[],
  count: number,
): Promise<string | undefined> {
  let nearest: Code | undefined;
  let longestUnread = 0;
  // Much shorter bars are no code that somebody aims at, but print.
  const isNeighbour = ({ length }: { length: number }) => length < 3 * longestUnread;
  for (const bars of findBars(picture)) {
    if (nearest && nearest.distance < bars.distance) break;
    if (isNeighbour(bars)) continue;
    const code = (await decode(picture, bars, 0, formats)) ?? (await decode(picture, bars, slopes[count % 2]!, formats));
    if (!code) longestUnread = Math.max(longestUnread, bars.length);
    else if (!nearest || code.distance < nearest.distance) nearest = code;
  }
  return nearest && !isNeighbour(nearest) ? nearest.text : undefined;
}

/** Reads what lines across some bars meet. Of several codes side by side, the nearest to the middle. */
async function decode(
  picture: GreyPicture,
  bars: Bars,
  slope: number,
  formats: readonly BarcodeFormat[],
): Promise<Code | undefined> {
  const { file, distance } = drawLines(picture, bars, slope);
  const found = await readBarcodes(file, { ...settings, formats: formats.map((format) => barcodeFormats[format]) });
  const codes = found.map(({ text, position: { topLeft, bottomRight } }) => ({
    text,
    distance: distance((topLeft.x + bottomRight.x) / 2, (topLeft.y + bottomRight.y) / 2),
    length: bars.length,
  }));
  return codes.sort((a, b) => a.distance - b.distance)[0];
}
