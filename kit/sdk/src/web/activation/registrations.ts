/*
 * Finds the service workers that belong to this client and makes sure of what each one is.
 * `identify` asks a worker over the activation protocol and compares its answer with what the
 * browser reports. Single workers are checked through `findActiveWorker`, and the whole set
 * through `takeRegistrationSnapshot`. As each question takes time, both look at the registrations
 * again after the answers.
 */
import { ensure } from '../checks';
import { isTrusted, type PwaPolicy } from '../pwa/policy';
import {
  isSameIdentity,
  isWorkerIdentity,
  LEGACY_ACTIVATION_PROTOCOL,
  NOTIFICATION_ONLY,
  requestActivationWorker,
  type WorkerIdentity,
} from './protocol';

/**
 * A worker for notifications only is listed by its gate protocol and has no `buildId` here.
 */
export type RegistrationSnapshotEntry =
  WorkerIdentity | { scopeURL: string; scriptURL: string; navigationGate: typeof LEGACY_ACTIVATION_PROTOCOL };

/** Newest first. */
export const listWorkers = ({ installing, waiting, active }: ServiceWorkerRegistration) =>
  [installing, waiting, active].filter((worker) => worker !== null);

export const listNewcomers = ({ installing, waiting }: ServiceWorkerRegistration) =>
  [installing, waiting].filter((worker) => worker !== null);

export const isSettled = (registration: ServiceWorkerRegistration) =>
  registration.active?.state === 'activated' && listNewcomers(registration).length === 0;

/**
 * A worker that was replaced may still be referred to, so both its place in the registration and
 * its state are checked.
 */
export const holdsWorker = (registration: ServiceWorkerRegistration, worker: ServiceWorker) =>
  listWorkers(registration).includes(worker) && worker.state !== 'redundant';

export async function findRegistration(scopeURL: string): Promise<ServiceWorkerRegistration | undefined> {
  const registration = await navigator.serviceWorker.getRegistration(scopeURL);
  // The browser returns the registration that covers the address, which may be that of a parent
  // path: asking for `/admin/` can give the one for `/`. Only an exact scope counts.
  return registration?.scope === scopeURL ? registration : undefined;
}

/** Resolves as soon as the worker is in one of the states. */
export function waitForState(
  worker: ServiceWorker,
  states: readonly ServiceWorkerState[],
  signal?: AbortSignal,
): Promise<ServiceWorkerState> {
  // Ends both listeners once the promise settles, however it does.
  const listening = new AbortController();
  return new Promise<ServiceWorkerState>((resolve, reject) => {
    const look = () => {
      // An abort wins over a state that has been reached. Without a signal the promise stays open
      // if none of the states ever comes, so callers that can't abort should include 'redundant'.
      if (signal?.aborted) reject(signal.reason);
      else if (states.includes(worker.state)) resolve(worker.state);
    };
    worker.addEventListener('statechange', look, { signal: listening.signal });
    signal?.addEventListener('abort', look, { signal: listening.signal });
    // The state may have been reached, or the signal aborted, before the listeners were added, and
    // no event would tell of it.
    look();
  }).finally(() => listening.abort());
}

/** Nothing for a worker that speaks another protocol, or that says it is something else than the browser does. */
export async function identify(worker: ServiceWorker, scopeURL: string) {
  const { handler, identity, role, navigationGate } = await requestActivationWorker(worker, { type: 'identify' });
  if (handler !== LEGACY_ACTIVATION_PROTOCOL || !isWorkerIdentity(identity)) return undefined;
  // The scope and the script are known from the browser, so only the `buildId` is taken on the
  // worker's word.
  if (identity.scopeURL !== scopeURL || identity.scriptURL !== worker.scriptURL) return undefined;
  return { identity, isNotificationOnly: role === NOTIFICATION_ONLY && navigationGate === LEGACY_ACTIVATION_PROTOCOL };
}

export async function assertIdentity(worker: ServiceWorker, expected: WorkerIdentity): Promise<void> {
  ensure(isSameIdentity((await identify(worker, expected.scopeURL))?.identity, expected), 'LEGACY_ADMISSION_IDENTITY');
}

/** Fails unless that very build is the active worker of its scope. */
export async function findActiveWorker(identity: WorkerIdentity) {
  const registration = await findRegistration(identity.scopeURL);
  const worker = registration?.active;
  ensure(registration && worker?.scriptURL === identity.scriptURL, 'LEGACY_ADMISSION_IDENTITY');
  // The page that a new worker has served may be quicker than the news of its activation.
  await waitForState(worker, ['activated', 'redundant']);
  await assertIdentity(worker, identity);
  // Another worker may have taken over during the two waits, and a wait that ended with
  // 'redundant' is refused here too.
  ensure(registration.active === worker && worker.state === 'activated', 'LEGACY_ADMISSION_IDENTITY');
  return { registration, worker };
}

export const takeFingerprint = (registrations: readonly ServiceWorkerRegistration[]) =>
  registrations
    .map(({ scope, active, waiting, installing }) =>
      JSON.stringify([scope, active?.scriptURL, active?.state, (waiting ?? installing)?.scriptURL]),
    )
    .toSorted()
    .join();

/** Another application on the origin, at `/admin/` say, may have a worker of its own. */
async function listOwnRegistrations({ applications, notificationOnlyScriptURLs }: PwaPolicy) {
  // Any registration at an application's scope counts, even with an unknown script, so that
  // `describe` can refuse it. Elsewhere one counts only if a worker of it runs a script for
  // notifications only.
  const isOwn = (registration: ServiceWorkerRegistration) =>
    applications.some(({ scopeURL }) => scopeURL === registration.scope) ||
    listWorkers(registration).some(({ scriptURL }) => notificationOnlyScriptURLs.includes(scriptURL));
  return (await navigator.serviceWorker.getRegistrations()).filter(isOwn);
}

/** Every worker of the client, each known to heed the gate. No worker may be on its way in but the candidate. */
export async function takeRegistrationSnapshot(
  policy: PwaPolicy,
  candidate?: WorkerIdentity,
): Promise<RegistrationSnapshotEntry[]> {
  ensure(!candidate || isTrusted(policy, candidate), 'LEGACY_ADMISSION_IDENTITY');
  const registrations = await listOwnRegistrations(policy);
  const fingerprint = takeFingerprint(registrations);
  const entries = await Promise.all(registrations.map((registration) => describe(registration, policy, candidate)));
  // The workers were asked one by one while the browser could go on installing. Entries from a set
  // that has changed since would describe no single moment.
  ensure(takeFingerprint(await listOwnRegistrations(policy)) === fingerprint, 'LEGACY_ADMISSION_REGISTRATIONS_CHANGED');
  const { scopeURL, scriptURL } = policy.identity;
  // A client with nothing but a notification worker fails here: the policy's own worker has to be
  // in the list.
  ensure(
    entries.some((entry) => entry.scopeURL === scopeURL && entry.scriptURL === scriptURL),
    'LEGACY_ADMISSION_REGISTRATIONS',
  );
  return entries;
}

async function describe(
  registration: ServiceWorkerRegistration,
  policy: PwaPolicy,
  candidate?: WorkerIdentity,
): Promise<RegistrationSnapshotEntry> {
  const code = 'LEGACY_ADMISSION_REGISTRATIONS';
  const { active, scope } = registration;
  ensure(active?.state === 'activated', code);
  const found = await identify(active, scope);
  if (policy.notificationOnlyScriptURLs.includes(active.scriptURL)) {
    // A notification worker may have no successor on its way, not even the candidate.
    ensure(isSettled(registration), code);
    ensure(found?.isNotificationOnly, 'LEGACY_ADMISSION_NOTIFICATION_GATE_REQUIRED');
    return { scopeURL: scope, scriptURL: active.scriptURL, navigationGate: LEGACY_ACTIVATION_PROTOCOL };
  }
  ensure(found && isTrusted(policy, found.identity), code);
  for (const newcomer of listNewcomers(registration)) {
    // Without a candidate, any newcomer makes the snapshot fail.
    ensure(candidate && isSameIdentity((await identify(newcomer, scope))?.identity, candidate), code);
  }
  // The answers took time, so the worker that was identified must still be the active one.
  ensure(registration.active === active && active.state === 'activated', code);
  return found.identity;
}
