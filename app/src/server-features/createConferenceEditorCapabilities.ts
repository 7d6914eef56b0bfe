/*
 * Tells which features the current server offers, by fetching its version and comparing it with
 * the lowest version each feature needs. `SyncServerVersion` watches the server address, requests
 * the version and writes the answer to a MobX State Tree model together with the address it
 * belongs to. The public functions read that model at each query. `createServerFeatures` adapts a
 * plain getter and a version request to the shapes that the store works with.
 */
import { types, type Instance } from 'mobx-state-tree';

import type { AbortableRequest } from '@pelora/async';
import { createSyncedDataModel, SelectionSyncReaction, Store, type StorePublicApi } from '@pelora/framework';

import type { ServerFeatures } from './contracts';
import { hasVersionAtLeast, type Version } from './hasVersionAtLeast';

/**
 * The limits are inclusive: 2.16.0 has the caption feature, 2.15.99 does not.
 */
const CHANGE_WATERMARK_SINCE: Version = [2, 16, 0];
const CONFERENCE_EDITOR_SINCE: Version = [2, 43, 0];

type VersionData = { version?: string };
type Dependencies = {
  coreApi: { getServerUrl(): string | undefined };
  serverApi: { getData(): AbortableRequest<{ state: VersionData }> };
};

const VersionModel = types
  .model('ServerVersion')
  .volatile((): VersionData => ({ version: undefined }))
  .actions((self) => ({
    fill({ version }: VersionData) {
      self.version = version;
    },
  }));

const ServerFeaturesModel = types
  .compose(createSyncedDataModel(VersionModel), types.model({ dataServerUrl: types.maybe(types.string) }))
  .actions((self) => ({
    // Address and version change in one action, so observers never see the version of one server
    // beside the address of another.
    take(data: VersionData, serverUrl: string) {
      self.dataServerUrl = serverUrl;
      self.fill(data);
      self.setSynced();
    },
    reset() {
      self.setNotSynced();
      // An empty object has no `version`, so this sets the version back to undefined.
      self.fill({});
      self.dataServerUrl = undefined;
    },
  }));

type Context = { instance: Instance<typeof ServerFeaturesModel>; dependencies: Dependencies };

class SyncServerVersion extends SelectionSyncReaction<Context, string, { state: VersionData }> {
  protected getSelection() {
    // An empty address becomes undefined, which means that there is no server to ask.
    return this.dependencies.coreApi.getServerUrl() || undefined;
  }

  protected request() {
    return this.dependencies.serverApi.getData();
  }

  protected override onStart() {
    this.instance.setSyncInProgress();
  }

  protected onSuccess({ state }: { state: VersionData }, serverUrl: string) {
    // The address is the selection handed over with the answer, not one read anew, so the version
    // stays tied to the server it was requested for.
    this.instance.take(state, serverUrl);
  }

  protected override onRetry() {
    this.instance.setSyncRetry();
  }

  protected override onReset() {
    this.instance.reset();
  }
}

function createConferenceEditorCapabilities(dependencies: Dependencies): StorePublicApi<ServerFeatures> {
  return new Store(() => ServerFeaturesModel.create(), {
    dependencies,
    executableActionFactories: {},
    reactions: [(context) => new SyncServerVersion(context)],
    instanceToPublicAPI: (model) => {
      // The server is compared at each query: another one hides the features before the reaction has run.
      const isOffered = (since: Version) => () =>
        model.isSynced &&
        model.dataServerUrl === dependencies.coreApi.getServerUrl() &&
        hasVersionAtLeast(model.data.version, since);
      return {
        hasAvailableChangeWatermark: isOffered(CHANGE_WATERMARK_SINCE),
        hasAvailableConferenceEditor: isOffered(CONFERENCE_EDITOR_SINCE),
      };
    },
  }).getPublicAPI();
}

/** The features of whichever server `getServerUrl` names, by the version that its API tells. */
export function createServerFeatures(
  getServerUrl: () => string | undefined,
  serverApi: { requestApiVersion(call: { serverUrl: string }): AbortableRequest<string> },
): StorePublicApi<ServerFeatures> {
  const getData = () => {
    const serverUrl = getServerUrl();
    // Fails early instead of sending a request without an address.
    if (!serverUrl) throw new Error('Server URL is not defined');
    const { promise, abort } = serverApi.requestApiVersion({ serverUrl });
    // `then` gives a plain promise, so `abort` is passed along separately to keep the request
    // cancellable.
    return { promise: promise.then((version) => ({ state: { version } })), abort };
  };
  return createConferenceEditorCapabilities({ coreApi: { getServerUrl }, serverApi: { getData } });
}
