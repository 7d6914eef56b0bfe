import { useEffect, useRef, useState } from 'react';

const PATIENCE_MS = 10_000;

/**
 * A player gives up after some failed requests, or at pictures that can't be decoded, and would stand still for good. Once it
 * has done so for a while, `generation` grows: a new player begins at the live edge.
 */
export function useFreshPlayer(isPlaying: boolean) {
  const containerRef = useRef<HTMLDivElement>(null);
  const [generation, setGeneration] = useState(0);
  const [hasTrouble, setHasTrouble] = useState(false);

  useEffect(() => {
    if (!isPlaying) return undefined;
    const findVideo = () => containerRef.current?.querySelector('video');
    let before = findVideo()?.currentTime;
    const timer = setInterval(() => {
      const video = findVideo();
      if (video?.currentTime === before && (hasTrouble || video?.error)) {
        setHasTrouble(false);
        setGeneration((count) => count + 1);
      }
      before = video?.currentTime;
    }, PATIENCE_MS);
    return () => clearInterval(timer);
  }, [hasTrouble, isPlaying]);

  return { containerRef, generation, noteNetworkTrouble: () => setHasTrouble(true) };
}
