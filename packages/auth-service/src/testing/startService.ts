/*
 * Builds the real service, token collection and profile registry around a fake server, an
 * in-memory storage and a fake clock. startService() seeds the storage, starts the service, lets
 * the initialisation run as far as it can, and returns the parts along with helpers for signing in
 * and looking at tokens. Because the clock is faked, answers and timers move on only through
 * pass().
 */
import { onTestFinished, vi } from 'vitest';

import type { AuthorizationStrategy, ProfileParameters } from '../contracts';
import { computeAuthorizationKey } from '../profiles/computeAuthorizationKey';
import { ProfilesRegistry } from '../profiles/ProfilesRegistry';
import { createAuthorizationService, type AuthorizationServiceOptions } from '../service/createAuthorizationService';
import { TokenCollection } from '../tokens/TokenCollection';
import type { StoredToken, TokenStorage } from '../tokens/TokenCollectionDatabase';
import { FakeServer } from './FakeServer';
import { run } from './run';

export const SERVER = '192.0.2.7:8443';

/**
 * The password follows the pattern that FakeServer accepts; any other is refused.
 */
const createProfile = (login: string) => ({
  profileId: login,
  serverUrl: SERVER,
  login,
  password: `${login}-password`,
});
export const ANNA = createProfile('anna');
export const BEN = createProfile('ben');
type Profile = typeof ANNA;

export const keyOf = (profile: ProfileParameters) => ({ authorizationKey: computeAuthorizationKey(profile) });

/** Moves the clock by hand, and lets all answers arrive. */
export const pass = (seconds = 0) => vi.advanceTimersByTimeAsync(seconds * 1000);

/**
 * The methods are fields, so a test can replace a single one, such as open, with a slow or failing
 * version. The tokens survive close(), as they would on a disk.
 */
export class MemoryTokenStorage implements TokenStorage {
  tokens: StoredToken[] = [];
  open = () => Promise.resolve();
  close = () => {};
  getCollection = () => Promise.resolve(this.tokens);
  putIntoCollection = async (tokens: readonly StoredToken[]) => {
    // Copies the three saved fields only, since the collection passes its tokens with their access
    // tokens.
    this.tokens = tokens.map(({ tokenId, origin, refreshToken }) => ({ tokenId, origin, refreshToken }));
  };
}

type Options = Partial<Pick<AuthorizationServiceOptions, 'certificateTrustApi' | 'connectionStateStores'>> & {
  strategy?: AuthorizationStrategy;
  /** Those whose refresh token an earlier run has left. */
  stored?: Profile[];
  storage?: MemoryTokenStorage;
};

/** A service that knows anna and ben, on a clock that stands still. */
export async function startService(options: Options = {}) {
  const { strategy = 'loginPassword', stored = [], storage = new MemoryTokenStorage(), ...ports } = options;
  // Must come before the server issues anything, because expiry times are taken from the clock.
  vi.useFakeTimers({ now: new Date('2030-01-01T00:00:00Z') });
  const server = new FakeServer();
  // Each stored profile uses up a number of the server: with anna and ben stored, the next tokens
  // issued end in 3.
  storage.tokens = stored.map((profile) => {
    const { origin, refreshToken } = server.issue(profile.login);
    return { tokenId: keyOf(profile).authorizationKey, origin, refreshToken };
  });
  const tokenCollection = new TokenCollection({ storage });
  const profilesRegistry = new ProfilesRegistry({
    strategy,
    // Reports both profiles as soon as it is subscribed to. Later changes go through
    // profilesRegistry.updateProfiles.
    subscribeToProfileChanges(update) {
      update([ANNA, BEN]);
      return () => {};
    },
  });
  const service = createAuthorizationService({
    serverApi: server,
    tokenCollection,
    profilesRegistry,
    clientId: 'tests',
    connectionStateStores: [],
    ...ports,
  });
  // The service ends while the timers are still faked, so it clears them on the clock that made
  // them.
  onTestFinished(() => {
    service.destroy();
    vi.useRealTimers();
  });
  // On return the service is initialised, unless the given storage keeps it waiting or fails.
  await pass();
  const { state, executableActions: actions } = service;
  return {
    service,
    state,
    actions,
    server,
    storage,
    tokenCollection,
    profilesRegistry,
    /** What a request to the server would carry now. */
    sentToken: () => tokenCollection.getActiveAccessToken(SERVER),
    storedTokens: () => storage.tokens.map(({ refreshToken }) => refreshToken),
    // Waits for the answers but reports no outcome; tests read that from the state. Another
    // password than the profile's can be passed to have the login refused.
    async signIn(profile: Profile, password = profile.password) {
      const getLoginPasswordTokens = () => ({ login: profile.login, password });
      actions.startAuthorizationForProfile.execute({
        ...keyOf(profile),
        options: { strategy, getLoginPasswordTokens },
      });
      await pass();
    },
    requestToken: (profile: Profile, signal = new AbortController().signal) =>
      run(actions.requestProfileAccessToken, { ...keyOf(profile), signal }),
  };
}
