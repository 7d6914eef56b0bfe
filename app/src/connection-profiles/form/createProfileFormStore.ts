/*
 * Builds the store behind the form. A fresh model is filled once from the stored profile, or with
 * blanks for a new one, so typing leaves the settings alone until a save writes the values back.
 * Save and delete share the ports and options as their dependencies and both leave the form
 * through goBack. The public API gives out field getters, not the model.
 */
import type { Instance } from 'mobx-state-tree';

import { createAbortableRequest } from '@pelora/async';
import { actionOf, AsyncExecutableAction, Store } from '@pelora/framework';

import { ConnectionProfileSaveAction } from '../checks/ConnectionProfileSaveAction';
import { ProfileChecks, type ProfileCheckPorts } from '../checks/ProfileChecks';
import type { ConnectionSettings, NewConnectionProfile } from '../contracts';
import { ConnectionProfileFormModel, type ProfileFormValues } from './ConnectionProfileFormModel';
import { disabledWhile } from './profileFields';

export type ProfileFormPorts = ProfileCheckPorts & {
  connectionSettingsStore: ConnectionSettings;
  /** Rejects unless the user agrees. */
  confirmRemoveConnectionProfile(): Promise<unknown>;
  /** The server has just accepted that profile. */
  resumeAuthorization(profileId: string): void;
  goBack(): void;
};

export type ProfileFormOptions = {
  /** Of the profile to edit. Without it the form adds one. */
  uuid?: string;
  /** The user wants to log in: the account's switch is on, whatever the stored profile says. */
  isRegisteredUser: boolean;
};

type Context = {
  instance: Instance<typeof ConnectionProfileFormModel>;
  dependencies: ProfileFormPorts & ProfileFormOptions;
  services: { checks: ProfileChecks };
};

/**
 * Name and password are stored even with the switch off, so the form can fill them in again when
 * the profile is next opened.
 */
const toProfile = (values: ProfileFormValues): NewConnectionProfile => ({
  profileName: values.profileName,
  sipServerUrl: values.serverUrl,
  isRegisteredUser: values.isEnabledAuthorization,
  enteredName: values.name,
  enteredPassword: values.password,
});

class SaveProfileAction extends ConnectionProfileSaveAction<Context, ProfileFormValues> {
  /**
   * With the switch off the account is undefined and no login is tried, even if a name is still in
   * its field.
   */
  protected describeProfile({ serverUrl, isEnabledAuthorization, name, password }: ProfileFormValues) {
    const account = isEnabledAuthorization ? { name, password } : undefined;
    return { profileId: this.dependencies.uuid, serverUrl, account };
  }

  /**
   * Without a uuid the values become a new profile, otherwise they replace those of the stored
   * one. The form is left in both cases, also when the edit gives back no profile and the result
   * is undefined.
   */
  protected persistProfile(values: ProfileFormValues) {
    const { connectionSettingsStore: settings, uuid } = this.dependencies;
    const stored =
      uuid === undefined ? this.add(values) : settings.editConnectionProfile({ ...toProfile(values), uuid });
    this.dependencies.goBack();
    return stored?.uuid;
  }

  protected override afterProfileStored(profileId: string): void {
    this.dependencies.resumeAuthorization(profileId);
  }

  /**
   * The new profile becomes the current one only if the settings call the current one inactive.
   * Otherwise adding a second profile would move the user off the one in use.
   */
  private add(values: ProfileFormValues) {
    const settings = this.dependencies.connectionSettingsStore;
    const profile = settings.addConnectionProfile(toProfile(values));
    if (settings.hasInactiveCurrentConnectionProfile()) settings.setCurrentConnectionProfile(profile);
    return profile;
  }
}

class DeleteConnectionProfileAction extends AsyncExecutableAction<Context, void, unknown> {
  /**
   * A profile not yet stored can't be deleted. Nor can one that is being saved, since the save
   * would then edit a profile that is gone.
   */
  protected override initValidator(): void {
    this.validator = { isValid: () => this.dependencies.uuid !== undefined && !this.instance.isSaveInProgress };
  }

  protected run() {
    // The question to the user is itself the request of this action. A refusal rejects it, so
    // handleSuccessAction doesn't run and the profile stays.
    return createAbortableRequest(() => this.dependencies.confirmRemoveConnectionProfile());
  }

  protected override handleSuccessAction(): void {
    const { connectionSettingsStore, uuid } = this.dependencies;
    // The validator already asks for a uuid; the check here narrows the type.
    if (uuid !== undefined) connectionSettingsStore.removeConnectionProfile(uuid);
    this.dependencies.goBack();
  }
}

/** The form that adds or edits a profile. Its end cancels a running save, and nothing is stored then. */
export function createProfileFormStore(ports: ProfileFormPorts, options: ProfileFormOptions) {
  const createModel = () => {
    const { uuid, isRegisteredUser } = options;
    const profile = uuid === undefined ? undefined : ports.connectionSettingsStore.getConnectionProfileById(uuid);
    const model = ConnectionProfileFormModel.create();
    // The option can turn the switch on but not off: false with a stored account still gives true,
    // and false with a guest or a new profile gives false.
    model.fill({
      profileName: profile?.profileName ?? '',
      serverUrl: profile?.sipServerUrl ?? '',
      isEnabledAuthorization: isRegisteredUser || (profile?.isRegisteredUser ?? false),
      name: profile?.enteredName ?? '',
      password: profile?.enteredPassword ?? '',
    });
    return model;
  };
  return new Store(createModel, {
    dependencies: { ...ports, ...options },
    services: { checks: () => new ProfileChecks(ports) },
    executableActionFactories: {
      save: (context) => new SaveProfileAction(context),
      delete: (context) => new DeleteConnectionProfileAction(context),
      navigateBack: actionOf(() => ports.goBack()),
    },
    reactions: [],
    // Every field shares one condition, so the whole form is disabled during a save. It is a
    // function that reads the model at each call; a plain boolean would stay as it was when the
    // API was built.
    instanceToPublicAPI: (model) => {
      const hasSaveInProgress = () => model.isSaveInProgress;
      const accessorOf = disabledWhile(hasSaveInProgress);
      return {
        hasSaveInProgress,
        getProfileNameField: accessorOf(model.fields.profileName),
        getServerUrlField: accessorOf(model.fields.serverUrl),
        getAuthorizationField: accessorOf(model.fields.isEnabledAuthorization),
        getNameField: accessorOf(model.fields.name),
        getPasswordField: accessorOf(model.fields.password),
      };
    },
  }).getPublicAPI();
}

export type ProfileFormStore = ReturnType<typeof createProfileFormStore>;
