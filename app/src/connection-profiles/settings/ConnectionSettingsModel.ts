/*
 * Joins the profiles with the choice of the current one, the display name, the conference and the
 * call type, and derives from them how a connection can be made. The current profile is a safe
 * reference: when its profile is removed from the map it becomes undefined, and the views that
 * read it fall back to undefined or false. The call type is volatile, so it isn't part of a
 * snapshot. The views come in several blocks because a block can use on self just what the blocks
 * before it have added.
 */
import { types } from 'mobx-state-tree';

import { resolveSetter } from '@pelora/framework';

import type { CallType, ConnectionProfileChange, NewConnectionProfile } from '../contracts';
import { changeCallType } from './callTypeMachine';
import { ConnectionProfileModel, ConnectionProfilesModel } from './ConnectionProfilesModel';
import { cleanDisplayName } from './displayName';

export const ConnectionSettingsModel = types
  .model('ConnectionSettings', {
    connectionProfiles: ConnectionProfilesModel,
    currentConnectionProfile: types.safeReference(ConnectionProfileModel),
    displayName: '',
    conference: '',
  })
  .volatile((): { callType: CallType } => ({ callType: 'PARTICIPANT_CALL_TYPE' }))
  .views((self) => ({
    get isParticipantCall() {
      return self.callType === 'PARTICIPANT_CALL_TYPE';
    },
    get isPresentationMainStreamCall() {
      return self.callType === 'PRESENTATION_MAIN_STREAM_CALL_TYPE';
    },
    get isPresentationSecondStreamCall() {
      return self.callType === 'PRESENTATION_SECOND_STREAM_CALL_TYPE';
    },
    get currentProfileId() {
      return self.currentConnectionProfile?.uuid;
    },
    get corporateConnectionProfile() {
      return self.connectionProfiles.corporateConnectionProfile;
    },
    get sipServerUrl() {
      return self.currentConnectionProfile?.sipServerUrl;
    },
    get isRegisteredUserByCookie() {
      return self.currentConnectionProfile?.isRegisteredUserByCookie ?? false;
    },
    get isRegisteredUserProfile() {
      return self.currentConnectionProfile?.isRegisteredUser ?? false;
    },
    // Says nothing about credentials; a display name and a chosen profile are enough.
    get isReadyForConnection() {
      return self.displayName !== '' && self.currentConnectionProfile !== undefined;
    },
  }))
  .views((self) => ({
    // Covers both presentation streams.
    get isPresentationCall() {
      return !self.isParticipantCall;
    },
    get isParticipantOrPresentationMainStreamCall() {
      return !self.isPresentationSecondStreamCall;
    },
    get isAnonymousUserProfile() {
      return !self.isRegisteredUserProfile;
    },
    // A profile whose account was switched off may still hold a name. It is hidden here, so that
    // it isn't used for signing in; the password below follows the same rule.
    get enteredName() {
      return self.isRegisteredUserProfile ? self.currentConnectionProfile?.enteredName : undefined;
    },
    get enteredPassword() {
      return self.isRegisteredUserProfile ? self.currentConnectionProfile?.enteredPassword : undefined;
    },
    get isReadyForRegistration() {
      return self.isReadyForConnection && self.isRegisteredUserProfile;
    },
  }))
  .views((self) => ({
    // Wider than isRegisteredUserProfile: a presentation call counts as registered even without a
    // current profile, and so does a user known by a cookie.
    get isRegisteredUser() {
      return self.isPresentationCall || self.isRegisteredUserProfile || self.isRegisteredUserByCookie;
    },
    get isExistsCredentialsForAuthorization() {
      return Boolean(self.enteredName && self.enteredPassword);
    },
    // Unlike the check for login and password, this one doesn't ask for typed credentials.
    get isValidForAuthorizationByOAuth() {
      return self.isReadyForRegistration;
    },
  }))
  .views((self) => ({
    get isValidForAuthorizationByLoginPassword() {
      return self.isReadyForRegistration && self.isExistsCredentialsForAuthorization;
    },
    // Depends on the wide isRegisteredUser, so a presentation call doesn't qualify even when the
    // profile is anonymous.
    get isValidForConnectionWithoutRegister() {
      return self.isReadyForConnection && !self.isRegisteredUser;
    },
    hasDisplayName: () => self.displayName !== '',
    hasEmptyDisplayName: () => self.displayName === '',
    hasCurrentConnectionProfile: ({ uuid }: { uuid: string }) => self.currentProfileId === uuid,
    hasInactiveCurrentConnectionProfile: () => self.currentConnectionProfile === undefined,
    hasRegisteredUserProfile: () => self.isRegisteredUserProfile,
    hasAnonymousUserProfile: () => self.isAnonymousUserProfile,
    getDisplayName: () => self.displayName,
    getSipServerUrl: () => self.sipServerUrl,
    getConnectionProfiles: () => self.connectionProfiles.items,
    getConnectionProfileById: (uuid: string) => self.connectionProfiles.getConnectionProfileById(uuid),
    getCurrentConnectionProfile: () => self.currentConnectionProfile,
    getCorporateConnectionProfile: () => self.corporateConnectionProfile,
    // Gathers the values for a connection as plain strings. With an anonymous profile, name and
    // password are '' even if the profile still stores them, and without a current profile
    // serverUrl is '' as well.
    getConnectionSettings: () => ({
      conference: self.conference,
      displayName: self.displayName,
      isRegisteredUser: self.isRegisteredUser,
      name: self.enteredName ?? '',
      password: self.enteredPassword ?? '',
      serverUrl: self.sipServerUrl ?? '',
    }),
  }))
  .actions((self) => {
    // Makes an action that asks the state machine for the change. A step that isn't allowed leaves
    // the type as it was, without an error: from participant straight to the second stream stays
    // participant. By contrast, startWithCallType sets the type directly and can begin anywhere.
    const moveTo = (callType: CallType) => () => {
      self.callType = changeCallType(self.callType, callType);
    };
    return {
      startWithCallType: resolveSetter(self)('callType'),
      setParticipantCallType: moveTo('PARTICIPANT_CALL_TYPE'),
      setPresentationMainStreamCallType: moveTo('PRESENTATION_MAIN_STREAM_CALL_TYPE'),
      setPresentationSecondStreamCallType: moveTo('PRESENTATION_SECOND_STREAM_CALL_TYPE'),
      setConference: resolveSetter(self)('conference'),
      // Trims first and cleans afterwards, since removing symbols can bring a new space to the
      // front: ' ; Desk' is trimmed to '; Desk', loses the semicolon to become ' Desk', and ends
      // as 'Desk'.
      setDisplayName(displayName: string) {
        self.displayName = cleanDisplayName(displayName.trim());
      },
      setCurrentConnectionProfile({ uuid }: { uuid: string }) {
        // By way of none, so that choosing the current profile again is a change too.
        self.currentConnectionProfile = undefined;
        // An unknown uuid finds nothing, so the settings are then left without a current profile.
        self.currentConnectionProfile = self.getConnectionProfileById(uuid);
      },
      addConnectionProfile: (profile: NewConnectionProfile) => self.connectionProfiles.addConnectionProfile(profile),
      editConnectionProfile: (change: ConnectionProfileChange) => self.connectionProfiles.editConnectionProfile(change),
      // If this is the current profile, the safe reference is emptied with it; no other profile
      // moves up.
      removeConnectionProfile: (uuid: string) => self.connectionProfiles.removeConnectionProfile({ uuid }),
      setRegisteredUserByCookieForCurrentProfile: () => self.currentConnectionProfile?.setRegisteredUserByCookie(),
      setNotRegisteredUserByCookieForCurrentProfile: () =>
        self.currentConnectionProfile?.setNotRegisteredUserByCookie(),
    };
  });
