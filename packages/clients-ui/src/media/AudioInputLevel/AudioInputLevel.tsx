/*
 * Draws the loudness of one audio track as a bar. The meter hook gets callbacks to open, draw and
 * log, and drawing writes the width straight to the element, so a new reading needs no React
 * render.
 */
import './AudioInputLevel.css';

import { resolveVolumeMediaStream } from '@pelora/audio-utils';
import { memo, useRef } from 'react';

import { createBlock } from '../../className';
import { clientsUiLogger } from '../../logger';
import { useAudioMeter } from '../useAudioMeter';

export type AudioInputLevelProps = {
  /** A live microphone. */
  audioTrack: MediaStreamTrack;
  label?: string;
};

const block = createBlock('audio-input-level');

/** Shows how loud a microphone is. */
export const AudioInputLevel = memo(function AudioInputLevel({ audioTrack, label }: AudioInputLevelProps) {
  const levelRef = useRef<HTMLDivElement>(null);
  useAudioMeter(audioTrack, {
    open: resolveVolumeMediaStream,
    // The assertion holds only while the bar is mounted, so `draw` must not run outside that time.
    draw: (meter) => (levelRef.current!.style.width = `${meter.getVolume()}%`),
    log: clientsUiLogger,
  });

  return (
    <div className={block()}>
      {label && <span className={block.element('label')}>{label}</span>}
      <div className={block.element('container')}>
        <div ref={levelRef} className={block.element('level')} />
      </div>
    </div>
  );
});
