/*
 * Supplies the dialer's contacts, address book and call history as constant objects without data,
 * and declares them in `Parts`. The step and the panel beside them are empty too.
 */
import { messagesDescriptors } from '@pelora/translations';

import type { CallHistoryStore } from '../../call-history';
import type { AddressBookStore, ContactsStore } from '../../contacts';
import type { Needs } from '../parts';
import { emptyPanel, emptyStep } from './standIns';

declare module '../parts' {
  interface Parts {
    contactsStore: ContactsStore;
    addressBookStore: AddressBookStore;
    callHistoryStore: CallHistoryStore;
  }
}

/**
 * These are plain objects, not observables, so views that read them get no updates. Contacts count
 * as neither synced nor failed, and no number finds a contact.
 */
export function createDialerData(): Needs<'contactsStore' | 'addressBookStore' | 'callHistoryStore'> {
  return {
    contactsStore: {
      isSynced: false,
      isSyncedContacts: false,
      isFailed: false,
      isEmptyContacts: true,
      getContactByNumber: () => undefined,
    },
    addressBookStore: { isAvailable: false, isReady: false, getContactByNumber: () => undefined },
    callHistoryStore: { isEmptyHistory: true },
  };
}

export const writeCallHistories = emptyStep;
export const createCallHistoryPanel = emptyPanel(messagesDescriptors.callHistory);
