/*
 * Reads barcodes off the page's own thread. The decoder starts to load with the worker, and each
 * picture is answered on the port that came with it, so replies can't be mixed up.
 */
import { prepareDecoder, readBarcode } from './decode';
import type { BarcodeFormat } from './formats';
import { greyPicture } from './picture';

export interface ReadRequest {
  readonly picture: Pick<ImageData, 'data' | 'width' | 'height'>;
  readonly formats: readonly BarcodeFormat[];
}

/** The text of a barcode, if there is one. */
export type ReadReply = { readonly text: string | undefined } | 'failed';

const ready = prepareDecoder();
let count = 0;

addEventListener('message', async ({ data, ports: [port] }: MessageEvent<ReadRequest>) => {
  const answer = (reply: ReadReply) => port!.postMessage(reply);
  try {
    await ready;
    answer({ text: await readBarcode(greyPicture(data.picture), data.formats, count++) });
  } catch {
    // A failed load stays failed: `ready` rejects for later pictures too, until the page replaces
    // this worker.
    answer('failed');
  }
});
