import { dropFile, keepFile, keptFile } from '@/platform/files';
import { httpDownload } from '@/platform/http';
import { drawJpeg, imageSize, type PlacedImage } from '@/platform/images';
import { apiBaseUrl } from '@/settings';

/** Largest sides and area in pixels; every call may set its own. */
export const imageMergeDefaults = {
  maxCanvasWidth: 1800,
  maxCanvasHeight: 3200,
  maxPixels: 4_200_000,
  maxImageWidth: 900,
  maxImageHeight: 1400,
  /** Of the JPEG, 0 to 1. */
  quality: 0.76,
};
export type MergeSettings = typeof imageMergeDefaults;

interface ImageInfo {
  readonly src: string;
  /** A local path of the same picture. */
  readonly path: string;
  readonly width: number;
  readonly height: number;
}

/** Joins pictures, local ones or addresses, left to right into one JPEG and gives its local path. One alone stays as it is. */
export async function mergeImagesSideBySide(sources: readonly string[], options: Partial<MergeSettings> = {}): Promise<string> {
  const [first = '', ...others] = sources.filter(Boolean);
  if (others.length === 0) return first;
  const settings = { ...imageMergeDefaults, ...options };
  const images: ImageInfo[] = [];
  try {
    for (const source of [first, ...others]) images.push(await loadImageInfo(source));
    const { places, ...size } = layOutSideBySide(images, settings);
    const merged = await drawJpeg(size, places, settings.quality);
    return keepFile(new File([merged], 'merged.jpg', { type: merged.type }));
  } finally {
    for (const { src, path } of images) if (path !== src) dropFile(path);
  }
}

/** What the browser doesn't hold itself is copied first: a picture from elsewhere can be shown, but not drawn and read again. */
async function loadImageInfo(src: string): Promise<ImageInfo> {
  const path = src.startsWith('blob:') ? src : keepFile(await (isAddress(src) ? fetched(src) : keptFile(src)));
  return { src, path, ...(await imageSize(path)) };
}

/** Every other path is one of the phone's, such as "/storage/…" or "file://…". */
const isAddress = (src: string): boolean => /^(https?:|data:|\/\/)/i.test(src) || src.startsWith(`${apiBaseUrl}/`);

async function fetched(url: string): Promise<File> {
  const { status, body } = await httpDownload({ url, name: 'picture' });
  if (status !== 200) throw new Error(`picture not loaded: ${status}`);
  return body;
}

/** Each picture is shrunk to its own limits, then all together to those of the whole; centred from top to bottom. */
export function layOutSideBySide(
  images: readonly Pick<ImageInfo, 'path' | 'width' | 'height'>[],
  limits: MergeSettings = imageMergeDefaults,
): { width: number; height: number; places: PlacedImage[] } {
  const pixels = (length: number) => Math.max(1, Math.round(length));
  const shrunk = images.map(({ path, width, height }) => {
    const scale = Math.min(1, limits.maxImageWidth / width, limits.maxImageHeight / height);
    return { path, width: pixels(width * scale), height: pixels(height * scale) };
  });
  const fullWidth = shrunk.reduce((sum, image) => sum + image.width, 0);
  const fullHeight = Math.max(...shrunk.map((image) => image.height));
  const scale = Math.min(
    1,
    limits.maxCanvasWidth / fullWidth,
    limits.maxCanvasHeight / fullHeight,
    Math.sqrt(limits.maxPixels / (fullWidth * fullHeight)),
  );
  const width = pixels(fullWidth * scale);
  const height = pixels(fullHeight * scale);

  let passed = 0;
  let x = 0;
  const places = shrunk.map((image, index) => {
    passed += image.width;
    // Rounded edges, not rounded widths: no gaps, and the last picture ends where the whole does.
    const right = index === shrunk.length - 1 ? width : Math.round(passed * scale);
    const own = { width: Math.max(1, right - x), height: pixels(image.height * scale) };
    const place = { path: image.path, x, y: Math.round((height - own.height) / 2), ...own };
    x = right;
    return place;
  });
  return { width, height, places };
}
