/*
 * Ties together what a page does with its application worker, from being admitted to handing the
 * page over to a new build. The order is admit(), then ready() with the writers, then prepare(),
 * which gives a lease to carry on with. Meanwhile the responder stops and wakes this page when the
 * worker asks, even for an update begun elsewhere. They share the gate, the ready record and the
 * set of expected controllers. close() ends it all for good.
 */
import { LEGACY_TRANSITION_LOCK } from '../../storage/LegacyWriter';
import { createStorageLocks } from '../../storage/storageLocks';
import { ensure, isFilledText, isListOfUniqueTexts, isPlainObject } from '../checks';
import { isTrusted, type PwaPolicy } from '../pwa/policy';
import { ActivationLease, findCandidateWorker } from './ActivationLease';
import { createNavigationGate } from './createNavigationGate';
import { PauseResponder, type ReadyRecord } from './PauseResponder';
import {
  isNavigationSeal,
  isSameIdentity,
  isWorkerIdentity,
  LEGACY_ACTIVATION_PROTOCOL,
  requestActivationWorker,
  REQUIRED_WRITER_IDS,
  type WorkerIdentity,
} from './protocol';
import { findActiveWorker, findRegistration, holdsWorker, identify, takeRegistrationSnapshot } from './registrations';

export type ActivationAdmission = ReturnType<typeof createLegacyActivationAdmission>;

/** The page's side of its dealings with the application worker. */
export function createLegacyActivationAdmission(policy: PwaPolicy) {
  const { identity: own, requiredWriterIds } = policy;
  // The policy may ask for more writers than the protocol does, but not for fewer, and for none
  // twice.
  ensure(
    isListOfUniqueTexts(requiredWriterIds) && REQUIRED_WRITER_IDS.every((id) => requiredWriterIds.includes(id)),
    'LEGACY_ADMISSION_REQUIRED_WRITERS',
  );
  const container = navigator.serviceWorker;
  const gate = createNavigationGate();
  const life = new AbortController();
  // Workers that may rightly control the page: the one that admitted it, and those it has paused
  // for. The weak set doesn't keep discarded workers alive.
  const expectedControllers = new WeakSet<ServiceWorker>();
  let isAdmitted = false;
  let isPreparing = false;
  let isReloading = false;
  /** Leases of an earlier one are void. */
  let generation = 0;
  let readyRecord: ReadyRecord | undefined;
  // Belongs to the latest lock request, so that recover() and close() can end it without having
  // the lease. Before the first request it does nothing.
  let releaseLock = () => {};

  const assertOpen = () => ensure(!life.signal.aborted, 'LEGACY_ADMISSION_CLOSED');

  function getReady(): ReadyRecord {
    assertOpen();
    ensure(readyRecord, 'LEGACY_ADMISSION_NOT_READY');
    return readyRecord;
  }

  const responder = new PauseResponder({
    policy,
    gate,
    signal: life.signal,
    getReady,
    expectController: (worker) => expectedControllers.add(worker),
  });

  // The active worker need not be of the page's own build, only of one that the policy accepts.
  async function findRootWorker(): Promise<ServiceWorker> {
    const worker = (await findRegistration(own.scopeURL))?.active;
    const found = worker && (await identify(worker, own.scopeURL));
    ensure(worker && found && isTrusted(policy, found.identity), 'LEGACY_ADMISSION_ROOT_REQUIRED');
    return worker;
  }

  async function takeLease(candidate: WorkerIdentity, targetURL: string): Promise<ActivationLease> {
    const isOwnCandidate =
      isWorkerIdentity(candidate) && candidate.scopeURL === own.scopeURL && isTrusted(policy, candidate);
    ensure(isOwnCandidate && targetURL === location.href, 'LEGACY_ADMISSION_IDENTITY');
    // Read before the first await. If recover() runs during the preparation, generation goes from
    // 0 to 1 while began stays 0, and the lease is refused.
    const began = generation;
    await findCandidateWorker(candidate);
    const root = await findRootWorker();
    await getReady().restoreAndFlush();
    assertOpen();
    const lock = createStorageLocks().acquire(LEGACY_TRANSITION_LOCK, 'exclusive');
    // Set before the wait for the lock, so that close() can also call off a request that hasn't
    // been granted yet.
    releaseLock = lock.abort;
    ensure(await lock.promise, 'LEGACY_ACTIVATION_BUSY');
    try {
      const registrations = await takeRegistrationSnapshot(policy, candidate);
      // The active worker is asked, not the candidate, and its answer brings the seal that the
      // later steps carry.
      const { seal } = await requestActivationWorker(root, { type: 'prepare', candidate, targetURL, registrations });
      ensure(isNavigationSeal(seal), 'LEGACY_ADMISSION_OWNER');
      await takeRegistrationSnapshot(policy, candidate);
      const isCurrent = () => generation === began;
      // By now the worker has sealed the update, so a failure has to pass through the catch below,
      // which asks it to undo that.
      ensure(isCurrent(), 'LEGACY_ACTIVATION_INVALID');
      const reload = () => {
        // Has to come before the reload, as recover() may still be called while the page is
        // unloading.
        isReloading = true;
        location.reload();
      };
      return new ActivationLease({
        policy,
        gate,
        seal,
        candidate,
        targetURL,
        isCurrent,
        reload,
        releaseLock: lock.abort,
      });
    } catch (error) {
      // Whoever recovers the admission asks once more.
      await requestActivationWorker(root, { type: 'resume-owned' }).catch(() => {});
      // Given back only after the worker has answered or failed, so that no other update starts in
      // between. The caller gets the original error.
      lock.abort();
      throw error;
    }
  }

  return {
    /** Has the worker confirm that it is of the page's build, and that no update is under way. */
    async admit(): Promise<void> {
      assertOpen();
      if (isAdmitted) return;
      // The browser picks the registration with the longest scope that covers the page, so another
      // one with a narrower scope would show up here.
      ensure((await container.getRegistration(location.href))?.scope === own.scopeURL, 'LEGACY_ADMISSION_IDENTITY');
      const { registration, worker } = await findActiveWorker(own);
      // Used before and after the request, as the worker may change in between. A page without a
      // controller is accepted, but one under another worker isn't.
      const assertController = () => {
        const isActive = registration.active === worker && worker.state === 'activated';
        ensure(isActive && (!container.controller || container.controller === worker), 'LEGACY_ADMISSION_CONTROLLER');
      };
      assertController();
      const { admittedClientId, identity } = await requestActivationWorker(worker, {
        type: 'admit',
        pageURL: location.href,
      });
      assertController();
      ensure(typeof admittedClientId === 'string' && isSameIdentity(identity, own), 'LEGACY_ADMISSION_IDENTITY');
      assertOpen();
      isAdmitted = true;
      expectedControllers.add(worker);
    },

    ready(record: ReadyRecord): void {
      assertOpen();
      const ids = record.writers.map(({ id }) => id);
      // The required ids are unique, so equal length with every id present leaves no room for
      // extras or duplicates. With a and b required, "a, a" lacks b and "a, b, b" is too long.
      const hasAllWriters =
        ids.length === requiredWriterIds.length && requiredWriterIds.every((id) => ids.includes(id));
      ensure(isAdmitted && !readyRecord && hasAllWriters, 'LEGACY_ADMISSION_WRITER_RECEIPTS');
      // The list is copied, so later changes to the caller's array don't reach a pause.
      readyRecord = { ...record, writers: [...record.writers] };
    },

    /** Makes sure that a new worker will wait until it is asked. */
    async acceptInstallation(worker: ServiceWorker): Promise<void> {
      assertOpen();
      const registration = (await container.getRegistrations()).find((known) => holdsWorker(known, worker));
      const identity = registration && (await identify(worker, registration.scope))?.identity;
      ensure(registration && identity && isTrusted(policy, identity), 'LEGACY_ADMISSION_IDENTITY');
      // Only the page's own build, or the candidate it is paused for, may already be active once
      // the page has been admitted. Before admission this isn't judged.
      const isExpected = isSameIdentity(own, identity) || isSameIdentity(responder.candidate, identity);
      ensure(worker.state !== 'activated' || !isAdmitted || isExpected, 'LEGACY_INSTALLATION_ESCAPED_BARRIER');
      const { installation } = await requestActivationWorker(worker, { type: 'accept-installation' });
      ensure(
        isPlainObject(installation) &&
          installation.protocol === LEGACY_ACTIVATION_PROTOCOL &&
          isSameIdentity(installation.identity, identity) &&
          isFilledText(installation.ownerClientId) &&
          holdsWorker(registration, worker),
        'LEGACY_INSTALLATION_BARRIER_NOT_OWNED',
      );
      assertOpen();
    },

    /** Has the worker stop every page. It fails when one of them can't stop now. */
    async prepare({
      candidate,
      targetURL,
    }: {
      candidate: WorkerIdentity;
      targetURL: string;
    }): Promise<ActivationLease> {
      getReady();
      // Refuses a second preparation while one is running, and any while this page is itself
      // paused for an update.
      ensure(!isPreparing && !responder.candidate, 'LEGACY_ADMISSION_NOT_READY');
      isPreparing = true;
      return takeLease(candidate, targetURL).finally(() => (isPreparing = false));
    },

    isExpectedController(): boolean {
      const { controller } = container;
      return (
        !life.signal.aborted &&
        controller !== null &&
        expectedControllers.has(controller) &&
        ['activating', 'activated'].includes(controller.state)
      );
    },

    async recover(): Promise<void> {
      ensure(!isReloading, 'LEGACY_NAVIGATION_ALREADY_STARTED');
      // Voids leases first, so they stay void even if the worker can't be reached below.
      generation++;
      try {
        const root = (await findRegistration(own.scopeURL))?.active;
        ensure(root, 'LEGACY_ADMISSION_ROOT_REQUIRED');
        // Gives up what this page owns before asking for the general recovery. The lock is
        // returned in either case.
        await requestActivationWorker(root, { type: 'resume-owned' });
        await requestActivationWorker(root, { type: 'recover' });
      } finally {
        releaseLock();
      }
    },

    close(): void {
      generation++;
      // Also removes the responder's listener and ends its watch over a pause.
      life.abort();
      gate.close();
      releaseLock();
    },
  };
}
