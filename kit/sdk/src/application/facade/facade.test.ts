/*
 * Drives the facade with a recording SDK and fake kernel modules that share one log, so the order
 * of steps across storage, stores and bindings can be compared as a list. Each test builds its own
 * set with create, takes the SDK through start, pause or shutdown, and reads the outcome from the
 * log, the facade's state or the stored values. The log is emptied between phases where a list
 * must cover one phase alone.
 */
import { runInAction } from 'mobx';
import { expect, test, vi } from 'vitest';

import { createRecordingApplication } from '../fakes';
import type { ApplicationConfig } from './configuration';
import { createApplicationFacade } from './createApplicationFacade';
import { createFakeModules } from './fakeModules';
import type { KernelKeyboard } from './ports';

/**
 * The given config is spread last, so a test can replace the theme too. No platform hooks are
 * passed, so locales come from the config or the defaults.
 */
function create(config: Partial<ApplicationConfig> = {}) {
  const application = createRecordingApplication();
  const modules = createFakeModules(application.log);
  const theme = { onModeChange: vi.fn<(mode: string) => void>() };
  const facade = createApplicationFacade(application.sdk, { theme, ...config }, modules.factories);
  return { ...application, ...modules, facade };
}

test('the modules are made, saved and ended in order', async () => {
  const { sdk, log, facade } = create({ intl: { initLocale: (locale) => log.push(`shell speaks ${locale}`) } });
  expect(facade.state.intl).toBeUndefined();
  expect(await sdk.start()).toEqual({ status: 'started' });
  // Nothing configures a locale here, so the shell hears the default 'ru'. Appsettings are written
  // once before they are bound, and bound only after the store is connected.
  expect(log.splice(0)).toEqual([
    'storage: start',
    'locale made',
    'storage: bind locale',
    'storage: bind notifications',
    'shell speaks ru',
    'settings made',
    'positions made',
    'state made',
    'media made',
    'settings: connect',
    'storage: write appSettings',
    'storage: bind appSettings',
  ]);
  // Held from before the shutdown, so the phase can be read whatever the getter gives by then.
  const { notifications } = facade.state;
  // Not awaited yet: the next two checks cover what shutdown does synchronously, up to the
  // journal.
  const shutdown = sdk.shutdown();
  expect(notifications?.phase).toBe('suspended');
  expect(log.splice(0)).toEqual([
    'settings bindings stopped',
    'state binding stopped',
    'settings: disconnect',
    'storage: captureAndFreeze',
    'storage: journalSync',
  ]);
  expect(await shutdown).toMatchObject({ status: 'completed' });
  // Nearly the reverse of the making: media goes first and the locale last, but positions end
  // before the state although they were made before it.
  expect(log.filter((line) => line.endsWith('destroyed'))).toEqual([
    'media destroyed',
    'positions destroyed',
    'state destroyed',
    'settings destroyed',
    'locale destroyed',
  ]);
  // Unbinding before the flush could lose the last settings.
  expect(log.indexOf('storage: unbind appSettings')).toBeGreaterThan(log.indexOf('storage: flush'));
  await expect(facade.commands.appSettings.toggleOptimizationResolution(undefined as never)).rejects.toThrow(
    'Application SDK is not running',
  );
  // An empty object will do for the factories, because the phase is checked before they are
  // touched.
  expect(() => createApplicationFacade(sdk, { theme: { onModeChange: vi.fn() } }, {} as never)).toThrow(
    'Application state must be configured before SDK start',
  );
});

test.each([
  ['a stored theme of another kind', { appSettings: { volumeAudio: 'loud' } }, undefined],
  ['a language that nobody speaks', {}, { locale: { defaultLocale: 'xx' } }],
])('%s stops the start', async (_name, stored, restore) => {
  // The first case passes restore as undefined, which the destructuring defaults turn into an
  // empty object.
  const { sdk, values, log } = create({ restore });
  // Seeded before the start, because the start is when stored preferences are read.
  for (const [id, value] of Object.entries(stored)) values.set(id, value);
  const result = await sdk.start();
  expect(result).toMatchObject({ status: 'failed', errors: [new Error('Invalid application settings restore')] });
  // In a good start this is the first line that a module writes, so its absence shows that the
  // restore failed before any was made.
  expect(log).not.toContain('locale made');
});

test('a set-up given up halfway begins again at the next start', async () => {
  const started = create({ restore: { appVersion: '4.1.0' } });
  started.values.set('appSettings', { mode: 'WORKSPACE', appVersion: '4.0.0' });
  await started.sdk.start();
  // The start moves the stored version from 4.0.0 to 4.1.0.
  expect(started.values.get('appSettings')).toMatchObject({ mode: 'WORKSPACE', appVersion: '4.1.0' });

  // With the mode at INITIAL_SETUP, the value to be stored leaves the mode out and goes back to
  // version 4.0.0, so the next start finds the change of version again.
  runInAction(() => (started.settings.mode = 'INITIAL_SETUP'));
  const stored = started.readBound('appSettings') as object;
  expect(stored).toMatchObject({ appVersion: '4.0.0' });
  expect(stored).not.toHaveProperty('mode');
});

test('the language follows the user and the shell, and the shell the user', async () => {
  let changeShell: (locale: string) => void = () => {};
  const initLocale = vi.fn<(locale: string) => void>();
  const { sdk, facade, values } = create({
    restore: { locale: { defaultLocale: 'en', browserLocales: ['de-AT'] } },
    intl: {
      initLocale,
      // The listener is kept so the test can speak as the shell. The returned end does nothing, so
      // calls still reach the facade after the shutdown.
      onChangeLocale: (listener) => {
        changeShell = listener;
        return () => {};
      },
    },
  });
  await sdk.start();
  const { intl } = facade.state;
  // The browser's 'de-AT' is served by 'de' and wins over the default 'en'.
  expect(intl?.locale).toBe('de');
  await facade.commands.intl.setLocale('vi');
  expect(intl?.locale).toBe('vi-VN');
  changeShell('fr-CH');
  expect(intl?.locale).toBe('fr');
  values.set('locale', 'fr');
  // No locale serves 'xx', yet the command does not reject; the locale stays at the stored 'fr'.
  await facade.commands.intl.setLocale('xx');
  expect(intl?.locale).toBe('fr');
  // The shell hears 'fr' once, although both its own change and the 'xx' command end there.
  expect(initLocale.mock.calls).toEqual([['de'], ['vi-VN'], ['fr']]);
  await sdk.shutdown();
  // The facade itself has to ignore this late call, since the listener was never taken away.
  changeShell('ru');
  expect(intl?.locale).toBe('fr');
});

test('messages are shown by commands, and switches are read at once', async () => {
  const { sdk, facade } = create();
  await sdk.start();
  const { notificator, removeAll } = facade.commands.notifications;
  // True before anything is shown, so it tells of the switch and not of an open message. It
  // answers synchronously and therefore throws after the shutdown, where removeAll rejects.
  expect(notificator.confirms.confirmHangUp.hasActive()).toBe(true);
  const answer = notificator.confirms.confirmHangUp.show();
  const { notifications } = facade.state;
  expect(notifications?.countShownNotifications).toBe(1);
  // The shutdown cancels the open question, so its promise settles instead of hanging.
  void sdk.shutdown();
  await expect(answer).rejects.toMatchObject({ id: 'ERROR_CANCELED' });
  expect(() => notificator.confirms.confirmHangUp.hasActive()).toThrow('Application SDK is not running');
  await expect(removeAll()).rejects.toThrow('Application SDK is not running');
});

test('a module follows one source at a time', async () => {
  const { sdk, facade } = create();
  const { connectRemoteMedia } = facade.bindings;
  expect(() => connectRemoteMedia(() => true)).toThrow('Application SDK is not running');
  await sdk.start();
  const disconnect = connectRemoteMedia(() => true);
  // A different source is refused as well while the first is connected; the place is free again
  // once the disconnect is awaited.
  expect(() => connectRemoteMedia(() => false)).toThrow('Application remote media is unavailable or already connected');
  await disconnect();
  await connectRemoteMedia(() => false)();
});

test('a pause silences what is older, and makes up for what the shell says while it ends', async () => {
  let shellLocale = 'en';
  const handlers = new Set<(event: KeyboardEvent) => void>();
  const actionsOrchestrator = {
    setEscapeNextAction: (handler) => {
      handlers.add(handler);
      return () => void handlers.delete(handler);
    },
  } as KernelKeyboard;
  const { sdk, ports, log, facade } = create({
    appState: { coreApi: { actionsOrchestrator } },
    intl: {
      // Speaks only on subscribing. The facade can learn of 'fr' after the pause only by
      // subscribing anew.
      onChangeLocale: (listener) => {
        listener(shellLocale);
        return () => {};
      },
    },
  });
  await sdk.start();
  // Entry 0 holds the ports the store was made with, so the handler goes through the facade's
  // keyboard and not straight to the fake.
  const keyboard = ports.appState[0]?.actionsOrchestrator;
  const escape = vi.fn<() => void>();
  const stopListening = keyboard?.setEscapeNextAction(escape);
  const press = () => {
    for (const handler of handlers) handler({} as KeyboardEvent);
  };
  press();
  const handle = sdk.lifecycle.suspend();
  await handle.prepared;
  expect(facade.state.notifications?.phase).toBe('paused');
  log.length = 0;
  shellLocale = 'fr';
  await handle.resume();
  // The flush comes last, after both bindings and the storage have resumed, so what waited during
  // the pause meets working ports.
  expect(log).toEqual([
    'state binding resumed',
    'settings: connect',
    'settings bindings resumed',
    'storage: resume',
    'state binding flushed',
  ]);
  expect([facade.state.intl?.locale, facade.state.notifications?.phase]).toEqual(['fr', 'running']);

  // The second press leaves the count at one: a handler set before the pause stays silent after
  // it.
  press();
  expect(escape).toHaveBeenCalledOnce();
  stopListening?.();
  expect(handlers.size).toBe(0);
});
