/*
 * Runs the call page in a real browser against a practice server, where other visitors place and
 * receive calls. `startCallPage` supplies the page's `root`, the server, and the recorded shell
 * and SIP messages. Tests that look at the dialog call `show` first; the others work without it.
 * Outcomes are read from the dialog, from the call state, or from what was sent.
 */
import { createCamera } from '@pelora/practice-server/visitor';
import { deferred, noop } from '@pelora/utils';
import { when } from 'mobx';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { actAs, placeCall, startCallPage } from '../testing';
import { holdCamera } from './testing/holdCamera';

/**
 * A locator searches the page anew at each use, so one constant serves all tests.
 */
const dialog = page.getByRole('dialog');

test('a caller without a name is shown by number, a second caller takes the place, and Escape declines', async () => {
  // An empty address book, which has no name for her either.
  const { root, server, show } = await startCallPage({ shellApi: { configORMA: { settings: {}, addressBook: [] } } });
  show();
  const anna = await (await actAs(server, 'anna')).register();
  const clara = await (await actAs(server, 'clara')).register('Clara C');
  // Not awaited, because the second caller takes this call's place; `noop` keeps its rejection
  // from failing the run.
  anna.call('1002', createCamera('red', 440)).catch(noop);
  await expect.element(dialog.getByText('1001', { exact: true })).toBeVisible();
  // A rejection becomes its message here, so the string expected after Escape shows that this call
  // failed.
  const second = clara.call('1002', createCamera('blue', 660)).catch((error: Error) => error.message);
  await expect.element(dialog).toHaveTextContent('1003@');
  await userEvent.keyboard('{Escape}');
  expect(await second).toBeTypeOf('string');
  await expect.element(dialog).not.toBeInTheDocument();
  expect(root.hasCallInProgress()).toBe(false);
});

test('the automatic answer counts down from 5 and takes the call', async () => {
  const { root, server, show } = await startCallPage();
  await root.appSettingsCommands.setIsAutoAnswer(true);
  show();
  const anna = await (await actAs(server, 'anna')).register('Anna');
  const calling = anna.call('1002', createCamera('red', 440));
  // Any value from 1 to 5 passes, since seconds may go by before the text is first read.
  await expect.element(dialog).toHaveTextContent(/Auto answer after [1-5] sec/);
  await calling;
  await when(root.hasAnyCallActive);
  await expect.element(dialog).not.toBeInTheDocument();
});

test('closing the window ends a call that is being placed again', async () => {
  const { root, server, shell } = await startCallPage();
  const { hasRedial } = root.userConnectionStateStore.state;
  await placeCall(root, '3001');
  await server.command('cut/1002', { media: true, seconds: 600 });
  // Waits for the gap in which the lost call is gone and only the redial remains; closing earlier
  // would test an ordinary call.
  await when(() => hasRedial() && !root.hasCallInProgress());
  shell.raise('onClosingWindow');
  expect(shell.sent('sendHideToTray')).toHaveLength(1);
  await when(() => !hasRedial());
  // With the cut set to 0 seconds, the server no longer accounts for the missing call; it stays
  // away because the redial has ended.
  await server.command('cut/1002', { seconds: 0 });
  expect(root.hasCallInProgress()).toBe(false);
});

test('closing the window ends a call that is still waiting for the camera', async () => {
  const { root, shell, sip } = await startCallPage();
  const calling = root.callToServerByNumberWithConditionalConfirm('3001');
  // The call has begun its start but isn't in progress yet, which is the moment under test.
  await when(root.hasCallStartInProgress);
  shell.raise('onClosingWindow');
  await calling;
  // INVITE is the SIP request that opens a call, so an empty list shows that 3001 was never rung.
  // Awaiting `calling` first rules out a late one.
  expect([root.hasCallInProgress(), sip.sent('INVITE', '3001')]).toEqual([false, []]);
});

test.each([
  ['closing the window', 'onClosingWindow'],
  ['quitting', 'onQuitApp'],
] as const)('%s ends a call that waits for the first picture', async (_, wish) => {
  // Must come before the page starts, so that the camera is already held when the call asks for
  // it.
  const openCamera = holdCamera();
  const { root, shell, sip } = await startCallPage();
  const calling = root.callToServerByNumberWithConditionalConfirm('3001');
  // The wish comes while the camera is still held, and the picture arrives after it. A start that
  // merely waited for the picture would go on to dial here.
  shell.raise(wish);
  openCamera();
  await calling;
  expect([root.hasCallInProgress(), sip.sent('INVITE', '3001')]).toEqual([false, []]);
});

test('a call from the history brings the window forward and asks first, also outside a call', async () => {
  const { root, shell, show } = await startCallPage();
  show();
  // Showing the page may have sent this message already, so only the difference counts.
  const shownBefore = shell.sent('sendShowWindow').length;
  const item = { isGroupCall: false, numberToCall: '3001' };
  const calling = root.callToServerByHistoryItemWithFullConfirmation(item, { nameCallSource: 'Weekly' });
  await expect.element(dialog).toHaveTextContent('Start the outgoing call Weekly?');
  // One more window message and no outgoing call: the question comes before any dialing.
  expect([shell.sent('sendShowWindow').length - shownBefore, root.hasBusyOutgoingCall()]).toEqual([1, false]);
  await dialog.getByRole('button', { name: 'Yes' }).click();
  await calling;
  await when(root.hasAnyCallActive);
});

test('a click on the notice of a missed call calls back at the server of that call', async () => {
  // Stands for the user's click: the notice's promise stays open until `resolve`.
  const click = deferred();
  const { root, server } = await startCallPage({ shellApi: { sendSystemNotify: () => click.promise } });
  const anna = await (await actAs(server, 'anna')).register('Anna');
  const missed = anna.call('1002', createCamera('red', 440)).catch((error: Error) => error.message);
  // She may hang up only after the call has arrived here, or there would be no missed call to
  // report.
  await when(root.userConnectionStateStore.state.hasIncomingAvailable);
  anna.session.terminate();
  await missed;
  await when(root.userConnectionStateStore.state.hasIncomingFailed);
  click.resolve();
  await when(root.hasCallInProgress);
  // The number alone wouldn't do; the dialed value must carry the server's host too.
  expect(root.sessionConnectionDialedSettingsStore.dialedValue).toBe(`1001@${server.host}`);
});
