/*
 * Runs the worker operations of a window's owners one after another, and ties the activation of
 * the writers to a suspension of the application host. An owner's run puts its PwaOperation into
 * the shared `last` slot, and a new one gets in only when the former has stopped running and is
 * released. On the writers' side one suspension is held at a time, and pause and resume mark it
 * with a token. admit has to succeed before ready, and close recovers the last operation before it
 * closes the admission.
 */
import { deferred, type Deferred } from '@pelora/utils';

import type { ApplicationHost } from '../../host/ApplicationHost';
import { createLegacyActivationAdmission } from '../activation/createLegacyActivationAdmission';
import type { ReadyRecord, WriterActivation } from '../activation/PauseResponder';
import { flushApplication, suspendApplication, type ApplicationSuspension } from '../host/suspendApplication';
import { isTrusted, type PwaPolicy } from './policy';
import { demand, PwaOperation, type OperationBody, type OperationRequest } from './PwaOperation';

export interface PwaOwner {
  authorization: { run(request: OperationRequest, body: OperationBody): Promise<void> };
  /** Gives up what this owner has under way. */
  recover(): Promise<void>;
  dispose(): Promise<void>;
}

type HeldSuspension = { suspension: ApplicationSuspension; completed: Deferred<void>; token?: string };

/** All writers of the page stand still as soon as its applications do: they share one pause. */
function createWriters({ requiredWriterIds }: PwaPolicy, host: ApplicationHost) {
  let held: HeldSuspension | undefined;

  const activation: WriterActivation = {
    async pause(token) {
      const own = held;
      // Once a token is stored, a further pause has to bring the same one: with "a" stored, "a"
      // passes and "b" is refused.
      demand(own && token && (own.token ?? token) === token, 'writer suspension mismatch');
      const { membershipEpoch, assertCurrent } = await own.suspension.prepared;
      assertCurrent();
      // The suspension may have been resumed, and even replaced, during the await. Without this
      // check the token would go to one that is no longer held.
      demand(held === own, 'stale application suspension');
      own.token = token;
      return Object.freeze({ activationId: token, epoch: membershipEpoch, resource: 'sdk' });
    },
    resume(token) {
      demand(token && held?.token === token, 'writer resume mismatch');
      held.token = undefined;
    },
  };

  const record: ReadyRecord = {
    writers: requiredWriterIds.map((id) => ({ id, activation })),
    restoreAndFlush: () => flushApplication(host),
    suspendApplication() {
      demand(!held, 'application suspension already owned');
      const own: HeldSuspension = { suspension: suspendApplication(host), completed: deferred() };
      held = own;
      return {
        prepared: own.suspension.prepared,
        async resume() {
          // The applications must not wake while a writer token is still set, since the activation
          // then counts on their standing still.
          demand(!own.token, 'writers have not resumed');
          await own.suspension.resume();
          // Reached only when the resume succeeded. After a failure the suspension stays held, so
          // a new one is refused and whenResumed keeps waiting.
          if (held === own) held = undefined;
          own.completed.resolve();
        },
      };
    },
  };
  return { record, whenResumed: async () => held?.completed.promise };
}

/** The one way of a window to its worker, however many applications it holds. One operation runs at a time. */
export function createPwaCoordinator({ policy, host }: { policy: PwaPolicy; host: ApplicationHost }) {
  const admission = createLegacyActivationAdmission(policy);
  const writers = createWriters(policy, host);
  let isAdmitted = false;
  let isReady = false;
  let isClosed = false;
  let admitting: Promise<void> | undefined;
  let closing: Promise<void> | undefined;
  /** One that ends in a reload stays until the page goes, or it is recovered. */
  let last: { owner: PwaOwner; operation: PwaOperation; running?: Promise<void> } | undefined;

  async function recoverLast(reentrance: string): Promise<void> {
    if (!last) return;
    const { operation, running } = last;
    // Recovery waits for the run to settle, so a call from the body being entered would wait for
    // itself.
    demand(!operation.isEnteringBody, reentrance);
    await operation.recover();
    // The failure of the run belongs to whoever called run; here only its end matters.
    await running?.catch(() => {});
  }

  function createOwner({ isActive }: { isActive: () => boolean }): PwaOwner {
    let generation = 0;
    let isDisposed = false;
    const owner: PwaOwner = {
      authorization: {
        async run(request, body) {
          demand(
            !isClosed && !isDisposed && !last?.running && (last?.operation.isReleased ?? true),
            'coordinator busy',
          );
          demand(request.scopeURL === policy.identity.scopeURL && isTrusted(policy, request), 'untrusted provider');
          // recover raises the generation, which makes earlier operations unwanted: one begun at 0
          // sees 1 and gives up, while a run started afterwards begins at 1 and is wanted.
          const began = generation;
          const isWanted = () => !isClosed && generation === began && isActive();
          const operation = new PwaOperation({ ...request }, { policy, admission, isAdmitted, isReady, isWanted });
          const own: typeof last = { owner, operation, running: operation.run(body) };
          // No await lies between the busy check and this assignment, so a call from a later task
          // finds the slot taken.
          last = own;
          await own.running?.finally(() => (own.running = undefined));
        },
      },
      async recover() {
        generation++;
        // An owner recovers only its own operation. When the last one belongs to somebody else,
        // only this owner's generation moves on.
        if (last?.owner === owner) await recoverLast('reentrant recovery');
      },
      dispose() {
        isDisposed = true;
        return owner.recover();
      },
    };
    return owner;
  }

  async function admit(): Promise<void> {
    demand(!isClosed, 'closed');
    await admission.admit();
    // close may have come during the await, and a closed coordinator must not count as admitted.
    demand(!isClosed, 'closed');
    isAdmitted = true;
  }

  async function close(): Promise<void> {
    isClosed = true;
    await recoverLast('reentrant close');
    // A pending admission has to settle first, or it would still be at work on an admission that
    // is being closed.
    await admitting?.catch(() => {});
    // A paused page that closed its ears would never hear "resume".
    if (!last?.operation.hasNavigated) await writers.whenResumed();
    admission.close();
  }

  return {
    createOwner,
    // Callers share one attempt. A success is kept for good, while a failure empties the field so
    // that a later call can try again.
    admit: () => (admitting ??= admit().finally(() => isAdmitted || (admitting = undefined))),
    ready(): void {
      demand(!isClosed, 'closed');
      demand(isAdmitted && host.state.size > 0, 'application host not ready');
      if (!isReady) admission.ready(writers.record);
      isReady = true;
    },
    // Calls that overlap share one closing; a call after it has settled goes through the steps
    // again.
    close: () => (closing ??= close().finally(() => (closing = undefined))),
  };
}
