/*
 * Turns settings, profile and the user's own name into what a connection is started with. There is
 * one source for the signed-in user, one for a guest's session, and one for the automatic
 * connection. They hold no copies: settings, profile and name are read anew at each call, so a
 * later call sees later changes. The first two throw if something necessary is missing, while the
 * automatic one passes on what there is.
 */
import type { ConnectionSettings } from '../../connection-profiles';
import type { UserProfile, UserProfileState } from '../../user-profile';
import type { ConnectionReactionPorts, ConnectionStateConfiguration } from '../ports';

/**
 * An empty string counts as missing, just like `undefined`.
 */
function required(value: string | undefined, name: string): string {
  if (!value) throw new Error(`Not enough data to connect: ${name}`);
  return value;
}

/** The current profile's server, with the SIP account that the server has given the signed-in user. */
export function createUserConfiguration(
  settings: ConnectionSettings,
  profile: UserProfileState,
  getOwnName: () => string,
): ConnectionStateConfiguration {
  return {
    // The fields are checked in the order written, so the error names the first one lacking:
    // server, name, number, password. Number and password are demanded from a registered user
    // alone; otherwise they may be `undefined`.
    getConnectionParameters() {
      const { isRegisteredUser } = settings;
      const { identityNumber, registrationPassword } = profile.data;
      return {
        sipServerUrl: required(settings.sipServerUrl, 'sipServerUrl'),
        displayName: required(getOwnName(), 'displayName'),
        user: isRegisteredUser ? required(identityNumber, 'user') : identityNumber,
        password: isRegisteredUser ? required(registrationPassword, 'password') : registrationPassword,
        isRegisteredUser,
      };
    },
    hasReadyForConnection: () => settings.isReadyForConnection,
  };
}

/** A guest at the dialled server, or else at the current profile's. */
export function createSessionConfiguration(
  settings: ConnectionSettings,
  dialed: { readonly sipServerUrl: string | undefined },
  getOwnName: () => string,
): ConnectionStateConfiguration {
  return {
    // An empty dialled server falls back to the profile's as well, because of `||`.
    getConnectionParameters: () => ({
      sipServerUrl: required(dialed.sipServerUrl || settings.sipServerUrl, 'sipServerUrl'),
      displayName: required(getOwnName(), 'displayName'),
      isRegisteredUser: false,
    }),
    // A guest waits for no account data; a missing server or name shows up as an error from
    // `getConnectionParameters`.
    hasReadyForConnection: () => true,
  };
}

/** `isAllowed`: the user is signed in, and the page could take a call. */
export function createAutoConnectPort(
  settings: ConnectionSettings,
  profile: UserProfile,
  isAllowed: () => boolean,
  getOwnName: () => string,
): ConnectionReactionPorts['autoConnect'] {
  const getProfileCredentials = () => {
    const { identityNumber, registrationPassword } = profile.state.data;
    return { identityNumber, registrationPassword };
  };
  return {
    isReadyForRegistration: () => isAllowed() && settings.isReadyForRegistration,
    getProfileCredentials,
    // Nothing is checked here: a missing value comes through as it is, and the caller has to cope
    // with it.
    getMutableConnectionFields() {
      const { currentProfileId, sipServerUrl, isRegisteredUser } = settings;
      return {
        currentProfileId,
        sipServerUrl,
        isRegisteredUser,
        displayName: getOwnName(),
        ...getProfileCredentials(),
      };
    },
    loadProfile: () => profile.executableActions.refresh.execute(),
  };
}
