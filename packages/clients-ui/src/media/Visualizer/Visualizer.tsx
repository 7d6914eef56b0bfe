import './Visualizer.css';

import { type Analyser, initAnalyser } from '@pelora/audio-utils';
import { createDebugChannel } from '@pelora/features';
import { memo, useRef } from 'react';

import { createBlock } from '../../className';
import { useAudioMeter } from '../useAudioMeter';

export type VisualizerProps = { audioTrack?: MediaStreamTrack };

const FREQUENCY_COUNT = 32;
const BARS = Array.from({ length: 2 * FREQUENCY_COUNT }, (_, index) => index);
/** From a byte to percent. */
const SCALE = 0.392_156_862_74;
/** Below, a bar rests at the height that the stylesheet gives it. */
const MIN_HEIGHT = 2;

const block = createBlock('visualizer');
const log = createDebugChannel('Visualizer');

const openAnalyser = (stream: MediaStream) => initAnalyser(stream, 2 * FREQUENCY_COUNT);

/** The lowest frequency stands in the middle, and both halves mirror each other. */
function drawFrequencies(bars: HTMLCollectionOf<HTMLElement>, values: Uint8Array): void {
  for (let index = 0; index < FREQUENCY_COUNT; index += 1) {
    const level = Math.max(values[index]!, 1) * SCALE;
    const height = level < MIN_HEIGHT ? '' : `${level}%`;
    bars[FREQUENCY_COUNT - 1 - index]!.style.height = height;
    bars[FREQUENCY_COUNT + index]!.style.height = height;
  }
}

/** Shows how a sound is made up. It is drawn without React, and again by React only for another track. */
export const Visualizer = memo(
  function Visualizer({ audioTrack }: VisualizerProps) {
    const tracksRef = useRef<HTMLDivElement>(null);
    useAudioMeter(audioTrack, {
      open: openAnalyser,
      draw: (analyser: Analyser) =>
        drawFrequencies(tracksRef.current!.children as HTMLCollectionOf<HTMLElement>, analyser.getDataArray()),
      log,
    });
    return (
      <div className={block()}>
        <div ref={tracksRef} className={block.element('tracks')}>
          {BARS.map((bar) => (
            <div key={bar} className={block.element('track')} />
          ))}
        </div>
      </div>
    );
  },
  (old, next) => old.audioTrack === next.audioTrack,
);
