/*
 * The arithmetic of boxes, paths and hits, without any state. `boxAround` is the base for uniting
 * boxes and placing paths; `isHit` tests a grown box first and then the finer form; `stretch`
 * gives the changes for a resize.
 */
import type { Box, Changes, DrawableElement, Point, ShapeElement } from './elements';
import { isPathElement } from './forms';

/** A hundredth of a pixel is exact enough, and keeps messages short. */
export const round = (value: number): number => Math.round(value * 100) / 100;
export const distance = ([ax, ay]: Point, [bx, by]: Point): number => Math.hypot(bx - ax, by - ay);

/**
 * Needs at least one point: without any, the corner is at Infinity and the sides are -Infinity.
 */
export function boxAround(points: readonly Point[]): Box {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const [x, y] of points) {
    left = Math.min(left, x);
    top = Math.min(top, y);
    right = Math.max(right, x);
    bottom = Math.max(bottom, y);
  }
  return { x: left, y: top, width: right - left, height: bottom - top };
}

/** Top left, top right, bottom right, bottom left. */
export const getCorners = ({ x, y, width, height }: Box): [Point, Point, Point, Point] => [
  [x, y],
  [x + width, y],
  [x + width, y + height],
  [x, y + height],
];

export const getCenter = ({ x, y, width, height }: Box): Point => [x + width / 2, y + height / 2];

/** Of one box or more. */
export const unite = (boxes: readonly Box[]): Box => boxAround(boxes.flatMap(getCorners));

export const grow = ({ x, y, width, height }: Box, margin: number): Box => ({
  x: x - margin,
  y: y - margin,
  width: width + 2 * margin,
  height: height + 2 * margin,
});

/**
 * The edges belong to the box. One with a negative side contains nothing.
 */
export const contains = (box: Box, [x, y]: Point): boolean =>
  x >= box.x && x <= box.x + box.width && y >= box.y && y <= box.y + box.height;

/** The box and the points of a path through points of the scene. */
export function placePath(points: readonly Point[]): Box & { points: Point[] } {
  // The points [10, 10] and [4, 12] give a box at [4, 10] of 6 by 2, with the points [6, 0] and
  // [0, 2] in it.
  const { x, y, width, height } = boxAround(points);
  return {
    x: round(x),
    y: round(y),
    width: round(width),
    height: round(height),
    points: points.map((point) => [round(point[0] - x), round(point[1] - y)]),
  };
}

function distanceToSegment(point: Point, from: Point, to: Point): number {
  const [dx, dy] = [to[0] - from[0], to[1] - from[1]];
  // How far along the segment the nearest spot lies, 0 at `from` and 1 at `to`. When both are the
  // same point, `|| 1` avoids 0 / 0 and the distance to that point results.
  const along = ((point[0] - from[0]) * dx + (point[1] - from[1]) * dy) / (dx * dx + dy * dy || 1);
  // Beyond an end, the end itself is the nearest spot.
  const share = Math.min(1, Math.max(0, along));
  return distance(point, [from[0] + share * dx, from[1] + share * dy]);
}

function isInsideShape(shape: ShapeElement, point: Point, margin: number): boolean {
  const box = grow(shape, margin);
  // A negative margin can use up a small ellipse, which must not reach the division below.
  if (shape.type === 'rectangle' || box.width <= 0 || box.height <= 0) return contains(box, point);
  const [centerX, centerY] = getCenter(box);
  // Dividing by the full width and height makes the ellipse a circle of radius 0.5.
  return Math.hypot((point[0] - centerX) / box.width, (point[1] - centerY) / box.height) <= 0.5;
}

/** A shape without a fill is hit on its outline only, so that what it surrounds stays within reach. */
export function isHit(element: DrawableElement, point: Point, tolerance: number): boolean {
  if (element.type === 'text' || element.type === 'image') return contains(grow(element, tolerance), point);
  // The stroke lies half on each side of the outline.
  const reach = tolerance + element.strokeWidth / 2;
  if (!contains(grow(element, reach), point)) return false;
  if (isPathElement(element)) {
    const local: Point = [point[0] - element.x, point[1] - element.y];
    // The first point has no predecessor and is measured against itself, which is also how a path
    // of one point is hit.
    return element.points.some((to, index, all) => distanceToSegment(local, all[index - 1] ?? to, to) <= reach);
  }
  // Without a fill, a ring `reach` wide on both sides of the outline is left.
  return isInsideShape(element, point, reach) && (element.fill !== 'none' || !isInsideShape(element, point, -reach));
}

/** What changes in an element when the scene is stretched away from `anchor`. */
export function stretch(element: DrawableElement, anchor: Point, scaleX: number, scaleY: number): Changes {
  // The anchor stays put: with the anchor at x 10 and a scale of 2, an element at 30 goes to 50.
  // The font follows `scaleY` alone, so a text keeps its proportions only under equal scales, as
  // `startResizing` gives it.
  return {
    x: anchor[0] + (element.x - anchor[0]) * scaleX,
    y: anchor[1] + (element.y - anchor[1]) * scaleY,
    width: element.width * scaleX,
    height: element.height * scaleY,
    ...(isPathElement(element) && { points: element.points.map(([x, y]) => [round(x * scaleX), round(y * scaleY)]) }),
    ...(element.type === 'text' && { fontSize: element.fontSize * scaleY }),
  };
}
