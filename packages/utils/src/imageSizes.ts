export type Size = { width: number; height: number };
export type ScaledSize = Size & { scale: number };
/** Where a scaled picture lies in the box that it covers. The offsets are negative where it is cut off. */
export type CoverPlacement = ScaledSize & { x: number; y: number };
export type SizeInBox = Size & { desiredWidth: number; desiredHeight: number };

/** Rounds down, but not where only the division's error keeps the product below a whole number: 49 * (1 / 49). */
function toWholePixels(length: number): number {
  return Math.floor(length + 1e-6);
}

function scaleSize({ width, height }: Size, scale: number): ScaledSize {
  if (scale === 1) return { scale, width, height };
  return { scale, width: toWholePixels(width * scale), height: toWholePixels(height * scale) };
}

/** Shrinks a size until it fits into the box; never enlarges it. */
export function resize({ width, height, desiredWidth, desiredHeight }: SizeInBox): ScaledSize {
  return scaleSize({ width, height }, Math.min(desiredWidth / width, desiredHeight / height, 1));
}

/** Fits a size into the box, enlarging it too. A side that is 0 or missing sets no limit. */
export function getViewport({ width, height, desiredWidth, desiredHeight }: Size & Partial<SizeInBox>): ScaledSize {
  const ratio = (desired: number | undefined, actual: number) =>
    Math.round(((desired || actual) / actual) * 1000) / 1000;
  return scaleSize({ width, height }, Math.min(ratio(desiredWidth, width), ratio(desiredHeight, height)));
}

/** Scales a size until it covers the whole box, and centres it there: what juts out is cut off evenly. */
export function resizeCover({ width, height, desiredWidth, desiredHeight }: SizeInBox): CoverPlacement {
  const scaled = scaleSize({ width, height }, Math.max(desiredWidth / width, desiredHeight / height));
  return { ...scaled, x: (desiredWidth - scaled.width) / 2, y: (desiredHeight - scaled.height) / 2 };
}
