/*
 * Watches the connections and reports to the media devices what each one needs at the moment. The
 * reaction starts the service with the coordinator and stops it with the coordinator, and stopping
 * withdraws the reported demands.
 */
import { ReactionDisposers, watchReaction } from '@pelora/framework';

import type { ConnectionPublicState } from '../../connection';
import type { MediaDemand } from '../../media-devices';
import { CoordinatorReaction } from '../store/CoordinatorReaction';
import { CoordinatorService } from '../store/CoordinatorService';
import { Reporter } from '../store/Reporter';

/**
 * A purgatory room without a call or redial gives audio and video true, but `preventSuspension`
 * false. A redial alone sets all three, while the avatar moves only in an active call.
 */
function getDemand(state: ConnectionPublicState): MediaDemand {
  const hasCall = state.hasCallInProgress() || state.hasRedial();
  const isSending = hasCall || state.hasPurgatoryRoom();
  return {
    audio: isSending,
    video: isSending,
    animateAvatar: state.hasCallActive(),
    preventSuspension: hasCall,
  };
}

/** Tells the media devices what each connection needs, so that camera and microphone are open no longer than that. */
export class MediaDemandService extends CoordinatorService {
  private readonly reporter = new Reporter(
    this.coreApi,
    'CallMediaCoordinator: MediaDemandService',
    'media demand failed',
  );
  private readonly demands = new ReactionDisposers();

  start(): void {
    // Ends the earlier watches first, so a repeated start doesn't report a connection twice.
    this.stop();
    const { updateMediaActivity, releaseMediaActivity } = this.mediaActions;
    for (const { state } of this.coreApi.connections) {
      // The object's identity marks this connection's demand; update and release must pass the
      // same one.
      const owner = {};
      // `getDemand` builds a new object each time, so the shallow comparison is what holds back
      // reports of unchanged values.
      this.demands.addDisposer(
        watchReaction(
          () => getDemand(state),
          (demand) => this.reporter.fire(updateMediaActivity, { owner, demand }),
          { compare: 'shallow', fireImmediately: true },
        ),
      );
      // Without this release, the last reported demand would outlive the watch.
      this.demands.addDisposer(() => this.reporter.fire(releaseMediaActivity, owner));
    }
  }

  stop(): void {
    this.demands.unsubscribe();
  }

  override dispose(): void {
    this.stop();
  }
}

export class MediaDemandReaction extends CoordinatorReaction {
  protected connect(): () => void {
    const { mediaDemandService } = this.services;
    mediaDemandService.start();
    return () => mediaDemandService.stop();
  }
}
