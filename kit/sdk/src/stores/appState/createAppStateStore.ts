/*
 * Builds the store of the application state: a model, the commands that change it, and a
 * connection to the outside world. A reaction connects the ports of the start, and the `connect`
 * action can later exchange them for another set. Both use the one `lifecycle` service, so they
 * share the same connection. Callers get a read-only state and must make changes through the
 * executable actions.
 */
import { actionOf, actionsOfModel, reactionOf, Store } from '@pelora/framework';

import { APP_STATE_COMMAND_NAMES } from '../../application/facade/commandNames';
import type { AppStateCoreApi, AppStateEnvironment, AppStateInitialState } from '../../application/facade/ports';
import { createReadOnlyView } from '../createReadOnlyView';
import { PortsConnection } from '../ports/PortsConnection';
import { AppStateModel, type AppState, type AppStateData } from './AppStateModel';
import { bindAppState } from './bindAppState';

type Context = { instance: AppState; services: { lifecycle: PortsConnection<AppStateCoreApi> } };

type AppStateStoreOptions = {
  initialState?: AppStateInitialState;
  environment?: AppStateEnvironment;
  /** The ports of the start. */
  coreApi?: AppStateCoreApi;
};

export function createAppStateStore({ initialState, environment = {}, coreApi = {} }: AppStateStoreOptions = {}) {
  return new Store(() => AppStateModel.create(initialState, environment), {
    services: {
      // Made for the model instance, so that every later set of ports is bound to the same state.
      lifecycle: ({ instance }: { instance: AppState }) =>
        new PortsConnection<AppStateCoreApi>((...bound) => bindAppState(instance, ...bound)),
    },
    executableActionFactories: {
      ...actionsOfModel<AppState>()(APP_STATE_COMMAND_NAMES),
      /** The new ports replace all earlier ones. */
      connect: actionOf<Context, AppStateCoreApi>(({ services }, ports) => services.lifecycle.connect(ports)),
    },
    reactions: [
      reactionOf<Context>(({ services }) => {
        services.lifecycle.connect(coreApi);
        // Disconnects whatever is connected by then, which may be a later set than the one
        // connected here.
        return () => services.lifecycle.disconnect();
      }),
    ],
    // The view has getters and not copies, so screens always read current values but find no
    // actions to call.
    instanceToPublicAPI: (state) => createReadOnlyView<AppStateData>(state),
  }).getPublicAPI();
}
