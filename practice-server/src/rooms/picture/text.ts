import type { Frame } from './frame';

/** Seven rows of five dots each. A row is one digit to the base of 32, its highest bit the leftmost dot. */
const GLYPHS: Readonly<Record<string, string>> = {
  ' ': '0000000',
  A: 'ehhvhhh',
  B: 'uhhuhhu',
  C: 'ehggghe',
  D: 'uhhhhhu',
  E: 'vgguggv',
  F: 'vgguggg',
  G: 'ehgnhhf',
  H: 'hhhvhhh',
  I: 'e44444e',
  J: '72222ic',
  K: 'hikokih',
  L: 'ggggggv',
  M: 'hrllhhh',
  N: 'hpljhhh',
  O: 'ehhhhhe',
  P: 'uhhuggg',
  Q: 'ehhhlid',
  R: 'uhhukih',
  S: 'fgge11u',
  T: 'v444444',
  U: 'hhhhhhe',
  V: 'hhhhha4',
  W: 'hhhllla',
  X: 'hha4ahh',
  Y: 'hha4444',
  Z: 'v1248gv',
  0: 'ehjlphe',
  1: '4c4444e',
  2: 'eh1248v',
  3: 'v2421he',
  4: '26aiv22',
  5: 'vgu11he',
  6: '68guhhe',
  7: 'v124888',
  8: 'ehhehhe',
  9: 'ehhf12c',
  '-': '000e000',
  '.': '00000cc',
  ',': '0000c48',
  ':': '0cc0cc0',
  '/': '11248gg',
  '?': 'eh12404',
  '!': '4444404',
  '=': '00v0v00',
  _: '000000v',
};
/** Stands for a letter that isn't in the table. */
const UNKNOWN = 'vhhhhhv';

export const GLYPH_HEIGHT = 7;
const STEP = 6;

export const measureText = (text: string) => text.length * STEP - 1;

/** Writes in capitals, in white. `dot` is the size of one dot in points. */
export function drawText(frame: Frame, text: string, { left, top, dot }: { left: number; top: number; dot: number }) {
  const letters = text.normalize('NFD').replaceAll(/\p{M}/gu, '').toUpperCase();
  Array.from(letters, (letter, at) => {
    Array.from(GLYPHS[letter] ?? UNKNOWN, (digit, row) => {
      const dots = Number.parseInt(digit, 32);
      for (let column = 0; column < 5; column += 1) {
        if (!(dots & (16 >> column))) continue;
        const x = left + (at * STEP + column) * dot;
        for (let y = top + row * dot; y < top + (row + 1) * dot; y += 1)
          frame.data.fill(235, y * frame.width + x, y * frame.width + x + dot);
      }
    });
  });
}
