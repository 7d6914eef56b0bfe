import { noop } from '@pelora/utils';
import { when } from 'mobx';

import { CoordinatorReaction } from '../store/CoordinatorReaction';
import { Reporter } from '../store/Reporter';
import { whileTrue } from '../store/watching';

/**
 * An interpreter's call begins with the microphone open, unless an automatic answer has muted it. From then on it is hers:
 * neither a break nor the way out of the waiting room opens what she has muted.
 */
export class InterpreterMicrophoneReaction extends CoordinatorReaction {
  private readonly reporter = new Reporter(
    this.coreApi,
    'CallMediaCoordinator: InterpreterMicrophoneReaction',
    'failed to restore interpreter microphone',
  );

  protected connect(): () => void {
    const { profile, incomingConnection } = this.coreApi;
    if (!profile) {
      this.reporter.log('skip subscription: missing call control or media profile');
      return noop;
    }
    const { hasOngoingCall, hasConfirmedCall } = incomingConnection.state;
    const waitForBeginning = () =>
      when(hasConfirmedCall, () => {
        if (profile.hasInterpreter()) this.openMicrophone();
      });
    // A call that is up already when the coordinator starts again has had its beginning.
    return whileTrue(hasOngoingCall, waitForBeginning, { fireImmediately: false });
  }

  private openMicrophone(): void {
    const { isMutedAudio, isMutedAudioAutomatically, isFakeMic } = this.media.systemDevices.getUserMediaSettings();
    const isAvailableMic = this.media.systemDevices.getAudioInputSettings().isAvailable;
    this.reporter.log('sync interpreter microphone', { isAvailableMic, isMutedAudio, isFakeMic });
    if (!isMutedAudio || isMutedAudioAutomatically || isFakeMic || !isAvailableMic) return;
    this.reporter.log('unmute audio from client');
    this.reporter.fire(this.mediaActions.setLocalMediaMute, { device: 'microphone', isMuted: false });
  }
}
