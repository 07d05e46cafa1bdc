import type { BarcodeFormat } from './formats';
import type { ReadReply, ReadRequest } from './worker';

export interface BarcodeRead {
  readonly text: string;
  /** The picture in which it was read. */
  readonly snapshot?: Blob;
}

/** Reads beside the app's own work, so that the screen stays quick. Kept for the next scan. */
let worker: Worker | undefined;

/** Loads the decoder. The first picture waits for it. */
export function prepareReader(): Worker {
  if (worker) return worker;
  const reader = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' });
  // It may fail to load before the first picture: that one then tries again.
  reader.addEventListener('error', () => discard(reader));
  worker = reader;
  return reader;
}

function discard(reader: Worker): void {
  reader.terminate();
  if (worker === reader) worker = undefined;
}

/** The text of the barcode in a picture, if there is one. Takes the picture over. Rejects with the text to show. */
export function readPicture({ data, width, height }: ImageData, formats: readonly BarcodeFormat[]): Promise<string | undefined> {
  const reader = prepareReader();
  const { port1, port2 } = new MessageChannel();
  return new Promise((resolve, reject) => {
    function fail(): void {
      discard(reader);
      reject(new Error('扫码功能加载失败，请检查网络后重试'));
    }
    reader.addEventListener('error', fail, { once: true });
    port1.addEventListener('message', ({ data: reply }: MessageEvent<ReadReply>) => {
      reader.removeEventListener('error', fail);
      port1.close();
      if (reply === 'failed') fail();
      else resolve(reply.text);
    });
    port1.start();
    const request: ReadRequest = { picture: { data, width, height }, formats: [...formats] };
    reader.postMessage(request, [data.buffer as ArrayBuffer, port2]);
  });
}
