import type { StoredConnectionSettings } from '@pelora/sdk';

/** A server and, for a registered user, an account on it. */
interface ConnectionProfile {
  readonly uuid: string;
  readonly profileName: string;
  /** Host and perhaps port, without a scheme. */
  readonly sipServerUrl: string;
  readonly isRegisteredUser: boolean;
  readonly isRegisteredUserByCookie: boolean;
  readonly enteredName: string;
  readonly enteredPassword: string;
  readonly isAnonymousUser: boolean;
  readonly isEnteredCredentials: boolean;
  readonly isValidCredentials: boolean;
  readonly isCorporateProfile: boolean;
  setProfileName(profileName: string): void;
  resetEnteredPassword(): void;
}

export type NewConnectionProfile = {
  /** A random one unless given. */
  uuid?: string;
  profileName: string;
  sipServerUrl: string;
  isRegisteredUser: boolean;
  enteredName?: string;
  enteredPassword?: string;
};

/** A login or password that is left out is emptied; `isRegisteredUser` stays as it is. */
export type ConnectionProfileChange = Omit<NewConnectionProfile, 'uuid' | 'isRegisteredUser'> & {
  uuid: string;
  isRegisteredUser?: boolean;
};

export type CallType =
  'PARTICIPANT_CALL_TYPE' | 'PRESENTATION_MAIN_STREAM_CALL_TYPE' | 'PRESENTATION_SECOND_STREAM_CALL_TYPE';

/** The user's profiles, the current one among them and the display name. Every value is observable. */
export interface ConnectionSettings {
  readonly displayName: string;
  readonly conference: string;
  readonly currentConnectionProfile: ConnectionProfile | undefined;
  readonly currentProfileId: string | undefined;
  /** The one that whoever deployed the client has provided. */
  readonly corporateConnectionProfile: ConnectionProfile | undefined;
  readonly sipServerUrl: string | undefined;
  /** Only of a profile with an account, like the password. */
  readonly enteredName: string | undefined;
  readonly enteredPassword: string | undefined;

  /** The current profile has an account, or the call is a presentation. */
  readonly isRegisteredUser: boolean;
  readonly isRegisteredUserByCookie: boolean;
  readonly isRegisteredUserProfile: boolean;
  readonly isAnonymousUserProfile: boolean;
  readonly isExistsCredentialsForAuthorization: boolean;
  /** There is a display name and a current profile. */
  readonly isReadyForConnection: boolean;
  readonly isReadyForRegistration: boolean;
  readonly isValidForConnectionWithoutRegister: boolean;
  readonly isValidForAuthorizationByOAuth: boolean;
  readonly isValidForAuthorizationByLoginPassword: boolean;

  readonly isParticipantCall: boolean;
  readonly isPresentationCall: boolean;
  readonly isPresentationMainStreamCall: boolean;
  readonly isPresentationSecondStreamCall: boolean;
  readonly isParticipantOrPresentationMainStreamCall: boolean;

  hasDisplayName: () => boolean;
  hasEmptyDisplayName: () => boolean;
  hasCurrentConnectionProfile: (profile: { uuid: string }) => boolean;
  /** No profile is current. */
  hasInactiveCurrentConnectionProfile: () => boolean;
  hasRegisteredUserProfile: () => boolean;
  hasAnonymousUserProfile: () => boolean;
  getDisplayName: () => string;
  getSipServerUrl: () => string | undefined;
  getConnectionProfiles: () => ConnectionProfile[];
  getConnectionProfileById: (uuid: string) => ConnectionProfile | undefined;
  getCurrentConnectionProfile: () => ConnectionProfile | undefined;
  getCorporateConnectionProfile: () => ConnectionProfile | undefined;
  getConnectionSettings: () => {
    conference: string;
    displayName: string;
    isRegisteredUser: boolean;
    name: string;
    password: string;
    serverUrl: string;
  };
  /** With the passwords in it: the storage takes them out. */
  getSnapshot: () => StoredConnectionSettings & { conference: string };

  /** Drops the characters that a SIP name can't have. */
  setDisplayName: (displayName: string) => void;
  setConference: (conference: string) => void;
  setCurrentConnectionProfile: (profile: { uuid: string }) => void;
  addConnectionProfile: (profile: NewConnectionProfile) => ConnectionProfile;
  /** Nothing, where no profile has that uuid. */
  editConnectionProfile: (change: ConnectionProfileChange) => ConnectionProfile | undefined;
  removeConnectionProfile: (uuid: string) => void;
  setRegisteredUserByCookieForCurrentProfile: () => void;
  setNotRegisteredUserByCookieForCurrentProfile: () => void;
  setParticipantCallType: () => void;
  setPresentationMainStreamCallType: () => void;
  setPresentationSecondStreamCallType: () => void;
}
