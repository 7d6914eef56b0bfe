import { when } from 'mobx';

import type { StoredConnectionProfile } from '@pelora/sdk';
import type { ShellApi } from '@pelora/shell-bridge';

import type { Root } from '../root';

const NAMES = { anna: 'Anna Berg', ben: 'Ben Okafor', clara: 'Clara Weiss' };
export type PracticeLogin = keyof typeof NAMES;

/** A profile of a practice server's account, or without one. Its uuid and name are the login, or "guest". */
export const practiceProfile = ({ host }: { host: string }, login?: PracticeLogin): StoredConnectionProfile => ({
  uuid: login ?? 'guest',
  profileName: login ?? 'guest',
  sipServerUrl: host,
  isRegisteredUser: login !== undefined,
  enteredName: login ?? '',
  enteredPassword: login ? 'practice' : '',
});

/** For `stored`: these profiles, of which the first is the current one. */
export const storeProfiles = (displayName: string, ...profiles: StoredConnectionProfile[]) => ({
  userConnectionSettingsStore: {
    displayName,
    currentConnectionProfile: profiles[0]?.uuid,
    connectionProfiles: { _items: Object.fromEntries(profiles.map((profile) => [profile.uuid, profile])) },
  },
});

export const storeAccount = (stored: Record<string, unknown>, server: { host: string }, login: PracticeLogin) => ({
  ...storeProfiles(NAMES[login], practiceProfile(server, login)),
  ...stored,
  appSettingsStore: { mode: 'WORKSPACE', ...(stored.appSettingsStore as object | undefined) },
});

/** The token is there, and the user's number with it. The SIP connection may still be on its way. */
export const waitUntilSignedIn = ({ hasAvailableRegularAuth, profileStore }: Root): Promise<void> =>
  when(() => hasAvailableRegularAuth() && Boolean(profileStore.state.data.identityNumber));

/** Contacts and address book are those of the account, if there is one, and nothing is unsaved. */
export const waitForContacts = ({ contactsStore, addressBookStore, isRegisteredUserProfile }: Root): Promise<void> =>
  when(
    () =>
      contactsStore.isSynced &&
      contactsStore.isContainsFavoritesGroup &&
      (isRegisteredUserProfile()
        ? contactsStore.isServerSource && addressBookStore.isAvailable
        : contactsStore.isLocalSource),
  );

/** For `shellApi`: every server has a certificate that the user has to confirm. */
export const SELF_SIGNED: Partial<ShellApi> = {
  requestServerSslCertificateCheck: () => ({
    promise: Promise.resolve({ status: 'REQUIRES_CONFIRMATION', fingerprint256: 'AB:CD' }),
    abort() {},
  }),
};
