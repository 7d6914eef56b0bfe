/*
 * Names the stores that screens may ask for and gives typed selectors for them. An id leads
 * through selectStoreById to a function that reads one store out of the map, so the store's type
 * follows from the id and needs no cast.
 */
import type { Needs } from '../parts';

/** The stores that live as long as the page, by the ids under which screens ask for them. */
export type StoreMap = Needs<
  | 'mediaDevicesStore'
  | 'mediaSharingManager'
  | 'callMediaCoordinatorStore'
  | 'intlStore'
  | 'navigationStore'
  | 'notificationsStore'
  | 'sessionConnectionDialedSettingsStore'
  | 'sessionConnectionStateStore'
  | 'userConnectionStateStore'
  | 'streamParticipantsStore'
  | 'participantsStore'
  | 'callHistoryStore'
  | 'userCallStatisticsStore'
  | 'sessionCallStatisticsStore'
  | 'userConferenceStore'
  | 'sessionConferenceStore'
  | 'contactsStore'
  | 'streamsStore'
  | 'addressBookStore'
  | 'ConferenceParticipantsStore'
  | 'SessionConferenceParticipantsStore'
  | 'hardwareNotification'
>;

export type StoreId = keyof StoreMap;
export type StoreSelector<Store> = (stores: StoreMap) => Store;

/**
 * The id is fixed first and the map comes later. For 'contactsStore' the result has the type
 * StoreSelector<StoreMap['contactsStore']>. It is a plain read without a check. The selectors
 * below are made once, when the module loads, so their identity does not change between renders.
 */
export const selectStoreById =
  <Id extends StoreId>(id: Id): StoreSelector<StoreMap[Id]> =>
  (stores) =>
    stores[id];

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
 * Reads the session's store, although the selector's name leaves that out.
 */
export const selectStoreConnectionDialedSettings = selectStoreById('sessionConnectionDialedSettingsStore');
/**
 * Reads the user's conference, not the session's.
 */
export const selectStoreConference = selectStoreById('userConferenceStore');
export const selectStoreHardwareNotification = selectStoreById('hardwareNotification');
