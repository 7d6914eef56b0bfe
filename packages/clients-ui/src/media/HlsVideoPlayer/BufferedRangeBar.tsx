/*
 * Keeps the end of the loaded range in state and draws it behind the playback slider. Maximum and
 * value use the same scale as that slider, so the two line up.
 */
import { useEffect, useState } from 'react';

import { SliderVideoBufferBar } from '../SliderVideo/SliderVideo';
import { getBufferedEnd, SLIDER_TIME_SCALE } from './playbackTime';

export type BufferedRangeBarProps = { durationWithLatency: number; videoEl: HTMLVideoElement };

/** How far the stream is loaded. */
export function BufferedRangeBar({ durationWithLatency, videoEl }: BufferedRangeBarProps) {
  const [bufferedEnd, setBufferedEnd] = useState(0);
  useEffect(() => {
    const update = () => setBufferedEnd(getBufferedEnd(videoEl));
    videoEl.addEventListener('progress', update);
    // Another source starting to load is read at once, without waiting for its first `progress`.
    videoEl.addEventListener('loadstart', update);
    return () => {
      videoEl.removeEventListener('progress', update);
      videoEl.removeEventListener('loadstart', update);
    };
  }, [videoEl]);
  return <SliderVideoBufferBar max={durationWithLatency * SLIDER_TIME_SCALE} value={bufferedEnd * SLIDER_TIME_SCALE} />;
}
