/*
 * Runs the whole profile module against a fake connection, an observable page and a mocked server
 * request, with fake timers in place of real pauses. Each case starts from a profile that has been
 * loaded once, then emits server events, changes the page or executes actions, and reads the
 * resulting state. Request counts therefore include that first load, except where a case collects
 * its answers in an array of its own, which begins after it.
 */
import { observable, runInAction } from 'mobx';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import { createErrorByStatus, createNetworkError, createTimeoutError } from '@pelora/fetch-json';
import { OfferRequestEmitter } from '@pelora/framework';
import { EPermissionTypes, type ConnectedProfile } from '@pelora/vcs-api';

import { createUserProfileModule } from './createUserProfileModule';
import { ProfileCoreApi } from './ProfileCoreApi';

const ADDED = 'api:participant:added-to-list-moderators';

/**
 * Of these permissions '100' and '300' should remain: the empty number is dropped, and '200'
 * belongs to another type.
 */
const answerFor = (identity: string, profile = {}): ConnectedProfile => ({
  profile,
  identity,
  registrationPassword: `secret of ${identity}`,
  permissions: [
    { type: EPermissionTypes.TYPE_MODERATE, conferenceNumbers: ['100', ''] },
    { type: 'watch' as never, conferenceNumbers: ['200'] },
    { type: EPermissionTypes.TYPE_MODERATE, conferenceNumbers: ['300'] },
  ],
});

/**
 * Advancing by nothing still lets pending promises run, so a mocked answer reaches the state
 * without any pause elapsing.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Comes back once the first profile is in. `page` is observable, so a change of its key or room
 * sets off the module's reactions as in the running application.
 */
async function start(profile = {}) {
  const page = observable({ key: 'anna', room: '', route: 'channels' });
  const listeners = new Set<[string, (event: { conference: string }) => void]>();
  const on = (...listener: [string, (event: { conference: string }) => void]) => {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  };
  const emit = (name: string, conference = '') => {
    // Goes over a copy, because a listener may subscribe anew while it is called, and a Set would
    // visit the newcomers in the same round.
    for (const [heard, listener] of Array.from(listeners)) if (heard === name) listener({ conference });
  };
  const notices = { added: vi.fn(), removed: vi.fn(), cancelSignal: new OfferRequestEmitter(), fireImmediately: false };
  const request = vi.fn(async () => answerFor('1001', profile));
  const coreApi = new ProfileCoreApi();
  const store = createUserProfileModule({ coreApi, serverApi: { requestProfileConnected: request } });
  // Applies to all cases: once the store is destroyed, no listener may remain on the connection.
  onTestFinished(() => {
    store.destroy();
    expect(listeners.size).toBe(0);
  });
  const change = (values: Partial<typeof page>) => runInAction(() => void Object.assign(page, values));
  coreApi.configure({
    hasAvailableAuth: () => true,
    getAuthorizationKey: () => page.key,
    getRoom: () => page.room,
    moderationNotifications: notices,
    navigation: {
      routes: { HOME_ROUTE: { id: '' }, CHANNEL_SETTINGS_ROUTE: { id: 'channels' } },
      getRouteById: (id) => ({ active: page.route === id }),
      activateRoute: (route) => change({ route }),
    },
  });
  // The connection sets off the first request, and `settle` lets its answer in.
  const detach = coreApi.attachConnection({ on });
  await settle();
  const { state, executableActions: actions } = store;
  // Hides the settings and returns the function that brings them back. `onSuccess` has to run
  // before `execute` returns, or the caller would get the empty default.
  const hide = () => {
    let restore = () => {};
    actions.temporaryHideChannelSettings.execute('user', { onSuccess: (given) => (restore = given) });
    return restore;
  };
  return { state, data: state.data, actions, page, change, emit, notices, request, detach, hide };
}

test('rights come from the server, grow by a created conference, and go with the connection', async () => {
  const { state, data, actions, detach } = await start();
  const onChange = vi.fn();
  actions.subscribeRoomModeration.subscribe({ getCurrentRoom: () => '1005', onChange });
  // Four calls, one new right: 1005 and '1005' are the same conference, and 0 and '' are none.
  // Hence the single call of `onChange`.
  for (const conference of [1005, '1005', 0, '']) actions.addConferenceModeratePermissions.execute(conference);
  expect(data.permissions.moderatePermission.conferenceNumbers).toEqual(['100', '300', '1005']);
  expect([state.hasModerator(''), state.hasModerator(), onChange.mock.calls.length]).toEqual([false, false, 1]);

  detach();
  // Losing the connection finishes a sync with an empty record, so the state counts as synced
  // though nothing is known. The added '1005' goes as well, which is the second change that
  // `onChange` hears of.
  expect([state.isSynced, data.identityNumber, state.hasModerator('100')]).toEqual([true, undefined, false]);
  expect(onChange).toHaveBeenCalledTimes(2);
});

test.each([
  ['a server error', createErrorByStatus(503, { status: 503 }), true],
  ['a time-out', createTimeoutError(), true],
  ['a lost network', createNetworkError(), true],
  ['a token that the server has forgotten', createErrorByStatus(401, { status: 401 }), true],
  ['a refusal', createErrorByStatus(404, { status: 404 }), false],
])('%s keeps what is known of the user, and asks again soon: %s', async (_, failure, isSoon) => {
  const { state, data, emit, request } = await start({ interpreter: true });
  request.mockRejectedValueOnce(failure);
  emit('api:account:changed');
  await settle();
  // The data stays in both kinds of failure. A failure that may pass leaves the sync in progress,
  // while a refusal is declared synced so that nobody waits for it.
  expect([data.identityNumber, data.isInterpreter, state.hasModerator('100'), state.isSynced]).toEqual([
    '1001',
    true,
    true,
    !isSoon,
  ]);
  await vi.advanceTimersByTimeAsync(5000);
  // Three requests are the first load, the failed one and its retry. After a refusal there are
  // still two, for its pause is longer than these five seconds.
  expect([request.mock.calls.length, state.isSynced]).toEqual([isSoon ? 3 : 2, true]);
});

test('after a refusal the server is asked ever more seldom, and heard again once it answers', async () => {
  const { data, emit, request } = await start();
  request.mockRejectedValue(createErrorByStatus(404, { status: 404 }));
  emit('api:account:changed');
  const counts: number[] = [];
  // Each step is as long as the longest pause expected at that point, up to the limit of five
  // minutes.
  for (const seconds of [30, 60, 120, 240, 300, 300]) {
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    counts.push(request.mock.calls.length);
  }
  // Half of each pause is left to chance, and what is left of one counts for the next.
  expect(counts[0]).toBe(3);
  // Two requests precede the retries, and pauses of full length allow one retry in each of the six
  // steps: 2 + 6 = 8. Shorter pauses leave room for some more.
  expect(counts.at(-1)).toBeGreaterThanOrEqual(8);
  expect(counts.at(-1)).toBeLessThanOrEqual(12);

  request.mockResolvedValue(answerFor('1002'));
  // The longest pause there is, so a retry must fall within it.
  await vi.advanceTimersByTimeAsync(300_000);
  expect(data.identityNumber).toBe('1002');
  request.mockResolvedValue(answerFor('1003'));
  // After a success the next change is requested at once, with nothing left of the long pauses.
  emit('api:account:changed');
  await settle();
  expect(data.identityNumber).toBe('1003');
});

test('a thousand claims of a change cost two requests, and the last of them is heeded', async () => {
  const { data, emit, request } = await start();
  const answers: ((answer: ConnectedProfile) => void)[] = [];
  request.mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  const claim = () => {
    for (let count = 0; count < 1000; count += 1) emit('api:account:changed');
  };
  // The first claim sends a request; the other 999 merely mark it as outdated.
  claim();
  answers[0]!(answerFor('1002'));
  await settle();
  // The answer has come, but the follow-up is still waiting for its second to pass. These claims
  // find the mark already set and send nothing, so `answers` stays at one.
  claim();
  expect([data.identityNumber, answers.length]).toEqual(['1002', 1]);

  // The follow-up clears the mark as it starts. Its answer is thus up to date, and the five
  // seconds after it bring no third request.
  await vi.advanceTimersByTimeAsync(1000);
  answers[1]!(answerFor('1003'));
  await vi.advanceTimersByTimeAsync(5000);
  expect([data.identityNumber, answers.length]).toEqual(['1003', 2]);
});

test('another account begins with nothing of the last, whose late answer is dropped', async () => {
  const { data, change, emit, request } = await start();
  const answers: ((answer: ConnectedProfile) => void)[] = [];
  request.mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  // Puts a request of the first account under way, to be overtaken by the change of key.
  emit(ADDED);
  change({ key: 'ben' });
  // Answers the request that the new key has cancelled. Without the cancellation, '1001' and its
  // password would be back in the state.
  answers[0]!(answerFor('1001'));
  await settle();
  expect([data.identityNumber, data.registrationPassword, data.permissions.canModerateIn('100')]).toEqual([
    undefined,
    undefined,
    false,
  ]);
  answers[1]!(answerFor('1002'));
  await settle();
  expect(data.identityNumber).toBe('1002');
});

test('new rights are announced for the current conference only, and not after a cancellation', async () => {
  const { change, emit, notices } = await start();
  // `fireImmediately` is false here, so it takes this change of room for the listening to begin.
  change({ room: '100' });
  emit(ADDED, '300');
  emit(ADDED, '100');
  notices.cancelSignal.offerRequest();
  emit(ADDED, '100');
  expect(notices.added).toHaveBeenCalledTimes(1);
  // Another room gets new listeners, in spite of the cancellation in the last one.
  change({ room: '300' });
  emit('api:participant:removed-from-list-moderators', '300');
  expect(notices.removed).toHaveBeenCalledTimes(1);
});

const FLOOR = { id: '1', title: 'Floor', tag: 'or', floor: true };
const GERMAN = { id: '2', title: 'German', tag: 'de' };
const QUIET_FLOOR = { id: '1', isQuieter: true };

test('choices are listed floor first while their channel is announced; a direction goes with its channel', async () => {
  const { data, actions } = await start();
  const { channelsSettings: settings } = data;
  actions.updateChannels.execute([FLOOR, GERMAN]);
  // The floor is chosen second but listed first. '9' is never announced, so it is stored and not
  // listed.
  actions.setInputChannels.execute([{ id: '2' }, { id: '1' }, { id: '9' }]);
  actions.setPrimaryTranslationDirection.execute('1');
  actions.setPrivateAudioChannel.execute('2');
  const chosen = settings.activeInputChannel;
  actions.setQuieterActiveChannel.execute(true);
  expect(settings.inputChannels).toMatchObject([{ id: '1', isQuieter: true }, { id: '2' }]);
  // An id was set, and its channel is announced, but this user is no interpreter.
  expect(data.privateAudioChannel).toBeUndefined();

  // Takes the floor away while it is both a choice and the primary direction. When it returns, the
  // choice is the very same object, whereas the direction stays forgotten.
  actions.updateChannels.execute([GERMAN]);
  expect(settings.inputChannels).toMatchObject([{ id: '2' }]);
  actions.updateChannels.execute([GERMAN, FLOOR]);
  expect(settings.activeInputChannel).toBe(chosen);
  expect(settings.primaryTranslationDirection).toBeUndefined();
});

test('the floor, made quieter for a language, is heard as before once it is chosen again', async () => {
  const { data, actions } = await start();
  actions.updateChannels.execute([FLOOR, GERMAN]);
  actions.setInputChannels.execute([QUIET_FLOOR, { id: '2' }]);
  // The second choice names the floor without `isQuieter`, which must reset it and not keep the
  // earlier value.
  actions.setInputChannels.execute([{ id: '1' }]);
  expect(data.channelsSettings.inputChannels).toMatchObject([{ id: '1', isQuieter: false }]);
});

// Each row gives the inputs chosen and those heard after the interpreter has left by her own
// action. A lone channel becomes loud, an empty choice turns into the floor, and several channels
// stay untouched.
test.each([
  ['a quieter room', [QUIET_FLOOR], [{ id: '1', isQuieter: false }]],
  ['a quieter language', [{ id: '2', isQuieter: true }], [{ id: '2', isQuieter: false }]],
  ['nothing else', [], [{ id: '1', isQuieter: false }]],
  ['several channels', [QUIET_FLOOR, { id: '2' }], [QUIET_FLOOR, { id: '2', isQuieter: false }]],
])('an interpreter who has heard her partner and %s leaves the private channel', async (_, chosen, heard) => {
  const { data, actions } = await start({ interpreter: true });
  actions.updateChannels.execute([FLOOR, GERMAN]);
  // As the server tells it, whose choice is never changed.
  const choice = { inputChannelsConfigurable: chosen, outputChannelsConfigurable: [] };
  actions.setAudioChannels.execute({ ...choice, isUsingPrivateChannel: true });
  actions.setAudioChannels.execute({ ...choice, isUsingPrivateChannel: false });
  // The private channel is already off at this point, so this changes nothing, and the inputs are
  // still as the server gave them.
  actions.setIsUsingPrivateChannel.execute(false);
  expect(data.channelsSettings.inputChannels).toMatchObject(chosen);

  // Now it is switched on and off by the action itself, and this time the inputs are adjusted.
  actions.setIsUsingPrivateChannel.execute(true);
  actions.setIsUsingPrivateChannel.execute(false);
  expect(data.channelsSettings.inputChannels).toMatchObject(heard);
});

test('hidden channel settings come back after a moment, unless they are hidden again', async () => {
  const { data, actions, hide } = await start();
  actions.setChannelsSettingsVisible.execute(true);
  // Hides and restores at once. The settings are still hidden right afterwards and show again
  // within 100 ms.
  hide()();
  expect(data.channelsSettings.isVisibleChannelsSettings).toBe(false);
  vi.advanceTimersByTime(100);
  expect(data.channelsSettings.isVisibleChannelsSettings).toBe(true);

  // The second hiding falls into the wait of the first restoration, which must then not show the
  // settings.
  hide()();
  hide()();
  vi.advanceTimersByTime(100);
  expect(data.channelsSettings.isVisibleChannelsSettings).toBe(false);
});

test('an interpreter leaves the panel of the channel settings, and returns to it', async () => {
  const { page, hide } = await start({ interpreter: true });
  // Here the route is what changes, to the home route and back, and the return needs no timer to
  // advance.
  const restore = hide();
  expect(page.route).toBe('');
  restore();
  expect(page.route).toBe('channels');
});
