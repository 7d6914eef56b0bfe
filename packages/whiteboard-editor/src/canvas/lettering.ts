import type { MeasureText } from '../model/Editor';
import type { TextElement } from '../scene/elements';

/** The font that ships with the client, so that a text is as wide for everybody. */
export const FONT_FAMILY = "'Inter Variable', system-ui, sans-serif";
export const LINE_HEIGHT = 1.25;
/** Of a line, from its top, in font sizes. */
const BASELINE = 0.99;
// Each line is an element of the page, and a text without end would stop everybody's window.
const MOST_LINES = 1000;
const MOST_LETTERS = 50_000;

export const getFont = (fontSize: number): string => `${fontSize}px ${FONT_FAMILY}`;

export const getLines = ({ text, y, fontSize }: TextElement): { line: string; baseline: number }[] =>
  text
    .slice(0, MOST_LETTERS)
    .split('\n', MOST_LINES)
    .map((line, index) => ({ line, baseline: y + (index * LINE_HEIGHT + BASELINE) * fontSize }));

/** In a canvas, which the page's style doesn't reach, a smiley has its colours only on demand. */
export const demandColours = (text: string): string =>
  text.replace(/\p{Emoji_Presentation}(?![\p{Emoji_Modifier}\p{RI}\p{Cf}\uFE0E])/gu, '$&\uFE0F');

export const measureText: MeasureText = (text, fontSize) => {
  const context = new OffscreenCanvas(1, 1).getContext('2d');
  if (!context) throw new Error('No canvas to measure a text on');
  context.font = getFont(fontSize);
  const lines = demandColours(text).split('\n');
  return {
    width: lines.reduce((widest, line) => Math.max(widest, Math.ceil(context.measureText(line).width)), 0),
    height: lines.length * fontSize * LINE_HEIGHT,
  };
};
