import type {
  AuthorizationKey,
  AuthorizationProfile,
  AuthorizationStrategy,
  ProfileParameters,
  ProfilesRegistryOptions,
} from '../contracts';
import { Listeners } from '../Listeners';
import { createAuthorizationLogger } from '../log';
import { computeAuthorizationKey } from './computeAuthorizationKey';
import { SynchronousTaskQueue } from './SynchronousTaskQueue';

const log = createAuthorizationLogger('ProfilesRegistry');

type SubscribeOptions = { fireImmediately?: boolean };

/** The connection profiles as the service sees them: a key, a server and a strategy each, and no password. */
export class ProfilesRegistry {
  readonly #strategy: AuthorizationStrategy;
  readonly #queue = new SynchronousTaskQueue();
  readonly #profilesListeners = new Listeners<AuthorizationProfile[]>((error) =>
    log('failed to notify authorization profiles listener', error),
  );
  readonly #keyChanged = new Listeners<string>((error) => log('failed to notify authorization key listener', error));
  readonly #unsubscribe: () => void;
  /** By profile id. */
  #profiles = new Map<string, AuthorizationProfile>();
  #isDestroyed = false;

  constructor({ strategy, subscribeToProfileChanges }: ProfilesRegistryOptions) {
    this.#strategy = strategy;
    this.#unsubscribe = subscribeToProfileChanges((profiles) => this.updateProfiles(profiles));
  }

  getAuthorizationProfiles(): AuthorizationProfile[] {
    return [...this.#profiles.values()];
  }

  getAuthorizationProfile(authorizationKey: AuthorizationKey): AuthorizationProfile | undefined {
    return this.getAuthorizationProfiles().find((profile) => profile.authorizationKey === authorizationKey);
  }

  getAuthorizationKey(profileId: string): AuthorizationKey | undefined {
    return this.#profiles.get(profileId)?.authorizationKey;
  }

  getProfileId(authorizationKey: AuthorizationKey): string | undefined {
    return [...this.#profiles.keys()].find((profileId) => this.getAuthorizationKey(profileId) === authorizationKey);
  }

  subscribeAuthorizationProfiles(
    listener: (profiles: AuthorizationProfile[]) => void,
    { fireImmediately = false }: SubscribeOptions = {},
  ): () => void {
    const unsubscribe = this.#profilesListeners.add((profiles) => listener([...profiles]));
    if (fireImmediately) listener(this.getAuthorizationProfiles());
    return unsubscribe;
  }

  /** Also tells when the profile appears or disappears. */
  subscribeAuthorizationKey(
    profileId: string,
    listener: (authorizationKey: AuthorizationKey | undefined) => void,
    { fireImmediately = false }: SubscribeOptions = {},
  ): () => void {
    const unsubscribe = this.#keyChanged.add((changedId) => {
      if (changedId === profileId) listener(this.getAuthorizationKey(profileId));
    });
    if (fireImmediately) listener(this.getAuthorizationKey(profileId));
    return unsubscribe;
  }

  /** An update that a listener causes waits until all have heard of the one before it. */
  updateProfiles(list: readonly ProfileParameters[]): void {
    if (this.#isDestroyed) return;
    const profiles = new Map(list.map((parameters) => [parameters.profileId, this.#toProfile(parameters)]));
    this.#queue.enqueue(() => this.#publish(profiles));
  }

  destroy(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    this.#queue.clear();
    this.#profiles = new Map();
    this.#profilesListeners.clear();
    this.#keyChanged.clear();
    this.#unsubscribe();
  }

  #toProfile(parameters: ProfileParameters): AuthorizationProfile {
    const authorizationKey = computeAuthorizationKey(parameters);
    return { authorizationKey, serverUrl: parameters.serverUrl, strategy: this.#strategy };
  }

  #publish(profiles: Map<string, AuthorizationProfile>): void {
    const previous = this.#profiles;
    this.#profiles = profiles;
    this.#profilesListeners.notify(this.getAuthorizationProfiles());
    for (const profileId of new Set([...previous.keys(), ...profiles.keys()])) {
      const isChanged = previous.get(profileId)?.authorizationKey !== profiles.get(profileId)?.authorizationKey;
      if (isChanged) this.#keyChanged.notify(profileId);
    }
  }
}
