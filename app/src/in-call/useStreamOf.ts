import { useMemo } from 'react';

/** A stream of that one track, the same for as long as the track is. */
export function useStreamOf(track: MediaStreamTrack | undefined): MediaStream | undefined {
  return useMemo(() => track && new MediaStream([track]), [track]);
}
