export const WAVEFORM_WIDTH = 320;
export const WAVEFORM_HEIGHT = 60;
export const BAR_WIDTH = 2.5;
/** From the start of a bar to the start of the next. */
const BAR_STEP = 5;

export type WaveformBar = { x: number; height: number };

/**
 * Lays the levels of a recording (0 to 1) over the first part of the drawing; `progress` says how much of it. A bar shows
 * the loudest of its levels, and a long recording keeps its bars while it grows.
 */
export function layOutWaveform(levels: readonly number[], progress: number): WaveformBar[] {
  const width = progress * WAVEFORM_WIDTH;
  if (levels.length === 0 || width <= 0) return [];
  const toLevelIndex = (x: number) => (x / width) * levels.length;
  return Array.from({ length: Math.ceil(width / BAR_STEP) }, (_, index) => {
    const x = index * BAR_STEP;
    const start = Math.floor(toLevelIndex(x));
    const end = Math.max(Math.ceil(toLevelIndex(x + BAR_STEP)), start + 1);
    const level = Math.min(Math.max(...levels.slice(start, end), 0), 1);
    // The ear takes twice the level for much less than twice as loud.
    return { x, height: BAR_WIDTH + Math.sqrt(level) * (WAVEFORM_HEIGHT - BAR_WIDTH) };
  });
}
