/*
 * Runs the whole client page against a practice server to see what becomes of a call that is still
 * being set up when the user does something else. The first two tests start a group call and
 * interrupt it, once while the server prepares it and once while a participant's phone already
 * rings. The last one interrupts a numbered call that waits for the camera. The starts are never
 * awaited before the interruption, because the moment in between is what is tested.
 */
import { createCamera } from '@pelora/practice-server/visitor';
import { deferred, noop } from '@pelora/utils';
import { when } from 'mobx';
import { expect, test } from 'vitest';

import { isCancellation } from '../shared';
import { actAs, startCallPage, type CallPage } from '../testing';
import { holdCamera } from './testing/holdCamera';

const startAnna = () => startCallPage({ signedInAs: 'anna' });
/**
 * Turns a cancellation into a word that can be compared. Another error is returned as it is, so a
 * failing comparison shows it.
 */
const toOutcome = (error: unknown) => (isCancellation(error) ? 'given up' : error);

/**
 * Ben's call is not awaited, and its failure is swallowed, since the tests care about Anna's side:
 * the helper returns once her state shows the incoming call.
 */
async function letBenRing({ root, server }: CallPage) {
  const ben = await (await actAs(server, 'ben')).register();
  ben.call('1001', createCamera('red', 440)).catch(noop);
  await when(root.userConnectionStateStore.state.hasIncomingAvailable);
}

const callNumber = ({ root }: CallPage) => root.callToServerByNumberWithConditionalConfirm('3001');
const chooseStream = ({ root }: CallPage) => root.goToStream('3003');
const closeWindow = ({ shell }: CallPage) => shell.raise('onClosingWindow');
const fallAsleep = ({ shell }: CallPage) => shell.raise('onSuspendedToSleepMode');

// The third column is the number Anna must be connected to at the end. It is left out where no
// call may remain, and '1002' also means that Ben has to ring before the group call starts.
test.each<[string, (page: CallPage) => unknown, callee?: string]>([
  ['a number is called', callNumber, '3001'],
  ['a missed call is called back', ({ root }) => root.callBackMissedCall('3001'), '3001'],
  ['a caller is answered', ({ root }) => root.answerIncomingCall(), '1002'],
  ['a stream is chosen', chooseStream],
  ['the window is closed', closeWindow],
  ['the client quits', ({ shell }) => shell.raise('onQuitApp')],
  ['the computer falls asleep', fallAsleep],
])('a group call that the server still prepares is given up when %s', async (_, act, callee) => {
  const page = await startAnna();
  const { root, sip } = page;
  if (callee === '1002') await letBenRing(page);
  // The catch is attached at once, because the rejection may come while `act` is still awaited and
  // would then count as unhandled.
  const groupCall = root.createTemporaryConferenceAndCall(['2004']).catch(toOutcome);
  await act(page);
  expect(await groupCall).toBe('given up');
  // No BYE may be sent: SIP ends an established call with it, and the group call must be dropped
  // before it becomes one.
  expect([root.userConnectionStateStore.state.getNumber(), sip.sent('BYE')]).toEqual([callee, []]);
});

// With `hasPicture` the camera is released before the page starts; otherwise it is held back until
// the group call has been given up.
test.each<[string, (page: CallPage) => unknown, hasPicture: boolean]>([
  ['the window is closed before there is a picture', closeWindow, false],
  ['the call is hung up before it is up', ({ root }) => root.requestHangUp(), true],
])('nobody rings on for a group call when %s', async (_, act, hasPicture) => {
  const openCamera = holdCamera();
  if (hasPicture) openCamera();
  const page = await startAnna();
  const { root, server } = page;
  const anna = await actAs(server, 'anna');
  const listConferences = () => anna.ask('GET', 'v2/participation/conferences');
  // Taken before the group call, so that the comparison at the end shows whether a temporary
  // conference was left on the server.
  const before = await listConferences();
  const ben = await (await actAs(server, 'ben')).register();
  const isRung = deferred();
  const isLeft = deferred();
  ben.ua.once('newRTCSession', ({ session }) => {
    // A session that ends before it is answered reports 'failed', which here means that Ben's
    // phone has stopped ringing.
    session.once('failed', () => isLeft.resolve());
    isRung.resolve();
  });

  const groupCall = root.createTemporaryConferenceAndCall(['1002']).catch(toOutcome);
  await isRung.promise;
  await act(page);
  expect(await groupCall).toBe('given up');
  await isLeft.promise;
  // In the first case the picture arrives only now, so a start that was merely waiting for it
  // would still leave its mark on the list.
  openCamera();
  expect(await listConferences()).toEqual(before);
});

test.each<[string, (page: CallPage) => unknown]>([
  ['a stream is chosen', chooseStream],
  ['the computer falls asleep', fallAsleep],
  ['a group call is started', ({ root }) => root.createTemporaryConferenceAndCall(['2004'])],
])('a number that waits for the camera is not called once %s', async (_, act) => {
  const openCamera = holdCamera();
  const page = await startAnna();
  const calling = callNumber(page);
  // The camera is opened after `act` has begun, not after it has finished: the number must already
  // be given up when the picture comes.
  const acting = act(page);
  openCamera();
  // Neither promise has a catch, so the abandoned call has to end without an error as well.
  await Promise.all([calling, acting]);
  expect(page.sip.sent('INVITE', '3001')).toEqual([]);
});
