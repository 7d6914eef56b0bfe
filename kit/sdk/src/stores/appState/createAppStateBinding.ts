/*
 * Gives the main module a single slot for its ports and reconnects the store whenever that slot or
 * the application's condition changes. Connecting merges the module's ports over those of the
 * start; disconnecting goes back to the latter alone. A pause connects nothing but remembers the
 * module's ports for resume, while a stop forgets them for good. Calls to the loader made while
 * the application isn't running wait in a queue until flush.
 */
import { runCleanups, throwErrors } from '@pelora/async';

import { collectErrors, executeNow } from '../../application/facade/collectErrors';
import type { AppStateModule, BindingContext, ModuleBindings } from '../../application/facade/kernelModules';
import type { AppStateCoreApi, AppStateModulePorts } from '../../application/facade/ports';

type Context = BindingContext<AppStateModule> & {
  /** The ports of the start, which the store always has while the application is awake. */
  getBase(): AppStateCoreApi;
};

/** How the main module takes part in the application state: with one set of ports at a time, over those of the start. */
export function createAppStateBinding({
  getStore,
  getBase,
  isRunning,
  canAttach,
}: Context): ModuleBindings<AppStateModulePorts> & { flush(): void } {
  let connected: AppStateModulePorts | undefined;
  let isPaused = false;
  let isStopped = false;
  /** What the loader was told while the application slept. */
  let loaderCalls: (() => void)[] = [];

  const connectStore = (ports: AppStateCoreApi) =>
    executeNow((callbacks) => getStore()?.executableActions.connect.execute(ports, callbacks));
  // On a clash of names the module's port wins, being spread last. The base is asked for again at
  // each attach.
  const attach = () => connectStore({ ...getBase(), ...connected });

  const deferLoader = (ports: AppStateModulePorts): AppStateModulePorts => {
    const { hideInitialLoader } = ports;
    if (!hideInitialLoader) return { ...ports };
    return {
      ...ports,
      hideInitialLoader: (isImmediate) => {
        // Decided at the moment of the call, since the same ports live on through pauses.
        if (isRunning()) hideInitialLoader(isImmediate);
        else loaderCalls.push(() => hideInitialLoader(isImmediate));
      },
    };
  };

  return {
    connect(ports) {
      if (isPaused || isStopped || !isRunning()) throw new Error('Application SDK is not running');
      if (connected) throw new Error('AppState binding slot is occupied or cleanup is in progress');
      // A fresh object for every connect, even with the same ports. A disconnect left over from an
      // earlier connect therefore can't empty the slot of a later one.
      const own = deferLoader(ports);
      connected = own;
      const disconnect = () => {
        if (connected !== own) return;
        connected = undefined;
        loaderCalls = [];
        // While paused the slot is just emptied, and resume then attaches the ports of the start.
        if (!isPaused && !isStopped) attach();
      };
      try {
        attach();
        // Attaching runs code of the ports, which may have paused or stopped the application
        // meanwhile.
        if (isPaused || isStopped || !canAttach() || !getStore()) throw new Error('AppState binding setup canceled');
      } catch (error) {
        // Empties the slot and restores the start's ports first. An error from doing so is
        // reported along with the first one and doesn't replace it.
        throwErrors([error, ...collectErrors([disconnect])], 'AppState binding and baseline restore failed');
      }
      return disconnect;
    },
    pause() {
      isPaused = true;
      connectStore({});
    },
    resume() {
      // Asks canAttach and not isRunning, because resuming takes place before the application runs
      // again.
      if (isStopped || !canAttach()) return;
      isPaused = false;
      attach();
    },
    stop() {
      isStopped = true;
      connected = undefined;
      connectStore({});
    },
    flush() {
      // The queue is emptied before its calls run, so a second flush can't repeat them.
      if (isRunning()) runCleanups(loaderCalls.splice(0), 'AppState deferred loader effects failed');
    },
  };
}
