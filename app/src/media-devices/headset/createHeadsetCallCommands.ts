/*
 * Translates the buttons of a headset into the app: call buttons are published as commands, and
 * the mute button goes straight to the user media store. Answering and declining count only while
 * a call rings, which is checked at the press; hanging up has no such condition.
 */
import type { HeadsetSubscriptions } from '@pelora/hardware-connector';

import type { UserMediaInstance } from '../user-media/UserMedia';
import type { HardwareInteractionService } from './HardwareInteractionService';

export type HeadsetPeers = { hardwareInteraction: HardwareInteractionService; userMediaStore: UserMediaInstance };

/** What the buttons of a headset do. */
export function createHeadsetCallCommands({ hardwareInteraction, userMediaStore }: HeadsetPeers): HeadsetSubscriptions {
  const isRinging = () => hardwareInteraction.getState().isRingActive;
  return {
    onAnswerIncomingCall() {
      if (isRinging()) hardwareInteraction.publish('answer');
    },
    onRejectIncomingCall() {
      if (isRinging()) hardwareInteraction.publish('decline');
    },
    onEndCall: () => hardwareInteraction.publish('hangup'),
    // The headset reports a state, not a toggle.
    onPhoneMute(isMuted) {
      if (isMuted) userMediaStore.muteAudioFromUser();
      else userMediaStore.unmuteAudioFromClient();
    },
  };
}
