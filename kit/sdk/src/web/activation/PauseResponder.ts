/*
 * Answers the worker's questions to this page: what it can do, that it should stop, that it may go
 * on. Every request passes the same checks of readiness, seal and sender before anything is
 * touched. One pause at a time is held in #pause, which gathers what has been stopped so that a
 * later resume undoes just that. Beside each new pause runs a watch that frees the page if the
 * owner of the update is gone.
 */
import { createCancelableDelay } from '@pelora/async';

import { throwAggregate } from '../../application/facade/collectErrors';
import { LEGACY_TRANSITION_LOCK, type ActivationReceipt } from '../../storage/LegacyWriter';
import { createStorageLocks } from '../../storage/storageLocks';
import { collectFailures, ensure, isSafeIntegerFrom } from '../checks';
import type { ApplicationSuspension } from '../host/suspendApplication';
import { isTrusted, type PwaPolicy } from '../pwa/policy';
import type { NavigationGate } from './createNavigationGate';
import {
  answerRequest,
  APPLICATION_CAPABILITY,
  isNavigationSeal,
  isSameIdentity,
  isSameSeal,
  isWorkerIdentity,
  readRequest,
  requestActivationWorker,
  type Message,
  type NavigationSeal,
  type WorkerIdentity,
} from './protocol';
import { assertIdentity, findRegistration, holdsWorker, listWorkers, takeRegistrationSnapshot } from './registrations';

/**
 * Both calls get the token of the seal, so a writer is woken with the same token that it was
 * paused with.
 */
export interface WriterActivation {
  pause(token: string): Promise<ActivationReceipt>;
  resume(token: string): unknown;
}

/** What the page can stop for an update. Several writers may share one activation. */
export interface ReadyRecord {
  writers: readonly { id: string; activation: WriterActivation }[];
  restoreAndFlush(): Promise<void>;
  suspendApplication(): ApplicationSuspension;
}

interface Pause {
  seal: NavigationSeal;
  candidate: WorkerIdentity;
  /**
   * Holds only writers whose pause has succeeded and that have not been woken since.
   */
  writers: Set<WriterActivation>;
  suspension?: ApplicationSuspension;
  /**
   * The latest run of #pauseAll, kept so that a resume can wait for its end.
   */
  pausing?: Promise<unknown>;
}

interface Admission {
  policy: PwaPolicy;
  gate: NavigationGate;
  signal: AbortSignal;
  /** Fails unless the page is admitted, and still open. */
  getReady(): ReadyRecord;
  expectController(worker: ServiceWorker): void;
}

/** In ms, between two looks at an update whose owner has let go of it. */
const ORPHAN_INTERVAL = 3000;

/** Stops the page when the worker asks for it, and lets it go on again. */
export class PauseResponder {
  #pause: Pause | undefined;

  constructor(private readonly admission: Admission) {
    const listener = (event: MessageEvent) => {
      const request = readRequest(event);
      if (request && ['capabilities', 'pause', 'resume'].includes(String(request.type)))
        void answerRequest(event, () => this.#answer(event, request));
    };
    navigator.serviceWorker.addEventListener('message', listener, { signal: admission.signal });
    // Listeners added with addEventListener get no messages until the document has loaded, unless
    // delivery is started by hand.
    navigator.serviceWorker.startMessages();
  }

  get candidate(): WorkerIdentity | undefined {
    return this.#pause?.candidate;
  }

  async #answer(event: MessageEvent, { type, seal, candidate }: Message): Promise<Message | void> {
    const { gate, getReady } = this.admission;
    const ready = getReady();
    ensure(isWorkerIdentity(candidate), 'LEGACY_ADMISSION_IDENTITY');
    ensure(isNavigationSeal(seal), 'LEGACY_ADMISSION_OWNER');
    await gate.start();
    await (type === 'resume' ? gate.readActivation(seal) : gate.assertSealed(seal));
    await this.#assertSender(event, candidate);
    if (type === 'capabilities')
      return { applicationCapability: APPLICATION_CAPABILITY, writerIds: ready.writers.map(({ id }) => id) };

    // There is no await between this read and the assignment below, so two requests that arrive
    // together can't both start a pause. A repeated request with the same seal and candidate joins
    // the pause that is held; a different one is refused.
    const held = this.#pause;
    ensure(
      !held || (isSameSeal(seal, held.seal) && isSameIdentity(candidate, held.candidate)),
      'LEGACY_ADMISSION_OWNER',
    );
    // With nothing held there is nothing to undo, and the worker gets an empty answer instead of
    // an error.
    if (type === 'resume') return held && this.#resume(held);
    const pause = held ?? { seal, candidate, writers: new Set<WriterActivation>() };
    this.#pause = pause;
    if (!held) this.#outliveOwner(pause).catch(() => {});
    const pausing = this.#pauseAll(pause, ready);
    pause.pausing = pausing;
    return pausing;
  }

  /**
   * The sender need not be the candidate: the old worker may ask on behalf of a new one. So the
   * sender has to belong to the page's own registration, and both builds are checked against the
   * policy.
   */
  async #assertSender({ isTrusted: isNative, origin, source }: MessageEvent, candidate: WorkerIdentity): Promise<void> {
    const { policy } = this.admission;
    ensure(isNative && origin === location.origin && source instanceof ServiceWorker, 'LEGACY_ADMISSION_NATIVE_SOURCE');
    const { scopeURL } = policy.identity;
    const registration = await findRegistration(scopeURL);
    const isOwnWorker =
      registration &&
      listWorkers(registration).includes(source) &&
      isTrusted(policy, { scopeURL, scriptURL: source.scriptURL });
    ensure(isOwnWorker && isTrusted(policy, candidate), 'LEGACY_ADMISSION_IDENTITY');
  }

  /** After a failure, what was stopped stays so until the worker says "resume". */
  async #pauseAll(pause: Pause, ready: ReadyRecord): Promise<Message> {
    const { policy, getReady, expectController } = this.admission;
    const { seal, candidate } = pause;
    // A repeated request keeps the first suspension instead of stopping the application twice.
    pause.suspension ??= ready.suspendApplication();
    const { membershipEpoch, assertCurrent } = await pause.suspension.prepared;
    ensure(isSafeIntegerFrom(0, membershipEpoch), 'LEGACY_ADMISSION_APPLICATION_RECEIPT');
    await ready.restoreAndFlush();
    assertCurrent();

    const receipts = new Map<WriterActivation, ActivationReceipt>();
    // Writers may share an activation, so each activation is paused once. Three writers on two
    // activations give two receipts, yet three entries in the answer, two of them with the same
    // receipt.
    for (const activation of new Set(ready.writers.map((writer) => writer.activation))) {
      receipts.set(activation, await activation.pause(seal.token));
      // Added one by one, so if the second pause fails, the first writer is still on record for a
      // resume.
      pause.writers.add(activation);
    }
    const registrations = await takeRegistrationSnapshot(policy, candidate);
    const registration = await findRegistration(candidate.scopeURL);
    const worker = registration?.waiting ?? registration?.installing ?? registration?.active;
    ensure(registration && worker, 'LEGACY_ADMISSION_IDENTITY');
    await assertIdentity(worker, candidate);
    ensure(holdsWorker(registration, worker), 'LEGACY_ADMISSION_IDENTITY');
    // Much may have happened during the waits above. The suspension must still hold and the page
    // must still be open before the worker is noted as a coming controller.
    assertCurrent();
    getReady();
    expectController(worker);
    return {
      writers: ready.writers.map(({ id, activation }) => ({ id, ...receipts.get(activation) })),
      registrations,
      application: { activationId: seal.token, capability: APPLICATION_CAPABILITY, membershipEpoch },
    };
  }

  async #resume(pause: Pause): Promise<void> {
    // A pause still under way could add writers after they had been woken. How it ends doesn't
    // matter here.
    await pause.pausing?.catch(() => {});
    const wake = async (writer: WriterActivation) => {
      await writer.resume(pause.seal.token);
      // A writer that fails to wake stays in the set, so the next attempt turns only to those
      // still paused.
      pause.writers.delete(writer);
    };
    throwAggregate(await collectFailures([...pause.writers].map(wake)), 'Writers did not resume');
    await pause.suspension?.resume();
    // Two resumes may overlap, one from the worker and one from the watch below. The slower one
    // must not wipe out a newer pause.
    if (this.#pause === pause) this.#pause = undefined;
  }

  /**
   * The owner of an update holds the lock to its end. Should it die on the way, no event would wake the worker, and this
   * page would stand still for ever.
   */
  async #outliveOwner(pause: Pause): Promise<void> {
    const { gate, policy, signal } = this.admission;
    // The update's owner holds this lock exclusively, so a shared request waits until it lets go.
    // The lock itself isn't needed, and is returned at once.
    (await createStorageLocks().acquire(LEGACY_TRANSITION_LOCK, 'shared').promise)?.release();
    let isSealed = true;
    for (;;) {
      await createCancelableDelay(ORPHAN_INTERVAL);
      if (this.#pause !== pause || signal.aborted) return;
      // If the first look, after 3 seconds, finds the seal gone, the page resumes by itself at the
      // next one, about 3 seconds later. That gap leaves time for an ordinary "resume" or reload,
      // which ends the loop.
      if (isSealed) {
        const worker = (await findRegistration(policy.identity.scopeURL))?.active;
        if (worker) await requestActivationWorker(worker, { type: 'recover' }).catch(() => {});
        // Whoever clears the site's data removes the seal with it.
        isSealed = isSameSeal((await gate.readRecovery().catch(() => undefined))?.seal, pause.seal);
      } else {
        // And yet neither "resume" nor a reload has come. What can't go on now is tried again.
        await this.#resume(pause).catch(() => {});
      }
    }
  }
}
