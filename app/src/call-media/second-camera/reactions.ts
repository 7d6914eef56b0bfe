/*
 * Ties the shared media and the second camera to the presentation connection while the coordinator
 * runs. The base class calls `connect` when the coordinator starts and runs the returned function
 * when it stops. Without a presentation connection there is nothing to watch, so the three
 * reactions return `noop`.
 */
import { togglePredicateReaction, watchReaction } from '@pelora/framework';
import { noop } from '@pelora/utils';

import { hasAnyActiveCall } from '../store/bindings';
import { CoordinatorReaction } from '../store/CoordinatorReaction';
import { Reporter } from '../store/Reporter';
import { whileTrue } from '../store/watching';

/** The media devices aren't ready to share while the connection presents something that isn't theirs. */
export class ShareMediaReadinessReaction extends CoordinatorReaction {
  private readonly reporter = new Reporter(
    this.coreApi,
    'CallMediaCoordinator: ShareMediaReadinessReaction',
    'failed to update share media readiness',
  );

  protected connect(): () => void {
    const state = this.coreApi.presentationConnection?.state;
    if (!state) return noop;
    const { mediaSharing, secondCamera } = this.media;
    // With no share in progress the result is true at once. During a share it takes one available
    // source: main false and second true gives true, both false gives false.
    return watchReaction(
      () => !state.hasShareInProgress() || mediaSharing.hasShareAvailable() || secondCamera.hasShareAvailable(),
      (isReady) => this.reporter.fire(this.mediaActions.updateShareMediaReadiness, isReady),
    );
  }
}

export class SecondCameraPresentationReaction extends CoordinatorReaction {
  protected connect(): () => void {
    if (!this.coreApi.presentationConnection) return noop;
    return whileTrue(
      () => this.media.secondCamera.hasShareAvailable(),
      () => this.services.secondCameraService.subscribePresentation(),
    );
  }
}

export class SecondCameraAutoShareReaction extends CoordinatorReaction {
  protected connect(): () => void {
    const state = this.coreApi.presentationConnection?.state;
    // `isAutoShareSecondCamera` is read here, outside the watched predicate, so a change during a
    // run counts only from the next start.
    if (!state || !this.coreApi.isAutoShareSecondCamera) return noop;
    const { secondCameraService } = this.services;
    const isContentAllowed = () => state.hasAudioPlusContentCallType() || state.hasAudioPlusVideoCallType();
    // `fireImmediately` covers a suitable call that is already active when the coordinator starts.
    return togglePredicateReaction(
      () => hasAnyActiveCall(this.coreApi) && isContentAllowed(),
      () => void secondCameraService.startAutoShare(),
      () => secondCameraService.stopAutoShare(),
      { fireImmediately: true },
    );
  }
}
