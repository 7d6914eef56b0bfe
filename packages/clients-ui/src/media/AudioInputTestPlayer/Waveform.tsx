import { createBlock } from '../../className';
import { BAR_WIDTH, layOutWaveform, WAVEFORM_HEIGHT, WAVEFORM_WIDTH } from './waveformLayout';

export type WaveformProps = {
  waveform: readonly number[];
  isRecording: boolean;
  /** How much of the longest recording is over, 0 to 1. */
  progress: number;
  /** How much of the recording has been played, 0 to 1. */
  playFraction: number;
  title?: string;
};

const MIDDLE = WAVEFORM_HEIGHT / 2;

const block = createBlock('audio-input-test-player');

/** What has been recorded, and what is still to come or where playback is. */
export function Waveform({ waveform, isRecording, progress, playFraction, title }: WaveformProps) {
  const lineStart = Math.min(WAVEFORM_WIDTH, progress * WAVEFORM_WIDTH);
  const cursor = Math.min(Math.max(playFraction * WAVEFORM_WIDTH, 1), WAVEFORM_WIDTH - 1);
  return (
    <svg viewBox={`0 0 ${WAVEFORM_WIDTH} ${WAVEFORM_HEIGHT}`} preserveAspectRatio="none" role="img" aria-label={title}>
      {layOutWaveform(waveform, progress).map(({ x, height }) => (
        <rect
          key={x}
          className={block.element(isRecording || x / WAVEFORM_WIDTH < playFraction ? 'played' : 'remaining')}
          x={x}
          y={MIDDLE - height / 2}
          width={BAR_WIDTH}
          height={height}
          rx={BAR_WIDTH / 2}
        />
      ))}
      {isRecording ? (
        <line className={block.element('line')} x1={lineStart} x2={WAVEFORM_WIDTH} y1={MIDDLE} y2={MIDDLE} />
      ) : (
        <line className={block.element('cursor')} x1={cursor} x2={cursor} y1={0} y2={WAVEFORM_HEIGHT} />
      )}
    </svg>
  );
}
