/** Pictures of a form: what the server has stored and what the phone still holds, on the way to one stored text. */
import { reactive, toRaw } from 'vue';
import { dropFile } from '@/platform/files';
import { showOverlay } from '@/platform/notices';
import { mergeImagesSideBySide, type MergeSettings } from './image-merge';
import { staticFileUrl } from './static-file';
import { UploadError, uploadTempFile } from './upload';

/** Copy a list of them freely, but never an entry: its upload is told to the entry itself. */
export interface ImageEntry {
  /** As records hold it. */
  url?: string;
  /** Of a picture that is only on the phone; `url` takes its place once it is stored. */
  path?: string;
  state?: 'uploading' | 'failed';
}

const fullAddress = /^((https?:)?\/\/|data:|blob:)/i;
const pictureName = /\.(jpe?g|png|gif|webp|bmp|heic)$/i;
/** Whole, or a path on the server as uploads give it. */
const isAddress = (text: string): boolean => fullAddress.test(text) || text.startsWith('/') || (text.includes('/') && pictureName.test(text));

/**
 * The pictures in a record's field, which joins them by commas. An address from elsewhere may hold commas of its own,
 * as in "…/a.jpg?resize,w_200".
 */
export function toImageList(stored: string | null | undefined): ImageEntry[] {
  const addresses: string[] = [];
  for (const part of (stored ?? '').split(',').map((part) => part.trim()).filter(Boolean)) {
    const before = addresses.at(-1) ?? '';
    const goesOn = fullAddress.test(before) && !pictureName.test(before) && !isAddress(part);
    if (goesOn) addresses[addresses.length - 1] = `${before},${part}`;
    else addresses.push(part);
  }
  return addresses.map((url) => ({ url }));
}

/** The text that a record holds of pictures that are stored. */
export const storedImages = (images: readonly ImageEntry[]): string => images.map(({ url = '' }) => url).join(',');

export const localImage = (path: string): ImageEntry => reactive({ path });

/** Where the picture can be seen. */
export const imageAddress = ({ url, path }: ImageEntry): string => path ?? staticFileUrl(url);

/**
 * Uploads what is only on the phone and gives the text to store, in the order of the list. With
 * `merge` all pictures become one JPEG, which then stands in their place in the list. Rejects
 * with the text to show; the list keeps every picture, and the next call sends only what is missing.
 */
export async function storeImages(
  images: ImageEntry[],
  { merge }: { merge?: boolean | Partial<MergeSettings> } = {},
): Promise<string> {
  const hide = merge && images.some(({ path }) => path) ? showOverlay('图片处理中') : undefined;
  try {
    if (hide && images.length > 1) await storeMerged(images, typeof merge === 'object' ? merge : {});
    await uploadImages(images);
    return storedImages(images);
  } finally {
    hide?.();
  }
}

/** Uploads file by file, as far as that is still to be done. Rejects with the first failure, after trying all. */
export async function uploadImages(images: readonly ImageEntry[]): Promise<void> {
  const waiting = images.filter(({ path }) => path);
  const errors: Error[] = [];
  async function work(): Promise<void> {
    for (let image = waiting.shift(); image; image = waiting.shift()) {
      await upload(image).catch((error: Error) => errors.push(error));
    }
  }
  // More at a time would starve each other on a slow line until all run out of time.
  await Promise.all([work(), work(), work()]);
  if (errors[0]) throw errors[0];
}

const uploads = new WeakMap<ImageEntry, Promise<void>>();

/** A save joins the upload that the choice of the picture began. */
function upload(image: ImageEntry): Promise<void> {
  const entry = toRaw(image);
  const running = uploads.get(entry) ?? send(image).finally(() => uploads.delete(entry));
  uploads.set(entry, running);
  return running;
}

async function send(image: ImageEntry): Promise<void> {
  const path = image.path!;
  image.state = 'uploading';
  try {
    const url = (await uploadTempFile(path, { showLoading: false })).trim();
    if (!url) throw new UploadError('上传失败');
    image.url = url;
    delete image.path;
    delete image.state;
  } catch (error) {
    image.state = 'failed';
    throw error;
  }
  dropFile(path);
}

/** The merge that was asked for last: a phone can't hold the photos of several. */
let lastMerge: Promise<unknown> = Promise.resolve();

async function storeMerged(images: ImageEntry[], limits: Partial<MergeSettings>): Promise<void> {
  const sources = images.map(imageAddress);
  const merge = lastMerge.then(() => mergeImagesSideBySide(sources, limits));
  lastMerge = merge.catch(() => undefined);
  let path: string;
  try {
    path = await merge;
  } catch {
    // One can't be drawn here, or has gone from the server. The others must not wait for it for ever: file by file they pass.
    return;
  }
  const merged = localImage(path);
  try {
    await upload(merged);
  } catch (error) {
    dropFile(path);
    throw error;
  }
  for (const image of images.splice(0, images.length, merged)) if (image.path) dropFile(image.path);
}
