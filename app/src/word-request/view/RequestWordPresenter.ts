/*
 * Translates the store into what the button reads: the two actions in the form the view expects,
 * and functions for the state. The state functions are passed on as they are, so reading them
 * while rendering still reaches the model.
 */
import { PropsViewBuilder } from '@pelora/framework';

import type { RequestWordStore } from '../store/RequestWordStore';

export class RequestWordPresenter extends PropsViewBuilder<RequestWordStore> {
  override createActions() {
    const { startRequestWord, stopRequestWord } = this.store.executableActions;
    return {
      startRequestWordAction: this.parseExecutableActionToPropsView(startRequestWord),
      stopRequestWordAction: this.parseExecutableActionToPropsView(stopRequestWord),
    };
  }

  createPropsView() {
    const { state } = this.store;
    return {
      hasActive: state.hasActive,
      hasActionInProgress: state.hasActionInProgress,
      // Any one of the four is enough: not asked yet, asking, waiting to ask again, or failed.
      hasNoContent: () =>
        state.hasNotSynced() || state.hasSyncInProgress() || state.hasSyncRetry() || state.hasSyncError(),
      getActions: (): ReturnType<RequestWordPresenter['createActions']> => this.getActions(),
    };
  }
}
