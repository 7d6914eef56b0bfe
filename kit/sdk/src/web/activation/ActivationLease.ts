/*
 * Leads one page through the change to a new worker, once the worker has handed out a seal for it.
 * The lease moves forward step by step, and each method first checks that its step is due, that
 * the admission is still current and that nobody has asked to resume. Activation may be left out,
 * but navigateOnce() needs a finished commit(). resume() is the way back, open until the reload
 * begins.
 */
import { ensure, isPlainObject } from '../checks';
import type { PwaPolicy } from '../pwa/policy';
import type { NavigationGate } from './createNavigationGate';
import type { Guard } from './gateDecisions';
import { isSameIdentity, requestActivationWorker, type NavigationSeal, type WorkerIdentity } from './protocol';
import {
  assertIdentity,
  findActiveWorker,
  findRegistration,
  takeRegistrationSnapshot,
  waitForState,
} from './registrations';

interface LeaseTerms {
  policy: PwaPolicy;
  gate: NavigationGate;
  seal: NavigationSeal;
  candidate: WorkerIdentity;
  targetURL: string;
  /** False once the admission has been closed or recovered. */
  isCurrent(): boolean;
  releaseLock(): void;
  reload(): void;
}

/** The newest worker of the scope, if it is that build. */
export async function findCandidateWorker(candidate: WorkerIdentity): Promise<ServiceWorker> {
  const registration = await findRegistration(candidate.scopeURL);
  // Asked again after the identity check, because the registration may have moved on to another
  // worker during the wait.
  const choose = () => {
    const worker = registration?.waiting ?? registration?.installing ?? registration?.active;
    // A worker that is activating or redundant counts as none, and the check of the script URL
    // then fails.
    return worker && ['installing', 'installed', 'activated'].includes(worker.state) ? worker : undefined;
  };
  const worker = choose();
  ensure(worker?.scriptURL === candidate.scriptURL, 'LEGACY_ADMISSION_CANDIDATE_NOT_WAITING');
  await assertIdentity(worker, candidate);
  ensure(choose() === worker, 'LEGACY_ADMISSION_IDENTITY');
  return worker;
}

/** The right to take all pages, which stand still meanwhile, to the candidate: activate, commit, reload. Or else resume. */
export class ActivationLease {
  #step: 'prepared' | 'activated' | 'committed' | 'navigating' | 'navigated' = 'prepared';
  /**
   * Set as soon as resume() is called and never cleared, so the lease can't go forward again even
   * if resuming fails.
   */
  #isResumeRequested = false;
  #isResumed = false;

  constructor(private readonly terms: LeaseTerms) {}

  async activate(): Promise<void> {
    const { seal, candidate } = this.terms;
    this.#assertValid('prepared');
    const worker = await findCandidateWorker(candidate);
    // The search above takes time, in which the lease may have been voided or resumed.
    this.#assertValid('prepared');
    try {
      await requestActivationWorker(worker, { type: 'activate', seal });
      this.#step = 'activated';
    } catch (error) {
      // A worker that was only slow takes over all the same, and has to be there to hear "resume".
      const { outcome } = await requestActivationWorker(worker, { type: 'activation-outcome', seal }, Infinity).catch(
        () => ({ outcome: undefined }),
      );
      if (isPlainObject(outcome) && outcome.granted === true && isSameIdentity(outcome.identity, candidate)) {
        ensure((await waitForState(worker, ['activated', 'redundant'])) === 'activated', 'LEGACY_ACTIVATION_REDUNDANT');
        this.#step = 'activated';
      }
      // The first error is passed on even if the worker did take over. The step is then
      // "activated", so commit() is still open to the caller.
      throw error;
    }
  }

  async commit(guard: Guard): Promise<void> {
    const { policy, gate, seal, candidate, targetURL } = this.terms;
    this.#assertValid('prepared', 'activated');
    const { registration, worker } = await findActiveWorker(candidate);
    const registrations = await takeRegistrationSnapshot(policy, candidate);
    const { navigation } = await requestActivationWorker(worker, { type: 'commit', seal, registrations });
    ensure(isPlainObject(navigation) && isSameIdentity(navigation.identity, candidate), 'LEGACY_ADMISSION_IDENTITY');
    await takeRegistrationSnapshot(policy, candidate);
    await gate.start();
    // The callback has no await in it, so the lease, the guard, the active worker and the address
    // are all judged at one moment.
    await gate.authorizeNavigation(seal, candidate, () => {
      this.#assertValid('prepared', 'activated');
      const result = guard();
      ensure(
        registration.active === worker && worker.state === 'activated' && location.href === targetURL,
        'LEGACY_ADMISSION_IDENTITY',
      );
      return result;
    });
    // Reached only once the authorization is through. After a failure the old step stands, and
    // commit() may be called again.
    this.#step = 'committed';
  }

  async navigateOnce(): Promise<void> {
    const { policy, candidate, targetURL, reload } = this.terms;
    this.#assertValid('committed');
    // Taken before the first await, so a second call fails at once. If a check below fails, the
    // step stays here and only resume() is left.
    this.#step = 'navigating';
    await findActiveWorker(candidate);
    await takeRegistrationSnapshot(policy, candidate);
    this.#assertValid('navigating');
    ensure(location.href === targetURL, 'LEGACY_ADMISSION_IDENTITY');
    // From here on resume() refuses, since the page is about to go.
    this.#step = 'navigated';
    reload();
  }

  async resume(): Promise<void> {
    const { seal, candidate, releaseLock } = this.terms;
    ensure(this.#step !== 'navigated', 'LEGACY_NAVIGATION_ALREADY_STARTED');
    this.#isResumeRequested = true;
    if (this.#isResumed) return;
    const worker = (await findRegistration(candidate.scopeURL))?.active;
    ensure(worker, 'LEGACY_ADMISSION_IDENTITY');
    await requestActivationWorker(worker, { type: 'resume', seal });
    // The lock goes only after the worker has answered. If the request fails, the lock is kept and
    // resume() can be called again.
    releaseLock();
    this.#isResumed = true;
  }

  #assertValid(...steps: string[]): void {
    ensure(
      this.terms.isCurrent() && !this.#isResumeRequested && steps.includes(this.#step),
      'LEGACY_ACTIVATION_INVALID',
    );
  }
}
