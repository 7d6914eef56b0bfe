/*
 * Makes kernel modules with hardly any behaviour, for tests that watch how the facade handles
 * them. Making and destroying a module and pausing or stopping a binding push lines into the
 * caller's log, while the ports given to the stores and the settings object are returned for a
 * test to inspect or change. Locale and settings are MobX observables, so reactions follow them.
 */
import type { Callbacks } from '@pelora/framework';
import { createMessageFormatter } from '@pelora/translations';
import { observable, runInAction } from 'mobx';

import type { KernelFactories } from './kernelModules';
import type { AppSettingsPorts, AppStateCoreApi } from './ports';

/** Stands for any set of actions: each runs `run` with its name and its parameter. */
function createActions(run: (name: string, parameters: unknown) => void): never {
  // Whatever name is read gives an action, so no list of commands is needed, and the type never
  // fits every action type.
  return new Proxy(
    {},
    {
      get: (_, name) => ({
        execute: (parameters: unknown, callbacks?: Callbacks<unknown>) => {
          // Runs before onSuccess and in the same tick. A throw from it goes to the caller, and
          // onSuccess is then not called.
          run(String(name), parameters);
          callbacks?.onSuccess?.(undefined);
        },
      }),
    },
  ) as never;
}

/** Kernel modules that write into `log` when they are made, bound and ended. */
export function createFakeModules(log: string[]) {
  const destroy = (name: string) => () => void log.push(`${name} destroyed`);
  const createBinding = (name: string) => () => ({
    // Connecting leaves no line in the log.
    connect: () => () => {},
    pause: () => void log.push(`${name} paused`),
    resume: () => void log.push(`${name} resumed`),
    stop: () => void log.push(`${name} stopped`),
    flush: () => void log.push(`${name} flushed`),
  });
  // With deep off, nested values stay the plain objects that were assigned. Keys added later are
  // observed too.
  const settings = observable.object<Record<string, unknown>>({}, undefined, { deep: false });
  const ports: { appSettings: AppSettingsPorts[]; appState: AppStateCoreApi[] } = { appSettings: [], appState: [] };

  const factories: KernelFactories = {
    requestPictureInPictureNative: () => Promise.reject(new Error('No picture')),
    createPictureInPictureRequester: () => ({
      request: () => Promise.reject(new Error('requestPictureInPicture is not supported')),
      stop: async () => void log.push('pictures closed'),
    }),
    createAppSettingsBindings: createBinding('settings bindings'),
    createAppStateBinding: createBinding('state binding'),

    createIntlStore: ({ initialLocale, defaultLocale, catalogs }) => {
      log.push('locale made');
      const locale = observable.box(initialLocale ?? defaultLocale);
      const translations = {
        // Reads the box, so it follows the locale, while the formatter below stays with the
        // English texts.
        getLocale: () => locale.get(),
        formatMessage: createMessageFormatter('en', catalogs.en),
        subscribe: () => () => {},
      };
      return {
        state: {
          ...translations,
          // Has to be a getter: a plain value would stay at the first locale.
          get locale() {
            return locale.get();
          },
        },
        translations,
        executableActions: createActions((_name, wanted) => runInAction(() => locale.set(String(wanted)))),
        destroy: destroy('locale'),
      };
    },
    createAppSettingsStore: ({ initialState, coreApi }) => {
      log.push('settings made');
      ports.appSettings.push(coreApi);
      // Fills the one object that the test also holds, so a change made there shows in the store's
      // snapshot.
      runInAction(() => Object.assign(settings, initialState));
      return {
        state: { isWorkspaceMode: false, getSnapshot: () => ({ ...settings }) },
        executableActions: createActions((name, parameters) => {
          // The list begins with the ports of the making and grows by one with each connect.
          if (name === 'connect') ports.appSettings.push(parameters as AppSettingsPorts);
          log.push(`settings: ${name}`);
        }),
        destroy: destroy('settings'),
      };
    },
    createVideoPositioning: () => {
      log.push('positions made');
      // The three arrows are the maker of the observer, the observer and its end.
      return { view: {}, createObserver: () => () => () => {}, destroy: destroy('positions') };
    },
    createAppStateStore: ({ coreApi }) => {
      log.push('state made');
      // Only the ports of the making are kept; a later connect leaves just a log line.
      ports.appState.push(coreApi);
      return {
        state: { screenFull: { active: false } },
        executableActions: createActions((name) => log.push(`state: ${name}`)),
        destroy: destroy('state'),
      };
    },
    createRemoteMedia: () => {
      log.push('media made');
      const commands = createActions(() => {});
      return { state: {}, commands, createObserver: () => () => () => {}, destroy: destroy('media') };
    },
  };
  return { factories, ports, settings };
}
