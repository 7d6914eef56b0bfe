/*
 * Runs whole application pages with the web pieces against the real `localStorage` and `window`.
 * `start` creates a page, waits until it has started and merges the page with its application, so
 * a test can reach state, commands and storage from one object. The tests cover what a variant
 * offers, how the address and stored settings combine, and what a pause does to a running page.
 */
import { afterEach, expect, onTestFinished, test } from 'vitest';

import { getApplicationHost } from '../host/ApplicationHost';
import { createApplicationPage, type ApplicationPageConfig } from '../page/createApplicationPage';
import { createWebPieces } from './createWebPieces';
import { suspendApplication } from './host/suspendApplication';

// The tests share one origin, so keys left by one would be restored by the next.
afterEach(() => localStorage.clear());

async function start(config: Partial<ApplicationPageConfig>, restore = {}) {
  const application = { theme: { onModeChange: () => {} }, restore };
  const page = createApplicationPage(
    { applicationId: 'test', variant: 'web', pwa: 'external', application, ...config },
    createWebPieces(),
  );
  // Registered before the start, so that a page which fails to start is destroyed too.
  onTestFinished(async () => {
    await page.destroy();
  });
  expect(await page.start()).toEqual({ status: 'started' });
  return { ...page, ...page.application! };
}

test('a screencast keeps its one setting under its own key, and has steps but no application state', async () => {
  // Without a `storage` name space the setting goes to the older key, which is checked at the end.
  const { state, commands, shutdown } = await start({ variant: 'screencast', legacyPersistence: true });
  expect([state.settingsSteps?.steps.length, state.appState, state.netInfo]).toEqual([4, undefined, undefined]);
  await expect(commands.appState.setLoaded()).rejects.toThrow('Application state is unavailable for this variant');
  await expect(commands.pwa.skipUpdate()).rejects.toThrow('Application PWA is unavailable');
  await commands.appSettings.setIsAutoAnswer(true);
  await shutdown();
  expect(localStorage.getItem('14:AppSettings')).toBe('{"isAutoAnswer":true}');
});

test.each([
  [{}, true],
  [{ conference: '3002' }, false],
  [{ conference: '3002', pin: '1' }, true],
])(
  'with the address %j a stored PIN is only for its own conference',
  async (purgatoryAutoConnectionUrl, isAvailable) => {
    // The stored PIN belongs to 3001. An address with 3002 and no PIN must not use it, while 3002
    // with its own PIN 1 can connect, as can a page without an address.
    const initial = { purgatoryAutoConnectionSettings: { conference: '3001', pin: '4711' } };
    const theme = { onModeChange: () => {} };
    // `application` replaces the default one of `start` as a whole, so the theme has to be given
    // again.
    const { state } = await start({ application: { theme, restore: { initial }, purgatoryAutoConnectionUrl } });
    expect(state.purgatoryAutoConnection?.isAvailableAutoConnectionPurgatory).toBe(isAvailable);
  },
);

test('a web page takes settings from its address, and saves and refuses everything while it is paused', async () => {
  // A fresh name space keeps the envelope apart from those of other runs.
  const storage = { namespace: crypto.randomUUID() };
  const page = await start({ storage }, { url: { isEnabledRemoteControlCamera: 'true' } });
  const { state, commands, bindings } = page;
  let connections = 0;
  bindings.connectNetInfo(() => connections++);
  expect(state.appSettings?.isEnabledRemoteControlCamera).toBe(true);
  await commands.appSettings.setVolumeAudio(30);

  const host = getApplicationHost(window);
  const suspension = suspendApplication(host);
  // Nothing has called `flush`, so the envelope read next shows that preparing the pause saves the
  // volume.
  const { assertCurrent } = await suspension.prepared;
  expect(localStorage.getItem(`pelora:application-sdk:${storage.namespace}:preferences:envelope`)).toContain(
    '"volumeAudio":30',
  );
  await expect(commands.netInfo.setOffline()).rejects.toThrow('Application SDK is not running');
  expect(() => host.reserve({} as never)).toThrow('Application host is suspended');

  await suspension.resume();
  // The check handed out for the pause is void once the page has resumed.
  expect(assertCurrent).toThrow('no longer current');
  await commands.appSettings.setVolumeAudio(40);
  // The count stays at 1: resuming doesn't connect a second time.
  expect([page.storage?.read('appSettings')?.volumeAudio, connections]).toEqual([40, 1]);
});
