/*
 * Runs the server requests that stop a conference and reports their failures through the
 * group-call port. Each operation passes through `run`, which gives it its own stages and puts its
 * cancel function into a shared set. Being in that set is what makes an operation current:
 * cancelling takes it out, and the checks between the steps then throw. `runTold` adds the
 * handling for operations that report a refusal and still resolve, whereas cancelling a meeting
 * reports and rejects.
 */
import { createAbortableRequest, CANCEL_ERROR_ID, isCancelError, type AbortableRequest } from '@pelora/async';
import { StoreService } from '@pelora/framework';

import { describeFailure, isSameNumber } from '../../shared';
import type { ConnectionContext } from '../context';
import { readFields, rejectAsDestroyed, textOrEmpty } from '../failures';
import { StageRequester } from './connect/stagedRequests';

type Conference = { conference: string; serverUrl?: string };
/**
 * What a job gets to work with: requests go through `runStage`, so that a cancel reaches the one
 * under way.
 */
type Operation = {
  checkCancellation: () => void;
  runStage: <Result>(makeStage: () => AbortableRequest<Result>) => Promise<Result>;
};

/** Stops conferences on the server. Any number of these requests may run at once. */
export class GroupCallService extends StoreService<ConnectionContext> {
  /** The cancel function of each running request. */
  private readonly activeOperations = new Set<() => void>();

  private get port() {
    return this.dependencies.coreApi.groupCallPort;
  }

  /** Stops the conference unless a moderator other than `user` is still in it. Its failures are those of the next one. */
  stopWhenOfflineModerators({ conference, user }: { conference: string; user: string }): AbortableRequest<void> {
    return this.runTold(async ({ runStage }) => {
      this.port.onCancelModerationSubscription?.();
      const participants = await runStage(() => this.port.requestParticipants({ conference }));
      // The leaving user doesn't count, even if the server still lists them as online. An empty
      // list means nobody moderates, so the conference is stopped.
      const isModerated = participants.some(
        (one) => !isSameNumber(one.number, user) && one.isModerator && one.isOnline,
      );
      if (!isModerated) await runStage(() => this.port.requestStopConference({ conference }));
    });
  }

  /** A refusal is shown to the user, and the request resolves all the same. */
  stopConference({ conference, serverUrl }: Conference): AbortableRequest<void> {
    // An empty or absent `serverUrl` is left out of the request altogether.
    return this.runTold(({ runStage }) =>
      runStage(() => this.port.requestStopConference({ conference, ...(serverUrl && { serverUrl }) })),
    );
  }

  cancelMeeting({ conference }: Conference): AbortableRequest<void> {
    return this.run(async ({ runStage, checkCancellation }) => {
      this.port.onMeetingCancelStart();
      try {
        await runStage(() => this.port.requestStopConference({ conference }));
      } catch (error) {
        // Throws if the operation was cancelled, so that nothing is told of a failure the cancel
        // itself brought about.
        checkCancellation();
        const failure = { cause: textOrEmpty(readFields(error).cause), message: describeFailure(error) ?? '' };
        // A request can also end as cancelled while the operation is still current; that is passed
        // on to the caller but not shown.
        if (!isCancelError(error)) this.port.onMeetingCancelError(failure);
        throw error;
      }
    });
  }

  cancelRequest(): void {
    // Each cancel deletes itself from the set during the loop, which a Set allows.
    for (const cancel of this.activeOperations) cancel();
  }

  override dispose(): void {
    this.cancelRequest();
  }

  private runTold(job: (operation: Operation) => Promise<void>): AbortableRequest<void> {
    return this.run(async (operation) => {
      try {
        await job(operation);
      } catch (error) {
        // Has to stay outside the silent paths below: a cancelled operation rejects, while a
        // refused one resolves.
        operation.checkCancellation();
        if (this.port.hasNotSupportedError(error)) return;
        this.port.onGroupCallError({ cause: readFields(error).cause, message: describeFailure(error) ?? '' });
      }
    });
  }

  private run(job: (operation: Operation) => Promise<void>): AbortableRequest<void> {
    if (this.isServiceDestroyed) return rejectAsDestroyed();
    const stages = new StageRequester();
    const cancel = () => {
      // The delete doubles as a guard: a second cancel, or one after the end, finds nothing and
      // does nothing.
      if (!this.activeOperations.delete(cancel)) return;
      request.abort();
      stages.abort();
    };
    const checkCancellation = () => {
      if (this.activeOperations.has(cancel)) return;
      throw Object.assign(new Error('Group-call request is canceled'), { id: CANCEL_ERROR_ID });
    };
    this.activeOperations.add(cancel);
    const request = createAbortableRequest(async () => {
      // The job starts one step later. By then `request` is assigned, which `cancel` needs, and a
      // caller who aborts at once prevents any call to the port.
      await Promise.resolve();
      checkCancellation();
      await job({ checkCancellation, runStage: (makeStage) => stages.request(makeStage, checkCancellation) });
    });
    // However the request ends, it leaves the set, so a later `cancelRequest` reaches only what
    // still runs.
    return { promise: request.promise.finally(() => this.activeOperations.delete(cancel)), abort: cancel };
  }
}
