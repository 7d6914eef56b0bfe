import { runInAction } from 'mobx';

import { createDebugLogger } from '@pelora/features';

import type { ConnectionSettings } from '../connection-profiles';
import type { FirstRunFormValues } from './ConnectionProfileFormFields';

type EnteredProfile = Omit<FirstRunFormValues, 'displayName'>;

const debug = createDebugLogger('InitialSetupWizard: CoreApi');

/** Where the setup takes its starting values from, and where its result goes. */
export class InitialSetupWizardCoreApi {
  constructor(
    private readonly ports: {
      connectionSettingsStore: ConnectionSettings;
      /** Filled in unless a profile is provided. */
      initialServerUrl: string;
      setWorkspaceMode(): void;
    },
  ) {}

  /** Never with a password. */
  getState(): Omit<FirstRunFormValues, 'password'> {
    const { displayName, corporateConnectionProfile: provided } = this.ports.connectionSettingsStore;
    return {
      displayName,
      isRegisteredUser: provided?.isRegisteredUser ?? false,
      serverUrl: provided?.sipServerUrl ?? this.ports.initialServerUrl,
      name: provided?.enteredName ?? '',
    };
  }

  /** Gives the id of the stored profile. If that can't be stored, nothing changes and the setup stays. */
  finish({ displayName, connectionProfile }: { displayName: string; connectionProfile?: EnteredProfile }) {
    return runInAction(() => {
      const profileId = connectionProfile && this.saveConnectionProfile(connectionProfile);
      if (connectionProfile && profileId === undefined) return undefined;
      this.ports.connectionSettingsStore.setDisplayName(displayName);
      this.ports.setWorkspaceMode();
      return profileId;
    });
  }

  private saveConnectionProfile({ serverUrl, isRegisteredUser, name, password }: EnteredProfile): string | undefined {
    const settings = this.ports.connectionSettingsStore;
    const provided = settings.corporateConnectionProfile;
    const profile = {
      profileName: serverUrl,
      sipServerUrl: serverUrl,
      isRegisteredUser,
      enteredName: name,
      enteredPassword: password,
    };
    try {
      if (provided) return settings.editConnectionProfile({ ...profile, uuid: provided.uuid })?.uuid;
      const added = settings.addConnectionProfile(profile);
      settings.setCurrentConnectionProfile(added);
      return added.uuid;
    } catch (error) {
      debug(
        provided ? 'failed to edit connection profile by id' : 'failed to add and set current connection profile',
        error,
      );
      return undefined;
    }
  }
}
