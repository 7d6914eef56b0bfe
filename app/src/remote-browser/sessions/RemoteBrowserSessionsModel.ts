/*
 * Holds the listed sessions, a reference to the chosen one and the sync status of the base model.
 * `fill` takes both the first load and later lists.
 */
import { createReferenceFieldModel, SyncStatusModel } from '@pelora/framework';
import { cast, type SnapshotOut, types } from 'mobx-state-tree';

/**
 * `sessionId` is the identifier by which the selection refers to an entry.
 */
const RemoteBrowserSessionEntry = types.model('RemoteBrowserSessionEntry', {
  sessionId: types.identifier,
  initialUrl: types.string,
});
export type SessionEntry = SnapshotOut<typeof RemoteBrowserSessionEntry>;

export const RemoteBrowserSessionsModel = SyncStatusModel.named('RemoteBrowserSessions')
  .props({
    sessions: types.array(RemoteBrowserSessionEntry),
    selectedSession: createReferenceFieldModel(RemoteBrowserSessionEntry, { initialValue: undefined }),
  })
  .views((self) => ({
    get sessionField() {
      return self.selectedSession.getField();
    },
    get isEmptySessions() {
      return self.sessions.length === 0;
    },
    get isSelectedSession() {
      return self.selectedSession.getField().getValue() !== undefined;
    },
  }))
  .actions((self) => ({
    /** Without a `selection` the chosen session stays, as long as it is listed. */
    fill(sessions: SessionEntry[], selection?: string) {
      self.sessions = cast(sessions);
      // The list is replaced first, so a new selection can refer to an entry that has just
      // arrived.
      if (selection !== undefined) self.selectedSession.setValue(selection);
      // A list that arrives outside loading leaves the status unchanged.
      if (self.isLoading) self.setSynced();
    },
  }));
