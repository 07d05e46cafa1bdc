/** Pictures as pixels: their size, and new ones drawn from them. */

export interface PlacedImage {
  readonly path: string;
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** Rejects what is no picture, or none that this browser can read. */
async function load(path: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = path;
  await image.decode();
  return image;
}

export async function imageSize(path: string): Promise<{ width: number; height: number }> {
  const { naturalWidth, naturalHeight } = await load(path);
  return { width: naturalWidth, height: naturalHeight };
}

/** Draws pictures on white. Their paths must be local: a browser gives nothing back once another origin's picture is on it. */
export async function drawJpeg(
  { width, height }: { width: number; height: number },
  images: readonly PlacedImage[],
  quality: number,
): Promise<Blob> {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#fff';
  context.fillRect(0, 0, width, height);
  // One after the other: a phone can't hold many decoded photos.
  for (const { path, ...place } of images) {
    context.drawImage(await load(path), place.x, place.y, place.width, place.height);
  }
  const drawn = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', quality));
  if (!drawn) throw new Error('canvas not exported');
  return drawn;
}

/** How files begin that phones and cameras write; some browsers can't read them all. */
const beginnings = /^(\xff\xd8\xff|\x89PNG|GIF8|RIFF....WEBP|II\*\0|MM\0\*|....ftyp(hei|hev|mif|msf|avi))/s;

/** Whatever its name says: a renamed document would be stored and never shown. */
export async function isPicture(file: File): Promise<boolean> {
  const bytes = new Uint8Array(await file.slice(0, 12).arrayBuffer());
  if (beginnings.test(String.fromCharCode(...bytes))) return true;
  const path = URL.createObjectURL(file);
  try {
    await load(path);
    return true;
  } catch {
    return false;
  } finally {
    URL.revokeObjectURL(path);
  }
}

const smallEnough = 400_000;
/** Of the shorter side, so that long screenshots stay legible. */
const sharpEnough = 1280;
/** Some phones draw nothing on larger canvases. */
const mostPixels = 12_000_000;

/** A photo as it is worth uploading: a tenth of the bytes, every label still legible. */
export async function compressedImage(file: File): Promise<File> {
  if (file.size <= smallEnough || file.type === 'image/gif') return file;
  const path = URL.createObjectURL(file);
  try {
    const { width, height } = await imageSize(path);
    const scale = Math.min(1, sharpEnough / Math.min(width, height), Math.sqrt(mostPixels / (width * height)));
    const size = { width: Math.round(width * scale), height: Math.round(height * scale) };
    const drawn = await drawJpeg(size, [{ path, x: 0, y: 0, ...size }], 0.8);
    if (drawn.size >= file.size) return file;
    return new File([drawn], `${file.name.replace(/\.[^.]*$/, '')}.jpg`, { type: drawn.type });
  } catch {
    // A format that this browser can't read may still be one that the server can.
    return file;
  } finally {
    URL.revokeObjectURL(path);
  }
}
