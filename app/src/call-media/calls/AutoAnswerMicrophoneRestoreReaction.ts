/*
 * While the microphone is muted automatically, waits until the incoming connection has no call in
 * progress, then fires the action that ends that mute.
 */
import { when } from 'mobx';

import { CoordinatorReaction } from '../store/CoordinatorReaction';
import { Reporter } from '../store/Reporter';
import { whileTrue } from '../store/watching';

/** The mute of an automatic answer ends with the call. */
export class AutoAnswerMicrophoneRestoreReaction extends CoordinatorReaction {
  private readonly reporter = new Reporter(
    this.coreApi,
    'CallMediaCoordinator: AutoAnswerMicrophoneRestoreReaction',
    'failed to restore microphone',
  );

  protected connect(): () => void {
    return whileTrue(
      () => this.media.systemDevices.getUserMediaSettings().isMutedAudioAutomatically,
      () => this.waitForEnd(),
    );
  }

  private waitForEnd(): () => void {
    this.reporter.log('wait to restore microphone after auto answer');
    // The condition is checked at once and the effect runs at most once, so with no call in
    // progress the mute ends straight away. The disposer gives up the wait.
    return when(
      () => !this.coreApi.incomingConnection.state.hasCallInProgress(),
      () => {
        this.reporter.log('check microphone restoration');
        this.reporter.fire(this.mediaActions.endAutomaticMute, undefined);
      },
    );
  }
}
