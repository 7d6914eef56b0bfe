/*
 * Checks two promises of the waveform reducer by feeding it one level after another: odd input
 * becomes a bar between 0 and 1, and halving a long waveform keeps its peaks.
 */
import { expect, test } from 'vitest';

import { appendWaveformLevel, EMPTY_WAVEFORM, flushWaveformPeak } from './waveform';

const draw = (levels: number[], from = EMPTY_WAVEFORM) =>
  levels.reduce((context, level) => appendWaveformLevel(context, level), from);

test('a level is kept between 0 and 1', () => {
  // The step is still 1, so each sample becomes a bar. NaN and Infinity count as silence, which is
  // why Infinity gives 0 and not 1.
  expect(draw([1.7, -1, Number.NaN, Infinity, 0.4]).waveform).toEqual([1, 0, 0, 0, 0.4]);
});

test('a long waveform is halved without losing a peak, also not the last', () => {
  // The 512th bar triggers the halving: samples 2 and 3 merge into bar 1, which keeps 0.9.
  const halved = draw(Array.from({ length: 512 }, (_, sample) => (sample === 3 ? 0.9 : 0.1)));
  expect(halved.waveform).toHaveLength(256);
  expect(halved.waveform?.slice(0, 3)).toEqual([0.1, 0.9, 0.1]);

  // After halving a bar takes two samples, so a lone 0.7 waits as the peak until a second sample
  // or a flush draws it.
  const added = (context: typeof halved) => context.waveform?.slice(256);
  expect(added(draw([0.7], halved))).toEqual([]);
  expect(added(draw([0.7, 0.2], halved))).toEqual([0.7]);
  expect(added(flushWaveformPeak(draw([0.7], halved), undefined))).toEqual([0.7]);
  expect(added(flushWaveformPeak(halved, undefined))).toEqual([]);
});
