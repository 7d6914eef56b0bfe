/*
 * Registers a service worker, watches for new builds and reloads the page into one, telling its
 * listeners what happens. Checks and reloads wait for the one shared `start`, then take a lock
 * that the origin's pages share, and act on the worker within an authorized run. Each new worker
 * gets a random id, by which `activateUpdate` finds it again. A single abort signal ends the event
 * listeners, lock requests and waits when the backend stops.
 */
import { throwErrors } from '@pelora/async';

import { PendingWork } from '../../storage/PendingWork';
import { ApplicationSdkStorageError } from '../../storage/storageError';
import { findRegistration, isSettled, listNewcomers, listWorkers, waitForState } from '../activation/registrations';
import { collectFailures } from '../checks';
import type { InstallPrompt, PwaBackend, PwaBackendListener } from './contracts';
import type { PwaOwner } from './createPwaCoordinator';
import type { PwaPageRecord } from './pageRecord';
import type { OperationRequest, PwaAuthorizationHandle } from './PwaOperation';

interface BackendOptions {
  worker: PwaPageRecord['worker'];
  authorization: PwaOwner['authorization'];
  isActive(): boolean;
}

export interface WorkerBackend extends PwaBackend {
  start(): Promise<unknown>;
  stop(): void;
  dispose(): Promise<void>;
}

const createError = (reason: string, cause?: Error) => new Error(`Application SDK PWA: ${reason}`, { cause });

function demand(condition: unknown, reason: string): asserts condition {
  if (!condition) throw createError(reason);
}

/** Browsers offer workers over https and on the own computer only. */
export function assertWorkerEnvironment(scopeURL: string): void {
  // Browsers leave both properties out in an insecure context, although the types promise them.
  const { serviceWorker, locks } = navigator as Partial<Navigator>;
  demand(
    isSecureContext && serviceWorker && locks && location.href.startsWith(scopeURL),
    'invalid worker environment or URL',
  );
}

/** Registers the page's worker, finds its new builds and changes to them, and passes on the browser's offer to install. */
export function createPwaBackend({
  worker: { scopeURL, scriptURL, type = 'classic' },
  authorization,
  isActive,
}: BackendOptions): WorkerBackend {
  const life = new AbortController();
  const { signal } = life;
  const listeners = new Set<PwaBackendListener>();
  // Kept in the order of discovery, so the last entry is the newest candidate.
  const candidates = new Map<string, ServiceWorker>();
  const observed = new WeakSet<ServiceWorker>();
  const work = new PendingWork();
  let starting: Promise<ServiceWorkerRegistration> | undefined;
  let checking: Promise<void> | undefined;
  let reloading: Promise<void> | undefined;
  let isNavigationCommitted = false;

  const isOpen = () => !signal.aborted && isActive();

  function assertOpen(): void {
    demand(isOpen(), 'closed');
    demand(!isNavigationCommitted, 'navigation already committed');
  }

  function announce(tell: (listener: PwaBackendListener) => void): void {
    for (const listener of listeners) {
      try {
        // Asked anew for each listener, because an earlier one may have stopped the backend. One
        // that throws gets its own error back, and the next is still told.
        if (isOpen()) tell(listener);
      } catch (error) {
        listener.onError(error);
      }
    }
  }

  function track<Result>(task: Promise<Result>): Promise<Result> {
    // Listeners hear of the failure, and the caller still receives the rejection.
    task.catch((error: unknown) => announce((listener) => listener.onError(error)));
    return work.add(task);
  }

  /** The pages of the origin take turns at the worker. */
  async function withLock<Result>(step: () => Promise<Result>): Promise<Result> {
    // The signal withdraws a request that is still waiting. A lock once granted is held until the
    // step settles, and the state is checked first because the wait may have been long.
    return navigator.locks.request(`pelora:application-sdk:pwa:${scopeURL}`, { signal }, () => {
      assertOpen();
      return step();
    });
  }

  async function assertCurrent(registration: ServiceWorkerRegistration): Promise<void> {
    demand((await findRegistration(scopeURL)) === registration, 'registration replaced');
    demand(
      listWorkers(registration).every((worker) => worker.scriptURL === scriptURL),
      'registration identity mismatch',
    );
    // Checked last, since the backend may have been closed during the lookup above.
    assertOpen();
  }

  async function waitUntilActivated(worker: ServiceWorker | undefined): Promise<void> {
    demand(worker, 'worker unavailable');
    if ((await waitForState(worker, ['activated', 'redundant'], signal)) === 'redundant')
      throw createError(
        'worker lost or redundant',
        new ApplicationSdkStorageError('LEGACY_ADMISSION_TARGET_REDUNDANT'),
      );
  }

  /** The body runs once, and within the run that was authorized. */
  async function authorize(
    request: Pick<OperationRequest, 'kind' | 'registration' | 'target'>,
    body: (handle: PwaAuthorizationHandle) => Promise<void>,
  ): Promise<void> {
    // Goes from `asked` through `entered` to `completed`. If the authorization returns while this
    // is still `asked`, it never ran the body and counts as a refusal; at `entered` it didn't wait
    // for the body.
    let progress: 'asked' | 'entered' | 'completed' | 'over' = 'asked';
    const enter = async (handle: PwaAuthorizationHandle) => {
      demand(progress === 'asked', 'authorization expired or executed twice');
      progress = 'entered';
      assertOpen();
      handle.assertCurrent();
      await body(handle);
      // A body that finishes after the run is `over` must not set this back to `completed`.
      if (progress === 'entered') progress = 'completed';
    };
    // Read through a function because the compiler doesn't follow the assignments in `enter` and
    // would take `progress` to be `asked` still.
    const getProgress = () => progress;
    try {
      await authorization.run({ ...request, scopeURL, scriptURL, targetURL: location.href, signal }, enter);
      demand(getProgress() !== 'entered', 'authorization returned before execution completed');
      demand(getProgress() === 'completed', 'authorization refused');
    } finally {
      progress = 'over';
    }
  }

  function listenToBrowser(): void {
    const offer = (event: Event & Partial<InstallPrompt>) => {
      if (!isOpen()) return;
      // Holds back the browser's own offer, so that the page can show the prompt when it chooses.
      event.preventDefault();
      const { userChoice } = event;
      if (!event.prompt || !userChoice) return;
      // Called on the event itself, as the browser's method needs its `this`, and refused once the
      // backend is closed.
      const prompt = () => {
        assertOpen();
        return event.prompt?.();
      };
      announce((listener) => listener.onInstallPrompt({ prompt, userChoice }));
    };
    window.addEventListener('beforeinstallprompt', offer, { signal });
    window.addEventListener('appinstalled', () => announce((listener) => listener.onInstalled()), { signal });
  }

  /** The first worker of a registration is no update. */
  function observeCandidates(registration: ServiceWorkerRegistration): void {
    for (const worker of listNewcomers(registration)) {
      // The same worker can come by several times, through `updatefound` and after a check, but
      // gets one id and one listener.
      if (observed.has(worker) || !registration.active) continue;
      observed.add(worker);
      const id = crypto.randomUUID();
      candidates.set(id, worker);
      const watch = () => {
        // Nobody is asked about one that fails, as it does while its files are being uploaded.
        if (worker.state === 'installed') announce((listener) => listener.onUpdateAvailable(id));
        // Only the newest candidate's failure is reported. If a second build replaces the first,
        // the first turns redundant without an error, because the last entry is by then the
        // second.
        if (worker.state !== 'redundant' || [...candidates.values()].at(-1) !== worker) return;
        announce((listener) => listener.onError(createError('candidate installation became redundant')));
      };
      worker.addEventListener('statechange', watch, { signal });
      // A worker that is already installed may not change its state again, so it is looked at once
      // right away.
      watch();
    }
  }

  /** Without a worker, a registration is one that another page is about to make. */
  async function findRegistered(): Promise<ServiceWorkerRegistration | undefined> {
    const registration = await findRegistration(scopeURL);
    return registration && listWorkers(registration).length > 0 ? registration : undefined;
  }

  async function register(): Promise<ServiceWorkerRegistration | undefined> {
    // Looked up again under the lock, because another page may have registered the worker while
    // this one waited its turn.
    if (!(await findRegistered())) {
      await authorize({ kind: 'register' }, async () => {
        // With `updateViaCache` set to `none`, the browser's HTTP cache is bypassed for the
        // worker's script and its imports when it looks for updates.
        const registration = await navigator.serviceWorker.register(scriptURL, {
          scope: scopeURL,
          type,
          updateViaCache: 'none',
        });
        await waitUntilActivated(listWorkers(registration)[0]);
      });
    }
    return findRegistration(scopeURL);
  }

  async function adopt(): Promise<ServiceWorkerRegistration> {
    assertOpen();
    assertWorkerEnvironment(scopeURL);
    listenToBrowser();
    // The lock is needed only to register. A page that finds a registration with a worker goes on
    // without it.
    const registration = (await findRegistered()) ?? (await withLock(register));
    demand(registration, 'registration unavailable');
    await waitUntilActivated(listWorkers(registration).at(-1));
    await assertCurrent(registration);
    // The event covers workers that arrive later, the direct call those that are already there.
    registration.addEventListener('updatefound', () => observeCandidates(registration), { signal });
    observeCandidates(registration);
    return registration;
  }

  // Never cleared, so a start that failed stays failed for this backend, and checks and reloads
  // reject with the same error.
  const start = () => (starting ??= track(adopt()));

  /** What answers in the server's place, a sign-in page say, must not become the worker. */
  async function assertScriptServed(): Promise<void> {
    // `cache` in the request options governs the browser's own cache, while the headers ask caches
    // on the way to check with the server.
    const headers = { cache: 'no-store', 'cache-control': 'no-cache' };
    const response = await fetch(scriptURL, { cache: 'no-store', redirect: 'error', headers, signal });
    // Only the status and the address matter, so the download is broken off.
    await response.body?.cancel();
    demand(response.status === 200 && response.url === scriptURL && !response.redirected, 'worker fetch failed');
  }

  async function update(registration: ServiceWorkerRegistration): Promise<void> {
    await assertCurrent(registration);
    if (navigator.onLine) await assertScriptServed();
    await authorize({ kind: 'update', registration }, async (handle) => {
      // A failed update is collected instead of thrown, so that workers which did arrive are still
      // handed over before the errors are raised together.
      const failures = await collectFailures([registration.update()]);
      failures.push(
        ...(await collectFailures(listNewcomers(registration).map((worker) => handle.acceptInstallation(worker)))),
      );
      throwErrors(failures, 'Application SDK PWA installation handoff failed');
      await assertCurrent(registration);
      observeCandidates(registration);
    });
  }

  async function reloadInto(registration: ServiceWorkerRegistration, candidateId: string | undefined): Promise<void> {
    // Without an id the page reloads under its active worker. An id that isn't known gives
    // undefined and is refused on the next line.
    const target = candidateId === undefined ? registration.active : candidates.get(candidateId);
    demand(target && listWorkers(registration).includes(target), 'selected worker unavailable');
    const assertTookOver = () => {
      assertOpen();
      demand(registration.active === target && isSettled(registration), 'activation identity mismatch');
    };

    let navigateOnce: (() => Promise<void>) | undefined;
    await authorize(
      { kind: candidateId === undefined ? 'reload' : 'activate', registration, target },
      async (handle) => {
        await assertCurrent(registration);
        // A target that is already active needs no activation here. One that is neither waiting
        // nor active is refused by `assertTookOver`.
        if (target === registration.waiting) {
          await handle.activate();
          await waitUntilActivated(target);
        }
        assertTookOver();
        let isGuarded = false;
        await handle.commitNavigation(() => {
          isGuarded = true;
          handle.assertCurrent();
          assertTookOver();
        });
        // A commit that resolves without having called the guard proves nothing about the worker,
        // so it is refused.
        demand(isGuarded, 'navigation guard not executed');
        // Only kept for later, because the operation refuses to navigate before its run has
        // returned.
        navigateOnce = () => handle.navigateOnce();
      },
    );
    await assertCurrent(registration);
    assertTookOver();
    demand(navigateOnce, 'navigation permit unavailable');
    // From here on `assertOpen` refuses other work, such as a check whose turn at the lock comes
    // now. `reload` takes this back if the navigation fails.
    isNavigationCommitted = true;
    await navigateOnce();
  }

  const underLock = (step: (registration: ServiceWorkerRegistration) => Promise<void>) =>
    track(start().then((registration) => withLock(() => step(registration))));

  function reload(candidateId?: string): Promise<void> {
    // The first call decides: a second one with another id gets the same promise. Only a failure
    // clears it, so a reload that succeeded isn't repeated.
    reloading ??= underLock((registration) => reloadInto(registration, candidateId)).catch((error: unknown) => {
      reloading = undefined;
      isNavigationCommitted = false;
      throw error;
    });
    return reloading;
  }

  function stop(): void {
    // Aborting also removes the window, registration and worker listeners, as they were all added
    // with this signal.
    life.abort();
    listeners.clear();
    candidates.clear();
  }

  return {
    start,
    stop,
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    // Calls made during a check share its result, and the next one after it starts anew.
    checkForUpdates: () => (checking ??= underLock(update).finally(() => (checking = undefined))),
    activateUpdate: reload,
    reloadAfterInstall: () => reload(),
    dispose() {
      // Stopping first cuts the waits short, so that the drain has less to wait for.
      stop();
      return work.drain();
    },
  };
}
