export interface ContactsStore {
  /** Contacts and groups have both been loaded. */
  readonly isSynced: boolean;
  readonly isSyncedContacts: boolean;
  readonly isFailed: boolean;
  readonly isEmptyContacts: boolean;
  getContactByNumber(number: string): { readonly name: string } | undefined;
}

export interface AddressBookStore {
  /** Loaded, and not empty. */
  readonly isAvailable: boolean;
  /** Its loading has ended, in whichever way. */
  readonly isReady: boolean;
  getContactByNumber(number: string): { readonly name: string } | undefined;
}
