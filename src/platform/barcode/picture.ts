/** A picture in shades of grey, one byte a pixel. */
export interface GreyPicture {
  readonly pixels: Uint8Array;
  readonly width: number;
  readonly height: number;
}

export function greyPicture({ data, width, height }: Pick<ImageData, 'data' | 'width' | 'height'>): GreyPicture {
  const pixels = new Uint8Array(width * height);
  // Green makes up most of what looks bright, and has the least noise.
  for (let index = 0; index < pixels.length; index++) pixels[index] = data[4 * index + 1]!;
  return { pixels, width, height };
}

export const fromMiddle = ({ width, height }: GreyPicture, x: number, y: number): number =>
  Math.hypot(x - width / 2, y - height / 2);
