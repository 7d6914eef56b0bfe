/*
 * Turns chosen files and saved pictures into avatar images of 1280 by 720. A file is checked, read
 * and decoded; one that fits is redrawn at once, and a larger one goes back untouched until
 * `cropAvatarImage` gets an area of it. Saved pictures that are too small take the same way as
 * small files. All drawing ends in `drawAvatar`, which returns the canvas as a data URL.
 */
import { createCanvas, getContext, loadImage, resizeCover } from '@pelora/utils';

import type { AvatarError, CropArea, StoredImage } from '../contracts';
import { readFileAsDataUrl } from '../images/readFileAsDataUrl';
import { AVATAR_HEIGHT, AVATAR_WIDTH } from './ModelAvatar';

/**
 * In bytes; a file of exactly 5,242,880 still passes.
 */
export const AVATAR_MAX_FILE_SIZE = 5 * 1024 * 1024;

export type PreparedAvatar = { kind: 'error'; error: AvatarError } | { kind: 'crop' | 'ready'; image: StoredImage };

type Size = { width: number; height: number };

const isAvatarImageType = (type: string) => type === 'image/jpeg' || type === 'image/png';
const imageTypeFromDataUrl = (dataURL: string) => /^data:(image\/(?:jpeg|png));base64,/.exec(dataURL)?.[1];
/**
 * Both sides must fit: 1280 by 720 does, 1281 by 720 does not.
 */
const fitsAvatar = ({ width, height }: Size) => width <= AVATAR_WIDTH && height <= AVATAR_HEIGHT;

/** A small picture is enlarged to the avatar's size at once; of a large one the user has to choose a part. */
export async function prepareAvatarImage(file: File): Promise<PreparedAvatar> {
  // Type and size are known without reading, so a refused file is never loaded into memory.
  if (!isAvatarImageType(file.type)) return { kind: 'error', error: 'type' };
  if (file.size > AVATAR_MAX_FILE_SIZE) return { kind: 'error', error: 'size' };
  try {
    const dataURL = await readFileAsDataUrl(file);
    const decoded = await loadImage(dataURL);
    const image = { id: file.name, type: file.type, width: decoded.width, height: decoded.height, dataURL };
    if (!image.width || !image.height) return { kind: 'error', error: 'processing' };
    // For a crop the original data and size are kept, since the area is cut from them later.
    return fitsAvatar(image) ? { kind: 'ready', image: resizeImageCover(image, decoded) } : { kind: 'crop', image };
  } catch {
    return { kind: 'error', error: 'processing' };
  }
}

/**
 * The area counts in pixels of the original and is stretched over the whole canvas: 640 by 360 is
 * doubled, and another ratio than 16:9 would be distorted. A picture that cannot be decoded
 * rejects.
 */
export async function cropAvatarImage(image: StoredImage, { x, y, width, height }: CropArea): Promise<StoredImage> {
  const decoded = await loadImage(image.dataURL);
  return drawAvatar(image.id, image.type, (context) =>
    context.drawImage(decoded, x, y, width, height, 0, 0, AVATAR_WIDTH, AVATAR_HEIGHT),
  );
}

/** Earlier versions stored small pictures in their own size. */
export function normalizeSavedAvatar(saved: StoredImage, decoded: HTMLImageElement): StoredImage {
  const isSmall = fitsAvatar(saved) && (saved.width < AVATAR_WIDTH || saved.height < AVATAR_HEIGHT);
  if (!isSmall || !imageTypeFromDataUrl(saved.dataURL)) return saved;
  // The saved numbers may disagree with the data itself, so the decoded size has the last word.
  if (!fitsAvatar(decoded)) throw new Error('saved avatar dimensions are invalid');
  return resizeImageCover(saved, decoded);
}

function resizeImageCover({ id }: StoredImage, decoded: HTMLImageElement): StoredImage {
  const { x, y, width, height } = resizeCover({
    width: decoded.width,
    height: decoded.height,
    desiredWidth: AVATAR_WIDTH,
    desiredHeight: AVATAR_HEIGHT,
  });
  return drawAvatar(id, 'image/png', (context) => context.drawImage(decoded, x, y, width, height));
}

function drawAvatar(id: string, type: string, draw: (context: CanvasRenderingContext2D) => void): StoredImage {
  const canvas = createCanvas(AVATAR_WIDTH, AVATAR_HEIGHT);
  draw(getContext(canvas, { willReadFrequently: true }));
  const dataURL = canvas.toDataURL(type);
  // `toDataURL` falls back to PNG for a type it cannot write, so the type is read from the result.
  return { id, type: imageTypeFromDataUrl(dataURL) ?? type, width: AVATAR_WIDTH, height: AVATAR_HEIGHT, dataURL };
}
