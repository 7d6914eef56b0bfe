import { ReactionDisposers } from '@pelora/framework';
import { when } from 'mobx';

import { CoordinatorReaction } from '../store/CoordinatorReaction';
import { Reporter } from '../store/Reporter';
import { endAll } from '../store/watching';

/** After the call, opens the microphone that an automatic answer has muted. A mute of the user's own always stays. */
export class AutoAnswerMicrophoneRestoreReaction extends CoordinatorReaction {
  private readonly reporter = new Reporter(
    this.coreApi,
    'CallMediaCoordinator: AutoAnswerMicrophoneRestoreReaction',
    'failed to restore microphone',
  );
  private readonly armed = new ReactionDisposers();

  protected connect(): () => void {
    return endAll(
      this.services.incomingCallService.subscribeAutomaticMute(() => this.arm()),
      () => this.armed.unsubscribe(),
    );
  }

  private arm(): void {
    const { log } = this.reporter;
    const settings = this.coreApi.getAutoAnswerSettings?.();
    this.armed.unsubscribe();
    if (!settings?.isAutoAnswer || !settings.isAutoMute) return;
    log('wait to restore microphone after auto answer');

    const hasCallInProgress = () => this.coreApi.incomingConnection.state.hasCallInProgress();
    const isMutedAudio = () => this.media.systemDevices.getUserMediaSettings().isMutedAudioByUser;
    this.armed.addDisposer(
      when(
        // Once the user has opened the microphone, a later mute is no longer that of the answer.
        () => !hasCallInProgress() || !isMutedAudio(),
        () => {
          log('check microphone restoration', { hasCallInProgress: hasCallInProgress(), isMutedAudio: isMutedAudio() });
          if (!isMutedAudio()) return;
          this.reporter.fire(this.mediaActions.setLocalMediaMute, { device: 'microphone', isMuted: false });
        },
      ),
    );
  }
}
