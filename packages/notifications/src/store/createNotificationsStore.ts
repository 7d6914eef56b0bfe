import { Store } from '@pelora/framework';

import type { Command } from '../catalogue/commands';
import type { SendSystemNotify } from '../catalogue/port';
import { normalizeNotificationsState } from '../defaults';
import { NotificationsModel } from '../model/NotificationsModel';
import type { NotificationsSnapshot } from '../snapshot';
import { CatalogCommandAction, executableActionFactories } from './actions';
import { createState } from './createState';
import { NotificationsLifecycle, type NotificationsContext } from './NotificationsLifecycle';

type NotificationsStoreOptions = {
  initialState?: NotificationsSnapshot;
  /** Without a way to reach the desktop, nothing is shown outside the window. */
  coreApi?: { sendSystemNotify?: SendSystemNotify };
};

/** Holds every message that a user sees. The page has one, and all its parts show messages through the `notificator`. */
export function createNotificationsStore({ initialState, coreApi = {} }: NotificationsStoreOptions = {}) {
  let lifecycle!: NotificationsLifecycle;
  const store = new Store(() => NotificationsModel.create(normalizeNotificationsState(initialState)), {
    dependencies: { coreApi },
    services: { lifecycle: (context: NotificationsContext) => (lifecycle = new NotificationsLifecycle(context)) },
    executableActionFactories,
    reactions: [],
    instanceToPublicAPI: () => createState(lifecycle),
  });
  const actions = new WeakMap<Command, CatalogCommandAction>();
  return {
    ...store.getPublicAPI(),
    notificator: lifecycle.notificator,
    /** The action that runs a function of this store's `notificator`, given the list of its arguments. */
    actionFor(wanted: (...parameters: never[]) => unknown): CatalogCommandAction {
      const command = wanted as Command;
      lifecycle.assertOwnCommand(command);
      const action = actions.get(command) ?? new CatalogCommandAction(lifecycle, command);
      actions.set(command, action);
      return action;
    },
    pause: () => lifecycle.pause(),
    suspend: () => lifecycle.suspend(),
  };
}

export type NotificationsStore = ReturnType<typeof createNotificationsStore>;
