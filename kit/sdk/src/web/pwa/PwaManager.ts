/*
 * Drives installation and updates of the app from the events of a backend, with a state machine
 * whose value is stored after each change. An install prompt or an update candidate starts a piece
 * of work that asks the user and then lets the backend act. Stores form one chain, and each step
 * of a work waits until that chain is finished. A pause cancels works that aren't detached, and
 * its end resumes the checks and any update still held in the descriptor. Stopping is final.
 */
import { StoreService } from '@pelora/framework';

import { collectErrors } from '../../application/facade/collectErrors';
import type { PwaPauseHandle } from '../../application/facade/variantModules';
import type { PwaState } from '../../preferences/pwaState';
import type { InstallPrompt, PwaBackend, PwaConfirmation } from './contracts';
import { createCancellation, type PwaCancellation } from './createCancellation';
import { PwaMachine, type Pwa, type PwaEvent, type PwaStatus } from './PwaModel';
import { PwaPauseCycle } from './PwaPauseCycle';

export interface PwaManagerOptions {
  /** In ms. */
  intervalCheckUpdates: number;
  /** Resolves when the state is stored. */
  onStateChange(value: PwaState): unknown;
  coreApi: { backend: PwaBackend; confirmInstall: PwaConfirmation; confirmUpdate: PwaConfirmation };
}

export type PwaManagerContext = { instance: Pwa; dependencies: PwaManagerOptions };

/**
 * One run through an installation or an update. Its cancellation ends this run alone, while the
 * manager's own ends both kinds.
 */
interface Work {
  cancellation: PwaCancellation;
  confirmation: PwaConfirmation;
  task?: Promise<void>;
  /** From the moment that it asks for the reload, the pause that comes is its own. */
  isDetached?: boolean;
  /**
   * Tells an installation that this work brought about from one that the user began elsewhere.
   */
  hasPrompted?: boolean;
}

/**
 * An update under way. `confirmed` spares the user a second question, and `failed` marks one that
 * is kept for another try after a pause.
 */
type PwaUpdateDescriptor = { candidateId: string; confirmed?: boolean; failed?: boolean };

/** Asks the user about installation and updates. Nothing is shown or done before the state that leads to it is stored. */
export class PwaManager extends StoreService<PwaManagerContext> {
  /** Outlives the model. */
  readonly last: PwaStatus = { value: this.instance.value, phase: 'active', error: undefined };

  readonly #api = this.dependencies.coreApi;
  readonly #life = createCancellation();
  /**
   * The same prompt isn't offered twice, even if the backend reports it again.
   */
  readonly #seenPrompts = new WeakSet<InstallPrompt>();
  #unsubscribe: (() => void) | undefined;
  /**
   * The end of the chain of stores. Whoever awaits it waits for all stores begun so far.
   */
  #persistence: Promise<void> = Promise.resolve();
  #timer: ReturnType<typeof setTimeout> | undefined;
  /**
   * Covers the time when the timer has fired and the check hasn't ended, so that no second timer
   * starts.
   */
  #isChecking = false;
  #installWork: Work | undefined;
  #updateWork: Work | undefined;
  #descriptor: PwaUpdateDescriptor | undefined;
  /**
   * A candidate that came while another was being handled. It takes over only if a confirmed one
   * fails.
   */
  #pendingCandidateId: string | undefined;
  #cycle: PwaPauseCycle | undefined;

  start(): void {
    this.#persist().catch(this.#report);
    try {
      this.#unsubscribe = this.#api.backend.subscribe({
        onInstallPrompt: (prompt) => this.#handleInstallPrompt(prompt),
        onInstalled: () => this.#handleInstalled(),
        onUpdateAvailable: (candidateId) => this.#handleCandidate(candidateId),
        onError: this.#report,
      });
      this.#schedule();
    } catch (error) {
      // Reported before the stop, since #report does nothing afterwards.
      this.#report(error);
      this.stop();
    }
  }

  skipUpdate(): void {
    if (!this.#isActive()) throw new Error('PwaManager is paused or stopped');
    const { value } = this.last;
    if (value !== 'INSTALLED' && !(value === 'SKIPPING_UPDATE_PROMPT' && this.#descriptor)) return;
    // Removed before the cancellation, so that the ending work finds no descriptor to start again
    // with.
    this.#setDescriptor(undefined);
    this.#updateWork?.cancellation.cancel();
    this.#send('skipUpdate');
    this.#hide(this.#api.confirmUpdate);
  }

  pause(): PwaPauseHandle {
    if (this.#life.cancelled) throw new Error('PwaManager is stopped');
    // Pauses that overlap share one cycle, and each caller gets a hold of its own.
    this.#cycle ??= this.#beginPause();
    return this.#cycle.hold();
  }

  stop(): void {
    if (this.#life.cancelled) return;
    this.#life.cancel();
    this.#cycle = undefined;
    this.#setDescriptor(undefined);
    this.#clearTimer();
    this.#update({ phase: 'stopped' });
    const { confirmInstall, confirmUpdate } = this.#api;
    // Hidden directly, because #hide does nothing once the phase isn't active.
    const errors = collectErrors([
      () => this.#unsubscribe?.(),
      () => confirmInstall.hide(),
      () => confirmUpdate.hide(),
    ]);
    // Written through #update, since #report is silent after the cancellation.
    if (errors.length > 0) this.#update({ error: new AggregateError(errors, 'PwaManager cleanup failed') });
  }

  override dispose(): void {
    this.stop();
  }

  #beginPause(): PwaPauseCycle {
    this.#update({ phase: 'paused' });
    this.#clearTimer();
    // A detached work is neither cancelled nor waited for: the pause may come from the very call
    // that its task is waiting on.
    const works = [this.#installWork, this.#updateWork]
      .filter((work) => work !== undefined)
      .filter((work) => !work.isDetached);
    for (const work of works) work.cancellation.cancel();
    const hides = works.map(({ confirmation }) => ({
      run: () => confirmation.hide(),
      retry: () => confirmation.hide(),
    }));
    const store = {
      // The chain is read only after the tasks have settled, because they may still have added a
      // store to it.
      run: () => Promise.allSettled(works.map(async ({ task }) => task)).then(() => this.#persistence),
      retry: () => this.#persist(),
    };
    const cycle: PwaPauseCycle = new PwaPauseCycle([...hides, store], {
      // False once stop has let the cycle go, or another has taken its place.
      isCurrent: () => this.#cycle === cycle,
      report: this.#report,
      // The phase changes first, since both calls after it do nothing while the manager isn't
      // active.
      end: () => {
        this.#cycle = undefined;
        this.#update({ phase: 'active' });
        this.#schedule();
        this.#startUpdate();
      },
    });
    return cycle;
  }

  #handleInstallPrompt(prompt: InstallPrompt): void {
    // The choice may fail when no work awaits it any more, and would then count as an unhandled
    // rejection.
    prompt.userChoice.catch(() => {});
    if (
      !this.#isActive() ||
      this.#installWork ||
      this.#seenPrompts.has(prompt) ||
      this.last.value === 'SKIPPING_OFFER_INSTALL'
    )
      return;
    this.#seenPrompts.add(prompt);
    const work: Work = { cancellation: createCancellation(), confirmation: this.#api.confirmInstall };
    this.#installWork = work;
    work.task = this.#install(prompt, work)
      .catch((error: unknown) => void this.#handleFailure(error, work, 'skipInstall'))
      .finally(() => {
        this.#installWork = undefined;
        this.#hide(work.confirmation);
      });
  }

  async #install(prompt: InstallPrompt, work: Work): Promise<void> {
    // The new state must be stored before the question appears. If that store fails, the question
    // isn't shown.
    await this.#wait(this.#transition('offerInstall'), work);
    await this.#afterPersistence(work, () => work.confirmation.show());
    await this.#afterPersistence(work, () => {
      work.hasPrompted = true;
      return prompt.prompt();
    });
    await this.#wait(prompt.userChoice, work);
    // #wait gives no value, so the choice, settled by now, is awaited once more to read it. A
    // refusal takes the same way as an error and leads to 'skipInstall'.
    if ((await prompt.userChoice).outcome !== 'accepted') throw new Error('User cancelled installation');
    await this.#afterPersistence(work, () => {
      // Set before the call, since a pause could begin while the call is still running.
      work.isDetached = true;
      return this.#api.backend.reloadAfterInstall();
    });
  }

  #handleInstalled(): void {
    if (!this.#isActive()) return;
    // Installed without the manager's own prompt, so the open offer has lost its point. After its
    // own prompt the work goes on to the reload.
    if (!this.#installWork?.hasPrompted) this.#installWork?.cancellation.cancel();
    this.#send('installed');
    this.#hide(this.#api.confirmInstall);
  }

  #handleCandidate(candidateId: string): void {
    const current = this.#descriptor;
    if (!this.#isActive() || candidateId === current?.candidateId || candidateId === this.#pendingCandidateId) return;
    // The retry of a failed update gives way to the newer candidate, which starts when the
    // cancelled work has ended.
    if (current?.failed) this.#updateWork?.cancellation.cancel();
    // While A is being asked about or is confirmed, B only waits. It takes A's place if A fails
    // after the user's yes, and is forgotten if A succeeds or is refused.
    if (current && !current.failed && (this.#updateWork || current.confirmed)) this.#pendingCandidateId = candidateId;
    else this.#setDescriptor({ candidateId });
    this.#startUpdate();
  }

  /**
   * May be called at any time: it does nothing during a pause, beside a running update or without
   * a descriptor.
   */
  #startUpdate(): void {
    const descriptor = this.#descriptor;
    if (!this.#isActive() || this.#updateWork || !descriptor) return;
    const work: Work = { cancellation: createCancellation(), confirmation: this.#api.confirmUpdate };
    this.#updateWork = work;
    work.task = this.#activate(descriptor, work)
      .catch((error: unknown) => {
        // skipUpdate or a newer candidate may have put another descriptor in place, and that one
        // must stay.
        if (this.#handleFailure(error, work, 'skipUpdate') && this.#descriptor === descriptor)
          this.#replaceFailed(descriptor);
      })
      .finally(() => {
        this.#updateWork = undefined;
        this.#hide(work.confirmation);
        // Takes up what is left in the descriptor. After a cancellation by a pause it does
        // nothing, and the end of the pause calls it again.
        this.#startUpdate();
      });
  }

  async #activate(descriptor: PwaUpdateDescriptor, work: Work): Promise<void> {
    // An update confirmed earlier goes on without a second question. If showing fails, it stays
    // unconfirmed.
    if (!descriptor.confirmed) await this.#afterPersistence(work, () => work.confirmation.show());
    descriptor.confirmed = true;
    await this.#afterPersistence(work, () => work.confirmation.waitUntilReady());
    await this.#afterPersistence(work, () => {
      // From here on a newer candidate waits its turn and no longer cancels this work.
      descriptor.failed = false;
      work.isDetached = true;
      return this.#api.backend.activateUpdate(descriptor.candidateId);
    });
    if (this.#descriptor === descriptor) this.#setDescriptor(undefined);
  }

  /** What the user has agreed to and what failed in a pause is tried again after it. Nothing else is. */
  #replaceFailed(descriptor: PwaUpdateDescriptor): void {
    // If confirmed A fails with B waiting, B begins unconfirmed and the user is asked anew. If A
    // fails alone during a pause, it is kept as failed and tried again at the end.
    const candidateId = this.#pendingCandidateId;
    if (descriptor.confirmed && candidateId) this.#setDescriptor({ candidateId });
    else this.#setDescriptor(descriptor.confirmed && this.#cycle ? { ...descriptor, failed: true } : undefined);
  }

  #setDescriptor(descriptor: PwaUpdateDescriptor | undefined): void {
    this.#descriptor = descriptor;
    // A waiting candidate belongs to the descriptor it waited for, and goes with any change of it.
    this.#pendingCandidateId = undefined;
  }

  /** Tells whether it was one: the manager's own cancellation isn't, the user's no is. */
  #handleFailure(error: unknown, { cancellation }: Work, event: PwaEvent): boolean {
    if (cancellation.cancelled || this.#life.cancelled) return false;
    this.#report(error);
    this.#send(event);
    return true;
  }

  /**
   * During a pause and after a stop the event is dropped, not kept for later.
   */
  #send(event: PwaEvent): void {
    if (this.#isActive()) this.#transition(event).catch(this.#report);
  }

  #schedule(): void {
    if (
      !this.#isActive() ||
      this.#isChecking ||
      this.#timer !== undefined ||
      this.last.value === 'SKIPPING_UPDATE_PROMPT'
    )
      return;
    this.#timer = setTimeout(() => void this.#check(), this.dependencies.intervalCheckUpdates);
  }

  async #check(): Promise<void> {
    this.#timer = undefined;
    this.#isChecking = true;
    // A failed check is reported, and the next one is still scheduled.
    await this.#api.backend.checkForUpdates().catch(this.#report);
    // Must come before #schedule, which does nothing while a check counts as running.
    this.#isChecking = false;
    this.#schedule();
  }

  #clearTimer(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }

  #transition(event: PwaEvent): Promise<void> {
    const value = PwaMachine[this.last.value][event];
    // The event has no effect in this state, but the caller still waits for the stores begun
    // before.
    if (!value) return this.#persistence;
    this.#update({ value });
    if (value === 'SKIPPING_UPDATE_PROMPT') this.#clearTimer();
    return this.#persist();
  }

  #persist(): Promise<void> {
    // Read now and not when the store runs, so that quick changes are stored one by one in their
    // order.
    const { value } = this.last;
    const store = async () => {
      if (!this.#life.cancelled) await this.dependencies.onStateChange(value);
    };
    // Given for both outcomes, so that a failed store doesn't keep the later ones from running.
    return (this.#persistence = this.#persistence.then(store, store));
  }

  async #afterPersistence(work: Work, step: () => unknown): Promise<void> {
    let awaited: Promise<void> | undefined;
    // Another store may join the chain during the wait. If P2 replaces P1 meanwhile, the loop
    // waits for P2 too, and ends only when the promise it awaited is still the last.
    while (awaited !== this.#persistence) {
      awaited = this.#persistence;
      await this.#wait(awaited, work);
    }
    await this.#wait(step(), work);
  }

  async #wait(awaited: unknown, { cancellation }: Work): Promise<void> {
    // The checks after the race matter when the awaited step ends as the work is being cancelled:
    // it then fails all the same.
    await Promise.race([awaited, this.#life.promise, cancellation.promise]);
    if (this.#life.cancelled) throw new Error('PwaManager is stopped');
    if (cancellation.cancelled) throw new Error('PwaManager operation is cancelled');
  }

  #hide(confirmation: PwaConfirmation): void {
    // Left out during a pause or after a stop, which do their own hiding.
    if (this.#isActive()) collectErrors([() => confirmation.hide()]).forEach(this.#report);
  }

  /**
   * An arrow function, because it is handed over as a bare callback.
   */
  readonly #report = (error: unknown): void => {
    if (!this.#life.cancelled) this.#update({ error });
  };

  #update(patch: Partial<PwaStatus>): void {
    Object.assign(this.last, patch);
    this.instance.update(patch);
  }

  #isActive(): boolean {
    return this.last.phase === 'active';
  }
}
