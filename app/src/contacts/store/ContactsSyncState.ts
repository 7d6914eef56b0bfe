/*
 * Tracks two loads side by side, contacts and groups, each with its own status, and the source
 * they come from. The views first read each status alone and then combine the two for callers that
 * care about the whole. A load moves its status to "in progress" and then to synced or failed; the
 * source is set separately and moves neither status.
 */
import { RepeatedSyncStatusModel } from '@pelora/framework';
import { types } from 'mobx-state-tree';

/** Where the contacts come from, and how far their loading and that of the groups has got. */
export const ContactsSyncState = types
  .model({
    status: types.optional(RepeatedSyncStatusModel, {}),
    statusGroups: types.optional(RepeatedSyncStatusModel, {}),
    source: types.optional(types.enumeration(['NOT_AVAILABLE', 'LOCAL', 'SERVER']), 'NOT_AVAILABLE'),
  })
  .views((self) => ({
    get isNotAvailableSource() {
      return self.source === 'NOT_AVAILABLE';
    },
    get isServerSource() {
      return self.source === 'SERVER';
    },
    get isLocalSource() {
      return self.source === 'LOCAL';
    },
    get isNotSyncedContacts(): boolean {
      return self.status.isNotSynced;
    },
    get isNotSyncedGroups(): boolean {
      return self.statusGroups.isNotSynced;
    },
    // One of the two is enough here, as it is for progress and failure.
    get isNotSynced(): boolean {
      return this.isNotSyncedContacts || this.isNotSyncedGroups;
    },
    get isSyncInProgressContacts(): boolean {
      return self.status.isSyncInProgress;
    },
    get isSyncInProgressGroups(): boolean {
      return self.statusGroups.isSyncInProgress;
    },
    // Can be true together with isFailed, when the contacts have failed and the groups are still
    // loading.
    get isSyncInProgress(): boolean {
      return this.isSyncInProgressContacts || this.isSyncInProgressGroups;
    },
    get isSyncedContacts(): boolean {
      return self.status.isSynced;
    },
    get isSyncedGroups(): boolean {
      return self.statusGroups.isSynced;
    },
    // Needs both: with contacts synced and groups still loading, this is false.
    get isSynced(): boolean {
      return this.isSyncedContacts && this.isSyncedGroups;
    },
    get isFailedContacts(): boolean {
      return self.status.isSyncError;
    },
    get isFailedGroups(): boolean {
      return self.statusGroups.isSyncError;
    },
    get isFailed(): boolean {
      return this.isFailedContacts || this.isFailedGroups;
    },
  }))
  .views((self) => ({ hasSynced: () => self.isSynced }))
  .actions((self) => ({
    // Changes the source alone, so a switch of source that needs a new load has to move the
    // statuses as well.
    setSourceLocal() {
      self.source = 'LOCAL';
    },
    setSourceServer() {
      self.source = 'SERVER';
    },
    setSourceNotAvailable() {
      self.source = 'NOT_AVAILABLE';
    },
    // A status is reached only from "in progress"; any other change is dropped.
    setNotSyncedContacts: () => self.status.setNotSynced(),
    // Comes first in each load, a repeated one included; without it the result that follows would
    // not be recorded.
    setSyncInProgressContacts: () => self.status.setSyncInProgress(),
    setSyncedContacts: () => self.status.setSynced(),
    setFailedContacts: () => self.status.setSyncError(),
    // From here on the same steps for the groups, which leave the contacts' status untouched.
    setNotSyncedGroups: () => self.statusGroups.setNotSynced(),
    setSyncInProgressGroups: () => self.statusGroups.setSyncInProgress(),
    setSyncedGroups: () => self.statusGroups.setSynced(),
    setFailedGroups: () => self.statusGroups.setSyncError(),
  }));
