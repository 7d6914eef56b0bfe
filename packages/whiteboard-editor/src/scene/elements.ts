/** What every record has, whether or not this editor can draw it. */
export type SceneElement = {
  readonly id: string;
  readonly type: string;
  readonly version: number;
  readonly isDeleted: boolean;
  /** Milliseconds since the epoch. */
  readonly updated: number;
  readonly link?: string | null;
  readonly [field: string]: unknown;
};

export type Point = readonly [x: number, y: number];
export type Box = { readonly x: number; readonly y: number; readonly width: number; readonly height: number };

export const COLORS = ['ink', 'red', 'orange', 'green', 'blue', 'purple'] as const;
export const FILLS = ['none', 'tint', 'solid'] as const;
/** A name and no value, so that each theme can show it readably. */
export type Color = (typeof COLORS)[number];
export type Fill = (typeof FILLS)[number];

/** `layer` is the place in the stack: the higher lies on top. */
type Placed = SceneElement & Box & { readonly layer: number };
type Stroked = Placed & { readonly color: Color; readonly strokeWidth: number };

export type ShapeElement = Stroked & { readonly type: 'rectangle' | 'ellipse'; readonly fill: Fill };
/** The points are counted from the corner of the box. */
export type PathElement = Stroked & { readonly type: 'pen' | 'line' | 'arrow'; readonly points: readonly Point[] };
export type TextElement = Placed & {
  readonly type: 'text';
  readonly color: Color;
  readonly text: string;
  readonly fontSize: number;
};
export type ImageStatus = 'pending' | 'saved' | 'error';
export type ImageElement = Placed & { readonly type: 'image'; readonly fileId: string; readonly status: ImageStatus };
export type DrawableElement = ShapeElement | PathElement | TextElement | ImageElement;

export type SceneFile = { id: string; mimeType: string; dataURL: string; created: number };
/** By file id. */
export type SceneFiles = Readonly<Record<string, SceneFile>>;

export type Changes = Readonly<Record<string, unknown>>;

/** The next version of an element. Fields that the changes don't name stay, known or not. */
export function withChanges<Element extends SceneElement>(element: Element, changes: Changes): Element {
  return { ...element, ...changes, version: element.version + 1, updated: Date.now() };
}

/** Grows with every change of any element. */
export const getSceneVersion = (elements: readonly SceneElement[]): number =>
  elements.reduce((sum, { version }) => sum + version, 0);

export const randomHex = (byteCount: number): string =>
  Array.from(crypto.getRandomValues(new Uint8Array(byteCount)), (byte) => byte.toString(16).padStart(2, '0')).join('');

export const createId = (): string => randomHex(12);

/** File ids come from others, so "constructor" must not find anything. */
export const findFile = (files: SceneFiles, id: string): SceneFile | undefined =>
  Object.hasOwn(files, id) ? files[id] : undefined;
