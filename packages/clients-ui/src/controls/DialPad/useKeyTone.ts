import { useCallback, useEffect, useRef } from 'react';

/** Starts the tone of a key. Its `stop` also frees what it took to play. */
export type StartTone = () => { stop(): void } | void;

/** Plays the tone of one key. A new press cuts the tone of the one before, and so does the end of the key. */
export function useKeyTone(startTone: StartTone): () => void {
  const tone = useRef<ReturnType<StartTone>>(undefined);
  const stop = useCallback(() => {
    tone.current?.stop();
    tone.current = undefined;
  }, []);
  useEffect(() => stop, [stop]);
  return () => {
    stop();
    tone.current = startTone();
  };
}
