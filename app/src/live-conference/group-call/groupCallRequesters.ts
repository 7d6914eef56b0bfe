/*
 * Turns the making of a temporary conference and the calls around it into cancelable requests with
 * hooks and notices. The outer requester runs the inner one, which makes the conference and calls
 * its people, and then has the user call in. Each level has its own abort signal, and aborting the
 * outer one is passed down to whichever step is under way. Outer runs are chained, so a new one
 * starts after the previous one has finished its cleanup.
 */
import { CancelableRequest, createCancelError } from '@pelora/async';
import { noop } from '@pelora/utils';

import { isCancellation } from '../../shared';
import type {
  CalledTemporaryConference,
  TemporaryConferenceParameters,
  TemporaryConferenceRequester,
} from '../contracts';
import { showGroupCallError } from './groupCallErrors';
import {
  type GroupCallInputs,
  removeTemporaryConference,
  resolveCreateTemporaryConferenceAndCallParticipants,
} from './temporaryConference';

type StatusHooks = {
  onBeforeCreateConference?: () => void;
  onSuccessCreateConference?: (result: CalledTemporaryConference) => void;
  /** Also after a cancellation. */
  onFailCreateConference?: () => void;
  /**
   * Gets failures of making the conference as well as of calling its people, but not
   * cancellations.
   */
  handleErrorCallParticipantsFromConference: (error: unknown) => void;
};

type CallHooks = {
  hasUnconfirmedError: (error: unknown) => boolean;
  onFinishCreateConferenceAndCall: () => void;
  callToServerRequester: { request(conference: string): Promise<unknown>; cancelRequest(): void };
};

/** Gives each run a signal, which a cancellation or the next run aborts. */
function createRequester<Result>(
  moduleName: string,
  run: (parameters: TemporaryConferenceParameters, signal: AbortSignal) => Promise<Result>,
): TemporaryConferenceRequester<Result> {
  // Gives a cancellation before the first run something harmless to abort.
  let controller = new AbortController();
  const requester = new CancelableRequest(
    (parameters: TemporaryConferenceParameters) => {
      // An aborted signal stays aborted, so each run needs a new controller.
      controller = new AbortController();
      return run(parameters, controller.signal);
    },
    { moduleName, afterCancelRequest: () => controller.abort(createCancelError(moduleName)) },
  );
  return { request: (parameters) => requester.request(parameters), cancelRequest: () => requester.cancelRequest() };
}

function createTemporaryConferenceAndCallParticipantsWithUpdateStatus(
  inputs: GroupCallInputs & StatusHooks & { signal?: AbortSignal },
): TemporaryConferenceRequester<CalledTemporaryConference> {
  const createAndCall = resolveCreateTemporaryConferenceAndCallParticipants(inputs);
  return createRequester('createTemporaryConferenceAndCallParticipantsWithUpdateStatus', async (parameters, own) => {
    // A signal from outside, where given, ends the run just as its own does.
    const signal = inputs.signal ? AbortSignal.any([inputs.signal, own]) : own;
    try {
      inputs.onBeforeCreateConference?.();
      const result = await createAndCall(parameters, signal);
      // A cancellation may arrive after the last step has succeeded. Without this check the
      // success hook would still report a conference that was given up.
      signal.throwIfAborted();
      inputs.onSuccessCreateConference?.(result);
      return result;
    } catch (error) {
      // An abort can surface as some other error, so the signal is checked besides the kind of
      // error.
      if (!signal.aborted && !isCancellation(error)) inputs.handleErrorCallParticipantsFromConference(error);
      inputs.onFailCreateConference?.();
      throw error;
    }
  });
}

/** A whole group call: the conference is made, its people are called, and the user calls in. */
export function createTemporaryConferenceAndCallToServerRequester(
  inputs: GroupCallInputs & StatusHooks & CallHooks,
): TemporaryConferenceRequester<void> {
  const { callToServerRequester } = inputs;
  const participantsRequester = createTemporaryConferenceAndCallParticipantsWithUpdateStatus(inputs);
  const showError = showGroupCallError(inputs);
  let lastRun: Promise<unknown> = Promise.resolve();

  async function run(parameters: TemporaryConferenceParameters, signal: AbortSignal): Promise<void> {
    try {
      // The run may have been cancelled while it waited for the previous one. A listener added to
      // an already aborted signal is never called, so this has to come first.
      signal.throwIfAborted();
      signal.addEventListener('abort', participantsRequester.cancelRequest);
      const { conference, serverUrl } = await participantsRequester.request(parameters);
      signal.throwIfAborted();
      // Until here the inner requester removes the conference if the call is given up. Now that it
      // has delivered, an abort must both stop the user's own call and remove the conference.
      signal.addEventListener('abort', () => {
        callToServerRequester.cancelRequest();
        removeTemporaryConference(inputs.connection, { conference, serverUrl });
      });
      await callToServerRequester.request(conference);
    } catch (error) {
      if (!signal.aborted && !isCancellation(error)) showError(error);
      throw error;
    } finally {
      inputs.onFinishCreateConferenceAndCall();
    }
  }

  return createRequester('createTemporaryConferenceAndCallToServerRequester', (parameters, signal) => {
    // The end of a cancelled run must not wipe what this one has recorded.
    const thisRun = lastRun.then(() => run(parameters, signal));
    // The chain swallows the failure so that the next run can start, while the caller still
    // receives it through the returned promise.
    lastRun = thisRun.catch(noop);
    return thisRun;
  });
}
