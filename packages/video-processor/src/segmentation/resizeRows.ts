/** A picture as a list of numbers, `stride` of them a pixel. */
export type PixelGrid = { values: Float32Array; rows: number; columns: number; stride: number };

/**
 * Makes a picture higher or lower, with soft steps between its rows. Of each pixel it takes as many numbers as the
 * target has.
 */
export function resizeRows(source: PixelGrid, target: PixelGrid): void {
  const scale = source.rows / target.rows;
  for (let row = 0; row < target.rows; row += 1) {
    const place = Math.min(Math.max((row + 0.5) * scale - 0.5, 0), source.rows - 1);
    const above = Math.floor(place);
    const share = place - above;
    const below = Math.min(above + 1, source.rows - 1);
    let from = above * source.columns * source.stride;
    const toRowBelow = (below - above) * source.columns * source.stride;
    let to = row * target.columns * target.stride;
    for (let column = 0; column < target.columns; column += 1) {
      for (let channel = 0; channel < target.stride; channel += 1) {
        const value = source.values[from + channel] ?? 0;
        target.values[to + channel] = value + share * ((source.values[from + channel + toRowBelow] ?? 0) - value);
      }
      from += source.stride;
      to += target.stride;
    }
  }
}
