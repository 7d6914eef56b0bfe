export type * from './contracts';
export { AddressBookStoreModel } from './addressBook/AddressBookStore';
export { getIncomingCallDisplay } from './getIncomingCallDisplay';
export { ContactsList } from './lists/ContactsList';
export { MemberWithStatus } from './records/Contact';
export { createPrepareNumber } from './records/numbers';
export { ContactsStoreModel } from './store/ContactsStore';
