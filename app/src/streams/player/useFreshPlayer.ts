import { useEffect, useRef, useState } from 'react';

const PATIENCE_MS = 10_000;

/**
 * A player gives up after some failed requests, and its picture would stand still for good. Once it has done so for a
 * while after trouble of the network, `generation` grows: a new player begins at the live edge.
 */
export function useFreshPlayer(isPlaying: boolean) {
  const containerRef = useRef<HTMLDivElement>(null);
  const [generation, setGeneration] = useState(0);
  const [hasTrouble, setHasTrouble] = useState(false);

  useEffect(() => {
    if (!hasTrouble || !isPlaying) return undefined;
    const readPosition = () => containerRef.current?.querySelector('video')?.currentTime;
    let before = readPosition();
    const timer = setInterval(() => {
      const position = readPosition();
      if (position === before) {
        setHasTrouble(false);
        setGeneration((count) => count + 1);
      }
      before = position;
    }, PATIENCE_MS);
    return () => clearInterval(timer);
  }, [hasTrouble, isPlaying]);

  return { containerRef, generation, noteNetworkTrouble: () => setHasTrouble(true) };
}
