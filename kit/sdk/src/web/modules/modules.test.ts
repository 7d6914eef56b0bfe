import { isCancelError } from '@pelora/async';
import { observable, runInAction } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { createCallFloatActions } from './CallFloatActions';
import { createPurgatoryAutoConnection } from './createPurgatoryAutoConnection';
import { createSettingsSteps } from './createSettingsSteps';
import { NetInfo } from './NetInfo';

// Ping pauses and tone lengths pass by advancing the clock, so no test waits in real time.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * For tests in which no error may be reported: expect.unreachable throws when it is reached.
 */
const onError = (error: unknown) => expect.unreachable(String(error));

/** Answers every question with no, until `set` says otherwise. */
function createSources<Name extends string>(...names: Name[]) {
  // An observable map lets the reactions in the modules notice a change, even for a name that had
  // no entry when it was read.
  const facts = observable.map<Name, boolean>();
  const sources = Object.fromEntries(names.map((name) => [name, () => facts.get(name) ?? false])) as Record<
    Name,
    () => boolean
  >;
  return {
    sources,
    // One action for all changes, so reactions see them together. A call can replace an incoming
    // one without a moment in which neither is there.
    set: (changes: Partial<Record<Name, boolean>>) =>
      void runInAction(() => facts.merge(changes as Record<Name, boolean>)),
  };
}

test('the network is followed until the observation ends', () => {
  const netInfo = new NetInfo();
  const connection = Object.assign(new EventTarget(), { effectiveType: 'slow-2g' as const });
  const events = new EventTarget();
  let isOnline = true;
  const stop = netInfo.observe({ events, connection, isOnline: () => isOnline }, onError, () => {});
  isOnline = false;
  events.dispatchEvent(new Event('offline'));
  stop();
  isOnline = true;
  events.dispatchEvent(new Event('online'));
  // Still offline, because the 'online' event came after stop. The type 'slow-2g' was read when
  // observing began and counts as 2g.
  expect(netInfo.state).toMatchObject({ isOffline: true, is2g: true, is3g: false });
});

test('a ping is tried three times, and no more once it is cancelled', async () => {
  const netInfo = new NetInfo();
  const request = vi.fn(() => Promise.reject(new Error('Down')));
  const failure = netInfo.pingServer(request).catch((error: unknown) => error);
  // Two pauses of 650 ms, after which the third attempt has failed.
  await vi.advanceTimersByTimeAsync(1300);
  expect(await failure).toEqual(new Error('call limit (3) is reached'));
  const cancelled = netInfo.pingServer(request).catch(isCancelError);
  netInfo.cancelPings();
  await vi.runAllTimersAsync();
  // Three requests from the first ping and one from the second, which sends its first request at
  // once and is cancelled before it can set a timer.
  expect([await cancelled, request.mock.calls.length]).toEqual([true, 4]);
});

test('the floating buttons are of use in a call, but not while a share is asked for', () => {
  const { sources, set } = createSources('hasCallActive', 'hasPurgatoryActive', 'hasRequestedShare');
  const actions = createCallFloatActions();
  actions.observeAvailability(sources, onError);
  // The second change adds to the first: the waiting room is still active when the share is
  // requested.
  const seen = [{ hasPurgatoryActive: true }, { hasRequestedShare: true }].map((changes) => {
    set(changes);
    return actions.state.disabled;
  });
  expect(seen).toEqual([false, true]);
});

/**
 * Sets up a page opened for conference 3002 and records the tones it plays. The PIN is handed over
 * in Base64, while the tones expected below are its plain digits and a closing '#'.
 */
function waitWithPin() {
  const room = observable.box<string | undefined>();
  const tones: string[] = [];
  const connection = createPurgatoryAutoConnection({ conference: '3002', pin: btoa('4711') });
  const requestTone = (character: string) => {
    tones.push(character);
    // A tone lasts 100 ms unless it is aborted, and an abort is recorded among the tones.
    return { promise: new Promise((resolve) => setTimeout(resolve, 100)), abort: () => void tones.push('aborted') };
  };
  connection.observe(
    {
      requestTone,
      hasPurgatoryRoom: () => room.get() !== undefined,
      getConference: () => room.get(),
      hasCallActive: () => true,
    },
    onError,
  );
  // Changes the room, lets the time pass and returns the tones since the last call. Splicing
  // clears the record, so each result stands for one visit.
  const enter = async (conference: string | undefined, duration = 2000) => {
    runInAction(() => room.set(conference));
    await vi.advanceTimersByTimeAsync(duration);
    return tones.splice(0).join(' ');
  };
  return { enter, connection };
}

test('the PIN is sent each time its waiting room is entered, and breaks off when that is left', async () => {
  const { enter } = waitWithPin();
  // After 150 ms the first tone is over and the second still sounds, so leaving aborts it.
  // Entering again starts from the first digit.
  expect([await enter('3002', 150), await enter(undefined), await enter('3002')]).toEqual([
    '4 7',
    'aborted',
    '4 7 1 1 #',
  ]);
});

test('another waiting room gets no PIN, and makes the page forget it', async () => {
  const { enter, connection } = waitWithPin();
  // Room 3003 is a mismatch and empties the settings, so even the right room gets nothing
  // afterwards.
  expect([await enter('3003'), await enter('3002'), connection.state.isAvailableAutoConnectionPurgatory]).toEqual([
    '',
    '',
    false,
  ]);
});

test('whoever plays a tone cannot end the connection from there, and a call that cannot be asked ends it', async () => {
  const room = observable.box<string | undefined>();
  const errors: string[] = [];
  const note = (error: unknown) => errors.push(String(error));
  const connection = createPurgatoryAutoConnection({ conference: '3002', pin: '4' });
  const observe = () =>
    connection.observe(
      {
        requestTone() {
          try {
            // Runs while the sender is asking for a tone. Stopping from here throws, and the
            // connection goes on.
            stop();
          } catch (error) {
            note(error);
          }
          throw new Error('No tones');
        },
        hasPurgatoryRoom: () => room.get() !== undefined,
        getConference: () => room.get(),
        // This error does end the connection, and it arrives through onError.
        hasCallActive: () => {
          throw new Error('No call');
        },
      },
      note,
    );
  const stop = observe();
  runInAction(() => room.set('3002'));
  await vi.runAllTimersAsync();
  // The failed tone itself, 'No tones', is not reported.
  expect(errors).toEqual(['Error: Purgatory auto connection cleanup is reentrant', 'Error: No call']);
  // Observing again would throw if the failed connection were still held as the current one.
  expect(observe).not.toThrow();
});

/**
 * The avatar source is left out, which the rules take as no failure.
 */
function followSteps(variant: 'web' | 'screencast') {
  const { sources, set } = createSources(
    'hasDeviceTrack',
    'hasFakeMic',
    'hasConnected',
    'hasCallInProgress',
    'hasIncomingAvailable',
    'hasPurgatoryRoom',
    'hasCallActive',
  );
  const { state, createObserver } = createSettingsSteps(variant);
  // Observing applies the immediate rules at once, so the returned state already reflects sources
  // that all answer no.
  createObserver()({ sources: { ...sources, variant } }, onError);
  return { state, set };
}

test('the web leads to the step that needs attention', () => {
  const { state, set } = followSteps('web');
  const path = [
    { hasDeviceTrack: true },
    { hasFakeMic: true },
    { hasIncomingAvailable: true },
    { hasIncomingAvailable: false, hasCallInProgress: true },
    { hasCallInProgress: false },
  ].map((changes) => {
    set(changes);
    return state.activeStep?.id;
  });
  // A track completes the devices and leads on; the fake microphone leads back. An incoming call
  // disables both steps, so none is active, and that stays so in the call. Its end activates the
  // connection.
  expect(path).toEqual(['ConnectionSettings', 'SettingsDevices', undefined, undefined, 'ConnectionSettings']);
  // From the connection at position 1 the first step back succeeds. The second finds nothing
  // before position 0 and leaves the devices active.
  expect([state.goToPrevStep(), state.goToPrevStep(), state.hasActiveStepSettingsDevices()]).toEqual([
    true,
    false,
    true,
  ]);
});

test('a screencast offers its connection after the devices, and only its statistics in a call', () => {
  const { state, set } = followSteps('screencast');
  const listEnabled = () => state.steps.filter(({ disabled }) => !disabled).map(({ id }) => id);
  // Without a track the connection is disabled, and without an active call so are the statistics.
  expect(listEnabled()).toEqual(['SettingsDevices', 'DeviceSettings']);
  set({ hasDeviceTrack: true });
  expect(listEnabled()).toContain('ConnectionSettings');
  set({ hasCallInProgress: true, hasCallActive: true });
  // The call in progress disables the devices, their details and the connection, while the active
  // call enables the statistics.
  expect(listEnabled()).toEqual(['CallStatistics']);
});
