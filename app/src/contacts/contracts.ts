export type { AddressBookContact, PlainAddressBookContact } from './addressBook/AddressBookContact';
export type { AddressBookGroup, FilteredAddressBookGroup, PlainAddressBookGroup } from './addressBook/AddressBookGroup';
export type { AddressBookStore } from './addressBook/AddressBookStore';
export type { DialedValueAutocomplete } from './autocomplete/createDialedValueAutocomplete';
export type { Contact } from './records/Contact';
export type { ContactsGroup } from './records/ContactsGroup';
export type { ContactStatus } from './records/values';
export type { ContactsStore } from './store/ContactsStore';
