/*
 * Drives the application state through its ports and looks at what comes out: the public state, a
 * log of calls to the shell, or the error thrown. The first three tests give ports to the store
 * itself. The last two go through the binding of the main module, which lays a second set of ports
 * over those of the start and can be paused, resumed and stopped. Sources and observables stand in
 * for shell and devices, and their changes take effect synchronously, so each step can be checked
 * right after it.
 */
import { observable, runInAction } from 'mobx';
import { expect, test, vi } from 'vitest';

import type { AppStateCoreApi, Subscribe } from '../../application/facade/ports';
import { createFakeKeyboard } from '../fakeKeyboard';
import { createAppStateBinding } from './createAppStateBinding';
import { createAppStateStore } from './createAppStateStore';

/** Something that can be subscribed to. It remembers even those who have left, as a late call of the shell does. */
function createSource<Value = void>() {
  const listeners: ((value: Value) => void)[] = [];
  const subscribe: Subscribe<Value> = (listener) => {
    listeners.push(listener);
    return () => {};
  };
  const emit = (value: Value) => listeners.forEach((listener) => listener(value));
  return { subscribe, emit };
}

test('share and whiteboard take turns below the pictures', () => {
  const { state, executableActions: act } = createAppStateStore();
  // Lists whatever is open, so two panels open together would show up as 'sharewhiteboard'.
  const look = () => {
    const { isHidden, isShareOpened, isWhiteBoardOpened } = state.workspaceBottomRouter;
    return [isHidden && 'hidden', isShareOpened && 'share', isWhiteBoardOpened && 'whiteboard'].filter(Boolean).join();
  };
  const panels = [look()];
  // Closing the share while the whiteboard is open changes nothing. The first toggle then puts the
  // share in place of the whiteboard, and the second hides the whole area.
  for (const name of [
    'setWorkspaceWhiteBoardOpened',
    'closeWorkspaceShare',
    'toggleWorkspaceShareOpened',
    'toggleWorkspaceShareOpened',
  ] as const) {
    act[name].execute();
    panels.push(look());
  }
  expect(panels).toEqual(['hidden', 'whiteboard', 'whiteboard', 'share', 'hidden']);
});

test('the page is ready while it can be seen and the computer is awake', () => {
  const visibility = createSource<boolean>();
  const [sleep, wake] = [createSource(), createSource()];
  const { state, executableActions } = createAppStateStore({
    initialState: { isVisible: false },
    coreApi: {
      onChangeVisibility: visibility.subscribe,
      onSuspendedToSleepMode: sleep.subscribe,
      onResumedFromSleepMode: wake.subscribe,
    },
  });
  // Starts as false because of isVisible alone. Each of the three events below flips the answer
  // once.
  const ready = [state.isReadyApp];
  for (const happen of [() => visibility.emit(true), () => sleep.emit(), () => wake.emit()]) {
    happen();
    ready.push(state.isReadyApp);
  }
  expect(ready).toEqual([false, true, false, true]);
  // Connecting an empty set of ports ends the earlier subscriptions. The sources still call their
  // old listeners, and these calls must no longer reach the state, which stays ready.
  executableActions.connect.execute({});
  visibility.emit(false);
  sleep.emit();
  expect(state.isReadyApp).toBe(true);
});

test('full screen follows keyboard and workspace, and the shell follows it', () => {
  const log: string[] = [];
  const keyboard = createFakeKeyboard();
  // Observable, because the conditions and the workspace mode are followed by reactions. With
  // hasStream true, one of the two hot key conditions holds from the beginning.
  const world = observable({ isWorkspaceMode: false, hasCall: false, hasStream: true });
  const { state, destroy } = createAppStateStore({
    coreApi: {
      fullscreen: {
        type: 'shell',
        activateFullscreenMode: () => log.push('full'),
        deactivateFullscreenMode: () => log.push('window'),
      },
      appSettingsStore: world,
      actionsOrchestrator: keyboard,
      fullscreenHotKeyConditions: [() => world.hasCall, () => world.hasStream],
    },
  });
  keyboard.press('KeyAltFUp');
  // Escape has a handler only because the key before it switched full screen on.
  keyboard.press('Escape');
  expect([log.splice(0), state.screenFull.active]).toEqual([['full', 'window'], false]);

  // Now both conditions hold and the key is registered twice. A press must run one handler only:
  // two would switch full screen on and straight off again.
  runInAction(() => (world.hasCall = true));
  keyboard.press('KeyAltFUp');
  runInAction(() => (world.isWorkspaceMode = true));
  expect(log.splice(0)).toEqual(['full', 'window']);
  runInAction(() => Object.assign(world, { hasCall: false, hasStream: false }));
  keyboard.press('KeyAltFUp');
  // No key is left at all: both conditions are false, and Escape was given back when the workspace
  // mode ended full screen.
  expect([log, keyboard.size]).toEqual([[], 0]);
  // Registers the key once more, so that destroy has something to remove.
  runInAction(() => (world.hasCall = true));
  destroy();
  expect(keyboard.size).toBe(0);
});

/** An application with the ports of its start, and what its main module brings: devices, sign-in and the loader. */
function setUpBinding() {
  const store = createAppStateStore();
  // The two flags are separate because ports may already be attached while the application is
  // still on its way to running.
  const life = { isRunning: true, isAttaching: false };
  const visibility = createSource<boolean>();
  const base: AppStateCoreApi = { onChangeVisibility: visibility.subscribe };
  const binding = createAppStateBinding({
    getStore: () => store,
    getBase: () => base,
    isRunning: () => life.isRunning,
    canAttach: () => life.isRunning || life.isAttaching,
  });
  const devices = observable({ status: 'loading', isAvatarTrackAvailable: false, isAvatarTrackFailed: false });
  const hideInitialLoader = vi.fn<(isImmediate?: boolean) => void>();
  const ports = {
    mediaDevicesStore: {
      state: { systemDevices: { getStatus: () => devices.status, getVideoPreview: () => devices } },
    },
    hasStartedAuthorizationService: () => true,
    hideInitialLoader,
  };
  // A failure counts as an answer too, so this is enough for the state to be loaded. One action
  // changes both values, so no reaction sees just one of them.
  const load = () => runInAction(() => void Object.assign(devices, { status: 'failed', isAvatarTrackFailed: true }));
  return { ...store, binding, life, visibility, ports, load, hideInitialLoader };
}

test('the loader goes when devices and sign-in have their answer, though not while the application rests', () => {
  const { state, binding, life, visibility, ports, load, hideInitialLoader } = setUpBinding();
  binding.connect(ports);
  expect(() => binding.connect(ports)).toThrow('AppState binding slot is occupied or cleanup is in progress');
  visibility.emit(false);
  expect(state.isVisible).toBe(false);

  life.isRunning = false;
  binding.pause();
  // Devices answer and the page becomes visible during the pause. Neither may show in the state,
  // as no ports are connected.
  load();
  visibility.emit(true);
  expect([state.isLoaded, state.isVisible]).toEqual([false, false]);
  life.isAttaching = true;
  binding.resume();
  // Resuming finds the devices' answer at once, but the application isn't running yet, so the call
  // to the loader is kept back.
  expect([state.isLoaded, hideInitialLoader.mock.calls.length]).toEqual([true, 0]);
  life.isRunning = true;
  binding.flush();
  // The second flush finds an empty queue, so the loader is told once. Its argument is undefined
  // because the loaded state asks for no immediate hiding.
  binding.flush();
  expect(hideInitialLoader.mock.calls).toEqual([[undefined]]);
});

test('without the main module the ports of the start hold', () => {
  const { state, binding, visibility, ports, load } = setUpBinding();
  const failure = new Error('no devices');
  const broken = {
    ...ports,
    hasStartedAuthorizationService: () => {
      throw failure;
    },
  };
  binding.connect(ports)();
  // Comes after the disconnect, so the state must not become loaded. It also matters for the next
  // step: hasStartedAuthorizationService is asked only once the devices have answered, and without
  // that the broken port would never throw.
  load();
  expect(() => binding.connect(broken)).toThrow(failure);
  // Shows that the failed connect has put the ports of the start back, since visibility comes from
  // them.
  visibility.emit(false);
  expect([state.isLoaded, state.isVisible]).toEqual([false, false]);
  binding.stop();
  visibility.emit(true);
  expect(state.isVisible).toBe(false);
  expect(() => binding.connect(ports)).toThrow('Application SDK is not running');
});
