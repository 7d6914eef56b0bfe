/*
 * Builds the store around the settings model from what was stored, and hands out its public face.
 * The model is made by a factory that first checks the stored choice of profile. A reaction
 * watches the server address of the current profile and has the core hide its address error when
 * that changes.
 */
import { reaction } from 'mobx';
import { getSnapshot, type Instance } from 'mobx-state-tree';

import { Store, StoreReaction, type StorePublicApi } from '@pelora/framework';
import type { StoredConnectionSettings } from '@pelora/sdk';

import type { CallType, ConnectionSettings } from '../contracts';
import { ConnectionSettingsModel } from './ConnectionSettingsModel';

type CoreApi = { hideSipServerUrlError(): void };
type Context = { instance: Instance<typeof ConnectionSettingsModel>; dependencies: { coreApi?: CoreApi } };

/** What was said of one server doesn't hold for the next. */
class HideSipServerUrlErrorReaction extends StoreReaction<Context> {
  /**
   * Runs on a change of the address, not at the start. Switching between two profiles with the
   * same address leaves the error standing.
   */
  protected run() {
    return reaction(
      () => this.instance.sipServerUrl,
      () => this.dependencies.coreApi?.hideSipServerUrlError(),
    );
  }
}

export function createConnectionSettingsStore({
  initialState = {},
  initialCallType,
  coreApi,
}: {
  initialState?: StoredConnectionSettings;
  initialCallType?: CallType;
  coreApi?: CoreApi;
} = {}): StorePublicApi<ConnectionSettings> {
  const createModel = () => {
    const { connectionProfiles = {}, currentConnectionProfile: uuid, displayName } = initialState;
    // A reference to a profile that isn't there would fail whenever it is read.
    const currentConnectionProfile = uuid !== undefined && connectionProfiles._items?.[uuid] ? uuid : undefined;
    const model = ConnectionSettingsModel.create({ connectionProfiles, currentConnectionProfile, displayName });
    // Sets the type without the state machine, so a page can start in the second presentation
    // stream at once.
    if (initialCallType) model.startWithCallType(initialCallType);
    return model;
  };
  return new Store(createModel, {
    dependencies: { coreApi },
    executableActionFactories: {},
    reactions: [(context) => new HideSipServerUrlErrorReaction(context)],
    instanceToPublicAPI: (model): ConnectionSettings => {
      const members = { getSnapshot: () => getSnapshot(model) as ReturnType<ConnectionSettings['getSnapshot']> };
      // Looks a name up among the own members first and otherwise on the model. Reflect.get is
      // given no receiver, so the model's getters run with the model itself as this, not with the
      // proxy.
      return new Proxy(members, {
        get: (own, name) => Reflect.get(name in own ? own : model, name) as unknown,
      }) as typeof members & typeof model;
    },
  }).getPublicAPI();
}
