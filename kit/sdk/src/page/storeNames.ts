/** The ids of the page's stores. Those that are saved are stored under them. */
export const STORE_NAMES = Object.freeze({
  userConnectionState: 'userConnectionStateStore',
  sessionConnectionState: 'sessionConnectionStateStore',
  sessionConnectionDialedSettings: 'sessionConnectionDialedSettingsStore',
  mediaDevices: 'mediaDevicesStore',
  mediaSharingManager: 'mediaSharingManager',
  callMediaCoordinator: 'callMediaCoordinatorStore',
  navigation: 'navigationStore',
  notifications: 'notificationsStore',
  hardwareNotification: 'hardwareNotification',
  intl: 'intlStore',
  streams: 'streamsStore',
  streamParticipants: 'streamParticipantsStore',
  participants: 'participantsStore',
  conferenceParticipants: 'ConferenceParticipantsStore',
  sessionConference: 'sessionConferenceStore',
  userConference: 'userConferenceStore',
  sessionCallStatistics: 'sessionCallStatisticsStore',
  userCallStatistics: 'userCallStatisticsStore',
  contacts: 'contactsStore',
  addressBook: 'addressBookStore',
  callHistory: 'callHistoryStore',
});

/** As which the client signs in to its server. */
export const DESKTOP_CLIENT_ID = 'pelora-desktop';
