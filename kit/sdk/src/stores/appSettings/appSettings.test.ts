/*
 * Drives the settings store through its public actions and compares the resulting state, and the
 * calls made to fake ports, with fixed expectations. The first tests work with startup options
 * alone; the later ones use the connect helper, which hands ports to a store that already runs.
 * What changes in the outside world is kept in mobx observables, so a change inside runInAction
 * makes the bindings react before the next line. That is why expectations can follow directly,
 * without waiting.
 */
import { observable, runInAction } from 'mobx';
import { afterEach, expect, test, vi } from 'vitest';

import type { AppSettingsPorts } from '../../application/facade/ports';
import { APP_SETTINGS_SCHEMAS, AppMode } from '../../preferences/appSettings';
import { createFakeKeyboard } from '../fakeKeyboard';
import { createAppSettingsStore } from './createAppSettingsStore';
import { HOTKEYS } from './hotkeys';

// One test below stubs NODE_ENV; without this the stubbed mode would stay on for the tests after
// it.
afterEach(() => void vi.unstubAllEnvs());

test('the sound comes back as loud as it was', () => {
  const { state, executableActions: act } = createAppSettingsStore();
  const sound = () => [state.volumeAudio, state.isMutedAudio];
  // A volume is clamped to 0..100: 150 becomes 100, and -5 becomes 0, which also counts as muted.
  act.setVolumeAudio.execute(150);
  expect(sound()).toEqual([100, false]);
  act.setVolumeAudio.execute(-5);
  expect(sound()).toEqual([0, true]);
  // Muting at volume 0 must not remember 0 as the level to return to. The last audible level was
  // 100, so unmuting gives 100.
  act.muteAudio.execute();
  act.unmuteAudio.execute();
  expect(sound()).toEqual([100, false]);
  act.setVolumeAudio.execute(40);
  act.muteAudio.execute();
  // The sound was muted before it was disabled, so enabling must leave it muted. The 40 is still
  // remembered for the unmute that follows.
  act.disableAudio.execute();
  act.enableAudio.execute();
  expect([...sound(), state.isDisabledAudio]).toEqual([0, true, false]);
  act.unmuteAudio.execute();
  // Now the sound is on when it is disabled: it reads 0 and muted meanwhile, and enabling alone
  // brings 40 back.
  act.disableAudio.execute();
  expect([...sound(), state.isDisabledAudio]).toEqual([0, true, true]);
  act.enableAudio.execute();
  expect(sound()).toEqual([40, false]);
});

test('the theme is applied at once and on each change, and an unknown one is refused', () => {
  const onModeChange = vi.fn<(mode: string) => void>();
  const { executableActions, destroy } = createAppSettingsStore({
    initialState: { themeMode: 'light' },
    coreApi: { theme: { onModeChange } },
  });
  const onValidationError = vi.fn<() => void>();
  // The cast gets an unknown mode past the compiler. It ends in onValidationError and not in the
  // port, which hears 'light' from the start and then 'system'.
  executableActions.setThemeMode.execute('blue' as 'dark', { onValidationError });
  executableActions.setThemeMode.execute('system');
  expect(onModeChange.mock.calls).toEqual([['light'], ['system']]);
  expect(onValidationError).toHaveBeenCalledTimes(1);
  destroy();
});

test('storage takes the settings as they are, and leaves out what belongs to the page', () => {
  const { state, executableActions } = createAppSettingsStore({ initialState: { hotkeys: HOTKEYS } });
  executableActions.setIsAutoAnswer.execute(true);
  expect(state.isAutoMute).toBe(true);
  // The snapshot still holds the hotkeys given above; it is the desktop schema that has to drop
  // them while the rest stays valid.
  const stored = APP_SETTINGS_SCHEMAS.desktop.encode(state.getSnapshot());
  expect(stored).toMatchObject({ status: 'valid', value: { isAutoAnswer: true, mode: 'INITIAL_SETUP' } });
  expect(stored).not.toHaveProperty('value.hotkeys');
});

// mobx-state-tree skips its own type checks when NODE_ENV is 'production', so the refusal has to
// hold in both modes.
test.each(['development', 'production'])('a number that storage would refuse changes nothing in a %s build', (mode) => {
  vi.stubEnv('NODE_ENV', mode);
  const { state, executableActions: act } = createAppSettingsStore({
    initialState: { volumeAudio: 40, widthAside: 300 },
  });
  const onError = vi.fn<(error: unknown) => void>();
  // 33.3 lies between 0 and 100 and is refused all the same, so clamping does not make a number
  // valid. The height was never set and must stay undefined.
  act.setVolumeAudio.execute(33.3, { onError });
  act.setWidthAside.execute(Number.NaN, { onError });
  act.setHeightWhiteboard.execute(Infinity, { onError });
  expect(onError).toHaveBeenCalledTimes(3);
  expect(state).toMatchObject({ volumeAudio: 40, widthAside: 300, heightWhiteboard: undefined });
});

/**
 * Connects after creation, so ports without an owner meet a store that has already run its startup
 * connection. The returned onError hears of failures in this first connect; a test may pass it on
 * to later ones.
 */
function connect(ports: AppSettingsPorts, mode: AppMode = AppMode.WORKSPACE) {
  const store = createAppSettingsStore({ initialState: { mode } });
  const onError = vi.fn<(error: unknown) => void>();
  store.executableActions.connect.execute(ports, { onError });
  return { ...store, onError };
}

test('the mode follows the window, the calls and the keyboard', () => {
  const world = observable({ isFullscreen: false, hasIncoming: false, isOnline: false });
  const change = (now: Partial<typeof world>) => runInAction(() => void Object.assign(world, now));
  const keyboard = createFakeKeyboard();
  const { state, executableActions } = connect(
    {
      appStateStore: {
        screenFull: {
          // A getter, so that the observable is read inside the binding and tracked there. A plain
          // property would keep the value of this moment.
          get active() {
            return world.isFullscreen;
          },
        },
      },
      userConnectionStateStore: { state: { hasIncomingAvailable: () => world.hasIncoming } },
      onlineMode: { hasAvailable: () => world.isOnline, hasActiveFullscreen: () => world.isFullscreen },
      actionsOrchestrator: keyboard,
    },
    AppMode.INITIAL_SETUP,
  );
  const modes = [state.mode];
  // Each step turns one condition true: a call ends the set-up, going online gives ONLINE, full
  // screen gives COMPACT, leaving it while online gives ONLINE again, and going offline gives
  // WORKSPACE.
  for (const now of [
    { hasIncoming: true },
    { isOnline: true },
    { isFullscreen: true },
    { isFullscreen: false },
    { isOnline: false },
  ]) {
    change(now);
    modes.push(state.mode);
  }
  expect(modes).toEqual(['INITIAL_SETUP', 'WORKSPACE', 'ONLINE', 'COMPACT', 'ONLINE', 'WORKSPACE']);

  // The key is held in the compact modes only, so in WORKSPACE a press changes nothing. After full
  // screen has led to COMPACT, presses switch between SUPER_COMPACT and COMPACT.
  keyboard.press('KeyAltHUp');
  expect(state.mode).toBe('WORKSPACE');
  change({ isFullscreen: true });
  keyboard.press('KeyAltHUp');
  expect(state.mode).toBe('SUPER_COMPACT');
  keyboard.press('KeyAltHUp');
  expect(state.mode).toBe('COMPACT');
  // The ports came without an owner, so undefined names them. The mode is still COMPACT, so it is
  // the disconnection that frees the key.
  executableActions.disconnect.execute(undefined);
  expect(keyboard.size).toBe(0);
});

test('a disconnection that comes while a key is being taken gives the key back', () => {
  const keyboard = createFakeKeyboard();
  const { executableActions: act } = connect({
    actionsOrchestrator: {
      ...keyboard,
      // Disconnects from within the registration, before there is anything to release. The
      // registration that then comes back too late has to be undone, hence size 0.
      setKeyAltHUpNextAction: (handler) => {
        act.disconnect.execute(undefined);
        return keyboard.setKeyAltHUpNextAction(handler);
      },
    },
  });
  act.setCompactMode.execute();
  expect(keyboard.size).toBe(0);
  // The mode is still compact, so a new connection takes the key at once.
  act.connect.execute({ actionsOrchestrator: keyboard });
  expect(keyboard.size).toBe(1);
});

test('the shell hears of its own settings', () => {
  const call = observable.box(false);
  const sendIsAutorunToShell = vi.fn<(isAutoRun: boolean) => void>();
  const sendIsAlwaysOnTopInCallToShell = vi.fn<(isOnTop: boolean) => void>();
  const { executableActions: act } = connect({
    sendIsAutorunToShell,
    sendIsAlwaysOnTopInCallToShell,
    hasCallInProgress: () => call.get(),
  });
  act.enableAutoRun.execute();
  // The false is the value at connection, sent without a change; the true comes from
  // enableAutoRun.
  expect(sendIsAutorunToShell.mock.calls).toEqual([[false], [true]]);
  // Without a call the combined value stays false, so nothing is sent. The call's start sends true
  // and its end false; clearing the setting afterwards leaves it false, and no third message goes
  // out.
  act.setIsAlwaysOnTopInCall.execute(true);
  runInAction(() => call.set(true));
  runInAction(() => call.set(false));
  act.setIsAlwaysOnTopInCall.execute(false);
  expect(sendIsAlwaysOnTopInCallToShell.mock.calls).toEqual([[true], [false]]);
});

test.each([
  ['Ann', '1001', 'ann'],
  ['', '1001', '1001'],
  ['sip//conf.example.org-1001-a', undefined, '1001'],
  ['sip', undefined, 'sip'],
  [undefined, undefined, undefined],
])('the watermark of %s and %s is %s', (participantName, number, expected) => {
  // Starts switched off because the watermark binding reacts to changes and does not report its
  // first value. Switching it on is the change that brings the name.
  const isEnabled = observable.box(false);
  const { state } = connect({
    watermark: {
      isEnabled: () => isEnabled.get(),
      getParticipantName: () => participantName,
      getAuthUserNumber: () => number,
    },
  });
  runInAction(() => isEnabled.set(true));
  expect(state.watermarkVideo).toBe(expected);
  runInAction(() => isEnabled.set(false));
  expect(state.watermarkVideo).toBeUndefined();
});

test('each owner has one set of ports, and a broken one leaves nothing behind', () => {
  const log: string[] = [];
  const send = (name: string) => (isAutoRun: boolean) => void log.push(`${name} ${isAutoRun}`);
  const { executableActions: act, onError } = connect({ owner: 'a', sendIsAutorunToShell: send('old') });
  act.connect.execute({ owner: 'b', sendIsAutorunToShell: send('other') });
  act.connect.execute({
    owner: 'a',
    // Connects the same owner again while its ports are still being bound. The inner connection
    // wins: 'new' stays, and the rest of the outer one must not be set up, so hasCallInProgress is
    // never asked.
    sendIsAutorunToShell: (isAutoRun) => {
      log.push(`passing ${isAutoRun}`);
      act.connect.execute({ owner: 'a', sendIsAutorunToShell: send('new') });
    },
    hasCallInProgress: () => log.push('never asked') > 0,
    sendIsAlwaysOnTopInCallToShell: () => {},
  });
  act.enableAutoRun.execute();
  expect(log.splice(0)).toEqual(['old false', 'other false', 'passing false', 'new false', 'other true', 'new true']);

  const failure = new Error('no name');
  const broken: AppSettingsPorts = {
    owner: 'a',
    sendIsAutorunToShell: send('broken'),
    watermark: {
      isEnabled: () => {
        throw failure;
      },
    },
  };
  // The autorun port is bound first and hears 'broken true' before the watermark throws. What was
  // bound has to be undone, so the next change reaches 'other' alone; 'new' does not come back
  // either.
  act.connect.execute(broken, { onError });
  expect(onError).toHaveBeenCalledExactlyOnceWith(failure);
  act.disableAutoRun.execute();
  expect(log).toEqual(['broken true', 'other false']);
});
