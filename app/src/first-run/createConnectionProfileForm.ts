import type { Instance } from 'mobx-state-tree';

import { createFormModel, Store, SyncExecutableAction, withRememberedState } from '@pelora/framework';

import {
  ConnectionProfileSaveAction,
  disabledWhile,
  ProfileChecks,
  type ProfileCheckPorts,
} from '../connection-profiles';
import { ConnectionProfileFormFields, type FirstRunFormValues } from './ConnectionProfileFormFields';
import type { InitialSetupWizardCoreApi } from './InitialSetupWizardCoreApi';

export type SetupPorts = ProfileCheckPorts & { coreApi: Pick<InitialSetupWizardCoreApi, 'getState' | 'finish'> };

const ConnectionProfileFormModel = createFormModel(withRememberedState(ConnectionProfileFormFields), {
  withoutExternalSync: true,
});

type Context = {
  instance: Instance<typeof ConnectionProfileFormModel>;
  dependencies: SetupPorts;
  services: { checks: ProfileChecks };
};

class SubmitConnectionProfileAction extends ConnectionProfileSaveAction<Context, FirstRunFormValues> {
  protected describeProfile({ serverUrl, isRegisteredUser, name, password }: FirstRunFormValues) {
    return { serverUrl, account: isRegisteredUser ? { name, password } : undefined };
  }

  protected persistProfile({ displayName, ...connectionProfile }: FirstRunFormValues) {
    return this.dependencies.coreApi.finish({ displayName, connectionProfile });
  }
}

/** Goes on with the name alone. */
class SkipConnectionProfileAction extends SyncExecutableAction<Context> {
  protected override initValidator(): void {
    this.validator = { isValid: () => !this.instance.isSaveInProgress && this.instance.fields.isValidDisplayNameOnly };
  }

  protected run(): void {
    this.dependencies.coreApi.finish({ displayName: this.instance.fields.currentState.displayName });
  }

  protected override handleErrorAction(): void {
    this.instance.fields.setDisplayNameSaveError();
  }
}

/** The form of the first start. */
export function createConnectionProfileForm(ports: SetupPorts) {
  const createModel = () => {
    const model = ConnectionProfileFormModel.create();
    model.fill({ ...ports.coreApi.getState(), password: '' });
    return model;
  };
  return new Store(createModel, {
    dependencies: ports,
    services: { checks: () => new ProfileChecks(ports) },
    executableActionFactories: {
      submit: (context) => new SubmitConnectionProfileAction(context),
      skip: (context) => new SkipConnectionProfileAction(context),
    },
    reactions: [],
    instanceToPublicAPI: (model) => {
      const { fields } = model;
      const hasSaveInProgress = () => model.isSaveInProgress;
      const accessorOf = disabledWhile(hasSaveInProgress);
      return {
        hasSaveInProgress,
        hasDisplayNameValid: () => fields.isDisplayNameValid,
        hasServerValidationError: () => fields.isServerValidationError,
        getDisplayNameField: accessorOf(fields.displayName),
        getServerUrlField: accessorOf(fields.serverUrl),
        getRegisteredUserField: accessorOf(fields.isRegisteredUser),
        getNameField: accessorOf(fields.name),
        getPasswordField: accessorOf(fields.password),
      };
    },
  }).getPublicAPI();
}

export type SetupFormStore = ReturnType<typeof createConnectionProfileForm>;
