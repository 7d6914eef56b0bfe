/*
 * Raises and lowers the hand through the server. The base class marks the instance as busy for the
 * length of a run, and both actions refuse to start while it is, so they exclude each other. The
 * model changes after the server has agreed; a failure leaves it alone and shows a message.
 */
import { AsyncExecutableAction } from '@pelora/framework';

import type { RequestWordContext } from './context';
import type { RequestWordState } from './RequestWordModel';

abstract class RequestWordAction<Result> extends AsyncExecutableAction<RequestWordContext, void, Result> {
  protected abstract showError(isUnauthorized: boolean): void;

  protected override beforeRun(): void {
    this.instance.startAction();
    this.dependencies.coreApi.hideAllNotifications();
  }

  protected override handleErrorAction(error: unknown): void {
    const { serverApi } = this.dependencies;
    // An aborted request is not reported: a moderator's answer cancels running actions, and the
    // user should then see that answer and no error.
    if (!serverApi.hasAbortedError(error)) this.showError(serverApi.hasUnauthorizedError(error));
  }

  protected override handleFinallyAction(): void {
    // Needed after failure as well as success: while the mark stays, neither `canExecute` lets an
    // action through.
    this.instance.endAction();
  }
}

export class StartRequestWordAction extends RequestWordAction<RequestWordState> {
  override canExecute(): boolean {
    return !this.instance.isActionInProgress && !this.instance.data.isActive;
  }

  protected override run() {
    return this.dependencies.serverApi.startRequestWord();
  }

  protected override handleSuccessAction(state: RequestWordState): void {
    // The state comes from the server with its own `countDownMs`, so filling it in also starts the
    // countdown.
    this.instance.fill(state);
    this.dependencies.serverApi.sendRequestWordEmotion();
  }

  protected showError(isUnauthorized: boolean): void {
    const { coreApi } = this.dependencies;
    if (isUnauthorized) coreApi.showRequestWordErrorUnauthorized();
    else coreApi.showRequestWordError();
  }
}

export class StopRequestWordAction extends RequestWordAction<void> {
  override canExecute(): boolean {
    return !this.instance.isActionInProgress && this.instance.data.isActive;
  }

  protected override run() {
    return this.dependencies.serverApi.stopRequestWord();
  }

  protected override handleSuccessAction(): void {
    this.instance.fill({ isActive: false });
    this.dependencies.serverApi.deleteRequestWordEmotion();
  }

  protected showError(isUnauthorized: boolean): void {
    const { coreApi } = this.dependencies;
    if (isUnauthorized) coreApi.showCancelRequestWordErrorUnauthorized();
    else coreApi.showCancelWordRequestError();
  }
}
