import { clampResolve } from '@pelora/utils';

const WAVEFORM_MAX_BARS = 512;

export type WaveformContext = {
  waveform: readonly number[] | undefined;
  /** Samples for each bar. */
  waveformStep: number;
  waveformTicks: number;
  /** The highest level since the last bar. */
  waveformPeak: number;
};

export const EMPTY_WAVEFORM: WaveformContext = {
  waveform: undefined,
  waveformStep: 1,
  waveformTicks: 0,
  waveformPeak: 0,
};

export const clampToUnit = clampResolve(0, 1);

/** Takes one sample. A waveform that has grown too long is halved, and its bars stand for twice as many samples. */
export function appendWaveformLevel(context: WaveformContext, level: number, isForced = false): WaveformContext {
  const { waveform, waveformStep } = context;
  const waveformTicks = context.waveformTicks + 1;
  const peak = Math.max(context.waveformPeak, Number.isFinite(level) ? clampToUnit(level) : 0);
  if (!isForced && waveformTicks % waveformStep !== 0)
    return { waveform, waveformStep, waveformTicks, waveformPeak: peak };

  const bars = [...(waveform ?? []), peak];
  if (bars.length < WAVEFORM_MAX_BARS) return { waveform: bars, waveformStep, waveformTicks, waveformPeak: 0 };
  const halved = Array.from({ length: bars.length / 2 }, (_, bar) => Math.max(...bars.slice(bar * 2, bar * 2 + 2)));
  return { waveform: halved, waveformStep: waveformStep * 2, waveformTicks, waveformPeak: 0 };
}

/** Draws the last bar, however few samples it has. */
export function flushWaveformPeak(context: WaveformContext, level: number | undefined): WaveformContext {
  if (level === undefined && context.waveformTicks % context.waveformStep === 0) return context;
  return appendWaveformLevel(context, level ?? context.waveformPeak, true);
}
