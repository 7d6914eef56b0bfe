/*
 * Sends calls, rings, mute and the mute lock to a connected headset, and only what has changed. A
 * subscription watches two sources, the muted audio and the interaction state, and compares each
 * new state with the one before. Commands aren't awaited; a failure is logged and handed to
 * onError. The end of a call is held back, so that a call following at once can cancel it.
 */
import { createFeatureLogger } from '@pelora/features';
import { watchReaction } from '@pelora/framework';
import type { HeadsetConnector } from '@pelora/hardware-connector';
import { TimeoutRequester } from '@pelora/timeout-requester';

import type { HardwareDisplayState } from '../contracts';
import type { HardwareInteractionService } from './HardwareInteractionService';

/** A call that follows another within this time is the same call to the headset. */
const END_CALL_DELAY = 300;

const log = createFeatureLogger('resolveControlHardware');

type Sources = { hardwareInteraction: HardwareInteractionService; hasMutedAudio: () => boolean };

/** Keeps the lights of a connected headset up with the calls and the mute. */
export function resolveControlHardware(onError: () => void) {
  const delayedEnd = new TimeoutRequester();
  let watches: (() => void)[] = [];

  function follow(operation: Promise<void>): void {
    operation.catch((error: unknown) => {
      log('error', error);
      onError();
    });
  }

  // Cancelling the delayed end matters too: otherwise endCall could still reach a connector that
  // is being closed.
  function unsubscribe(): void {
    delayedEnd.cancelRequest();
    for (const stopWatching of watches) stopWatching();
    watches = [];
  }

  function subscribe(connector: HeadsetConnector, { hardwareInteraction, hasMutedAudio }: Sources): void {
    unsubscribe();
    // Undefined at first, so the first display sends call and ring whatever they are, but not the
    // lock, which the connecting code has already set.
    let previous: HardwareDisplayState | undefined;

    function display(state: HardwareDisplayState): void {
      const { isCallActive, isRingActive, isLockedToggleMute } = state;
      if (previous && isLockedToggleMute !== previous.isLockedToggleMute)
        follow(connector.setIsLockedToggleMute(isLockedToggleMute));
      if (isCallActive !== previous?.isCallActive) {
        // With an end at 0 ms and a new call at 100 ms, the pending endCall is dropped and just
        // startCall goes out. Without a new call, endCall follows at 300 ms.
        delayedEnd.cancelRequest();
        if (isCallActive) follow(connector.startCall());
        else delayedEnd.request(() => follow(connector.endCall()), END_CALL_DELAY);
      }
      if (isRingActive !== previous?.isRingActive) follow(isRingActive ? connector.startRing() : connector.stopRing());
      previous = state;
    }

    watches = [
      watchReaction(hasMutedAudio, (isMuted) => follow(isMuted ? connector.mute() : connector.unmute()), {
        fireImmediately: true,
      }),
      hardwareInteraction.subscribe(display),
    ];
    // Shows the state that already holds. A state equal to the previous one sends nothing.
    display(hardwareInteraction.getState());
  }

  return { subscribe, unsubscribe };
}
