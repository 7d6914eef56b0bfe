import { reaction } from 'mobx';
import type { Instance } from 'mobx-state-tree';

import { ReactionDisposers } from '../store/ReactionDisposers';
import type { FormSyncStatusModel } from '../sync/statusModels';

/** What a form asks of its fields, a model made by `withRememberedState` or one that is composed of several. */
type FormFields = {
  readonly currentState: unknown;
  readonly isFilledAndRemembered: boolean;
  hasEqualState(): boolean;
  hasValid(): boolean;
};
export type SyncedForm = Instance<typeof FormSyncStatusModel> & { readonly fields: FormFields };

/** What an unchanged form does, by the first of these states that it is in. */
const equalStateHandlers = {
  isNotSaved: (form: SyncedForm) => form.cancelChanges(),
  isNotValid: (form: SyncedForm) => form.cancelChanges(),
  isSaveError: (form: SyncedForm) => form.cancelChanges(),
  isSaveInProgress: (form: SyncedForm) => form.setSaved(),
};
const equalStateKeys = Object.keys(equalStateHandlers) as (keyof typeof equalStateHandlers)[];

/** Keeps a form's status in line with its fields: loaded, edited, invalid, saved. */
export class FormStatusSync extends ReactionDisposers {
  constructor(private readonly form: SyncedForm) {
    super();
  }

  subscribe(): void {
    const { form } = this;
    this.unsubscribe();
    // The lists are new each time, so every change of what they read counts.
    this.addDisposer(
      reaction(
        () => [form.fields.hasEqualState(), form.fields.currentState] as const,
        ([isEqual]) => this.syncFormStatus(isEqual),
      ),
    );
    this.addDisposer(
      reaction(
        () => [form.fields.hasValid(), form.isNotSaved] as const,
        ([isValid]) => this.syncFormValidation(isValid),
      ),
    );
    this.addDisposer(
      reaction(
        () => form.fields.isFilledAndRemembered,
        (isFilled) => this.syncFormFill(isFilled),
        { fireImmediately: true },
      ),
    );
  }

  syncFormStatus(isEqual: boolean): void {
    if (isEqual) this.handleEqualState();
    else this.handleUnequalState();
  }

  syncFormValidation(isValid: boolean): void {
    if (!this.isEditingState()) return;
    if (!isValid && this.form.isNotSaved) this.form.setNotValid();
    if (isValid && this.form.isNotValid) this.form.setNotSaved();
  }

  syncFormFill(isFilled: boolean): void {
    if (isFilled && this.form.isLoading) this.form.setSynced();
  }

  isEditingState(): boolean {
    const { isSynced, isSyncInProgress, isSaveInProgress } = this.form;
    return !isSynced && !isSyncInProgress && !isSaveInProgress;
  }

  findCurrentState(): keyof typeof equalStateHandlers | undefined {
    return equalStateKeys.find((key) => this.form[key]);
  }

  private handleEqualState(): void {
    const state = this.findCurrentState();
    if (state) equalStateHandlers[state](this.form);
  }

  private handleUnequalState(): void {
    if (this.form.isSynced || this.form.isSaveError) this.form.setNotSaved();
  }
}
