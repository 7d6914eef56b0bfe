/*
 * Decides which records this editor can draw and which values are well-formed. The small checks on
 * unknown values combine into `hasDrawableFields`, whose answer `isDrawable` remembers for each
 * element object. The narrower questions, such as `isShown` and `isImageElement`, build on that
 * answer.
 */
import {
  COLORS,
  type DrawableElement,
  FILLS,
  type ImageElement,
  type PathElement,
  type SceneElement,
} from './elements';

const FARTHEST = 1e9;

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
/**
 * NaN and the infinities fail the comparison, so they need no test of their own.
 */
export const isCoordinate = (value: unknown): value is number =>
  typeof value === 'number' && Math.abs(value) <= FARTHEST;
export const isPositive = (value: unknown): value is number => isCoordinate(value) && value > 0;
export const isOneOf = <Value>(values: readonly Value[], value: unknown): value is Value =>
  values.includes(value as Value);

/**
 * Zero is allowed: a level line has no height.
 */
const isLength = (value: unknown) => isCoordinate(value) && value >= 0;
const isPoint = (value: unknown) => Array.isArray(value) && isCoordinate(value[0]) && isCoordinate(value[1]);
const isStroked = ({ color, strokeWidth }: SceneElement) => isOneOf(COLORS, color) && isPositive(strokeWidth);

/**
 * Narrows nothing by itself; a type that isn't listed is simply not drawable.
 */
function hasDrawableFields(element: SceneElement): boolean {
  const { x, y, width, height, layer, points } = element;
  // A layer has no bound: new elements go above the highest, which anybody can choose.
  if (!Number.isFinite(layer) || ![x, y].every(isCoordinate) || ![width, height].every(isLength)) return false;
  switch (element.type) {
    case 'rectangle':
    case 'ellipse':
      return isStroked(element) && isOneOf(FILLS, element.fill);
    // One point is enough for a pen, as a click leaves just that, while a line or an arrow needs
    // exactly two.
    case 'pen':
      return isStroked(element) && Array.isArray(points) && points.length > 0 && points.every(isPoint);
    case 'line':
    case 'arrow':
      return isStroked(element) && Array.isArray(points) && points.length === 2 && points.every(isPoint);
    case 'text':
      return isOneOf(COLORS, element.color) && typeof element.text === 'string' && isPositive(element.fontSize);
    case 'image':
      return typeof element.fileId === 'string' && isOneOf(['pending', 'saved', 'error'], element.status);
    default:
      return false;
  }
}

/**
 * Keyed by the object, which holds because a change makes a new element. One altered in place
 * would keep its old verdict.
 */
const verdicts = new WeakMap<SceneElement, boolean>();

export function isDrawable(element: SceneElement): element is DrawableElement {
  let verdict = verdicts.get(element);
  // Undefined means not yet checked, so a verdict of false is remembered too.
  if (verdict === undefined) verdicts.set(element, (verdict = hasDrawableFields(element)));
  return verdict;
}

export const isShown = (element: SceneElement): element is DrawableElement => !element.isDeleted && isDrawable(element);

/** A picture that names its file. */
export const isImageElement = (element: SceneElement): element is ImageElement =>
  element.type === 'image' && isDrawable(element);

export const isPathElement = (element: DrawableElement): element is PathElement =>
  element.type === 'pen' || element.type === 'line' || element.type === 'arrow';

/** An element of unknown form is never too small: somebody else may be able to see it. */
export function isInvisiblySmallElement(element: SceneElement): boolean {
  // A pen stroke of one point has a box of 0 by 0 and still counts.
  if (!isDrawable(element) || element.type === 'pen') return false;
  // Both sides must be zero, or level and upright lines would be taken for invisible.
  return element.type === 'text' ? element.text.trim() === '' : element.width === 0 && element.height === 0;
}

/** Any other address would make the page fetch what a stranger names. */
export const isImageDataUrl = (address: string): boolean => /^data:image\/[\w.+-]+[;,]/i.test(address);
