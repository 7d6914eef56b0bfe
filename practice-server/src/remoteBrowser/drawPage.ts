/*
 * Paints the whole frame anew at each call, later areas over earlier ones. Nearly all measures are
 * multiples of one dot, so the layout grows with the height; marks alone are placed in the pixels
 * of the click.
 */
import { type Colour, fillArea, type Frame } from '../rooms/picture/frame';
import { drawText } from '../rooms/picture/text';
import type { BrowserPage } from './BrowserPage';

const GROUND: Colour = [64, 150, 116];
const BAR: Colour = [36, 128, 128];
const STRIPE: Colour = [150, 170, 90];
const MARK: Colour = [90, 90, 235];
/** Milliseconds in which the stripe crosses the picture. */
const SWEEP = 4000;

const toEven = (length: number) => Math.floor(length / 2) * 2;
const within = (most: number, value: number) => toEven(Math.max(0, Math.min(most, value)));

/** `time` in ms moves a stripe under the address, which shows that the picture lives. */
export function drawPage(frame: Frame, page: BrowserPage, time: number): void {
  const { width, height } = frame;
  // Gives 2 at a height of 360, 4 at 720 and 6 at 1080.
  const dot = toEven(height / 180);
  // Leaves 8 dots free on either side and counts 6 per character: 1280 by 720 gives (320 - 16) /
  // 6, so 50.
  const columns = Math.floor((width / dot - 16) / 6);
  const write = (text: string, top: number) => drawText(frame, text, { left: 8 * dot, top: top * dot, dot });

  fillArea(frame, { left: 0, top: 0, width, height }, GROUND);
  fillArea(frame, { left: 0, top: 0, width, height: 19 * dot }, BAR);
  // After 1000 ms a picture 1280 wide has it at a quarter of 1152, so 288. Subtracting its own
  // width keeps it inside.
  const left = toEven(((time % SWEEP) / SWEEP) * (width - 32 * dot));
  fillArea(frame, { left, top: 18 * dot, width: 32 * dot, height: dot }, STRIPE);
  write(page.address.slice(0, columns), 6);
  write(`Page ${page.number}`, 32);
  write(`Reloads ${page.reloads}`, 46);
  fillArea(frame, { left: 4 * dot, top: 62 * dot, width: width - 8 * dot, height: 15 * dot }, BAR);
  // Cuts at the front, so the latest characters and the cursor stay visible.
  write(`${page.typed}_`.slice(-columns), 66);

  const size = 6 * dot;
  for (const { x, y } of page.marks) {
    // Centres the mark on the click but keeps it in the picture: with a size of 24, a click at x =
    // 7 gives 0 instead of -5.
    const corner = { left: within(width - size, x - size / 2), top: within(height - size, y - size / 2) };
    fillArea(frame, { ...corner, width: size, height: size }, MARK);
  }
}
