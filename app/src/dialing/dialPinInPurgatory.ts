import type { AbortableRequest } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { reaction } from 'mobx';

import { isCancellation } from '../shared';

type Ports = {
  hasPurgatoryRoom: () => boolean;
  getPin: () => string | undefined;
  requestTone: (character: string) => AbortableRequest<void>;
};

const debug = createDebugLogger('DialPin');

/** A PIN that was dialled with the number is sent as soon as a waiting room asks for one. Returns the end of it. */
export function dialPinInPurgatory({ hasPurgatoryRoom, getPin, requestTone }: Ports): () => void {
  let dialing: AbortController | undefined;

  const dial = async (characters: string, signal: AbortSignal) => {
    let tone: AbortableRequest<void> | undefined;
    signal.addEventListener('abort', () => tone?.abort());
    try {
      for (const character of characters) {
        if (signal.aborted) return;
        tone = requestTone(character);
        if (signal.aborted) tone.abort();
        await tone.promise;
      }
    } catch (error) {
      if (!signal.aborted && !isCancellation(error)) debug('Failed to send dialed PIN', error);
    } finally {
      tone = undefined;
    }
  };

  const stopWatching = reaction(hasPurgatoryRoom, (isWaiting) => {
    dialing?.abort();
    const pin = isWaiting ? getPin() : undefined;
    if (!pin) return;
    dialing = new AbortController();
    void dial(`${pin}#`, dialing.signal);
  });
  return () => {
    stopWatching();
    dialing?.abort();
  };
}
