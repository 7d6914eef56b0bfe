/*
 * Translates between the contact stores and the narrow interfaces that the conference form works
 * with. Presence entries are renamed on their way in, contacts are reduced to the four fields a
 * picker needs, and a ready-made empty answer serves where there is nobody to ask for.
 */
import { noop } from '@pelora/utils';

import type { AddressBookStore, ContactsStore, GetContactsWithoutUser, StatusSynchronization } from '../../contacts';
import type { MemberPageRequest, MemberPickerCoreApi, PresenceSource } from '../contracts';

export type StatusSource = Pick<StatusSynchronization, 'onChangeStatuses'>;

export class StatusSynchronizationAdapter implements PresenceSource {
  constructor(private readonly statusSynchronization: StatusSource) {}

  /**
   * An arrow property, so it keeps its this when it is handed on as a bare function. The source's
   * id is the member's number here, and its stop function is returned unchanged.
   */
  readonly onChangeStatuses: PresenceSource['onChangeStatuses'] = (numbers, callback) =>
    this.statusSynchronization.onChangeStatuses(numbers, (entries) =>
      callback(entries.map(({ id, status }) => ({ number: id, status }))),
    );
}

export const createMemberPickerCoreApi = ({
  contactsStore,
  addressBookStore,
  getContactsWithoutUser,
}: {
  contactsStore: Pick<ContactsStore, 'allContacts' | 'isSynced'>;
  addressBookStore: Pick<AddressBookStore, 'allContacts' | 'isAvailable'>;
  getContactsWithoutUser: GetContactsWithoutUser;
}): MemberPickerCoreApi => ({
  // A contact is a node that may die while it is listed. The book's entries are plain, and too many to copy.
  getContacts: () =>
    getContactsWithoutUser(contactsStore.allContacts).map(({ uuid, name, number, status }) => ({
      uuid,
      name,
      number,
      status,
    })),
  getAddressBook: () => getContactsWithoutUser(addressBookStore.allContacts),
  // Both are read on each call, so that a sync finishing later is noticed.
  hasSyncedContacts: () => contactsStore.isSynced,
  hasSyncedAddressBook: () => addressBookStore.isAvailable,
});

/**
 * Resolves to an empty last page, so paging ends at once. Each call makes a new request, and
 * aborting it does nothing.
 */
export const answerNobody = (): MemberPageRequest => ({
  promise: Promise.resolve({ data: [], isNextPageAvailable: false }),
  abort: noop,
});
