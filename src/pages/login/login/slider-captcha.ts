/** Geometry of the slider puzzle. Positions are held in the units of the server's picture; only the drawing is scaled. */
const sliderCaptchaWidth = 300;
const pictureHeight = 150;
const handleSide = 40;
export const farthestOffset = sliderCaptchaWidth - handleSide;

/** A shorter drag is taken for a slip and is not sent. */
export const smallestDrag = 5;
export const defaultPieceSide = 48;

/** Sizes on the screen, in pixels, for the width that the layout offers (0 when unknown). */
export function drawnGeometry(offeredWidth: number) {
  const width = Math.min(sliderCaptchaWidth, Math.max(200, Math.floor(offeredWidth) || sliderCaptchaWidth));
  const scale = width / sliderCaptchaWidth;
  return { width, scale, panelHeight: Math.round(pictureHeight * scale), trackHeight: Math.round(handleSide * scale) };
}

export const heldInTrack = (offset: number): number => Math.min(farthestOffset, Math.max(0, offset));
