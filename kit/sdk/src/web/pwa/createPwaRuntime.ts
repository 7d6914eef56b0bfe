/*
 * Stands between the worker backend and the PWA store, passing events one way and commands the
 * other. Events go through a queue that is emptied when a subscriber arrives, when an event comes
 * in and after a suspension commit. Commands wait for the shared startup and are refused while the
 * application is suspended or closed. stop ends delivery for good, and dispose also waits for the
 * startup and runs the cleanups.
 */
import { runAsyncCleanups, throwErrors } from '@pelora/async';

import type { ApplicationSdk } from '../../application/createApplicationSdk';
import { collectErrors } from '../../storage/PendingWork';
import type { PwaBackend, PwaBackendListener } from './contracts';
import type { WorkerBackend } from './createPwaBackend';

interface RuntimePorts {
  createResource(): { backend: WorkerBackend; admit(): Promise<void> };
  recover(): Promise<void>;
}

/**
 * Starts the backend before anything else of the application, and keeps what it reports, the newest of each kind, until
 * there is somebody who listens and the application is awake.
 */
export function createPwaRuntime({ state, lifecycle }: ApplicationSdk, { createResource, recover }: RuntimePorts) {
  const queue = new Map<keyof PwaBackendListener, (listener: PwaBackendListener) => void>();
  let owner: PwaBackendListener | undefined;
  let backend: WorkerBackend | undefined;
  let starting: Promise<void> | undefined;
  let disposing: Promise<void> | undefined;
  let isStopped = false;

  const isOpen = () => !isStopped && (state.phase === 'starting' || state.phase === 'running');
  const isAwake = () => isOpen() && !state.isSuspended;

  function assertOpen(): void {
    if (!isOpen()) throw new Error('Application PWA is closed');
  }

  function deliver(): void {
    for (const [kind, tell] of queue) {
      // Tested before each event, since a listener may stop or suspend things itself; what is left
      // stays queued.
      if (!owner || !isAwake()) return;
      // Taken out before the call, so a delivery that starts within the listener can't tell the
      // same event twice.
      queue.delete(kind);
      tell(owner);
    }
  }

  function enqueue(kind: keyof PwaBackendListener, tell: (listener: PwaBackendListener) => void): void {
    if (!isOpen()) return;
    // Setting an existing key would keep its old place in the Map. Deleting first moves it to the
    // end: onError, onInstalled and a new onError are told as onInstalled, onError.
    queue.delete(kind);
    queue.set(kind, tell);
    deliver();
  }

  async function begin(): Promise<void> {
    assertOpen();
    const resource = createResource();
    // Kept before the start, so that stop and dispose reach the backend even when starting fails.
    backend = resource.backend;
    backend.subscribe({
      onInstallPrompt(prompt) {
        // The prompt may wait in the queue or be replaced there, and a rejected choice would then
        // go unhandled.
        prompt.userChoice.catch(() => {});
        enqueue('onInstallPrompt', (listener) => listener.onInstallPrompt(prompt));
      },
      onInstalled: () => enqueue('onInstalled', (listener) => listener.onInstalled()),
      onUpdateAvailable: (id) => enqueue('onUpdateAvailable', (listener) => listener.onUpdateAvailable(id)),
      onError: (error) => enqueue('onError', (listener) => listener.onError(error)),
    });
    await backend.start();
    assertOpen();
    await resource.admit();
    assertOpen();
  }

  // A failed start is kept too: later callers get the same rejection, not a second attempt.
  const start = () => (starting ??= begin());

  async function getBackend(): Promise<WorkerBackend> {
    if (isAwake()) await start();
    // Checked after the await as well, because the application may have been suspended or closed
    // during the startup.
    if (!isAwake() || !backend) throw new Error('Application PWA is closed or suspended');
    return backend;
  }

  async function reloadBy(step: (backend: WorkerBackend) => Promise<void>): Promise<void> {
    // A refusal by getBackend comes before the catch and causes no recovery. If the step fails,
    // recover runs, and its own failure is reported together with the first one.
    await step(await getBackend()).catch(async (error: unknown) =>
      throwErrors([error, ...(await collectErrors([recover]))], 'Application PWA recovery failed'),
    );
  }

  function stop(): void {
    isStopped = true;
    owner = undefined;
    queue.clear();
    backend?.stop();
  }

  async function dispose(): Promise<void> {
    stop();
    // The startup has to settle before the backend is disposed of; its failure belongs to the
    // callers of start.
    await starting?.catch(() => {});
    if (backend) await runAsyncCleanups([() => backend?.dispose(), recover], 'Application PWA cleanup failed');
  }

  lifecycle.onShutdownSync(stop);
  // Delivery waits for a microtask, so listeners don't run inside the commit. deliver looks at the
  // state itself, and after a commit that leaves the application suspended the queue stays as it
  // is.
  lifecycle.onSuspend({ suspend: () => {}, resume: () => {}, commit: () => queueMicrotask(deliver) });

  const facade: PwaBackend = {
    subscribe(listener) {
      assertOpen();
      if (owner) throw new Error('Application PWA already has an owner');
      owner = listener;
      deliver();
      // Unsubscribing stops the whole runtime, so no other owner can subscribe afterwards.
      return stop;
    },
    checkForUpdates: async () => (await getBackend()).checkForUpdates(),
    activateUpdate: (id) => reloadBy((started) => started.activateUpdate(id)),
    reloadAfterInstall: () => reloadBy((started) => started.reloadAfterInstall()),
  };
  return { backend: facade, start, stop, dispose: () => (disposing ??= dispose()) };
}
