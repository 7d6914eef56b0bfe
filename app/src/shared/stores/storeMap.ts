/*
 * Ties the string ids of the stores to their types and builds selectors from those ids. A selector
 * is a function that takes the whole map and returns one store, so whoever holds the map can apply
 * it without knowing the id. The imports are types only, so loading this module doesn't load the
 * features that define the stores.
 */
import type { ApplicationFacade } from '@pelora/sdk';

import type { CallHistoryStore } from '../../call-history';
import type { CallMediaCoordinator } from '../../call-media';
import type { ConnectionState } from '../../connection';
import type { AddressBookStore, ContactsStore } from '../../contacts';
import type { ConnectionDialedSettings } from '../../dialing';
import type { ConferenceStore } from '../../live-conference';
import type { HardwareNotificationStore, MediaDevices } from '../../media-devices';
import type { NavigationStore } from '../../navigation';
import type { ParticipantsStore } from '../../participants';
import type { MediaSharingManager } from '../../sharing';
import type { CallStatisticsStore } from '../../statistics';
import type { StreamsStore } from '../../streams';

/**
 * Takes the type from the application's state and strips null and undefined, so whoever supplies
 * the map must have these stores ready.
 */
type KernelState<Name extends keyof ApplicationFacade['state']> = NonNullable<ApplicationFacade['state'][Name]>;

/** The stores that live as long as the page, by the ids under which screens ask for them. */
export interface StoreMap {
  mediaDevicesStore: MediaDevices;
  mediaSharingManager: MediaSharingManager;
  callMediaCoordinatorStore: CallMediaCoordinator;
  intlStore: KernelState<'intl'>;
  navigationStore: NavigationStore;
  notificationsStore: KernelState<'notifications'>;
  /**
   * Ids with `session` and those with `user` often share a type, as the two connection states do.
   * The compiler won't notice if one is used for the other.
   */
  sessionConnectionDialedSettingsStore: ConnectionDialedSettings;
  /** The connection without registration, for calls by link or address. */
  sessionConnectionStateStore: ConnectionState;
  /** The registered connection of the current profile. */
  userConnectionStateStore: ConnectionState;
  /**
   * One of four entries of the type ParticipantsStore, so only the id tells them apart.
   */
  streamParticipantsStore: ParticipantsStore;
  /** Of the user's call, as its moderator sees them. */
  participantsStore: ParticipantsStore;
  callHistoryStore: CallHistoryStore;
  userCallStatisticsStore: CallStatisticsStore;
  sessionCallStatisticsStore: CallStatisticsStore;
  userConferenceStore: ConferenceStore;
  sessionConferenceStore: ConferenceStore;
  contactsStore: ContactsStore;
  streamsStore: StreamsStore;
  addressBookStore: AddressBookStore;
  /** Of the user's call, as everybody else sees them. */
  ConferenceParticipantsStore: ParticipantsStore;
  /**
   * This id and the one above begin with a capital letter. Ids are matched exactly, and
   * `participantsStore` is a different entry.
   */
  SessionConferenceParticipantsStore: ParticipantsStore;
  hardwareNotification: HardwareNotificationStore;
}

/**
 * Derived from the map, so a new entry there becomes a valid id without a second list to maintain.
 */
export type StoreId = keyof StoreMap;
export type StoreSelector<Store> = (stores: StoreMap) => Store;

/**
 * The generic `Id` keeps the exact type: `selectStoreById('contactsStore')` returns a selector of
 * ContactsStore, not of a union of stores. The store is looked up when the selector is called, not
 * when it is made.
 */
export const selectStoreById =
  <Id extends StoreId>(id: Id): StoreSelector<StoreMap[Id]> =>
  (stores) =>
    stores[id];

/**
 * Made once at module level, so the selectors from here on keep the same identity between renders.
 */
export const selectStoreUserConnectionState = selectStoreById('userConnectionStateStore');
export const selectStoreSessionConnectionState = selectStoreById('sessionConnectionStateStore');
export const selectStoreNavigation = selectStoreById('navigationStore');
export const selectStoreContacts = selectStoreById('contactsStore');
export const selectStoreAddressBook = selectStoreById('addressBookStore');
export const selectStoreCallHistory = selectStoreById('callHistoryStore');
export const selectStoreStreams = selectStoreById('streamsStore');
export const selectStoreParticipants = selectStoreById('participantsStore');
export const selectStoreStreamParticipants = selectStoreById('streamParticipantsStore');
export const selectStoreConferenceParticipants = selectStoreById('ConferenceParticipantsStore');
export const selectStoreSessionConferenceParticipants = selectStoreById('SessionConferenceParticipantsStore');
/**
 * The name leaves out that this store belongs to the session connection.
 */
export const selectStoreConnectionDialedSettings = selectStoreById('sessionConnectionDialedSettingsStore');
/**
 * Selects the conference of the user's call. For the one of the session, pass
 * 'sessionConferenceStore' to `selectStoreById`.
 */
export const selectStoreConference = selectStoreById('userConferenceStore');
export const selectStoreHardwareNotification = selectStoreById('hardwareNotification');
