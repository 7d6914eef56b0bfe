/*
 * Tests the adapters around the connection without a server: which notices its events bring up,
 * how outside subscribers are undone, what a connection needs to start, and under which name the
 * user appears. Plain objects cast to the store types stand in for settings and profile, so each
 * test holds just the fields that its adapter reads. The name tests change those objects step by
 * step, and each step builds on the state left by the one before.
 */
import { observable, runInAction } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';

import { createFakeNotificator } from '@pelora/notifications';

import type { ConnectionSettings } from '../../connection-profiles';
import type { MediaDevices } from '../../media-devices';
import type { UserProfileState } from '../../user-profile';
import type { AutoConnectEventName } from '../ports';
import { createSessionConfiguration, createUserConfiguration } from './connectionConfigurations';
import { createOwnName } from './createOwnName';
import { LegacyFacadeBridge } from './LegacyFacadeBridge';
import { createEffectNotifications } from './notificationAdapters';

function createEffects() {
  const { notificator, calls } = createFakeNotificator();
  const video = { isBlocked: false };
  const executableActions = {
    blockVideoByServer: { execute: () => void (video.isBlocked = true) },
    unblockVideoByServer: { execute: () => void (video.isBlocked = false) },
  };
  const effects = createEffectNotifications(notificator, { executableActions } as unknown as MediaDevices);
  // `splice(0)` empties the record, so each `told()` gives what came since the last one. The first
  // two parts of a path are dropped: 'a.b.serverIsNotResponding.show' becomes
  // 'serverIsNotResponding.show'.
  return { effects, video, told: () => calls.splice(0).map(([path]) => path.split('.').slice(2).join('.')) };
}

test.each<[AutoConnectEventName, string]>([
  ['success', 'hideAll'],
  ['limit-reached-attempts', 'failedToRegisterOnTheServer.show'],
  ['stop-attempts-by-error', 'serverIsNotResponding.show'],
])('the automatic connection’s "%s" is %s', (name, command) => {
  const { effects, told } = createEffects();
  effects.onAutoConnectEvent(name);
  expect(told()).toEqual([command]);
});

test('a call type is announced alone, and only one with video lets the camera be used', () => {
  const { effects, video, told } = createEffects();
  const none = { isAudioOnlyType: false, isAudioPlusContentType: false, isAudioPlusVideoType: false };
  effects.onLicenseChanged({ ...none, isAudioPlusContentType: true });
  // The order counts: `hideAll` has to come before the new notice, or it would take that away too.
  expect([told(), video.isBlocked]).toEqual([['hideAll', 'audioPlusPresentationCallType.show'], true]);
  effects.onLicenseChanged({ ...none, isAudioPlusVideoType: true });
  expect([told(), video.isBlocked]).toEqual([['hideAll', 'audioAndVideoCallType.show'], false]);
});

test('a subscriber that fails undoes those before it, the newest first, whatever their ends throw', () => {
  const ended: string[] = [];
  const fail = () => {
    throw new Error('broken');
  };
  // The first three subscribe, and the second of them returns an end that throws. The fourth
  // throws while subscribing, which sets off the undoing.
  const bridge = new LegacyFacadeBridge([
    () => () => ended.push('first'),
    () => fail,
    () => () => ended.push('third'),
    fail,
  ]);
  expect(() => bridge.attach(undefined as never)).toThrow('broken');
  // The second one's end throws between these two, and 'first' still gets its turn.
  expect(ended).toEqual(['third', 'first']);
});

const settings = { sipServerUrl: 'own.test', displayName: 'Ann', isRegisteredUser: true };

// The first row lacks server and name, the third number and password; in both, the error must name
// the one that is checked first.
test.each([
  ['sipServerUrl', { sipServerUrl: undefined, displayName: '' }, {}],
  ['displayName', { displayName: '' }, {}],
  ['user', {}, {}],
  ['password', {}, { identityNumber: '1001' }],
])('the user connection names what it lacks first: %s', (name, change, data) => {
  const configuration = createUserConfiguration(
    { ...settings, ...change } as ConnectionSettings,
    { data } as UserProfileState,
    () => ({ ...settings, ...change }).displayName,
  );
  expect(configuration.getConnectionParameters).toThrow(`Not enough data to connect: ${name}`);
});

test.each([
  ['other.test', 'other.test'],
  [undefined, 'own.test'],
])('a call with the dialled server %s is a guest’s at %s', (dialed, sipServerUrl) => {
  const configuration = createSessionConfiguration(
    settings as ConnectionSettings,
    { sipServerUrl: dialed },
    () => 'Ann',
  );
  // The settings say that the user is registered, yet a session connection goes out as a guest's,
  // without user or password.
  expect(configuration.getConnectionParameters()).toEqual({
    sipServerUrl,
    displayName: 'Ann',
    isRegisteredUser: false,
  });
});

test('who has entered no name is called as in the address book, also while that comes anew, or else by the login', () => {
  // The display name equals the placeholder, which is how `createOwnName` recognises that no name
  // was entered.
  const settings = { displayName: 'Anonymous', enteredName: 'anna', isRegisteredUser: true };
  const data = { authUserNumber: undefined as string | undefined };
  const book = { isAvailable: false, isFailed: false, names: { '1001': 'Anna (Berg)' } as Record<string, string> };
  const { getOwnName, isOwnNameAwaited } = createOwnName({
    settings,
    profile: { data } as UserProfileState,
    addressBook: Object.assign(book, {
      getContactByNumber: (number: string) => ({ name: book.names[number] }) as never,
    }),
    placeholder: 'Anonymous',
    // The effect isn't started, so the time limit plays no part and the state of the book alone
    // decides whether a name is awaited.
    effect: () => {},
  });
  const after = (change: () => unknown) => {
    change();
    return [getOwnName(), isOwnNameAwaited()];
  };
  expect(after(() => (data.authUserNumber = '1001'))).toEqual(['anna', true]);
  expect(after(() => (book.isAvailable = true))).toEqual(['Anna Berg', false]);
  // The book is gone, but the name found for 1001 is remembered, so it doesn't fall back to the
  // login.
  expect(after(() => Object.assign(book, { isAvailable: false, names: {} }))).toEqual(['Anna Berg', false]);
  // What is remembered belongs to 1001, so another number starts the wait again.
  expect(after(() => Object.assign(data, { authUserNumber: '1002' }))).toEqual(['anna', true]);
  // A failed book settles the matter for now: the login is used and nothing more is awaited.
  expect(after(() => (book.isFailed = true))).toEqual(['anna', false]);
  expect(after(() => Object.assign(book, { isFailed: false }))).toEqual(['anna', false]);
  // A result that came from a failure may still be replaced once the book arrives.
  expect(after(() => Object.assign(book, { isAvailable: true, names: { '1002': 'Ben' } }))).toEqual(['Ben', false]);
  expect(after(() => (settings.displayName = 'Me'))).toEqual(['Me', false]);
  // A guest has no account to look up, so the placeholder itself is the name.
  expect(after(() => Object.assign(settings, { displayName: 'Anonymous', isRegisteredUser: false }))).toEqual([
    'Anonymous',
    false,
  ]);
});

test('the address book is awaited for a moment only, since nobody can call meanwhile', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // Observable, because the time limit is started by a reaction to this number.
  const data = observable({ authUserNumber: undefined as string | undefined });
  const { getOwnName, isOwnNameAwaited } = createOwnName({
    settings: { displayName: 'Anonymous', enteredName: 'anna', isRegisteredUser: true },
    profile: { data } as UserProfileState,
    addressBook: { isAvailable: false, isFailed: false, getContactByNumber: () => undefined },
    placeholder: 'Anonymous',
    // Starts the effect at once and hands the stop function it returns to the end of the test.
    effect: (start) => onTestFinished(start()),
  });
  vi.advanceTimersByTime(60_000); // nobody has signed in yet
  // The second number shows that a wait which has run out starts afresh for another account, with
  // its own 3 seconds.
  for (const number of ['1001', '1002']) {
    runInAction(() => (data.authUserNumber = number));
    expect(isOwnNameAwaited()).toBe(true);
    vi.advanceTimersByTime(3000);
    expect([getOwnName(), isOwnNameAwaited()]).toEqual(['anna', false]);
  }
});
