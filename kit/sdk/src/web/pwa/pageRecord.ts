/*
 * Keeps one PWA record for a Window, which its applications share as long as they have the same
 * host and equal configurations. acquirePwaPage checks the configuration and creates the record or
 * returns the existing one. Initializers then take a reservation, and the first to call admit
 * starts the admission for all of them. releasePwaPage closes the record once the host is empty,
 * and removes it only after the cleanup has succeeded.
 */
import { createDeferred } from '@pelora/framework';

import type { ApplicationHost } from '../../host/ApplicationHost';
import type { PwaConfiguration } from '../../page/pagePieces';
import { isFilledText, isPlainObject } from '../checks';
import { createPwaCoordinator } from './createPwaCoordinator';
import { assertPwaConfigurationData, createPagePolicy, requirePwaUrl, type PwaPolicy } from './policy';

export interface InitializationReservation {
  admit(): Promise<void>;
  release(reason?: unknown): void;
}

/** What all applications of a window share of its worker. */
export interface PwaPageRecord {
  readonly coordinator: ReturnType<typeof createPwaCoordinator>;
  readonly applicationBaseURL: string;
  readonly worker: { scopeURL: string; scriptURL: string; type?: WorkerType };
  readonly admitted: Promise<void>;
  reserveInitialization(): InitializationReservation;
}

type Entry = { host: ApplicationHost; fingerprint: string } & ReturnType<typeof createRecord>;

const entries = new WeakMap<Window, Entry>();

const createPageError = (reason: string) => new Error(`Application SDK PWA page: ${reason}`);

function assertValid(configuration: PwaConfiguration): void {
  // Comes before any property is read below, so that no getter can give one value to the check and
  // another to its later use.
  assertPwaConfigurationData(configuration);
  const given: unknown = configuration;
  const {
    worker,
    intervalCheckUpdates,
    trustedApplications = [],
    notificationOnlyScriptURLs = [],
  } = isPlainObject(given) ? given : {};
  const isValid =
    isPlainObject(worker) &&
    isFilledText(worker.scriptURL) &&
    [undefined, 'classic', 'module'].some((type) => type === worker.type) &&
    Number.isFinite(intervalCheckUpdates) &&
    Number(intervalCheckUpdates) > 0 &&
    Array.isArray(trustedApplications) &&
    trustedApplications.every(isPlainObject) &&
    Array.isArray(notificationOnlyScriptURLs);
  if (!isValid) throw new TypeError('PWA configuration is invalid');
}

function createRecord(
  policy: PwaPolicy,
  host: ApplicationHost,
  applicationBaseURL: string,
  type: WorkerType | undefined,
) {
  const coordinator = createPwaCoordinator({ policy, host });
  const admitted = createDeferred();
  const reservations = new Set<symbol>();
  let admission: 'pending' | 'started' | 'admitted' | 'rejected' = 'pending';
  let isClosed = false;

  const failAdmission = (reason: unknown) => {
    // An admission that succeeded stays so: a later release or close doesn't turn it into a
    // rejection.
    if (admission === 'admitted') return;
    admission = 'rejected';
    admitted.reject(reason);
  };

  async function admitPage(): Promise<void> {
    admission = 'started';
    await coordinator.admit();
    // The last release or a close may have rejected the admission during the await, and then the
    // coordinator must not be made ready.
    if (admission !== 'started') return;
    coordinator.ready();
    admission = 'admitted';
    admitted.resolve();
  }

  function reserveInitialization(): InitializationReservation {
    if (isClosed || admission === 'rejected') throw createPageError('initialization is closed or rejected');
    // A symbol of its own for each reservation makes a second release do nothing.
    const own = Symbol('initialization');
    const released = createDeferred();
    reservations.add(own);
    return Object.freeze({
      admit() {
        // After a release this promise is already rejected with the reason given there.
        if (!reservations.has(own)) return released.promise;
        // Only the first caller starts the admission; later ones find it under way and just wait.
        if (admission === 'pending') admitPage().catch(failAdmission);
        // A release ends the wait of its own initializer only. With A and B reserved, releasing A
        // rejects A while B waits on; releasing B as well empties the set and fails the admission.
        return Promise.race([admitted.promise, released.promise]);
      },
      release(reason: unknown = createPageError('initializer released before admission')) {
        if (!reservations.delete(own)) return;
        released.reject(reason);
        if (reservations.size === 0) failAdmission(reason);
      },
    });
  }

  const { scopeURL, scriptURL } = policy.identity;
  const record: PwaPageRecord = Object.freeze({
    coordinator,
    applicationBaseURL,
    worker: { scopeURL, scriptURL, ...(type && { type }) },
    admitted: admitted.promise,
    reserveInitialization,
  });
  return {
    record,
    isClosed: () => isClosed,
    close() {
      isClosed = true;
      // Those who still wait for admission are turned away at once, before the slower closing of
      // the coordinator.
      failAdmission(createPageError('closed before admission'));
      return coordinator.close();
    },
  };
}

export function findPwaPage(page: Window): PwaPageRecord | undefined {
  const entry = entries.get(page);
  // A closed entry stays in the map until its cleanup is done. Refusing it here prevents a second
  // record beside one that is still closing.
  if (entry?.isClosed()) throw createPageError('closed; cleanup must finish before acquisition');
  return entry?.record;
}

export function acquirePwaPage(page: Window, host: ApplicationHost, configuration: PwaConfiguration): PwaPageRecord {
  if (page !== window) throw createPageError('physical page must be the current Window');
  // Called for its error alone: a closed record stops the acquisition here.
  findPwaPage(page);
  const existing = entries.get(page);
  if (host.state.size === 0 || (existing && existing.host !== host))
    throw createPageError('physical application host reservation required');

  assertValid(configuration);
  const policy = createPagePolicy(configuration);
  const applicationBaseURL = requirePwaUrl(configuration.applicationBaseURL, policy.identity.scopeURL, true);
  // Both lists are sorted and a missing worker type counts as 'classic', so configurations that
  // differ only in these ways fit together. The identity holds the build, so two builds don't
  // share a record.
  const fingerprint = JSON.stringify([
    policy.identity,
    applicationBaseURL,
    configuration.worker.type ?? 'classic',
    configuration.intervalCheckUpdates,
    policy.applications.map((provider) => JSON.stringify(provider)).toSorted(),
    policy.notificationOnlyScriptURLs.toSorted(),
  ]);
  if (existing && existing.fingerprint !== fingerprint) throw createPageError('incompatible configuration');
  const entry = existing ?? {
    host,
    fingerprint,
    ...createRecord(policy, host, applicationBaseURL, configuration.worker.type),
  };
  entries.set(page, entry);
  return entry.record;
}

/** The record goes with the last application of the window. After a failure it stays closed, for another try. */
export async function releasePwaPage(page: Window, host: ApplicationHost): Promise<void> {
  const entry = entries.get(page);
  if (!entry) return;
  if (entry.host !== host) throw createPageError('physical application host mismatch');
  // Other applications still use the record; the last one to leave closes it.
  if (host.state.size > 0) return;
  await entry.close();
  // Two releases can wait for the same closing. Once the first has removed the entry, a new
  // acquisition may have put another in its place, which the second must leave alone.
  if (entries.get(page) === entry) entries.delete(page);
}
