/*
 * Runs one registration, update, activation or reload of a service worker and keeps checking that
 * page, registration and worker are the ones it was asked for. `run` admits the request, obtains a
 * lease if the operation ends in a reload, and lends the body a handle. It then demands a
 * committed navigation or accepts the workers that the body left out. A failure closes the handle
 * and starts the recovery. The navigation itself waits until `run` has succeeded and goes through
 * `navigateOnce`.
 */
import { throwErrors } from '@pelora/async';

import { collectErrors, PendingWork } from '../../storage/PendingWork';
import type { ActivationLease } from '../activation/ActivationLease';
import type { ActivationAdmission } from '../activation/createLegacyActivationAdmission';
import { createNavigationGate } from '../activation/createNavigationGate';
import type { Guard } from '../activation/gateDecisions';
import {
  findRegistration,
  holdsWorker,
  identify,
  listNewcomers,
  listWorkers,
  waitForState,
} from '../activation/registrations';
import { collectFailures } from '../checks';
import { isTrusted, type PwaPolicy } from './policy';

export interface OperationRequest {
  /** The last two end in a reload. */
  kind: 'register' | 'update' | 'activate' | 'reload';
  scopeURL: string;
  scriptURL: string;
  targetURL: string;
  signal: AbortSignal;
  /**
   * Left out for `register`. The other kinds need the very object that the browser still returns
   * for the scope, since the two are compared by identity.
   */
  registration?: ServiceWorkerRegistration;
  /**
   * Required by the kinds that end in a reload, refused for `register`.
   */
  target?: ServiceWorker;
}

export interface PwaAuthorizationHandle {
  assertCurrent(): void;
  acceptInstallation(worker: ServiceWorker): Promise<void>;
  activate(): Promise<void>;
  commitNavigation(guard: Guard): Promise<void>;
  /** For after the run. */
  navigateOnce(): Promise<void>;
}

export type OperationBody = (handle: PwaAuthorizationHandle) => unknown;

interface Surroundings {
  policy: PwaPolicy;
  admission: ActivationAdmission;
  isAdmitted: boolean;
  isReady: boolean;
  /** False once its owner, or the coordinator, has given it up. */
  isWanted(): boolean;
}

export function demand(condition: unknown, reason: string): asserts condition {
  if (!condition) throw new Error(`Application SDK PWA coordinator: ${reason}`);
}

/** One thing that is done to the page's worker. After every wait it makes sure that page and worker are still the same. */
export class PwaOperation {
  readonly endsInReload: boolean;
  /**
   * True only while the body's synchronous part runs, up to its first wait.
   */
  isEnteringBody = false;
  isReleased = false;
  hasNavigated = false;

  /**
   * While this is true the handle's tracked calls are accepted. It closes when the body has
   * settled or the run has failed.
   */
  #isOpen = true;
  #isCanceled = false;
  #hasReturned = false;
  #commit: 'requested' | 'done' | undefined;
  #activation: 'requested' | 'admitted' | undefined;
  #preparing: Promise<ActivationLease> | undefined;
  #lease: ActivationLease | undefined;
  #navigating: Promise<void> | undefined;
  #recovering: Promise<void> | undefined;
  readonly #accepted = new Set<ServiceWorker>();
  readonly #work = new PendingWork();
  readonly #failures = new Set<unknown>();

  constructor(
    private readonly request: OperationRequest,
    private readonly surroundings: Surroundings,
  ) {
    this.endsInReload = request.kind === 'activate' || request.kind === 'reload';
  }

  async run(body: OperationBody): Promise<void> {
    try {
      await this.#admit();
      if (this.endsInReload) await this.#prepare();
      await this.#execute(body);
      // A body that returns without committing its navigation has failed, even if it threw
      // nothing.
      if (this.endsInReload) demand(this.#commit === 'done', 'navigation was not committed');
      else await this.#handOver();
      this.#assertCurrent();
      // Comes last because `navigateOnce` takes it as proof that all checks of the run have
      // passed.
      this.#hasReturned = true;
    } catch (error) {
      // A failure during admission or preparation doesn't reach the closing in `#execute`, so the
      // handle is closed here as well.
      this.#isOpen = false;
      throwErrors([error, ...(await collectErrors([() => this.recover()]))], 'PWA operation and recovery failed');
    } finally {
      // Registering and updating end with the run. The other kinds stay unreleased, as their
      // navigation is still to come, until a recovery releases them.
      if (!this.endsInReload) this.isReleased = true;
    }
  }

  /** Gives the operation up, and has the worker let all pages go on. */
  recover(): Promise<void> {
    // Set before any wait, so that steps still under way fail at their next check. Callers that
    // come during a recovery share it, and a later call can start another after a failure.
    this.#isCanceled = true;
    this.#recovering ??= this.#recover().finally(() => (this.#recovering = undefined));
    return this.#recovering;
  }

  async #admit(): Promise<void> {
    const { kind, scopeURL, registration, target } = this.request;
    this.#assertCurrent();
    if (kind !== 'register') {
      demand(this.surroundings.isAdmitted, 'document not admitted');
      await this.#requireRegistration();
      return;
    }
    // A registration is for a page that has no worker yet, so here admission and an existing
    // registration are grounds for refusal, whereas the other kinds require both.
    demand(!this.surroundings.isAdmitted, 'register after admission');
    const gate = createNavigationGate();
    try {
      await gate.start();
      demand(!(await gate.readBlocked()), 'navigation sealed');
    } finally {
      gate.close();
    }
    demand(!(await findRegistration(scopeURL)) && !registration && !target, 'initial registration already exists');
    this.#assertCurrent();
  }

  async #prepare(): Promise<void> {
    const { admission, policy, isReady } = this.surroundings;
    const { target, scopeURL, targetURL } = this.request;
    demand(isReady && target, 'writer preparation required');
    const candidate = (await identify(target, scopeURL))?.identity;
    // Identifying the candidate takes time, so the registration is looked up again before the
    // answer is relied on.
    await this.#requireRegistration();
    this.#assertCurrent();
    demand(candidate && isTrusted(policy, candidate), 'candidate identity mismatch');
    // The promise is kept before it is awaited, so that a recovery that starts meanwhile can wait
    // for the lease and give it back.
    this.#preparing = admission.prepare({ candidate, targetURL });
    this.#lease = await this.#preparing;
    this.#assertCurrent();
  }

  async #execute(body: OperationBody): Promise<void> {
    const handle: PwaAuthorizationHandle = {
      assertCurrent: () => this.#assertCurrent(),
      acceptInstallation: (worker) => this.#track(() => this.#accept(worker)),
      activate: () => this.#track(() => this.#activate()),
      commitNavigation: (guard) => this.#track(() => this.#commitNavigation(guard)),
      navigateOnce: () => this.#navigateOnce(),
    };
    this.isEnteringBody = true;
    const execution = this.#track(async () => body(handle));
    this.isEnteringBody = false;
    // `#track` has already noted the body's error in `#failures`, from where it is thrown below.
    await execution.catch(() => {});
    // Closing before draining refuses new calls while those already begun are waited for,
    // including ones whose promise the body dropped.
    this.#isOpen = false;
    await this.#work.drain();
    // A failed handle call fails the run even if the body caught the error. If the body lets the
    // same error through, it is noted twice but the set holds it once.
    throwErrors([...this.#failures], 'PWA execution failed');
  }

  async #track(call: () => Promise<unknown>): Promise<void> {
    demand(this.#isOpen, 'execution expired');
    const noted = call().catch((error: unknown) => {
      this.#failures.add(error);
      throw error;
    });
    await this.#work.add(noted);
  }

  async #handOver(): Promise<void> {
    const registration = await this.#requireRegistration();
    const workers = this.request.kind === 'register' ? listWorkers(registration) : listNewcomers(registration);
    // A worker that the body has already handed over isn't accepted a second time. The rest go
    // straight to `#accept`, because `#track` refuses calls by now.
    const unseen = workers.filter((worker) => !this.#accepted.has(worker));
    throwErrors(await collectFailures(unseen.map((worker) => this.#accept(worker))), 'PWA installation handoff failed');
  }

  async #accept(worker: ServiceWorker): Promise<void> {
    const registration = await this.#requireRegistration();
    demand(holdsWorker(registration, worker), 'unobserved installation');
    await this.surroundings.admission.acceptInstallation(worker);
    // Registration and worker may have been exchanged during the admission's wait, so both are
    // compared again before the worker counts as accepted.
    demand(
      (await this.#requireRegistration()) === registration && holdsWorker(registration, worker),
      'installation replaced',
    );
    this.#accepted.add(worker);
  }

  async #activate(): Promise<void> {
    this.#assertCurrent();
    demand(this.#lease && !this.#activation, 'activation unavailable');
    // Set before the wait, which refuses a second activation even when the first one fails. Only
    // `admitted` makes a recovery wait for the target's final state.
    this.#activation = 'requested';
    await this.#lease.activate();
    this.#activation = 'admitted';
  }

  async #commitNavigation(guard: Guard): Promise<void> {
    const { registration, target } = this.request;
    this.#assertCurrent();
    demand(this.#lease && !this.#commit, 'navigation commit unavailable');
    this.#commit = 'requested';
    // A body that changes to a waiting worker calls `activate` itself. For a target that is active
    // already, as in a plain reload, the lease's activation is caught up on here, provided the
    // worker has reached `activated`.
    if (!this.#activation) {
      demand(registration?.active === target && target?.state === 'activated', 'target is not active');
      await this.#activate();
    }
    await this.#lease.commit(() => {
      this.#assertCurrent();
      const result = guard();
      // A guard that returns a promise is refused two lines on. Its own rejection is caught here
      // so that it doesn't turn up as unhandled.
      Promise.resolve(result).catch(() => {});
      // The guard is the caller's code and may itself have changed the page or canceled the
      // operation.
      this.#assertCurrent();
      demand(result === undefined, 'synchronous void navigation guard required');
    });
    this.#commit = 'done';
  }

  async #navigateOnce(): Promise<void> {
    const lease = this.#lease;
    // `#navigating` is never cleared, so there is one attempt per operation, whether it succeeds
    // or fails.
    demand(lease && this.#hasReturned && !this.#navigating && !this.isReleased, 'navigation unavailable');
    const navigate = async () => {
      await this.#requireRegistration();
      this.#assertCurrent();
      await lease.navigateOnce();
      this.hasNavigated = true;
    };
    this.#navigating = navigate();
    try {
      await this.#navigating;
    } catch (error) {
      throwErrors([error, ...(await collectErrors([() => this.recover()]))], 'PWA navigation and recovery failed');
    }
  }

  async #recover(): Promise<void> {
    // After a release there is nothing left to undo, and after a navigation the undoing would come
    // too late.
    if (this.isReleased || this.hasNavigated) return;
    if (this.#preparing) {
      // A preparation that failed leaves no lease, and the undoing below then goes through the
      // admission instead.
      const lease = await this.#preparing.catch(() => undefined);
      await Promise.allSettled([this.#work.drain(), this.#navigating]);
      // Only the worker that ends up active can let the pages go on.
      const { target } = this.request;
      if (target && this.#activation === 'admitted') await waitForState(target, ['activated', 'redundant']);
      // The navigation that was waited for above may have succeeded in the meantime.
      if (this.hasNavigated) return;
      const undo = () => (lease ? lease.resume() : this.surroundings.admission.recover());
      // The undoing is tried twice. If both attempts fail, `isReleased` stays false, so that a
      // later `recover` tries again.
      await undo().catch((first: unknown) =>
        undo().catch((second: unknown) => throwErrors([first, second], 'PWA recovery failed')),
      );
    }
    this.isReleased = true;
  }

  async #requireRegistration(): Promise<ServiceWorkerRegistration> {
    const { kind, scopeURL, registration } = this.request;
    const found = await findRegistration(scopeURL);
    // Only `register` takes whatever registration it finds, since its request names none. The
    // scope and every worker's script must match in each case.
    demand(
      found && (kind === 'register' || found === registration) && this.#isOwn(found),
      'native registration mismatch',
    );
    return found;
  }

  #isOwn(registration: ServiceWorkerRegistration): boolean {
    const { scopeURL, scriptURL } = this.request;
    return (
      registration.scope === scopeURL && listWorkers(registration).every((worker) => worker.scriptURL === scriptURL)
    );
  }

  #assertCurrent(): void {
    const { signal, targetURL, registration, target } = this.request;
    demand(
      this.surroundings.isWanted() && !this.#isCanceled && !this.isReleased && !signal.aborted,
      'operation canceled',
    );
    // The whole address is compared, so even a changed query or hash ends the operation.
    demand(location.href === targetURL, 'document identity changed');
    if (!registration) return;
    demand(this.#isOwn(registration), 'registration identity changed');
    demand(!target || holdsWorker(registration, target), 'target replaced');
  }
}
