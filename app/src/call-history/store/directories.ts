import type { AddressBookStore, ContactsStore } from '../../contacts';

/** The environment of the history: where it finds the names of numbers. */
export type Directories = {
  readonly contacts: ContactsStore;
  readonly addressBook: AddressBookStore;
  readonly isSyncedContacts: boolean;
  /** That of the current profile, where numbers without a server are. */
  readonly getServerUrl: () => string | undefined;
};

export function resolveNamesOrNumbers(numbers: readonly string[], { contacts, addressBook }: Directories): string[] {
  const ownNames = contacts.getContactsNamesOrNumbers(numbers);
  const listedNames = addressBook.getContactsNamesOrNumbers(numbers);
  return numbers.map((number, at) => [ownNames[at], listedNames[at]].find((name) => name !== number) ?? number);
}
