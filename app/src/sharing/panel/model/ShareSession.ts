/*
 * Makes a state machine observable as part of the model tree. Actions send events to the actor,
 * the actor's subscription writes each snapshot back through setState, and the views derive their
 * answers from that snapshot. The actor starts and stops with the model node, so events matter
 * only between the two.
 */
import { types } from 'mobx-state-tree';
import { createActor, type SnapshotFrom } from 'xstate';

import { shareContentMachine, type ShareStreamRequester } from './shareContentMachine';

/** One share, from the choice of its source to its end. */
export const ShareSession = types
  .model('ShareSession', { isShareAudioTrackActive: false })
  .volatile(() => {
    // Each model gets its own actor. The snapshot taken before the start gives the views a valid
    // first state, NO_SOURCE.
    const actor = createActor(shareContentMachine);
    return { actor, state: actor.getSnapshot() };
  })
  .views((self) => ({
    get isReady(): boolean {
      return self.state.matches('READY');
    },
    get isStarting(): boolean {
      return self.state.matches('STARTING');
    },
    get isSharing(): boolean {
      return self.state.matches('SHARING');
    },
    get requesterMediaStream(): ShareStreamRequester | undefined {
      return self.state.context.requesterMediaStream;
    },
    get isVideoSource(): boolean {
      return this.requesterMediaStream?.typeSourcePresentation === 'video';
    },
    get isScreenOrWindowSource(): boolean {
      // Without a source both this and isVideoSource are false, so neither can be read as the
      // opposite of the other.
      return this.requesterMediaStream !== undefined && !this.isVideoSource;
    },
    // A source that is merely ready does not make the session active.
    get isSessionActive(): boolean {
      return this.isStarting || this.isSharing;
    },
    get isSessionNotActive(): boolean {
      return !this.isSessionActive;
    },
    get isSharingScreenOrWindow(): boolean {
      return this.isSharing && this.isScreenOrWindowSource;
    },
  }))
  .views((self) => ({
    // Also true while the share is starting or running, since only the READY state counts as
    // ready.
    hasNotReady: () => !self.isReady,
    hasNotSharing: () => !self.isSharing,
    hasSharingVideo: () => self.isSharing && self.isVideoSource,
  }))
  .actions((self) => ({
    // Has no effect while the share is starting, as the machine takes no new source in that state.
    setSource: (requesterMediaStream: ShareStreamRequester) =>
      self.actor.send({ type: 'EVENT_SET_SOURCE', requesterMediaStream }),
    startSharing: () => self.actor.send({ type: 'EVENT_START_SHARING' }),
    completeSharingStart: () => self.actor.send({ type: 'EVENT_COMPLETE_SHARING_START' }),
    reset: () => self.actor.send({ type: 'EVENT_RESET' }),
    setShareAudioTrackActive(isActive: boolean) {
      self.isShareAudioTrackActive = isActive;
    },
    // Snapshots come from the actor's callback, and the tree allows changes only inside actions,
    // so the write needs an action of its own.
    setState(state: SnapshotFrom<typeof shareContentMachine>) {
      self.state = state;
    },
  }))
  .actions((self) => ({
    afterCreate() {
      // Subscribed before the start, so that no snapshot from the running actor is missed.
      self.actor.subscribe(self.setState);
      self.actor.start();
    },
    beforeDestroy() {
      self.actor.stop();
    },
  }));
