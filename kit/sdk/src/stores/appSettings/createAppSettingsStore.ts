/*
 * Builds the public settings store from a model, its named actions and a lifecycle service that
 * holds the connected ports. The ports given at creation take the same path as later ones: a
 * reaction connects them at the start and disconnects them in its cleanup. The theme has a
 * reaction of its own, so it is applied at creation and on each change. Callers get state as a
 * read-only view and change it through actions.
 */
import { actionOf, actionsOfModel, reactionOf, Store, watchReaction } from '@pelora/framework';
import type { SnapshotIn } from 'mobx-state-tree';

import { APP_SETTINGS_COMMAND_NAMES } from '../../application/facade/commandNames';
import type { AppSettingsPorts } from '../../application/facade/ports';
import type { ThemeMode } from '../../preferences/appSettings';
import { createReadOnlyView } from '../createReadOnlyView';
import { AppSettingsLifecycle } from './AppSettingsLifecycle';
import { AppSettingsModel, type AppSettings, type AppSettingsData } from './AppSettingsModel';

/**
 * What the actions and reactions below receive: the model instance, and the lifecycle created for
 * it.
 */
type Context = { instance: AppSettings; services: { lifecycle: AppSettingsLifecycle } };

type AppSettingsStoreOptions = {
  /** What is missing takes its default. */
  initialState?: SnapshotIn<typeof AppSettingsModel>;
  /**
   * Also read directly by the theme reaction; without a theme port a change of mode goes nowhere.
   */
  coreApi?: AppSettingsPorts;
};

/** How the user wants the client to look and to behave. */
export function createAppSettingsStore({ initialState = {}, coreApi = {} }: AppSettingsStoreOptions = {}) {
  return new Store(() => AppSettingsModel.create(initialState), {
    dependencies: { coreApi },
    services: { lifecycle: (context: { instance: AppSettings }) => new AppSettingsLifecycle(context) },
    executableActionFactories: {
      ...actionsOfModel<AppSettings>()(APP_SETTINGS_COMMAND_NAMES),
      setThemeMode: actionOf<Context, ThemeMode>(
        ({ instance }, mode) => instance.setThemeMode(mode),
        ({ instance }, mode) => instance.canSetThemeMode(mode),
      ),
      /** Ports of the same owner replace each other. */
      connect: actionOf<Context, AppSettingsPorts>(({ services }, ports) => services.lifecycle.connect(ports)),
      disconnect: actionOf<Context, string | undefined>(({ services }, owner) => services.lifecycle.disconnect(owner)),
    },
    reactions: [
      reactionOf<Context>(({ instance }) =>
        watchReaction(
          () => instance.themeMode,
          (mode) => coreApi.theme?.onModeChange(mode),
          { fireImmediately: true },
        ),
      ),
      reactionOf<Context>(({ services }) => {
        // The cleanup names the owner of the startup ports, so it asks for these and not for those
        // of a page module.
        services.lifecycle.connect(coreApi);
        return () => services.lifecycle.disconnect(coreApi.owner);
      }),
    ],
    instanceToPublicAPI: (settings) => createReadOnlyView<AppSettingsData>(settings),
  }).getPublicAPI();
}
