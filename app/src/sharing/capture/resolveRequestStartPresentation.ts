/*
 * Sends the start and stop commands of one connection and keeps them in order. A start cancels the
 * one before it and waits for a running stop; a stop cancels a pending start, and callers that
 * come while it runs get the same promise. Each start takes a generation and checks it after
 * waiting, so that an outdated one ends without touching the state of a newer one.
 */
import { type AbortableRequest, isCancelError } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { type ExecutableAction, OperationRelevance } from '@pelora/framework';
import { noop } from '@pelora/utils';
import { hasCanceledStartPresentationError } from '@pelora/voxlane';

import type { StartPresentationParameters } from '../../connection';
import { runConnectionCommand } from '../../shared';

export type PresentationCommands = {
  executeStartPresentation: ExecutableAction<StartPresentationParameters, unknown>['execute'];
  cancelStartPresentation(): void;
  executeStopPresentation: ExecutableAction<void, unknown>['execute'];
  cancelStopPresentation(): void;
  subscribePresentationStoppedByServerCommand(callback: () => void): () => void;
};
export type PresentationStart = StartPresentationParameters & { getActiveRoom(): string | undefined };

export const isCanceledStart = (error: unknown): boolean =>
  isCancelError(error) || hasCanceledStartPresentationError(error);

/** Starts and stops the presentation of one connection, so that the two never overlap. */
export function resolveRequestStartPresentation(commands: PresentationCommands, name: string) {
  const log = createDebugLogger(`${name}: resolveRequestStartPresentation`);
  const startAction = { execute: commands.executeStartPresentation, cancel: commands.cancelStartPresentation };
  const stopAction = { execute: commands.executeStopPresentation, cancel: commands.cancelStopPresentation };
  const generations = new OperationRelevance();
  const subscriptions = new Set<() => void>();
  let pendingStart: AbortableRequest<unknown> | undefined;
  let runningStop: Promise<void> | undefined;
  // True from a start that succeeded while it was current until a stop is sent or the server
  // reports one. It decides, with a pending start, whether a stop has to be sent.
  let isRunning = false;

  function cancel(): void {
    generations.cancelOperations();
    // Cleared before the abort, so that whatever the abort sets off finds no pending start.
    const request = pendingStart;
    pendingStart = undefined;
    request?.abort();
  }

  /** Never rejects. */
  function stop(): Promise<void> {
    // Read before `cancel` clears it: a start without an answer may already have reached the
    // server, so it needs a stop as well.
    const wasPending = pendingStart !== undefined;
    cancel();
    if (runningStop) return runningStop;
    if (!isRunning && !wasPending) return Promise.resolve();
    isRunning = false;
    // A failure is logged and turned into a normal end, so a start that waits for this stop goes
    // on. Clearing the field lets a later stop be sent.
    runningStop = runConnectionCommand(stopAction, undefined)
      .promise.then(noop, log.resolveDebugByMessage('failed to stop'))
      .finally(() => (runningStop = undefined));
    return runningStop;
  }

  async function start({ getActiveRoom, ...parameters }: PresentationStart): Promise<void> {
    cancel();
    const generation = generations.startOperation();
    const room = getActiveRoom();
    try {
      if (runningStop) await runningStop;
      // Another start or a cancel may have come during the wait; then nothing is sent for this
      // one.
      generations.checkCancellation(generation);
      const request = runConnectionCommand(startAction, parameters);
      pendingStart = request;
      await request.promise.finally(() => {
        // A newer start may have put its own request here by now, and that one must stay.
        if (pendingStart === request) pendingStart = undefined;
      });
      generations.checkCancellation(generation);
      // Set before the room is compared, because the `stop` in the catch block sends nothing
      // unless something runs or is pending. Begun in room 1 and answered in room 2, the
      // presentation is thus stopped again.
      isRunning = true;
      if (getActiveRoom() !== room) throw new Error('Could not share: room has changed');
    } catch (error) {
      // Only the current start cleans up, since a stop from an outdated one would hit its
      // successor. After a refusal nothing runs or is pending, so this `stop` resolves without a
      // command.
      if (generations.hasCurrent(generation) && !isCanceledStart(error)) await stop();
      throw error;
    }
  }

  function onStoppedByServerCommand(callback: () => void): () => void {
    const unsubscribe = commands.subscribePresentationStoppedByServerCommand(() => {
      // The server has ended it already, so a later `stop` has nothing to send.
      isRunning = false;
      cancel();
      callback();
    });
    const end = () => {
      // Only the first call unsubscribes, be it from the subscriber or from `dispose`.
      if (subscriptions.delete(end)) unsubscribe();
    };
    subscriptions.add(end);
    return end;
  }

  function dispose(): void {
    cancel();
    for (const end of subscriptions) end();
  }

  return { start, stop, cancel, onStoppedByServerCommand, dispose };
}
