/*
 * Watches the connection settings and passes each changed snapshot first to the registry, then to
 * the listeners. One registry can be subscribed at a time, and without it nothing is processed.
 * Listeners may come before or after it: a late one receives the last processed settings straight
 * away.
 */
import { compareStructural, reaction } from 'mobx';

import type { AuthorizationStrategy, ProfileParameters } from '@pelora/auth-service';

import type { ConnectionSettings } from '../contracts';

export type CurrentProfileSettings = Pick<
  ConnectionSettings,
  'currentProfileId' | 'enteredName' | 'enteredPassword' | 'sipServerUrl' | 'displayName' | 'isRegisteredUserProfile'
>;
type Snapshot = { profiles: ProfileParameters[]; currentProfile: CurrentProfileSettings };
type UpdateRegistry = (profiles: readonly ProfileParameters[]) => void;
type Listener = (settings: CurrentProfileSettings) => void;

/**
 * Feeds the registry of the authorization service with the connection profiles. Whoever follows the current profile hears
 * of a change only after the registry has, and so finds the profile's new key there.
 */
export class ConnectionSettingsProfilesSource {
  private readonly listeners = new Set<Listener>();
  private subscription?: { updateRegistry: UpdateRegistry; processed?: CurrentProfileSettings };
  /**
   * Set while a snapshot is being handed out. A listener added during that time is not called on
   * the spot, since the running loop over the set still reaches it; otherwise it would hear the
   * same settings twice, or outdated ones first.
   */
  private isProcessing = false;

  constructor(
    private readonly options: { connectionSettingsStore: ConnectionSettings; strategy: AuthorizationStrategy },
  ) {}

  readonly subscribe = (updateRegistry: UpdateRegistry): (() => void) => {
    if (this.subscription) throw new Error('Profiles registry is already subscribed');
    const subscription = { updateRegistry };
    this.subscription = subscription;
    const stopWatching = reaction(
      () => this.select(),
      (snapshot) => this.process(snapshot),
      { equals: compareStructural },
    );
    // The reaction reports only later changes, so the first snapshot is processed by hand.
    this.process(this.select());
    return () => {
      stopWatching();
      // An end called late must not remove a newer subscription.
      if (this.subscription === subscription) this.subscription = undefined;
    };
  };

  readonly subscribeToUpdatedSettings = (listener: Listener): (() => void) => {
    this.listeners.add(listener);
    if (this.subscription?.processed && !this.isProcessing) listener(this.subscription.processed);
    return () => void this.listeners.delete(listener);
  };

  /**
   * Copies plain values out of the store, which makes MobX track each of them and lets the
   * structural comparison ignore changes that leave the values equal. With oauth the registry gets
   * no login or password.
   */
  private select(): Snapshot {
    const { connectionSettingsStore: settings, strategy } = this.options;
    const { currentProfileId, enteredName, enteredPassword, sipServerUrl, displayName, isRegisteredUserProfile } =
      settings;
    return {
      profiles: settings.getConnectionProfiles().map((profile) => ({
        profileId: profile.uuid,
        serverUrl: profile.sipServerUrl,
        ...(strategy === 'oauth' ? {} : { login: profile.enteredName, password: profile.enteredPassword }),
      })),
      currentProfile: {
        currentProfileId,
        enteredName,
        enteredPassword,
        sipServerUrl,
        displayName,
        isRegisteredUserProfile,
      },
    };
  }

  private process({ profiles, currentProfile }: Snapshot): void {
    const { subscription } = this;
    if (!subscription) return;
    this.isProcessing = true;
    try {
      // The order matters: if the registry throws, processed keeps its old value and no listener
      // is told of settings that the registry lacks.
      subscription.updateRegistry(profiles);
      subscription.processed = currentProfile;
      // The subscription may be ended by a listener, after which the rest are not called.
      for (const listener of this.listeners) if (this.subscription === subscription) listener(currentProfile);
    } finally {
      this.isProcessing = false;
    }
  }
}
