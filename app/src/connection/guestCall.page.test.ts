/*
 * Tests calls on the session connection, made from a page with a stored practice profile.
 * `startGuest` opens the page and returns checks for what a call may leave behind: sockets, camera
 * or microphone streams and a waiting redial. The dialled number selects how the test server
 * behaves. Listed errors add up within a test, so later expectations repeat the earlier messages.
 */
import { when } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page as browserPage } from 'vitest/browser';

import type { ShellApi } from '@pelora/shell-bridge';

import { executeAction } from '../shared';
import { IN_WORKSPACE, practiceProfile, SELF_SIGNED, startTestPage, storeProfiles, watchSip } from '../testing';
import { dial, join, listedErrors } from './testing/pageTools';

async function startGuest(shellApi: Partial<ShellApi> = {}) {
  const sip = watchSip();
  const openings = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  onTestFinished(() => openings.mockRestore());
  // A stream is active while at least one of its tracks has not ended, so openings that failed and
  // streams that were stopped completely don't count.
  const countOpenDevices = () =>
    openings.mock.settledResults.filter(({ type, value }) => type === 'fulfilled' && value.active).length;
  const page = await startTestPage({
    // A function, because the stored profile is built from the server that the page is started
    // with.
    stored: (server) => ({ ...IN_WORKSPACE, ...storeProfiles('Gus', practiceProfile(server)) }),
    shellApi,
  });
  const { state, executableActions: commands } = page.root.sessionConnectionStateStore;
  await when(() => page.root.appState.isLoaded);
  const expectAllClosed = async () => {
    // Being disconnected is not enough: the state can also hold before a start has opened its
    // connection, so a start in progress has to be over too.
    await when(() => state.hasDisconnected() && !page.root.hasCallStartInProgress());
    // Sockets and streams are not observable, and they may close a little after the state changes,
    // hence the poll.
    await expect.poll(() => [sip.countOpenSockets(), countOpenDevices()]).toEqual([0, 0]);
    expect(state.getCallReconnectSnapshot().state).toBe('idle');
  };
  /** As the automatic connection does when the server no longer answers. */
  const breakOff = () => executeAction(commands.stopAutoConnect, undefined);
  return { page, sip, state, commands, expectAllClosed, breakOff };
}

test('however the call of a guest ends, the socket is closed, nothing is redialled, and the next call works', async () => {
  const { page, sip, commands, expectAllClosed, breakOff } = await startGuest();
  await join(page, 'session', '10001');
  await executeAction(commands.hangUp, undefined);
  await expectAllClosed();
  expect(listedErrors(page)).toEqual([]);

  await join(page, 'session', '10001');
  await page.server.command('end/10001', { cause: 1003 });
  await expectAllClosed();
  expect(listedErrors(page)).toEqual(['youWereDisconnectedByTheModerator']);

  await dial(page, 'session', '50486');
  await expectAllClosed();
  expect(listedErrors(page).toSorted()).toEqual(['theRemotePartyIsUnavailable', 'youWereDisconnectedByTheModerator']);

  await join(page, 'session', '10001');
  await breakOff();
  await expectAllClosed();

  await join(page, 'session', '10002');
  // One call may send several INVITEs under the same Call-ID, so distinct IDs are counted. The
  // calls were 10001 twice, 50486, 10001 and 10002, which makes five; a redial after any of the
  // first four would add a sixth.
  expect(new Set(sip.sent('INVITE').map((invite) => /Call-ID: .*/.exec(invite)![0])).size).toBe(5);
});

test('a call that is not taken or breaks off says so; one that the user gives up while it rings says nothing', async () => {
  const { page, sip, commands, expectAllClosed, breakOff } = await startGuest();
  // Not awaited yet: the call has to be given up while it rings, and the INVITE shows that it has
  // got that far. Awaiting `start` afterwards also proves that a cancelled start settles without
  // rejecting.
  const start = dial(page, 'session', '40001');
  await expect.poll(() => sip.sent('INVITE')).toHaveLength(1);
  await executeAction(commands.hangUp, undefined);
  await start;
  await expectAllClosed();
  expect(listedErrors(page)).toEqual([]);

  await dial(page, 'session', '50408');
  await expectAllClosed();
  expect(listedErrors(page)).toEqual(['noAnswer']);

  // Without a common codec.
  await dial(page, 'session', '50488');
  await expectAllClosed();
  expect(listedErrors(page).toSorted()).toEqual(['callIsEndedFromTheServerSide', 'noAnswer']);

  // Earlier calls in this test have sent INVITEs too, so the next one is recognised by the count
  // going up by one.
  const invites = sip.sent('INVITE').length;
  const broken = dial(page, 'session', '40001');
  await expect.poll(() => sip.sent('INVITE').length).toBe(invites + 1);
  await breakOff();
  await broken;
  await expectAllClosed();
  expect(listedErrors(page).filter((error) => error === 'theRemotePartyIsUnavailable')).toHaveLength(1);
});

test('a guest stays in the call when the computer is offline for a moment', async () => {
  const { page, state } = await startGuest();
  await join(page, 'session', '10001');
  // Faked only after the call is up, since joining needs running timers. Only timeouts are faked,
  // so the ten seconds offline pass at once while everything else goes on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  page.shell.raise('onChangeNetworkOnlineStatus', false);
  await vi.advanceTimersByTimeAsync(10_000);
  vi.useRealTimers();
  page.shell.raise('onChangeNetworkOnlineStatus', true);
  expect(state.hasCallActive()).toBe(true);
});

test('a server that cannot be reached gives one message', async () => {
  const { page, expectAllClosed } = await startGuest();
  // The page has finished loading by now, so only the call meets the closed server.
  await page.server.close();
  await dial(page, 'session', '10001');
  await expectAllClosed();
  expect(listedErrors(page)).toEqual([expect.stringMatching(/^connectServerFailed/)]);
});

test('a guest who does not trust the certificate of a server calls nobody there', async () => {
  const { page, sip } = await startGuest(SELF_SIGNED);
  // The question about the certificate has to be on screen to be clicked.
  page.show();
  // The start waits for the user's answer; awaiting it before the click would never end.
  const start = dial(page, 'session', '10001');
  await browserPage.getByRole('button', { name: 'No', exact: true }).click();
  await start;
  expect([listedErrors(page), sip.countOpenSockets()]).toEqual([['unconfirmedServerCertificate'], 0]);
});

test('a guest who calls a server with an expired certificate learns that, and nothing is sent there', async () => {
  const { page, sip } = await startGuest({
    requestServerSslCertificateCheck: () => ({ promise: Promise.resolve({ status: 'OUT_OF_DATE' }), abort() {} }),
  });
  await dial(page, 'session', '10001');
  expect([listedErrors(page), sip.countOpenSockets()]).toEqual([['serverCertificateOutOfDate'], 0]);
});

test('a server whose certificate could not be judged is called all the same', async () => {
  const { page } = await startGuest({
    // Here the check itself came to no verdict. Unlike `OUT_OF_DATE` above, that must not stop the
    // call.
    requestServerSslCertificateCheck: () => ({ promise: Promise.resolve({ status: 'REJECTED' }), abort() {} }),
  });
  await join(page, 'session', '10001');
});

test.each([
  ['with the room', '10001'],
  ['after the room', '30001'],
])('a guest gets the channels of a room whose token comes %s', async (_, room) => {
  const { page } = await startGuest();
  await join(page, 'session', room);
  const { channelsSettings } = page.root.profileStore.state.data;
  await expect.poll(() => channelsSettings.isAvailable).toBe(true);
  expect(channelsSettings.channels.map(({ tag }) => tag)).toEqual(['FLOOR', 'EN', 'DE']);
});

test("a made-up token for a guest's room serves only until the server refuses it", async () => {
  const { page } = await startGuest();
  await join(page, 'session', '10001');
  const { onChangeActiveTokens, getActiveAccessToken } = page.root;
  const getToken = () => getActiveAccessToken(page.server.host);
  const good = getToken();
  const tokens: unknown[] = [];
  // Subscribing returns the function that ends the subscription, and this is handed straight to
  // the cleanup.
  onTestFinished(onChangeActiveTokens(() => void tokens.push(getToken())));
  const body = { conference: '10001', participant: '1001', jwt: 'made.up' };
  await page.server.command('notify/10001', { cmd: 'ConferenceParticipantTokenIssued', body });
  // The exact list shows two changes: the made-up token takes over, then the earlier one returns.
  // A moment without any token in between would appear as a further entry.
  await expect.poll(() => tokens).toEqual(['made.up', good]);
});
