import type Hls from 'hls.js';
import type { HlsConfig, Level } from 'hls.js';
import { useEffect, useEffectEvent, useState } from 'react';

import { clientsUiLogger } from '../../logger';
import { type HlsPlayerError, toHlsPlayerError } from './hlsPlayerError';

/** Keeps hours of a live stream, so that one can go back in it. */
const HLS_PLAYER_CONFIG: Partial<HlsConfig> = {
  autoStartLoad: true,
  // At the live edge.
  startPosition: -1,
  maxBufferLength: 3 * 60 * 60,
  maxMaxBufferLength: 6 * 60 * 60,
  backBufferLength: Infinity,
  maxBufferSize: 500 * 1024 * 1024,
  liveSyncDuration: 3,
  capLevelToPlayerSize: true,
};

type HlsPlayerOptions = {
  src: string;
  /** The quality; -1 leaves the choice to the player. */
  levelIndex: number | undefined;
  onError: (error: HlsPlayerError | Error) => void;
  onManifestParsed: (levels: Level[]) => void;
};

function applyLevel(player: Hls | undefined, levelIndex: number | undefined): void {
  if (player && levelIndex !== undefined && player.currentLevel !== levelIndex) player.currentLevel = levelIndex;
}

/** The player of a stream, which ends with its source. */
export function useHlsPlayer(videoEl: HTMLVideoElement | null, options: HlsPlayerOptions): Hls | undefined {
  const { src, levelIndex } = options;
  const [player, setPlayer] = useState<Hls>();
  const onError = useEffectEvent(options.onError);
  const onManifestParsed = useEffectEvent((created: Hls, levels: Level[]) => {
    options.onManifestParsed(levels);
    applyLevel(created, levelIndex);
  });

  useEffect(() => {
    if (!videoEl) return undefined;
    let isOver = false;
    let created: Hls | undefined;
    const start = async () => {
      // Large, and only needed by those who watch a stream.
      const { default: HlsPlayer } = await import('hls.js');
      if (isOver) return;
      const hls = new HlsPlayer(HLS_PLAYER_CONFIG);
      created = hls;
      hls.on(HlsPlayer.Events.ERROR, (event, data) => {
        // The rest of `data` holds addresses, which may let others in.
        const { type, details, fatal } = data;
        clientsUiLogger('hls', 'event, data', event, { type, details, fatal });
        onError(toHlsPlayerError(data));
      });
      hls.on(HlsPlayer.Events.MANIFEST_PARSED, (_event, { levels }) => onManifestParsed(hls, levels));
      hls.loadSource(src);
      hls.attachMedia(videoEl);
      setPlayer(hls);
    };
    start().catch((error: Error) => onError(error));
    return () => {
      isOver = true;
      created?.destroy();
      setPlayer(undefined);
    };
  }, [videoEl, src]);

  // A new player follows when it knows its levels.
  const changeLevel = useEffectEvent((index: number | undefined) => applyLevel(player, index));
  useEffect(() => changeLevel(levelIndex), [levelIndex]);

  return player;
}
