/** A canvas of the document, or one that lives without it. */
export type AnyCanvas = HTMLCanvasElement | OffscreenCanvas;

type ImageSource = Exclude<CanvasImageSource, SVGImageElement>;

export type ContextOptions<Type extends string = string> = {
  type?: Type;
  /** Off by default: an opaque canvas is drawn faster. */
  alpha?: boolean;
  desynchronized?: boolean;
  willReadFrequently?: boolean;
  /** Switches smoothing on, with this quality. */
  imageSmoothingQuality?: ImageSmoothingQuality;
  globalCompositeOperation?: GlobalCompositeOperation;
};

export type FillOptions = { x?: number; y?: number; width: number; height: number; color?: string };

export type RenderImageOptions = Pick<
  ContextOptions,
  'alpha' | 'imageSmoothingQuality' | 'globalCompositeOperation'
> & { x?: number; y?: number; width?: number; height?: number };

export const CANVAS_BACKGROUND_COLOR = '#202020';

export function createCanvas(width: number, height: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  return canvas;
}

/**
 * The canvas's drawing context. The browser heeds `alpha`, `desynchronized` and `willReadFrequently` only at the first
 * call for a canvas. A canvas that has a context of one type never gets one of another.
 */
export function getContext(canvas: HTMLCanvasElement, options?: ContextOptions<'2d'>): CanvasRenderingContext2D;
export function getContext(canvas: OffscreenCanvas, options?: ContextOptions<'2d'>): OffscreenCanvasRenderingContext2D;
export function getContext(
  canvas: AnyCanvas,
  options?: ContextOptions<'2d'>,
): CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;
export function getContext(
  canvas: AnyCanvas,
  options: ContextOptions,
): RenderingContext | OffscreenRenderingContext | null;
export function getContext(
  canvas: AnyCanvas,
  {
    type = '2d',
    alpha = false,
    desynchronized = false,
    willReadFrequently,
    imageSmoothingQuality,
    globalCompositeOperation,
  }: ContextOptions = {},
): RenderingContext | OffscreenRenderingContext | null {
  const context = canvas.getContext(type as '2d', { alpha, desynchronized, willReadFrequently });
  if (type !== '2d' || !context) return context;
  if (imageSmoothingQuality) {
    context.imageSmoothingEnabled = true;
    context.imageSmoothingQuality = imageSmoothingQuality;
  }
  if (globalCompositeOperation) context.globalCompositeOperation = globalCompositeOperation;
  return context;
}

export function fill(
  canvas: AnyCanvas,
  { x = 0, y = 0, width, height, color = CANVAS_BACKGROUND_COLOR }: FillOptions,
): void {
  const context = getContext(canvas);
  context.fillStyle = color;
  context.fillRect(x, y, width, height);
}

/** A picture's size in its own pixels: that of its element may differ, or be 0. */
function getOwnSize(source: ImageSource): { width: number; height: number } {
  if ('videoWidth' in source) return { width: source.videoWidth, height: source.videoHeight };
  if ('naturalWidth' in source) return { width: source.naturalWidth, height: source.naturalHeight };
  if ('displayWidth' in source) return { width: source.displayWidth, height: source.displayHeight };
  return source;
}

/** Draws the whole `source` into a rectangle of the canvas; without a size, in its own. */
export function renderImageToCanvas(
  source: ImageSource,
  canvas: AnyCanvas,
  { x = 0, y = 0, width, height, alpha, imageSmoothingQuality, globalCompositeOperation }: RenderImageOptions = {},
): void {
  const ownSize = getOwnSize(source);
  const context = getContext(canvas, { alpha, imageSmoothingQuality });
  // What is drawn next on this canvas is not to be composed in the same way.
  context.save();
  if (globalCompositeOperation) context.globalCompositeOperation = globalCompositeOperation;
  context.drawImage(source, x, y, width ?? ownSize.width, height ?? ownSize.height);
  context.restore();
}

/** Draws the canvas onto itself: a stream captured from it then gets a frame though nothing has changed. */
export function repaint(canvas: AnyCanvas, alpha = false): void {
  renderImageToCanvas(canvas, canvas, { alpha, globalCompositeOperation: alpha ? 'copy' : undefined });
}

export function drawWithCompositing(
  context: CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D,
  source: CanvasImageSource,
  operation: GlobalCompositeOperation,
  width: number,
  height: number,
): void {
  context.globalCompositeOperation = operation;
  context.drawImage(source, 0, 0, width, height);
  context.globalCompositeOperation = 'source-over';
}

/** Without a frame rate the stream gets a frame whenever the canvas is drawn on. */
export function getCanvasMediaStream(canvas: HTMLCanvasElement, frameRate?: number): MediaStream {
  return canvas.captureStream(frameRate);
}
