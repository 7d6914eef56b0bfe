/*
 * Lets page modules connect ports to the settings store and keeps them in a map across pauses.
 * Each ports object gets an owner name, under which the store connects and disconnects it. Pausing
 * detaches but keeps the map, resuming attaches from it again, and stopping empties it for good.
 */
import { runCleanups, throwErrors } from '@pelora/async';

import { collectErrors, executeNow } from '../../application/facade/collectErrors';
import type { AppSettingsModule, BindingContext, ModuleBindings } from '../../application/facade/kernelModules';
import type { AppSettingsModulePorts } from '../../application/facade/ports';

type Context = BindingContext<AppSettingsModule> & { hasConflict(ports: AppSettingsModulePorts): boolean };

/** How modules of the page take part in the application settings, each with ports of its own. */
export function createAppSettingsBindings({
  getStore,
  isRunning,
  canAttach,
  hasConflict,
}: Context): ModuleBindings<AppSettingsModulePorts> {
  /** Under which name the store knows the ports. */
  const owners = new Map<AppSettingsModulePorts, string>();
  // Counts up and never down, so a name is not used twice and a late disconnect cannot hit a newer
  // connection.
  let connections = 0;
  let isPaused = false;
  let isStopped = false;
  const isOpen = () => !isPaused && !isStopped;

  const detach = (owner: string) =>
    executeNow((callbacks) => getStore()?.executableActions.disconnect.execute(owner, callbacks));
  const detachAll = () =>
    runCleanups(
      [...owners.values()].map((owner) => () => detach(owner)),
      'AppSettings bindings lifecycle failed',
    );
  const attach = (owner: string, ports: AppSettingsModulePorts) => {
    const store = canAttach() ? getStore() : undefined;
    if (hasConflict(ports)) throw new Error('AppSettings binding conflicts with the startup connection');
    const { watermark, onlineMode } = ports;
    // Just these two ports are passed on, under the generated owner.
    executeNow((callbacks) => store?.executableActions.connect.execute({ owner, watermark, onlineMode }, callbacks));
    // The ports may have ended the application when they were asked for the first time.
    if (!store || !isOpen()) throw new Error('AppSettings binding setup canceled');
  };

  const pause = () => {
    isPaused = true;
    detachAll();
  };

  return {
    connect(ports) {
      if (!isOpen() || !isRunning()) throw new Error('Application SDK is not running');
      if (owners.has(ports)) throw new Error('AppSettings binding slot is occupied');
      connections += 1;
      const owner = `sdk-app-settings-binding-${connections}`;
      // Entered before attaching, so that a pause or stop from within the ports finds this owner
      // and detaches it.
      owners.set(ports, owner);
      try {
        attach(owner, ports);
      } catch (error) {
        owners.delete(ports);
        throwErrors([error, ...collectErrors([() => detach(owner)])], 'AppSettings binding setup and rollback failed');
      }
      return () => {
        // Does nothing on a second call, after a stop, or when the same ports have since been
        // connected under another name.
        if (owners.get(ports) !== owner) return;
        owners.delete(ports);
        if (isOpen()) detach(owner);
      };
    },
    pause,
    resume() {
      if (isStopped || !canAttach()) return;
      // Must come before the loop, because attach refuses while paused. If one attachment fails,
      // pausing again detaches the others, and the map is kept for another try.
      isPaused = false;
      try {
        for (const [ports, owner] of owners) attach(owner, ports);
      } catch (error) {
        throwErrors([error, ...collectErrors([pause])], 'AppSettings bindings resume rollback failed');
      }
    },
    stop() {
      isStopped = true;
      try {
        detachAll();
      } finally {
        owners.clear();
      }
    },
  };
}
