import { prepareDecoder, readBarcode, type Box } from './decode';
import type { BarcodeFormat } from './formats';

export interface ReadRequest {
  readonly picture: ImageBitmap;
  /** Where to look. */
  readonly box: Box;
  readonly formats: readonly BarcodeFormat[];
  /** Keep the picture in which a barcode was read. */
  readonly snapshot: boolean;
}

export interface BarcodeRead {
  readonly text: string;
  readonly snapshot?: Blob;
}

const ready = prepareDecoder();
let count = 0;

addEventListener('message', async ({ data, ports: [reply] }: MessageEvent<ReadRequest>) => {
  const { picture, box, formats, snapshot } = data;
  try {
    await ready;
    const text = await readBarcode(picture, box, formats, count++);
    reply!.postMessage(text && { text, snapshot: snapshot ? await jpeg(picture) : undefined });
  } catch {
    reply!.postMessage('failed');
  } finally {
    picture.close();
  }
});

function jpeg(picture: ImageBitmap): Promise<Blob> {
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  canvas.getContext('2d')!.drawImage(picture, 0, 0);
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.75 });
}
