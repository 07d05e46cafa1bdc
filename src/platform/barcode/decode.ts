import { prepareZXingModule, readBarcodes, type ReaderOptions, type ReadResult } from 'zxing-wasm/reader';
import decoderFile from 'zxing-wasm/reader/zxing_reader.wasm?url';
import { barcodeFormats, type BarcodeFormat } from './formats';
import { greyPicture, onItsSide, stripes, type GreyPicture, type Look } from './stripes';

/** Loads the decoder, so that the first picture need not wait for it. */
export async function prepareDecoder(): Promise<void> {
  await prepareZXingModule({ overrides: { locateFile: () => decoderFile }, fireImmediately: true });
}

const settings: ReaderOptions = {
  tryHarder: true,
  // The stripes are upright, dark on white and of the right size.
  tryRotate: false,
  tryInvert: false,
  tryDownscale: false,
  // In a single line the decoder may see a code where there is none.
  minLineCount: 2,
  textMode: 'Plain',
};

/** Besides the straight look at each picture, one of these in turn. */
const furtherLooks: readonly (Look & { sideways?: boolean })[] = [
  { degrees: 20 },
  { degrees: -20 },
  { sharpen: true },
  { sideways: true },
];

/** Part of a picture, in pixels. */
export interface Box {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

const context = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;

/** The text of the barcode nearest to the middle of a box, if there is one. `count` tells how many pictures came before. */
export async function readBarcode(
  picture: ImageBitmap,
  box: Box,
  formats: readonly BarcodeFormat[],
  count: number,
): Promise<string | undefined> {
  context.canvas.width = box.width;
  context.canvas.height = box.height;
  context.drawImage(picture, -box.x, -box.y);
  const grey = greyPicture(context.getImageData(0, 0, box.width, box.height));
  const { sideways, ...look } = furtherLooks[count % furtherLooks.length]!;
  return (await take(grey, {}, formats)) ?? take(sideways ? onItsSide(grey) : grey, look, formats);
}

async function take(picture: GreyPicture, look: Look, formats: readonly BarcodeFormat[]): Promise<string | undefined> {
  const { file, fromMiddle } = stripes(picture, look);
  const codes = await readBarcodes(file, { ...settings, formats: formats.map((format) => barcodeFormats[format]) });
  const distance = ({ position: { topLeft, bottomRight } }: ReadResult) =>
    fromMiddle({ x: (topLeft.x + bottomRight.x) / 2, y: (topLeft.y + bottomRight.y) / 2 });
  return codes.sort((a, b) => distance(a) - distance(b))[0]?.text;
}
