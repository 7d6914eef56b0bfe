/*
 * Works out the name and number to show for an incoming call. The number is looked up in the two
 * stores, and getName then chooses between the name found, the number and the display name that
 * came with the call.
 */
import type { ConnectionPublicState } from '../connection';
import type { AddressBookStore } from './addressBook/AddressBookStore';
import { createPrepareNumber } from './records/numbers';
import type { ContactsStore } from './store/ContactsStore';

type Sources = {
  getName: (caller: { contactName?: string; number?: string; displayName?: string }) => string | undefined;
  contactsStore: ContactsStore;
  addressBookStore: AddressBookStore;
  connectionStateStore: {
    state: Pick<ConnectionPublicState, 'getIncomingNumber' | 'getIncomingDisplayName' | 'getSipServerIp'>;
  };
  connectionSettingsStore: { readonly sipServerUrl?: string };
};

/** Who is calling. The user's own name for somebody goes before the address book's. */
export function getIncomingCallDisplay({
  getName,
  contactsStore,
  addressBookStore,
  connectionStateStore: { state },
  connectionSettingsStore: { sipServerUrl },
}: Sources): { userName: string; numberToCall: string | undefined } {
  const number = state.getIncomingNumber();
  const options = {
    prepareNumber: createPrepareNumber({ serverUrl: sipServerUrl, sipServerIp: state.getSipServerIp() }),
  };
  // The address book is searched only if the contacts have no match; a contact that is found ends
  // the search, whatever its name. Without a number neither is searched.
  const contact = number
    ? (contactsStore.getContactByNumber(number, options) ?? addressBookStore.getContactByNumber(number, options))
    : undefined;
  const userName = getName({ contactName: contact?.name, number, displayName: state.getIncomingDisplayName() });
  // The name falls back to an empty string, so callers need no check for it, while the number may
  // be undefined.
  return { userName: userName ?? '', numberToCall: number };
}
