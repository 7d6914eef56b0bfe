import { createUuid } from '../../shared';
import { FAVORITES_GROUP_NAME } from '../records/values';
import type { ContactRecord, ContactsStore, GroupRecord } from '../store/ContactsStore';

/** Reads the contacts from one place and writes their changes back. */
export interface ContactsEngine {
  /** Fills the store, sets it synced and follows it. After a pause its answer is dropped. */
  request(): Promise<void>;
  /** Follows the store no longer and tries a last time what is unsaved. Fails when something stays so. */
  pause(): Promise<void>;
}

/** What a pause has left unsaved. */
export class UnsavedContactsError extends Error {
  /** Without an account they are those of this computer. */
  constructor(readonly account?: string) {
    super(account === undefined ? 'Local contacts could not be saved' : 'Server contacts have unverified writes');
  }
}

export type EngineOptions = {
  contactsStore: ContactsStore;
  requestInterval: number;
  showError: (error: unknown) => void;
  hideError: () => void;
};

/** A group keeps only the members that are in the store, so the contacts come first. */
export function fillStore(contactsStore: ContactsStore, contacts: ContactRecord[], groups: GroupRecord[]): void {
  contactsStore.clear();
  contactsStore.setWithSyncedStatusContacts(contacts);
  contactsStore.setWithSyncedStatusGroups(groups);
}

export function ensureFavoritesGroup(contactsStore: ContactsStore): void {
  if (!contactsStore.isContainsFavoritesGroup)
    contactsStore.createNewGroup(FAVORITES_GROUP_NAME, { uuid: createUuid() });
}

export function setSyncInProgress(contactsStore: ContactsStore): void {
  contactsStore.setSyncInProgressContacts();
  contactsStore.setSyncInProgressGroups();
}

export function setFailed(contactsStore: ContactsStore): void {
  contactsStore.setFailedContacts();
  contactsStore.setFailedGroups();
}
