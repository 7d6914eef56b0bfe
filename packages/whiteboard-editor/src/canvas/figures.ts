/*
 * Turns pen strokes, lines, arrows, rectangles and ellipses into path data with colours, through
 * `toFigure`. The points of a path are relative to its element's x and y, and are moved into the
 * scene here.
 */
import { getStroke } from 'perfect-freehand';

import type { Theme } from '../scene/appState';
import type { PathElement, ShapeElement } from '../scene/elements';
import { round } from '../scene/geometry';
import { PALETTE } from './palette';

/** A path in the scene's coordinates, as both an SVG and a canvas can draw it. */
export type Figure = { d: string; fill: string; stroke?: string; strokeWidth?: number };

const TINT_ALPHA = '33';
const ARROW_SPREAD = Math.PI / 7;

function tracePen({ x, y, points, strokeWidth }: PathElement): string {
  const outline = getStroke(
    points.map((point) => [x + point[0], y + point[1]]),
    { size: strokeWidth * 1.4, thinning: 0.3, smoothing: 0.6, streamline: 0.35, last: true },
  );
  // This is the outline around the stroke, closed with Z, which is why a pen figure has a fill and
  // no stroke.
  return `M${outline.map(([left, top]) => `${round(left)} ${round(top)}`).join('L')}Z`;
}

function traceLine({ type, x, y, points, strokeWidth }: PathElement): string {
  // The first two points count, and a missing one falls back to the element's own origin.
  const [[fromX, fromY] = [0, 0], [toX, toY] = [0, 0]] = points;
  const tip = `${x + toX} ${y + toY}`;
  const shaft = `M${x + fromX} ${y + fromY}L${tip}`;
  if (type === 'line') return shaft;
  const direction = Math.atan2(toY - fromY, toX - fromX);
  // At a stroke width of 2 the barbs are 14 long, but an arrow of length 20 gets 10, half its
  // length. With no length at all they shrink into the tip.
  const length = Math.min(10 + strokeWidth * 2, Math.hypot(toX - fromX, toY - fromY) / 2);
  const barb = (angle: number) =>
    `${round(x + toX - length * Math.cos(angle))} ${round(y + toY - length * Math.sin(angle))}`;
  return `${shaft}M${barb(direction - ARROW_SPREAD)}L${tip}L${barb(direction + ARROW_SPREAD)}`;
}

function traceShape({ type, x, y, width, height }: ShapeElement): string {
  if (type === 'rectangle') return `M${x} ${y}h${width}v${height}h${-width}Z`;
  // Half an ellipse. The path starts at the middle of the left side, goes to the right side with
  // one arc and returns with a second, since a single arc can't end where it began.
  const arc = `a${width / 2} ${height / 2} 0 1 0`;
  return `M${x} ${y + height / 2}${arc} ${width} 0${arc} ${-width} 0Z`;
}

export function toFigure(element: PathElement | ShapeElement, theme: Theme): Figure {
  const color = PALETTE[theme][element.color];
  const outline = { stroke: color, strokeWidth: element.strokeWidth };
  switch (element.type) {
    case 'pen':
      return { d: tracePen(element), fill: color };
    case 'line':
    case 'arrow':
      return { d: traceLine(element), fill: 'none', ...outline };
    default:
      // The tint is made by appending two hex digits of alpha, '#1c2027' becoming '#1c202733', so
      // the palette must keep to six-digit hex colours.
      return {
        d: traceShape(element),
        fill: { none: 'none', tint: color + TINT_ALPHA, solid: color }[element.fill],
        ...outline,
      };
  }
}
