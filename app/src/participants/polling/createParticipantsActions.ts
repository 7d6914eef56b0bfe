/*
 * Builds the commands for one server around a single, lazily made `ParticipantsFromWorker`. The
 * first call of `getParticipantsFromWorker` creates the worker; until then, and again after
 * disposal, a command resolves without doing anything. Once there is a worker, a command goes
 * through its wrapper to a worker method, and a rejection ends in a report function that either
 * shows a notice or only logs. Commands for one participant that have a group form reuse it with a
 * list of one.
 */
import { createDebugLogger } from '@pelora/features';
import { has406Error } from '@pelora/fetch-json';

import { describeRefusal } from '../../shared';
import { type ParticipantsNotificator, readErrorMessage } from './errors';
import { ParticipantsFromWorker } from './ParticipantsFromWorker';
import type { ParticipantsServerApi } from './ParticipantsWorker';

const logFailure = createDebugLogger('participantsFromWorker').resolveDebugByMessage('error');

type Report = (error: unknown) => void;

/**
 * Owns the worker of one server, and gives the screens its commands. None of them rejects: a failure becomes a notice.
 * Before anything is polled they do nothing.
 */
export function createParticipantsActions({
  serverApi,
  notificator,
}: {
  serverApi: ParticipantsServerApi;
  notificator: ParticipantsNotificator;
}) {
  const { errors, notifications } = notificator.participants;
  let current: ParticipantsFromWorker | undefined;
  let isDisposed = false;

  // Called before a failure is shown, so that an older notice doesn't stay beside the new one.
  const hideNotices = () => {
    void errors.hideAll();
    void notifications.hideAll();
  };
  // Goes through `readErrorMessage`, so that a text reaches the log and not the error object with
  // its request.
  const onlyLog: Report = (error) => logFailure(readErrorMessage(error));
  const showFailure: Report = (error) => {
    hideNotices();
    void errors.participantsSomethingWentWrong.show({ message: describeRefusal(error) });
  };
  // Picks the notice by the kind of refusal: a 406 shows the one given here, while a 500, for
  // example, falls through to the general `showFailure`.
  const showLayoutFailure =
    (notice: { show(): unknown }): Report =>
    (error) => {
      if (has406Error(error)) {
        hideNotices();
        void notice.show();
      } else showFailure(error);
    };

  // `current` is read when the command runs, not when it is built. The commands can thus be handed
  // to a screen before the worker exists, and they fall idle once it is disposed.
  const resolveAction =
    <Target>(command: (worker: ParticipantsFromWorker, target: Target) => Promise<void>, report = showFailure) =>
    async (target: Target): Promise<void> => {
      if (current) await command(current, target).catch(report);
    };
  // Fixes only the type of the target: at runtime `forMany` and `forOne` are the same function.
  const forMany = resolveAction<string[]>;
  const forOne = resolveAction<string>;
  // `call('7')` becomes `groupActions.call(['7'])`. A single command so inherits the report of its
  // group: `moveToSpectators` only logs a refusal in both forms.
  const forOneOf = (action: (numbers: string[]) => Promise<void>) => (number: string) => action([number]);

  const groupActions = {
    call: forMany((worker, numbers) => worker.call(numbers)),
    disableMics: forMany((worker, numbers) => worker.disableMics(numbers)),
    enableMics: forMany((worker, numbers) => worker.enableMics(numbers)),
    confirmRequestWord: forMany((worker, numbers) => worker.confirmRequestWord(numbers)),
    rejectRequestWord: forMany((worker, numbers) => worker.rejectRequestWord(numbers)),
    moveToParticipants: forMany((worker, numbers) => worker.moveToParticipants(numbers)),
    moveToSpectators: forMany((worker, numbers) => worker.moveToSpectators(numbers), onlyLog),
  };

  return {
    getParticipantsFromWorker: (): ParticipantsFromWorker => {
      // Disposal is final. Without this check a late caller would create a second worker after the
      // first was stopped.
      if (isDisposed) throw new Error('Participants actions have been disposed');
      if (!current) {
        current = new ParticipantsFromWorker({ serverApi });
        // Added once, together with the worker, so that repeated calls of this getter don't log
        // the same failure several times.
        current.onError(onlyLog);
      }
      return current;
    },
    disposeParticipantsFromWorker: (): void => {
      isDisposed = true;
      current?.stop();
      current = undefined;
    },

    groupActions,
    call: forOneOf(groupActions.call),
    disableMic: forOneOf(groupActions.disableMics),
    enableMic: forOneOf(groupActions.enableMics),
    confirmRequestWord: forOneOf(groupActions.confirmRequestWord),
    rejectRequestWord: forOneOf(groupActions.rejectRequestWord),
    moveToParticipants: forOneOf(groupActions.moveToParticipants),
    moveToSpectators: forOneOf(groupActions.moveToSpectators),
    disableCamera: forOne((worker, number) => worker.disableCamera(number)),
    enableCamera: forOne((worker, number) => worker.enableCamera(number)),
    disconnect: forOne((worker, number) => worker.disconnect(number)),
    remove: forOne((worker, number) => worker.remove(number)),
    moveToStream: forOne((worker, number) => worker.moveToStream(number)),
    enableModerationRights: forOne((worker, number) => worker.enableModerationRights(number)),
    disableModerationRights: forOne((worker, number) => worker.disableModerationRights(number)),
    connectUserToConference: forOne((worker, number) => worker.connectUserToConference(number)),
    disconnectUserFromPurgatory: forOne((worker, number) => worker.disconnectUserFromPurgatory(number)),
    showOnMosaic: forOne(
      (worker, number) => worker.showOnMosaic([number]),
      showLayoutFailure(errors.theServerSettingDoesNotAllowTheParticipantToBeShownInTheLayout),
    ),
    hideOnMosaic: forOne(
      (worker, number) => worker.hideOnMosaic([number]),
      showLayoutFailure(errors.theServerSettingDoesNotAllowTheParticipantToBeHiddenInTheLayout),
    ),
  };
}

export type ParticipantsActions = ReturnType<typeof createParticipantsActions>;
