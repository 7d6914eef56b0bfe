/*
 * Checks in a running page what answering does to a call that is already there, to callers who
 * replace each other and to the microphone. `ring` registers Anna at the practice server and lets
 * her call until the page shows her, and the tests then answer or decline through the root store.
 * Tests of automatic answering start with that setting stored and call
 * `answerAndMaybeMuteMicrophone` themselves.
 */
import { createCamera } from '@pelora/practice-server/visitor';
import { when } from 'mobx';
import { expect, test, vi } from 'vitest';

import { executeAction } from '../shared';
import { actAs, hangUp, placeCall, startCallPage, type CallPage } from '../testing';

const isMuted = ({ root }: CallPage) => root.mediaDevicesStore.state.systemDevices.getUserMediaSettings().isMutedAudio;

/** Anna calls, by default Ben. `isTaken` tells her side of it. */
async function ring({ root, server }: CallPage, number = '1002') {
  const anna = await (await actAs(server, 'anna')).register('Anna Berg');
  // Both outcomes become a value, so a call that is turned down leaves no unhandled rejection
  // behind.
  const isTaken = anna.call(number, createCamera('red', 1500)).then(
    () => true,
    () => false,
  );
  await when(() => root.userConnectionStateStore.state.hasIncomingAvailable());
  // Wrapped in an object because an async function that returns the bare promise would only
  // resolve once the call is taken or refused, before which the test has to act.
  return { isTaken };
}

const startAnsweringPage = (signedInAs: 'ben' | 'clara' = 'ben') =>
  startCallPage({ signedInAs, stored: { appSettingsStore: { isAutoAnswer: true } } });

// The page has two connections that can hold a call, one of the user and one of the session. Anna
// always rings on the user's, so the second case has to end a call on the other.
test.each(['user', 'session'])('answering ends the call on the %s connection first', async (kind) => {
  const page = await startCallPage();
  const { root, server } = page;
  const session = root.sessionConnectionStateStore;
  if (kind === 'user') await placeCall(root, '10001');
  else {
    const { connectAndCallToServer } = root.callMediaCoordinatorStore.executableActions;
    await executeAction(connectAndCallToServer, { connection: session, conference: '10001' });
  }
  await when(() => root.hasAnyCallActive());

  const { isTaken } = await ring(page);
  const { state } = root.userConnectionStateStore;
  expect([state.getIncomingNumber(), state.getIncomingDisplayName()]).toEqual(['1001', 'Anna Berg']);
  await root.answerIncomingCall();
  expect(await isTaken).toBe(true);
  await when(() => state.hasCallActive());
  // The server's refusal shows that the old call is over on its side too, not just in the page's
  // state.
  await expect(server.command('end/10001')).rejects.toThrow('in no call');
  expect([session.state.hasDisconnected(), isMuted(page)]).toEqual([true, false]);
});

test('a caller is answered at once also while the server refuses to renew the registration', async () => {
  const page = await startCallPage();
  const { state } = page.root.userConnectionStateStore;
  const { isTaken } = await ring(page);
  // Replaced only once Anna rings, so that just the answer sees a connection that isn't
  // registered. An answer that waited for the registration would never get through here.
  vi.spyOn(state, 'hasConnected').mockReturnValue(false);
  await page.root.answerIncomingCall();
  expect(await isTaken).toBe(true);
});

test('an answer that finds nobody ringing leaves the call alone, be that still on its way', async () => {
  const page = await startCallPage();
  const { root, sip } = page;
  const { state } = root.userConnectionStateStore;
  const { isTaken } = await ring(page);
  // Not awaited, so that the next answer comes when the ringing is over but the call isn't active
  // yet. The third comes when it is. Neither may hang up, which a BYE would reveal.
  const first = root.answerIncomingCall();
  await when(() => !state.hasIncomingAvailable());
  await Promise.all([first, root.answerIncomingCall(), isTaken]);
  await when(() => state.hasCallActive());
  await root.answerIncomingCall();
  expect([state.hasCallActive(), sip.sent('BYE')]).toEqual([true, []]);
});

test('a caller who takes the place of the accepted one is not answered', async () => {
  const page = await startCallPage();
  const { root, server } = page;
  const { state } = root.userConnectionStateStore;
  const clara = await (await actAs(server, 'clara')).register();
  // With a call in progress, the answer to Anna first has to hang up, and that is the gap in which
  // Clara arrives.
  await placeCall(root, '10001');
  await ring(page);
  // The hang-up that makes way takes as long as the second call needs to arrive.
  const { hangUp: command } = root.userConnectionStateStore.executableActions;
  // Taken before the spy is set, so the delayed hang-up runs the real command and not the
  // replacement.
  const execute = command.execute.bind(command);
  vi.spyOn(command, 'execute').mockImplementationOnce((...values) => {
    when(
      () => state.getIncomingNumber() === '1003',
      () => execute(...values),
    );
  });
  const answer = root.answerIncomingCall();
  // Nobody takes this call, so its failure is of no interest and mustn't surface as an unhandled
  // rejection.
  clara.call('1002', createCamera('red', 1500)).catch(() => {});
  // The answer resolves without a result, and Clara is still ringing.
  expect([await answer, state.hasIncomingAvailable()]).toEqual([undefined, true]);
});

// `before` and `during` are mute settings made by the user before the answer and in the call. A
// mute that came only from the automatic answer is undone after the hang-up; one that the user
// chose stays.
test.each([
  { when: 'nothing else happens', before: [], during: [], staysMuted: false },
  { when: 'it was muted before', before: [true], during: [], staysMuted: true },
  { when: 'the user opens and mutes it in the call', before: [], during: [false, true], staysMuted: true },
])('an automatic answer mutes; when $when, muted afterwards: $staysMuted', async ({ before, during, staysMuted }) => {
  const page = await startAnsweringPage();
  const { setLocalMediaMute } = page.root.mediaDevicesStore.executableActions;
  const setMute = (isMuted: boolean) => setLocalMediaMute.execute({ device: 'microphone', isMuted });
  await ring(page);
  before.forEach(setMute);
  await page.root.answerAndMaybeMuteMicrophone();
  expect(isMuted(page)).toBe(true);
  during.forEach(setMute);
  await hangUp(page.root);
  expect(isMuted(page)).toBe(staysMuted);
});

test.each([false, true])(
  "an interpreter isn't heard after an automatic answer, muted before or not (%s), but in the call that she places next",
  async (wasMuted) => {
    const page = await startAnsweringPage('clara');
    const { root } = page;
    // The role arrives with the profile data, and answering before that would test an ordinary
    // user.
    await when(() => root.profileStore.state.data.hasInterpreter());
    if (wasMuted) root.mediaDevicesStore.executableActions.muteAudioFromUser.execute();
    await ring(page, '1003');
    await root.answerAndMaybeMuteMicrophone();
    await when(() => root.userConnectionStateStore.state.hasCallActive());
    expect(isMuted(page)).toBe(true);
    // Placing a call opens the microphone even in the run where she had muted it herself
    // beforehand.
    await placeCall(root, '3001');
    expect(isMuted(page)).toBe(false);
  },
);

test('after a declined call the user can mute the microphone', async () => {
  const page = await startAnsweringPage();
  const { isTaken } = await ring(page);
  await executeAction(page.root.userConnectionStateStore.executableActions.declineIncomingCall, undefined);
  expect(await isTaken).toBe(false);
  // Nothing was answered, so no automatic mute may be left that gets in the way of the user's own.
  page.root.mediaDevicesStore.executableActions.muteAudioFromUser.execute();
  expect(isMuted(page)).toBe(true);
});
