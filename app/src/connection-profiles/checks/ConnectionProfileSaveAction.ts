import { runInAction } from 'mobx';
import { isAlive, type IAnyStateTreeNode } from 'mobx-state-tree';

import type { AbortableRequest } from '@pelora/async';
import { AsyncExecutableAction } from '@pelora/framework';

import type { CheckedProfile, ProfileChecks } from './ProfileChecks';

export type ProfileFormContext<Values> = {
  instance: IAnyStateTreeNode & {
    readonly isSaveInProgress: boolean;
    readonly fields: {
      readonly currentState: Values;
      hasValid(): boolean;
      resetServerErrors(): void;
      setServerErrors(error: unknown): void;
    };
    setNotSaved(): void;
    setSaveInProgress(): void;
    setSaveError(error: unknown): void;
    rememberState(): void;
  };
  services: { checks: ProfileChecks };
};

type Checked<Values> = { values: Values; keepTrust: (profileId: string) => void };

/** Stores a form's profile once it has passed the checks. Every failure shows on a field; none is a notification. */
export abstract class ConnectionProfileSaveAction<
  Context extends ProfileFormContext<Values>,
  Values,
> extends AsyncExecutableAction<Context, void, Checked<Values>> {
  protected abstract describeProfile(values: Values): CheckedProfile;
  /** Gives the id of the profile, or nothing where none was stored. */
  protected abstract persistProfile(values: Values): string | undefined;

  /** Runs once all who follow the settings have heard of the stored profile. */
  protected afterProfileStored(_profileId: string): void {}

  /** A form that is unchanged can be saved too: its server may have changed. */
  protected override initValidator(): void {
    this.validator = { isValid: () => this.instance.fields.hasValid() && !this.instance.isSaveInProgress };
  }

  protected override beforeRun(): void {
    runInAction(() => {
      this.instance.fields.resetServerErrors();
      this.instance.setNotSaved();
      this.instance.setSaveInProgress();
    });
  }

  protected run(): AbortableRequest<Checked<Values>> {
    const values = this.instance.fields.currentState;
    const { promise, abort } = this.services.checks.run(this.describeProfile(values));
    return { promise: promise.then((keepTrust) => ({ values, keepTrust })), abort };
  }

  protected override handleSuccessAction({ values, keepTrust }: Checked<Values>): void {
    const storedId = runInAction(() => {
      const profileId = this.persistProfile(values);
      if (profileId !== undefined) keepTrust(profileId);
      this.instance.rememberState();
      return profileId;
    });
    if (storedId !== undefined) this.afterProfileStored(storedId);
  }

  protected override handleErrorAction(error: unknown): void {
    // The form was left, which is what cancelled the save.
    if (!isAlive(this.instance)) return;
    runInAction(() => {
      this.instance.setSaveError(error);
      this.instance.fields.setServerErrors(error);
    });
  }
}
