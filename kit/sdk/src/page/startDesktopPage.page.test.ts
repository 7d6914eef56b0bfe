/*
 * Runs the desktop page against the browser's real `localStorage` and a shell assembled from
 * `inertShellApi`. Most cases go through `start`, which waits until the main module is loaded and
 * hands over the page it received. Stored texts are put in place before the start and examined
 * after the shutdown, and a second start shows what a later page makes of them. The hooks empty
 * the storage before each test and destroy the started pages after it.
 */
import { inertShellApi, type ShellApi } from '@pelora/shell-bridge';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { startDesktopPage, type DesktopPage } from './startDesktopPage';

/**
 * 16 characters four times, 64 in all. It is the same for each start, so a second page can read
 * back a password that the first one saved.
 */
const KEY = '0123456789abcdef'.repeat(4);
/**
 * Pages opened through `start`, kept for `afterEach`. Tests that call `startDesktopPage` directly
 * are not listed here.
 */
let pages: DesktopPage[] = [];

/** Starts a page under a shell, and gives it as the main module gets it. */
async function start(shell: Partial<ShellApi> = {}): Promise<DesktopPage> {
  // `shell` is spread last, so a test can replace the key and the version as well as the inert
  // functions.
  const shellApi = { ...inertShellApi, passwordStoreKey: KEY, getAppVersion: () => '4.33.1', ...shell };
  globalThis.shellApi = shellApi;
  // Resolves when `loadMainModule` is called, thus after the application runs. A startup that
  // fails never settles this promise, and the test ends by its timeout.
  return new Promise((loadMainModule) => {
    pages.push(startDesktopPage({ shellApi, loadMainModule }));
  });
}

beforeEach(() => localStorage.clear());
afterEach(async () => {
  // The pages are destroyed while the global shell is still set, and the mocks are restored last.
  // A test that blocks `setItem` therefore restores it itself before its final shutdown.
  await Promise.all(pages.map(({ applicationPage }) => applicationPage.destroy()));
  pages = [];
  globalThis.shellApi = undefined;
  vi.restoreAllMocks();
});

test('a change is saved with the end of the page, and the end is reported', async () => {
  const first = await start();
  const { commands } = first.getApplication();
  await commands.appSettings.setVolumeAudio(35);
  expect(await first.applicationPage.shutdown('user-close')).toMatchObject({
    reason: 'user-close',
    status: 'completed',
    unsavedData: false,
  });
  expect(() => first.getApplication()).toThrow('Application SDK must start before application modules');

  const second = await start();
  expect(second.getApplication().state.appSettings).toMatchObject({ volumeAudio: 35, appVersion: '4.33.1' });
  await second.getApplication().commands.appSettings.setVolumeAudio(40);
  // Persisted, so the page may come back and must stay "running". The next event leaves
  // `persisted` at its default of false and does end it.
  window.dispatchEvent(new PageTransitionEvent('pagehide', { persisted: true }));
  expect(second.applicationPage.state.phase).toBe('running');
  // The check that follows awaits nothing, so the value 40 has to be written synchronously while
  // the event is dispatched.
  window.dispatchEvent(new PageTransitionEvent('pagehide'));
  // There is no later for a page that goes away.
  expect(localStorage.getItem('14:appSettingsStore')).toContain('"volumeAudio":40');
  // Joins the end that `pagehide` began, which is why the reason is "page-unload" although this
  // call names none.
  expect(await second.applicationPage.shutdown()).toMatchObject({ reason: 'page-unload', status: 'completed' });
});

test('the end is reported as failed while settings may be lost, and can be tried again', async () => {
  const { applicationPage, getApplication } = await start();
  await getApplication().commands.appSettings.setVolumeAudio(35);
  const write = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('Full', 'QuotaExceededError');
  });
  // The failed end must not discard the value: the second `shutdown`, with a working `setItem`,
  // still writes 35.
  expect(await applicationPage.shutdown()).toMatchObject({ status: 'failed', unsavedData: true });
  write.mockRestore();
  expect(await applicationPage.shutdown()).toMatchObject({ unsavedData: false });
  expect(localStorage.getItem('14:appSettingsStore')).toContain('"volumeAudio":35');
});

test('a full storage keeps nobody out, and is made up for when there is room', async () => {
  const profile = { uuid: 'p', profileName: '', sipServerUrl: '', isRegisteredUser: true, enteredPassword: 'sesame' };
  localStorage.setItem('cacheVersion', '"14"');
  localStorage.setItem('lang', 'de');
  localStorage.setItem('14:appSettingsStore', '{"volumeAudio":70}');
  localStorage.setItem(
    '14:userConnectionSettingsStore',
    JSON.stringify({ connectionProfiles: { _items: { p: profile } } }),
  );
  // Taken before the spy replaces it, since the mock needs the real method for the writes it lets
  // through.
  const { setItem } = Storage.prototype;
  const write = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, text) {
    // Lets a text replace one of at least its own length and refuses longer ones. A missing key
    // counts as -1, so even an empty text (0 > -1) is refused as a new entry.
    if (text.length > (this.getItem(key)?.length ?? -1)) throw new DOMException('Full', 'QuotaExceededError');
    setItem.call(this, key, text);
  });
  const { applicationPage, getApplication } = await start();
  const readPassword = () =>
    applicationPage.storage?.read('connectionSettings')?.connectionProfiles?._items?.p?.enteredPassword;
  expect([getApplication().state.appSettings?.volumeAudio, readPassword()]).toEqual([70, 'sesame']);

  write.mockRestore();
  expect(readPassword()).toBe('sesame');
  expect(await applicationPage.shutdown()).toMatchObject({ status: 'completed' });
  // The text stored above had no `volumeAudioSaved`, so finding it proves that the settings were
  // written again once there was room.
  expect(localStorage.getItem('14:appSettingsStore')).toContain('"volumeAudioSaved":100');
  // The password began in plain text inside the stored profile, so the entry must have been
  // rewritten by now.
  expect(JSON.stringify(localStorage)).not.toContain('sesame');
});

test('a provided profile is there from the first start, and its password never stands in a text', async () => {
  const provided: Partial<ShellApi> = {
    shellCacheVersion: 1,
    clientSettingsFromShell: {
      profile: { serverUrl: { value: 'conf.example' }, name: { value: 'ann' } },
      settings: { autoOpenChat: { value: true } },
    },
  };
  const { applicationPage, getApplication } = await start(provided);
  expect(getApplication().state.appSettings?.isAutoOpenChat).toBe(true);
  const settings = applicationPage.storage!.read('connectionSettings')!;
  const uuid = settings.currentConnectionProfile!;
  const profile = settings.connectionProfiles!._items![uuid]!;
  expect(profile).toMatchObject({ sipServerUrl: 'conf.example', enteredName: 'ann' });
  // Contains "sesame", so the search through the whole storage below would find it.
  const signedIn = { ...profile, enteredPassword: 'open sesame' };
  applicationPage.storage!.write('connectionSettings', {
    ...settings,
    connectionProfiles: { _items: { [uuid]: signedIn } },
  });
  await applicationPage.shutdown();
  expect(JSON.stringify(localStorage)).not.toContain('sesame');

  const next = await start(provided);
  const restored = next.applicationPage.storage!.read('connectionSettings');
  // The shell provides the same profile again at the second start. It must keep its uuid and the
  // password entered meanwhile.
  expect(restored?.connectionProfiles?._items?.[uuid]).toEqual(signedIn);
});

test('provided settings that make no sense stop the page at once', () => {
  const settings = { autorun: { value: 'yes' }, autoMute: { value: 1 } };
  const shellApi = { ...inertShellApi, shellCacheVersion: 1, clientSettingsFromShell: { settings } } as never;
  // Thrown synchronously, before a page exists, so there is nothing to destroy. The pattern wants
  // both problems in one message, in the order autorun, autoMute.
  expect(() => startDesktopPage({ shellApi, loadMainModule: () => {} })).toThrow(/autorun.*: .+, .*autoMute.*: .+/);
});

test('the document says which language it is in, also to screen readers', async () => {
  localStorage.setItem('cacheVersion', '"14"');
  localStorage.setItem('lang', 'de');
  const { getApplication } = await start();
  expect(document.documentElement.lang).toBe('de');
  await getApplication().commands.intl.setLocale('fr');
  expect(document.documentElement.lang).toBe('fr');
});

test('a main module that fails ends the application', async () => {
  const logged = new Promise<unknown[]>((resolve) => {
    vi.spyOn(console, 'error').mockImplementation((...parameters) => resolve(parameters));
  });
  const failure = new Error('No screen');
  const { applicationPage } = startDesktopPage({
    shellApi: inertShellApi,
    loadMainModule: () => Promise.reject(failure),
  });
  // `run` logs after its shutdown has finished, so the phase can be checked right after this
  // without further waiting.
  expect(await logged).toEqual(['Desktop startup failed', failure]);
  expect(applicationPage.state).toMatchObject({ phase: 'stopped', lastShutdown: { reason: 'manual' } });
});

test('the kernel asks about calls as soon as somebody can answer', async () => {
  const sendSetAlwaysOnTop = vi.fn<(isAlwaysOnTop: boolean) => void>();
  const { getApplication, setConnectionStateStore } = await start({
    isAvailableAlwaysOnTopInCall: true,
    sendSetAlwaysOnTop,
  });
  await getApplication().commands.appSettings.setIsAlwaysOnTopInCall(true);
  // The setting is on, but no connection store is there to say that a call is in progress, so the
  // shell must not be told true yet.
  expect(sendSetAlwaysOnTop).not.toHaveBeenCalledWith(true);
  const no = () => false;
  // Handing over the store has to be enough to trigger the message: the setting itself does not
  // change again.
  setConnectionStateStore({
    hasIncomingAvailable: no,
    hasCallInProgress: () => true,
    hasActiveCall: no,
    hasActiveStream: no,
  });
  expect(sendSetAlwaysOnTop).toHaveBeenLastCalledWith(true);
});
