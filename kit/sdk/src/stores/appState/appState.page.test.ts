/*
 * Checks the application state store against the browser's own objects: the user agent, the
 * address and the document's full screen. A store is built after the browser has been put into the
 * wanted condition, and its state is then read through the public view. The user agent, the
 * address and the full screen request are shared by the tests here, so a test that changes one
 * puts it back.
 */
import { expect, test, vi } from 'vitest';

import type { AppStateInitialState } from '../../application/facade/ports';
import { createAppStateStore } from './createAppStateStore';

type Components = AppStateInitialState['componentsManager'];

const createComponents = (componentsManager: Components) =>
  createAppStateStore({ initialState: { componentsManager }, environment: { hasSupportedFullScreen: () => true } })
    .state.componentsManager;

// Names are matched whatever their case and the spaces around them: ' Chat , FULLSCREEN' takes
// away chat and full screen and leaves the microphone. With isPWA set, 'all' from the address
// takes nothing away, while 'mic' from the configuration still does.
test.each<[title: string, components: Components, chat: boolean, mic: boolean, fullscreen: boolean]>([
  ['nothing is switched off', {}, true, true, true],
  ['an address lists some', { noControlsFromUrl: ' Chat , FULLSCREEN' }, false, true, false],
  ['a configuration lists all', { noControlsFromConfig: 'All' }, false, false, false],
  ['an installed page has no address', { noControlsFromUrl: 'all', isPWA: true }, true, true, false],
  ['its configuration counts', { noControlsFromConfig: 'mic', isPWA: true }, true, false, false],
])('components: %s', (_title, components, ...expected) => {
  const manager = createComponents(components);
  expect([manager.hasAvailable('Chat'), manager.hasAvailableMic(), manager.hasAvailableFullscreen()]).toEqual(expected);
});

test('a phone can share and send less', () => {
  // Builds a new store for each look, so that nothing an earlier store worked out under another
  // user agent is kept.
  const look = () => {
    const manager = createComponents({});
    return [manager.hasAvailableScreenShare(), manager.hasAvailableUserMedia(), manager.hasAvailablePIP()];
  };
  expect(look()).toEqual([true, true, true]);
  const userAgent = vi.spyOn(navigator, 'userAgent', 'get');
  userAgent.mockReturnValue(
    'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.0 Mobile/15E148 Safari/604.1',
  );
  expect(look()).toEqual([false, false, false]);
  userAgent.mockRestore();
});

test('a browser that refuses full screen has the last word', async () => {
  const request = vi
    .spyOn(document.documentElement, 'requestFullscreen')
    .mockRejectedValue(new TypeError('No gesture'));
  const { state, executableActions, destroy } = createAppStateStore({ coreApi: { fullscreen: { type: 'document' } } });
  executableActions.activateFullscreen.execute();
  // The state is on at once, since the refusal arrives only with a later microtask. The poll below
  // then sees it fall back to what the document really shows.
  expect([state.screenFull.active, request.mock.calls.length]).toEqual([true, 1]);
  await expect.poll(() => state.screenFull.active).toBe(false);
  destroy();
  request.mockRestore();
});

test('the page notices that it is installed', () => {
  const address = location.href;
  history.replaceState(undefined, '', '?source=PWA');
  const { state } = createAppStateStore({ coreApi: { syncPWA: true } });
  // The first store keeps the answer from its start although the address is back. The second has
  // no syncPWA, so it stays at false.
  history.replaceState(undefined, '', address);
  expect([state.componentsManager.isPWA, createComponents({}).isPWA]).toEqual([true, false]);
});
