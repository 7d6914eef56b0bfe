/*
 * Holds what the client knows of one session: the sync status of the base model, the received
 * stream, where the keys go and whether another admin took over. The last two actions combine the
 * ones declared before them.
 */
import { SyncStatusModel } from '@pelora/framework';

export const RemoteBrowserSessionModel = SyncStatusModel.named('RemoteBrowserSession')
  .props({
    /** The moderator's keys go to the remote browser. */
    isActiveServerSideInterception: false,
    isReplacedByAnotherAdmin: false,
  })
  .volatile(() => ({ mediaStream: undefined as MediaStream | undefined }))
  .actions((self) => ({
    fill(mediaStream: MediaStream) {
      self.mediaStream = mediaStream;
      self.setSynced();
    },
    activateServerSideInterception() {
      self.isActiveServerSideInterception = true;
    },
    deactivateServerSideInterception() {
      self.isActiveServerSideInterception = false;
    },
    // Drops the stream only; the sync status and both flags stay.
    reset() {
      self.mediaStream = undefined;
    },
    clearReplacedByAnotherAdmin() {
      self.isReplacedByAnotherAdmin = false;
    },
  }))
  .actions((self) => ({
    // The sync status is left alone here.
    replaceByAnotherAdmin() {
      self.isReplacedByAnotherAdmin = true;
      self.deactivateServerSideInterception();
      self.reset();
    },
    resetAll() {
      self.clearReplacedByAnotherAdmin();
      self.deactivateServerSideInterception();
      self.reset();
    },
  }));
