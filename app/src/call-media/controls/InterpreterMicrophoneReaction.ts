import { reactOnTrue } from '@pelora/framework';
import { noop } from '@pelora/utils';

import { CoordinatorReaction } from '../store/CoordinatorReaction';
import { Reporter } from '../store/Reporter';
import { endAll, followInterpreterRole } from '../store/watching';

/** An interpreter's call begins with the microphone open, unless an automatic answer has muted it. */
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
    const role = followInterpreterRole(profile);
    const stopWatching = reactOnTrue(
      () => role.isInterpreter() && incomingConnection.state.hasCallActive(),
      () => this.openMicrophone(),
    );
    return endAll(stopWatching, role.stop);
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
