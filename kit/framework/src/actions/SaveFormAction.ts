import type { AbortableRequest } from '@pelora/async';

import { SaveAllowedValidator } from './ActionValidator';
import { AsyncExecutableAction } from './AsyncExecutableAction';
import type { RequestResult } from './requestTypes';

/** The store factory maps these generic names to its own operations and notifications. */
export type SaveFormContext = {
  instance: {
    readonly fields: { readonly currentState: unknown };
    canSave(): boolean;
    setSaveInProgress(): void;
    rememberState(): void;
    setSaveError(error: unknown): void;
  };
  dependencies: {
    serverApi: {
      /** Not needed by a subclass that has its own `callServerApi`. */
      setData?(data: never): AbortableRequest<unknown>;
      hasAbortedError(error: unknown): boolean;
    };
    coreApi: {
      hideAllNotifications(): void;
      showSuccessSavingForm(): void;
      showFailedToSaveFormError(error: unknown): void;
    };
  };
};
type SetDataOf<Context extends SaveFormContext> = NonNullable<Context['dependencies']['serverApi']['setData']>;
type SaveData<Context extends SaveFormContext> = Parameters<SetDataOf<Context>>[0];

/**
 * Saves a form. Screens disable the fields meanwhile: what is typed during a save would count as saved, though it was
 * never sent.
 */
export class SaveFormAction<
  Context extends SaveFormContext,
  Result = RequestResult<SetDataOf<Context>>,
> extends AsyncExecutableAction<Context, void, Result> {
  protected override initValidator(): void {
    this.validator = new SaveAllowedValidator({ instance: this.instance });
  }

  protected override startRun() {
    try {
      return super.startRun();
    } catch (error) {
      // No run exists that could take the form out of its saving state.
      this.instance.setSaveError(error);
      throw error;
    }
  }

  protected override beforeRun(): void {
    this.dependencies.coreApi.hideAllNotifications();
    this.instance.setSaveInProgress();
  }

  protected override run(): AbortableRequest<Result> {
    return this.callServerApi(this.getSaveData());
  }

  /** For subclasses that save elsewhere. */
  protected callServerApi(data: SaveData<Context>): AbortableRequest<Result> {
    return this.dependencies.serverApi.setData!(data) as AbortableRequest<Result>;
  }

  /** For subclasses that send something else than the fields' values. */
  protected getSaveData(): SaveData<Context> {
    return this.instance.fields.currentState as SaveData<Context>;
  }

  protected override handleSuccessAction(_result: Result): void {
    this.dependencies.coreApi.showSuccessSavingForm();
    this.instance.rememberState();
  }

  protected override handleErrorAction(error: unknown): void {
    const { serverApi, coreApi } = this.dependencies;
    try {
      if (!serverApi.hasAbortedError(error)) coreApi.showFailedToSaveFormError(error);
    } finally {
      // Also when the notice can't make sense of the error: the form would stay in its saving state for good.
      this.instance.setSaveError(error);
    }
  }
}
