import { noop } from '@pelora/utils';
import { useEffect, useEffectEvent, useState } from 'react';

import { useUpdateEffect } from '../../helpers/state';
import { useLabels } from '../../translations/labels';
import { SliderVideoControl } from '../SliderVideo/SliderVideoControl';
import { formatPlaybackTime, SLIDER_TIME_SCALE } from './playbackTime';

export type LivePlaybackSliderProps = {
  /** The live edge, in seconds. */
  durationWithLatency: number;
  videoEl: HTMLVideoElement;
  /** Whether one watches live. */
  isOnAir?: boolean;
  isPlaying: boolean;
  /** Who is no further behind the edge than this watches live. */
  targetLatency: number;
  onWatchLive?: () => void;
  onPlayBack?: () => void;
};

/** By so many seconds an arrow key leads further back than what still counts as live, which grows with each stall. */
const KEY_MARGIN = 2;

function playFrom(video: HTMLVideoElement, seconds: number): void {
  video.currentTime = seconds;
}

/** Leads back into a live stream, and to its edge again. */
export function LivePlaybackSlider({
  durationWithLatency,
  videoEl,
  isOnAir = false,
  isPlaying,
  targetLatency,
  onWatchLive = noop,
  onPlayBack = noop,
}: LivePlaybackSliderProps) {
  const { playbackPosition } = useLabels();
  const [position, setPosition] = useState(0);
  const [isLive, setIsLive] = useState(isOnAir || isPlaying);

  useEffect(() => {
    const follow = () => setPosition(videoEl.currentTime);
    videoEl.addEventListener('timeupdate', follow);
    return () => videoEl.removeEventListener('timeupdate', follow);
  }, [videoEl]);

  const seek = (seconds: number) => {
    setPosition(seconds);
    playFrom(videoEl, seconds);
  };

  useUpdateEffect(() => {
    if (!isPlaying) setIsLive(false);
    else if (durationWithLatency - position <= targetLatency) setIsLive(true);
  }, [durationWithLatency, position, isPlaying, targetLatency]);

  useUpdateEffect(() => {
    if (isOnAir && !isLive) seek(durationWithLatency);
  }, [isOnAir]);

  const reportMode = useEffectEvent((isNowLive: boolean) => (isNowLive ? onWatchLive() : onPlayBack()));
  useEffect(() => reportMode(isLive), [isLive]);

  const edge = durationWithLatency * SLIDER_TIME_SCALE;
  return (
    <SliderVideoControl
      min={0}
      max={edge}
      step={1}
      keyStep={(targetLatency + KEY_MARGIN) * SLIDER_TIME_SCALE}
      value={isOnAir ? edge : position * SLIDER_TIME_SCALE}
      label={playbackPosition}
      getTooltip={(value) => formatPlaybackTime(Math.max(edge - value, 0))}
      onChange={(value) => {
        setIsLive(false);
        seek(value / SLIDER_TIME_SCALE);
      }}
    />
  );
}
