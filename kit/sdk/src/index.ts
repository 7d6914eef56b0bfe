export type { Lifecycle, Reservation } from './contracts/lifecycle';
export type { CredentialStore, StorageFacade, StorageOwner, Validation } from './contracts/storage';
