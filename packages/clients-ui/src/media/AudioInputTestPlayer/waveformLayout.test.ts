/*
 * Checks that the bars have distinct places, end near the progress, keep the loudest level and do
 * not change as a recording grows.
 */
import { expect, test } from 'vitest';

import { layOutWaveform } from './waveformLayout';

test.each([
  { levels: 1, progress: 0.001 },
  { levels: 40, progress: 0.4 },
  { levels: 511, progress: 1 },
])('$levels levels fill their part of the drawing ($progress)', ({ levels, progress }) => {
  const bars = layOutWaveform(
    Array.from({ length: levels }, (_, index) => (index === levels - 1 ? 1 : 0.2)),
    progress,
  );
  expect(new Set(bars.map(({ x }) => x)).size).toBe(bars.length);
  // At 0.4 the width is 128, so 26 bars start at 0 to 125.
  expect(bars.at(-1)!.x).toBeLessThanOrEqual(progress * 320);
  expect(bars.at(-1)!.x).toBeGreaterThan(progress * 320 - 10);
  expect(Math.max(...bars.map(({ height }) => height))).toBe(60);
});

test('the bars of the past stay as they are while the recording grows', () => {
  const levels = Array.from({ length: 100 }, (_, index) => Math.abs(Math.sin(index)));
  // 50 levels over 128 units are as dense as 100 over 256.
  const before = layOutWaveform(levels.slice(0, 50), 0.4);
  expect(layOutWaveform(levels, 0.8).slice(0, before.length)).toEqual(before);
});
