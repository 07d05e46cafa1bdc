import type { BarcodeRead, ReadRequest } from './worker';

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

/** Looks for a barcode in a picture, which it takes over. Rejects with the text to show. */
export function readFrame(request: ReadRequest): Promise<BarcodeRead | undefined> {
  const reader = prepareReader();
  const { port1, port2 } = new MessageChannel();
  return new Promise((resolve, reject) => {
    function fail(): void {
      discard(reader);
      reject(new Error('识别组件加载失败，请检查网络后重试'));
    }
    reader.addEventListener('error', fail, { once: true });
    port1.addEventListener('message', ({ data }: MessageEvent<BarcodeRead | 'failed' | undefined>) => {
      reader.removeEventListener('error', fail);
      port1.close();
      if (data === 'failed') fail();
      else resolve(data);
    });
    port1.start();
    reader.postMessage(request, [request.picture, port2]);
  });
}
