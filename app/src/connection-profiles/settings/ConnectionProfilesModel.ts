/*
 * Keeps the connection profiles in a map by uuid, together with the credentials typed for them. A
 * profile derives from its own fields whether it is anonymous and whether its credentials suffice.
 * The collection finds, adds, changes and removes profiles, and its lookups give undefined for an
 * unknown uuid. It knows nothing of which profile is current.
 */
import { types } from 'mobx-state-tree';

import { resolveSetter } from '@pelora/framework';
import { CORPORATE_PROFILE_UUID } from '@pelora/sdk';

import type { ConnectionProfileChange, NewConnectionProfile } from '../contracts';

export const ConnectionProfileModel = types
  .model('ConnectionProfile', {
    uuid: types.identifier,
    profileName: types.string,
    sipServerUrl: types.string,
    isRegisteredUser: types.boolean,
    isRegisteredUserByCookie: false,
    enteredName: '',
    enteredPassword: '',
  })
  .views((self) => ({
    get isAnonymousUser() {
      return !self.isRegisteredUser;
    },
    // Both parts are needed: a name with an empty password counts as not entered.
    get isEnteredCredentials() {
      return self.enteredName !== '' && self.enteredPassword !== '';
    },
    // An anonymous profile needs no credentials, so it is valid with both fields empty.
    get isValidCredentials(): boolean {
      return this.isEnteredCredentials || this.isAnonymousUser;
    },
    get isCorporateProfile() {
      return self.uuid === CORPORATE_PROFILE_UUID;
    },
  }))
  .actions((self) => ({
    setProfileName: resolveSetter(self)('profileName'),
    setSipServerUrl: resolveSetter(self)('sipServerUrl'),
    setIsRegisteredUser: resolveSetter(self)('isRegisteredUser'),
    setEnteredName: resolveSetter(self)('enteredName'),
    setEnteredPassword: resolveSetter(self)('enteredPassword'),
    resetEnteredPassword() {
      self.enteredPassword = '';
    },
    setRegisteredUserByCookie() {
      self.isRegisteredUserByCookie = true;
    },
    setNotRegisteredUserByCookie() {
      self.isRegisteredUserByCookie = false;
    },
  }));

export const ConnectionProfilesModel = types
  .model('ConnectionProfiles', { _items: types.map(ConnectionProfileModel) })
  .views((self) => ({
    get isEmptyConnectionProfiles() {
      return self._items.size === 0;
    },
    get items() {
      return [...self._items.values()];
    },
    get corporateConnectionProfile() {
      return self._items.get(CORPORATE_PROFILE_UUID);
    },
    getConnectionProfileById: (uuid: string) => self._items.get(uuid),
  }))
  .actions((self) => ({
    // An empty uuid counts as missing and gets a random one, hence || and not ??. A uuid that is
    // already in the map addresses the existing entry and adds no second one.
    addConnectionProfile: (profile: NewConnectionProfile) =>
      self._items.put({ ...profile, uuid: profile.uuid || crypto.randomUUID() }),
    // Treats what is left out in two ways: a missing name or password is cleared, while a missing
    // isRegisteredUser keeps its value. The cookie flag isn't touched. For an unknown uuid it
    // changes nothing and returns undefined.
    editConnectionProfile(change: ConnectionProfileChange) {
      const profile = self._items.get(change.uuid);
      if (!profile) return undefined;
      profile.setEnteredPassword(change.enteredPassword ?? '');
      profile.setEnteredName(change.enteredName ?? '');
      if (change.isRegisteredUser !== undefined) profile.setIsRegisteredUser(change.isRegisteredUser);
      profile.setSipServerUrl(change.sipServerUrl);
      profile.setProfileName(change.profileName);
      return profile;
    },
    removeConnectionProfile({ uuid }: { uuid: string }) {
      self._items.delete(uuid);
    },
    // Turns the profile into an anonymous one but leaves its typed name and password in place.
    resetIsRegisteredUser(uuid: string) {
      self._items.get(uuid)?.setIsRegisteredUser(false);
    },
  }));
