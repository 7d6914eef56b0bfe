/*
 * Runs one command on a conference, with an optional question before it and a notice after it. The
 * command supplies the texts and the request; the action class supplies the order: clear old
 * notices, ask, mark the form as busy, send, report, release the form. Both stores and other forms
 * can describe a command as data and leave that order to the class.
 */
import type { AbortableRequest } from '@pelora/async';
import { AsyncExecutableAction, ConfirmationRequest } from '@pelora/framework';

import type { ConferenceFormCoreApi } from '../store/ConferenceFormCoreApi';

export type ActionProgress = { startAction: () => void; endAction: () => void };

type Dependencies = {
  coreApi: Pick<ConferenceFormCoreApi, 'hideAllNotifications' | 'hasUnconfirmedError'> & ActionProgress;
  serverApi: { hasAbortedError(error: unknown): boolean };
};

/**
 * Without a question the request is sent straight away.
 */
export type ConferenceCommand = {
  question?: { showConfirmation: () => Promise<unknown>; hideConfirmation: () => void };
  request: () => AbortableRequest<unknown>;
  showSuccess: () => void;
  showFailure: () => void;
};

/** Starts, stops or deletes a conference. The form is busy from the user's yes until the server's answer. */
export class ConferenceCommandAction extends AsyncExecutableAction<{ dependencies: Dependencies }, void, unknown> {
  constructor(
    dependencies: Dependencies,
    private readonly command: ConferenceCommand,
  ) {
    super({ dependencies });
  }

  protected override beforeRun(): void {
    this.dependencies.coreApi.hideAllNotifications();
  }

  protected run(): AbortableRequest<unknown> {
    const { question } = this.command;
    // The busy mark is set inside the request and not in beforeRun, so that the form isn't blocked
    // while the question is still open.
    const request = () => {
      this.dependencies.coreApi.startAction();
      return this.command.request();
    };
    return question ? new ConfirmationRequest({ ...question, request }).execute() : request();
  }

  protected override handleSuccessAction(): void {
    this.command.showSuccess();
  }

  protected override handleErrorAction(error: unknown): void {
    const { coreApi, serverApi } = this.dependencies;
    // An aborted request and an unconfirmed question are no failures to tell the user about, so
    // both pass without a notice.
    if (!serverApi.hasAbortedError(error) && !coreApi.hasUnconfirmedError(error)) this.command.showFailure();
  }

  protected override handleFinallyAction(): void {
    this.dependencies.coreApi.endAction();
  }
}

/**
 * The notices are passed on as bare functions, so coreApi must not need its this for them. The
 * server call is wrapped in an arrow and keeps its receiver.
 */
export const describeDeleting = ({
  coreApi,
  serverApi,
}: {
  coreApi: ConferenceFormCoreApi;
  serverApi: { deleteConference(): AbortableRequest<unknown> };
}): ConferenceCommand => ({
  question: {
    showConfirmation: coreApi.showDeleteConferenceConfirmation,
    hideConfirmation: coreApi.hideDeleteConferenceConfirmation,
  },
  request: () => serverApi.deleteConference(),
  showSuccess: coreApi.showSuccessDeleteConference,
  showFailure: coreApi.showFailedToDeleteConference,
});
