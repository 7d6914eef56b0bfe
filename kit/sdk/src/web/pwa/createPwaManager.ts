/*
 * Wraps a PwaManager and its model in a store, starts the manager at once and returns the public
 * API with pause added. The state it hands out is a frozen view whose getters read the model at
 * each access, so a reader sees changes without a new object. A saved value goes through
 * restorePwaState before the model gets it.
 */
import { actionOf, Store } from '@pelora/framework';
import { isAlive } from 'mobx-state-tree';

import type { PwaModule } from '../../application/facade/variantModules';
import { PwaManager, type PwaManagerContext, type PwaManagerOptions } from './PwaManager';
import { PwaModel, restorePwaState, type Pwa, type PwaStatus } from './PwaModel';

type Context = { services: { lifecycle: PwaManager } };

export function createPwaManager({
  initialState,
  ...options
}: PwaManagerOptions & { initialState?: unknown }): PwaModule['store'] & { destroy(): void } {
  if (!Number.isFinite(options.intervalCheckUpdates) || options.intervalCheckUpdates <= 0) {
    throw new Error('PwaManager intervalCheckUpdates must be positive and finite');
  }
  // Filled in by the lifecycle factory below, which must have run before `manager.start()`.
  let manager!: PwaManager;
  const createState = (model: Pwa) => {
    // The view outlives the model: once the model is dead, reads go to the manager's last status
    // instead.
    const read = (): PwaStatus => (isAlive(model) ? model : manager.last);
    return Object.freeze({
      get value() {
        return read().value;
      },
      get phase() {
        return read().phase;
      },
      get error() {
        return read().error;
      },
    });
  };
  const store = new Store(() => PwaModel.create({ value: restorePwaState(initialState) }), {
    dependencies: options,
    services: { lifecycle: (context: PwaManagerContext) => (manager = new PwaManager(context)) },
    executableActionFactories: {
      skipUpdate: actionOf<Context>(({ services }) => services.lifecycle.skipUpdate()),
      stop: actionOf<Context>(({ services }) => services.lifecycle.stop()),
    },
    reactions: [],
    instanceToPublicAPI: createState,
  });
  manager.start();
  return { ...store.getPublicAPI(), pause: () => manager.pause() };
}
