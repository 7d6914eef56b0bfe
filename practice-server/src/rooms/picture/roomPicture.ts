import { type Area, type Colour, drawFrame, fillArea, type Frame } from './frame';
import { drawText, GLYPH_HEIGHT, measureText } from './text';

/** Somebody in the picture of a room. Whoever sends no picture gets a drawn one. */
export interface Tile {
  readonly name: string;
  /** Written in place of the name, which still gives the colour. */
  readonly caption?: string;
  readonly picture?: Frame;
}

const BLACK: Colour = [16, 128, 128];
/** Milliseconds in which the stripe of a drawn picture crosses it. */
const SWEEP = 4000;

/** Fills `frame` with the tiles side by side. `time` in ms moves what is drawn. */
export function drawRoom(frame: Frame, tiles: readonly Tile[], time: number): void {
  fillArea(frame, { left: 0, top: 0, width: frame.width, height: frame.height }, BLACK);
  const columns = Math.ceil(Math.sqrt(tiles.length));
  const width = toEven(frame.width / columns);
  const height = toEven(frame.height / Math.ceil(tiles.length / columns));
  tiles.forEach(({ name, caption = name, picture }, at) => {
    const area = { left: (at % columns) * width, top: Math.floor(at / columns) * height, width, height };
    if (picture) drawFrame(frame, area, picture);
    else drawTestPicture(frame, area, name, time);
    drawName(frame, area, caption);
  });
}

/** A stripe that wanders over a ground whose colour belongs to the name. */
function drawTestPicture(frame: Frame, area: Area, name: string, time: number): void {
  const tint = Array.from(name).reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 4096, 7);
  const colours = [96 + (tint % 64), 96 + (tint >> 6)] as const;
  fillArea(frame, area, [70, ...colours]);
  const width = toEven(area.width / 12);
  const left = area.left + toEven(((time % SWEEP) / SWEEP) * (area.width - width));
  fillArea(frame, { ...area, left, width }, [150, ...colours]);
}

function drawName(frame: Frame, area: Area, name: string): void {
  const dot = Math.max(1, Math.floor(area.height / 120));
  const margin = 2 * dot;
  const text = name.slice(0, Math.floor((area.width / dot - 4) / 6));
  const height = toEven((GLYPH_HEIGHT + 4) * dot);
  const width = Math.min(area.width, toEven((measureText(text) + 5) * dot));
  const top = area.top + area.height - height;
  fillArea(frame, { left: area.left, top, width, height }, BLACK);
  drawText(frame, text, { left: area.left + margin, top: top + margin, dot });
}

const toEven = (length: number) => Math.floor(length / 2) * 2;
