import './HlsVideoPlayer.css';

import { applySinkId, setMediaElementVolume } from '@pelora/audio-utils';
import { noop } from '@pelora/utils';
import type { Level } from 'hls.js';
import { useEffect, useEffectEvent, useState } from 'react';

import { createBlock } from '../../className';
import { useUpdateEffect } from '../../helpers/state';
import { clientsUiLogger } from '../../logger';
import { CircularProgress } from '../../progress/CircularProgress/CircularProgress';
import { SliderVideo } from '../SliderVideo/SliderVideo';
import { BufferedRangeBar } from './BufferedRangeBar';
import type { HlsPlayerError } from './hlsPlayerError';
import { LivePlaybackSlider } from './LivePlaybackSlider';
import { useHlsPlayer } from './useHlsPlayer';

export type HlsVideoPlayerProps = {
  /** Address of the playlist. */
  src: string;
  isPlaying: boolean;
  /** Whether one watches live. */
  isOnAir: boolean;
  isMuted?: boolean;
  /** 0 to 1. */
  volumeLevel?: number;
  /** The output device. */
  sinkId?: string;
  /** The quality, as an index of the levels; -1 leaves the choice to the player. */
  currentResolutionIndex?: number;
  /** Gets every error of the stream as an `HlsPlayerError`, and a refused start or output device as it was raised. */
  onErrorHandler?: (error: HlsPlayerError | Error) => void;
  onManifestParsed?: (levels: Level[]) => void;
  onPlay?: () => void;
  /** Also hears of the stream's end, which pauses it. */
  onPause?: (isAtEnd: boolean) => void;
  onWatchLive?: () => void;
  onPlayBack?: () => void;
};

const DEFAULT_LATENCY = 3;

const block = createBlock('hls-video-player');

/** Plays a live stream. It recovers from nothing by itself: what to do about an error is up to its owner. */
export function HlsVideoPlayer({
  src,
  isPlaying,
  isOnAir,
  isMuted = false,
  volumeLevel = 1,
  sinkId,
  currentResolutionIndex,
  onErrorHandler = noop,
  onManifestParsed = noop,
  onPlay = noop,
  onPause = noop,
  onWatchLive,
  onPlayBack,
}: HlsVideoPlayerProps) {
  const [videoEl, setVideoEl] = useState<HTMLVideoElement | null>(null);
  /** In seconds; nothing until the first picture of the source. */
  const [knownDuration, setKnownDuration] = useState<number>();
  const duration = knownDuration ?? 0;
  const player = useHlsPlayer(videoEl, {
    src,
    levelIndex: currentResolutionIndex,
    onError: onErrorHandler,
    onManifestParsed,
  });

  useEffect(() => {
    if (videoEl) setMediaElementVolume(videoEl, volumeLevel, clientsUiLogger);
  }, [videoEl, volumeLevel]);

  const play = useEffectEvent(() => {
    videoEl?.play().catch((error: Error) => onErrorHandler(error));
  });
  useEffect(() => {
    if (!videoEl || duration <= 0) return;
    if (isPlaying) play();
    else videoEl.pause();
  }, [videoEl, isPlaying, duration]);
  useUpdateEffect(() => {
    if (isOnAir && !isPlaying) play();
  }, [isOnAir]);

  const onSinkError = useEffectEvent((error: Error) => {
    clientsUiLogger('setSinkId', 'error', error);
    onErrorHandler(error);
  });
  useEffect(() => {
    if (videoEl && 'setSinkId' in videoEl)
      applySinkId(videoEl, sinkId, { debug: clientsUiLogger, strict: true }).catch((error: Error) =>
        onSinkError(error),
      );
  }, [videoEl, sinkId]);

  const targetLatency = player?.targetLatency ?? DEFAULT_LATENCY;
  const durationWithLatency = duration > targetLatency ? duration - targetLatency : duration;
  return (
    <div className={block()}>
      <div className={block.element('loader')}>
        <CircularProgress active={duration <= 0} size="large" />
      </div>
      <video
        ref={setVideoEl}
        className={block.element('video')}
        playsInline
        muted={isMuted}
        onEmptied={() => setKnownDuration(undefined)}
        onLoadedData={(event) => setKnownDuration(Math.round(event.currentTarget.duration))}
        onDurationChange={({ currentTarget }) =>
          setKnownDuration((known) => (known === undefined ? known : Math.round(currentTarget.duration)))
        }
        onPlay={() => onPlay()}
        onPause={({ currentTarget: { ended, error } }) => {
          // What fails, as when the sound output goes, is paused by the browser, and plays on once it is loaded anew.
          if (!error) onPause(ended);
        }}
      />
      <SliderVideo>
        {videoEl && <BufferedRangeBar durationWithLatency={durationWithLatency} videoEl={videoEl} />}
        {videoEl && player && (
          <LivePlaybackSlider
            durationWithLatency={durationWithLatency}
            videoEl={videoEl}
            isOnAir={isOnAir}
            isPlaying={isPlaying}
            targetLatency={targetLatency}
            onWatchLive={onWatchLive}
            onPlayBack={onPlayBack}
          />
        )}
      </SliderVideo>
    </div>
  );
}
