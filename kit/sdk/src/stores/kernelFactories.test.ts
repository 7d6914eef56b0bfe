/*
 * Runs the real store factories in one application, with a recording sdk and a fake keyboard, from
 * start through a pause to shutdown. One observable box stands for the call and feeds both the
 * fullscreen key condition and the remote media connection.
 */
import { observable, runInAction } from 'mobx';
import { expect, test, vi } from 'vitest';

import { createApplicationFacade } from '../application/facade/createApplicationFacade';
import { createRecordingApplication } from '../application/fakes';
import { createFakeKeyboard } from './fakeKeyboard';
import { kernelFactories } from './kernelFactories';

test('the modules work together in an application that pauses and ends', async () => {
  const { sdk, readBound } = createRecordingApplication();
  const keyboard = createFakeKeyboard();
  const call = observable.box(true);
  const onModeChange = vi.fn<(mode: string) => void>();
  const { state, commands, bindings } = createApplicationFacade(
    sdk,
    {
      theme: { onModeChange },
      appSettingsConnections: { actionsOrchestrator: keyboard },
      appState: { coreApi: { actionsOrchestrator: keyboard, fullscreenHotKeyConditions: [() => call.get()] } },
    },
    kernelFactories,
  );
  expect(await sdk.start()).toEqual({ status: 'started' });
  const disconnect = bindings.connectRemoteMedia(() => call.get());

  await commands.appSettings.setThemeMode('light');
  // The cast lets a value through that the type excludes, so the refusal has to come at run time.
  await expect(commands.appSettings.setThemeMode('blue' as 'dark')).rejects.toThrow('CONCURRENT_ACTION_NOT_ALLOWED');
  keyboard.press('KeyAltFUp');
  expect(readBound('appSettings')).toMatchObject({ themeMode: 'light', mode: 'COMPACT' });
  // 'dark' was reported before the first command here, and the refused 'blue' left no call.
  expect(onModeChange.mock.calls).toEqual([['dark'], ['light']]);

  const pause = sdk.lifecycle.suspend();
  await pause.prepared;
  expect(keyboard.size).toBe(0);
  await pause.resume();
  keyboard.press('KeyAltHUp');
  expect(readBound('appSettings')).toMatchObject({ mode: 'SUPER_COMPACT' });

  commands.remoteMedia.toggleMainStream();
  runInAction(() => call.set(false));
  // The toggle had hidden the main stream. The reset at the end of the call shows it again, so the
  // connection made before the pause still works after it.
  expect(state.remoteMedia).toMatchObject({ isHiddenMainStream: false });
  await disconnect();
  expect(await sdk.shutdown()).toMatchObject({ status: 'completed' });
  expect(keyboard.size).toBe(0);
});
