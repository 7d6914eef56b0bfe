/*
 * Paints elements onto an offscreen canvas and gives them back as a PNG blob. Pictures are loaded
 * before the canvas is made, so that the painting itself runs in one go and in the order of the
 * elements. Text and shapes go through the same helpers as lettering and figures offer, which
 * keeps one source for lines, paths and colours.
 */
import { loadImage } from '@pelora/utils';

import type { AppState, Theme } from '../scene/appState';
import type { DrawableElement, SceneFiles } from '../scene/elements';
import { grow, unite } from '../scene/geometry';
import { toFigure } from './figures';
import { demandColours, getFont, getLines } from './lettering';
import { getGround, PALETTE } from './palette';
import { getPictureAddress } from './pictures';

const MARGIN = 16;
const SHARPNESS = 2;
const LONGEST_SIDE = 8192;
const MISSING_PICTURE = '#80808033';

function paint(
  context: OffscreenCanvasRenderingContext2D,
  element: DrawableElement,
  theme: Theme,
  picture: HTMLImageElement | undefined,
) {
  if (element.type === 'image') {
    const { x, y, width, height } = element;
    context.fillStyle = MISSING_PICTURE;
    // A picture that has no usable address or failed to load leaves a half-transparent grey box of
    // its size.
    if (picture) context.drawImage(picture, x, y, width, height);
    else context.fillRect(x, y, width, height);
  } else if (element.type === 'text') {
    context.font = getFont(element.fontSize);
    context.fillStyle = PALETTE[theme][element.color];
    for (const { line, baseline } of getLines(element)) context.fillText(demandColours(line), element.x, baseline);
  } else {
    const { d, fill, stroke, strokeWidth = 0 } = toFigure(element, theme);
    const path = new Path2D(d);
    if (fill !== 'none') {
      context.fillStyle = fill;
      context.fill(path);
    }
    if (stroke) {
      context.strokeStyle = stroke;
      context.lineWidth = strokeWidth;
      context.stroke(path);
    }
  }
}

/** Of one element or more, in the theme that is shown. */
export async function exportToPng(
  elements: readonly DrawableElement[],
  state: AppState,
  files: SceneFiles,
): Promise<Blob> {
  // Keeps one entry per element, undefined for those without a picture, because the painting below
  // finds its picture by index. A failed load is caught here, or it would reject the whole export.
  const pictures = await Promise.all(
    elements.map(async (element) => {
      const address = element.type === 'image' ? getPictureAddress(element, files) : undefined;
      return address === undefined ? undefined : loadImage(address).catch(() => undefined);
    }),
  );
  const box = grow(unite(elements), MARGIN);
  // A box of 1000 by 500 is drawn at scale 2, as 2000 by 1000 pixels. One 16384 wide gets 8192 /
  // 16384 = 0.5, which holds its longer side to 8192.
  const scale = Math.min(SHARPNESS, LONGEST_SIDE / Math.max(box.width, box.height));
  const canvas = new OffscreenCanvas(Math.ceil(box.width * scale), Math.ceil(box.height * scale));
  const context = canvas.getContext('2d');
  if (!context) throw new Error('No canvas to export on');
  if (state.exportBackground) {
    context.fillStyle = getGround(state);
    // Filled before the transform is set, as the size is in canvas pixels. Without a background
    // the PNG stays transparent.
    context.fillRect(0, 0, canvas.width, canvas.height);
  }
  // Puts the box's top left corner at the canvas origin, so elements can be painted with their
  // scene coordinates.
  context.setTransform(scale, 0, 0, scale, -box.x * scale, -box.y * scale);
  context.lineCap = 'round';
  context.lineJoin = 'round';
  for (const [index, element] of elements.entries()) paint(context, element, state.theme, pictures[index]);
  return canvas.convertToBlob({ type: 'image/png' });
}
