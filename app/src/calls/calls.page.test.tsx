/*
 * Browser tests of how calls are placed, given up, answered and asked for by links, against a
 * practice server. Each test starts its own page as an account or a guest, acts through the root
 * store, the shell or the visible controls, and waits for a state to hold before it goes on. The
 * outcome is read from the SIP messages, the requests to call, the log, the navigation or the
 * screen. Where nothing should happen, a later event that must happen usually shows that the
 * earlier one did not.
 */
import { startOwnServer } from '@pelora/practice-server/page';
import { createCamera } from '@pelora/practice-server/visitor';
import { when } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { CONFERENCE_PARTICIPANTS_ROUTE, DIALPAD_ROUTE, SESSION_PURGATORY_ROUTE } from '../navigation';
import {
  actAs,
  hangUp,
  holdClock,
  placeCall,
  practiceProfile,
  shownMessages,
  startCallPage,
  startQuietPage,
  startTestPage,
  storeProfiles,
  type TestPage,
  waitUntilRegistered,
  watchSip,
} from '../testing';

/**
 * Gives the number of the first request after this call; later ones change nothing, since a
 * promise settles once. Start it before the act that raises the request. A number that should not
 * have been called would arrive first and fail the comparison.
 */
const nextRequest = ({ signalizatorCallToServerByNumberWithConditionalConfirm: waiter }: TestPage['root']) =>
  new Promise<string>((resolve) => waiter.onWaitRequest(({ data }) => resolve(data.numberToCall)));

const startGuestPage = () =>
  startQuietPage({
    stored: (server) => ({ ...storeProfiles('Gus', practiceProfile(server)), appSettingsStore: { mode: 'WORKSPACE' } }),
  });

test('an account calls over its registration, and can call again as soon as it has hung up', async () => {
  const { root, shell, sip, server } = await startCallPage();
  const { state } = root.userConnectionStateStore;
  // This is the account's own number, so the refusal has to come before an INVITE goes out.
  await root.callToServerByNumber('1002');
  await when(() => shownMessages(root).includes('callIsNotAvailable'));
  expect(sip.sent('INVITE')).toEqual([]);

  await root.callToServerByNumber('3001');
  await when(() => state.hasCallActive() && root.remoteMediaStore.mainStream !== undefined);
  expect(shell.sent('sendCallStatus').at(-1)).toEqual([{ isCallActive: true }]);
  await root.hangUpAllCalls();
  // Read without waiting: the hang-up has to be done with the navigation by the time it resolves.
  expect(root.navigationStore.activeRoute?.id).toBe(DIALPAD_ROUTE.id);

  await root.callToServerByNumber(server.host);
  await when(state.hasPurgatoryRoom);
  // Still one socket after two calls, so both went over the connection of the registration.
  expect(sip.sockets).toHaveLength(1);
});

test.each([
  ['an account', true],
  ['a guest', false],
])('%s gives up a call whose camera is slow to open, and no call comes of it later', async (_, isAccount) => {
  const sip = watchSip();
  const { root } = await (isAccount ? startQuietPage({ signedInAs: 'ben' }) : startGuestPage());
  if (isAccount) await waitUntilRegistered(root);
  // Bound before the spy takes its place, so that the mock can open the camera later without
  // calling itself.
  const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
  const { promise: mayOpen, resolve: letOpen } = Promise.withResolvers<void>();
  const asked = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  asked.mockImplementation((constraints) => mayOpen.then(() => open(constraints)));
  onTestFinished(() => asked.mockRestore());

  // Not awaited, because the camera is held back and the button has to be pressed in the meantime.
  const start = root.callToServerByNumberWithConditionalConfirm('10001');
  await expect.poll(() => asked).toHaveBeenCalled();
  await page.getByRole('button', { name: 'End the call' }).click();
  await expect.element(page.getByTestId('outgoing-call-loader')).not.toBeInTheDocument();
  // The camera opens after the call was given up, which is when a late call could still come of
  // it.
  letOpen();
  await start;

  // A second call that gets through leaves time for a late INVITE to 10001 to show. Checked at
  // once, an empty list would prove little.
  await root.callToServerByNumberWithConditionalConfirm('10002');
  await when(root.hasAnyCallActive);
  expect(sip.sent('INVITE').filter((invite) => invite.includes('sip:10001@'))).toEqual([]);
});

test('a guest passes the waiting room with the PIN in the number, which no log line has', async () => {
  const { root, shell } = await startGuestPage();
  await root.callToServerByNumber('3002#4711');
  await when(root.sessionConnectionStateStore.state.hasCallActive);
  // Looks for the PIN as a whole and for single tones, since digits logged one by one would give
  // it away too.
  expect(shell.logText()).not.toMatch(/\b4711\b|Signal=\d|"tones?":"?\d/);
});

test('a PIN that was dialled is for that conference, also when it calls back, and for no other caller', async () => {
  const { root, server, sip } = await startCallPage();
  const { state } = root.userConnectionStateStore;
  const countTones = () => sip.sent('INFO', 'Signal=').length;
  const answer = async () => {
    await when(state.hasIncomingAvailable);
    await root.answerIncomingCall();
    await when(state.hasCallActive);
  };
  // Both callers below report the waiting room with these same headers, so the different outcome
  // can come from who is calling and not from the message.
  const lead = {
    'x-webrtc-enter-room': 'purgatory',
    'x-webrtc-participant-name': '1002',
    'x-webrtc-is-direct-p2p': '0',
  };
  await root.callToServerByNumber('3002#4711');
  await when(state.hasCallActive);
  // The dialled PIN has gone out as five tones. The count stays at 5 through Anna's call and
  // reaches 10 when the conference calls back, so the PIN was sent twice in all.
  expect(countTones()).toBe(5);
  await hangUp(root);

  const anna = await actAs(server, 'anna');
  const client = await anna.register();
  // Run together, so that the call does not have to be over with before the page begins to answer
  // it.
  await Promise.all([client.call('1002', createCamera('red', 440)), answer()]);
  const extraHeaders = Object.entries(lead).map((line) => line.join(': '));
  await client.session.sendInfo('application/pelora.webrtc.roomname', undefined, { extraHeaders });
  await when(state.hasPurgatoryRoom);
  await hangUp(root);
  expect(countTones()).toBe(5);

  await Promise.all([anna.ask('POST', 'v1/call', { conference: '3002', participants: ['1002'] }), answer()]);
  await server.command('info/1002', { kind: 'roomname', headers: lead });
  await expect.poll(countTones, { timeout: 30_000 }).toBe(10);
});

test('a contact that is being typed stays through a call, and gives way to the PIN of a waiting room', async () => {
  const { root, show } = await startCallPage();
  const { navigation, navigationStore } = root;
  show();
  await when(() => root.contactsStore.isSynced);
  navigation.toAddContact();
  const name = page.getByRole('textbox', { name: 'Name', exact: true });
  await name.fill('Dora');
  await placeCall(root, '3001');
  // By then the list would have opened.
  await when(() => navigationStore.getRouteById(CONFERENCE_PARTICIPANTS_ROUTE.id)?.available === true);
  await hangUp(root);
  await expect.element(name).toHaveValue('Dora');
  // This time the number has no PIN, so the waiting room has to ask for one, and its field takes
  // the place of the contact form.
  await root.callToServerByNumber('3002');
  await expect.element(page.getByRole('textbox', { name: 'PIN code' })).toBeVisible();
});

test('after a wrong PIN a guest tries again, and the pad gives way to the call', async () => {
  const { root } = await startGuestPage();
  const field = page.getByRole('textbox', { name: 'PIN code' });
  await root.callToServerByNumber('3002');
  await field.fill('12');
  await page.getByRole('button', { name: 'Send' }).click();
  // The field is closed after the wrong PIN, so the second try goes through the buttons of the
  // pad.
  await expect.element(field).toBeDisabled();
  // Iterating over the string presses 4, 7, 1, 1 and # in turn. No click on Send follows.
  for (const name of '4711#') await page.getByRole('button', { name, exact: true }).click();
  await when(root.sessionConnectionStateStore.state.hasCallActive);
  await expect.element(field).not.toBeInTheDocument();
  expect(root.navigationStore.getRouteById(SESSION_PURGATORY_ROUTE.id)?.available).toBe(false);
});

test('the dial pad explains what it cannot call, and Enter asks for what was clicked', async () => {
  const { root, show } = await startCallPage();
  // Listens before the two refused entries. Had Enter called for either of them, that text would
  // arrive here instead of 3001.
  const request = nextRequest(root);
  show();
  root.navigation.toDialpad();
  const field = page.getByRole('textbox', { name: 'Number' });
  for (const [text, problem] of [
    ['3001@', 'Server URL is invalid'],
    ['1002', "You can't call your own number"],
  ] as const) {
    await field.fill(text);
    await expect.element(page.getByText(problem)).toBeVisible();
    await userEvent.keyboard('{Enter}');
  }
  await field.clear();
  for (const name of '3001') await page.getByRole('button', { name, exact: true }).click();
  // The last click was on a digit. Enter must ask for the number and not press that button again,
  // which would leave 30011 in the field.
  await userEvent.keyboard('{Enter}');
  expect(await request).toBe('3001');
  await expect.element(field).toHaveValue('3001');
});

test.each([
  ['a moment later', '3001'],
  ['after a number is typed', '3002'],
])('an Enter that is pressed twice at the end of a call calls nobody, but one %s does', async (_, called) => {
  const { root, server, show } = await startCallPage();
  const request = nextRequest(root);
  show();
  root.navigation.toDialpad();
  const field = page.getByRole('textbox', { name: 'Number' });
  await field.fill('3001');
  root.navigation.toHome();
  await expect.element(field).not.toBeInTheDocument();

  // Fakes the date alone. Timers go on as usual, so polling and the page itself keep working.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const clock = holdClock();
  const call = { number: '3001', serverUrl: server.host, serverIp: '127.0.0.1', startTime: Date.now() };
  root.callHistoryStore.startCall({ ...call, type: 'SUCCESSFUL_OUTGOING_CALL' });
  root.callHistoryStore.endCall({ endTime: Date.now() });
  // A busy computer opens the pad late.
  vi.setSystemTime(Date.now() + 2000);
  root.navigation.toDialpad();
  await expect.element(field).toHaveFocus();
  // The second press of a double Enter. Where 3002 is typed afterwards, a call made here would
  // show as 3001 in the request.
  await userEvent.keyboard('{Enter}');
  // There are two ways to make Enter count again: a second goes by, or another number is typed,
  // which needs no waiting.
  if (called === '3001') clock.advance(1000);
  else await field.fill(called);
  await userEvent.keyboard('{Enter}');
  expect(await request).toBe(called);
});

test.each(['the dial pad opens', 'a call ends beside the dial pad'])(
  'an Enter that is pressed twice when %s calls nobody by a number that was typed before',
  async (event) => {
    const { root, server, show } = await startCallPage();
    const request = nextRequest(root);
    show();
    root.navigation.toDialpad();
    const field = page.getByRole('textbox', { name: 'Number' });
    const call = { number: '3001', serverUrl: server.host, serverIp: '127.0.0.1', startTime: Date.now() };
    // The call begins while the pad is open, so it can end beside the pad without any navigation.
    root.callHistoryStore.startCall({ ...call, type: 'SUCCESSFUL_OUTGOING_CALL' });
    await field.fill('3001');

    holdClock();
    // Both branches lead to a focused field just after the pad opened or the call ended.
    if (event === 'the dial pad opens') {
      root.navigation.toHome();
      await expect.element(field).not.toBeInTheDocument();
      root.navigation.toDialpad();
    } else {
      root.callHistoryStore.endCall({ endTime: Date.now() });
    }
    await expect.element(field).toHaveFocus();
    await userEvent.keyboard('{Enter}');
    await field.fill('3002');
    await userEvent.keyboard('{Enter}');
    // 3001 here would mean that the first Enter had called the number typed before.
    expect(await request).toBe('3002');
  },
);

test('a guest reads once that the server is out of reach, and why', async () => {
  const { root, server } = await startGuestPage();
  await server.close();
  await root.callToServerByNumber('10001');
  const errors = root.notificationsStore.listed.filter(({ type }) => type === 'error');
  // An array has to match in length too, so a second error in the list would fail this.
  expect(errors).toMatchObject([
    { message: expect.stringMatching(/^connectServerFailed/), values: { messageTextId: 'requestNotSent' } },
  ]);
});

test('a failure to reach the server leaves the screen with the next call', async () => {
  const { root, server } = await startGuestPage();
  await server.command('fail', { path: '/api/v1/address', status: 500 });
  const failures = () => shownMessages(root).filter((message) => message.startsWith('connectServerFailed'));
  // Two attempts, as the count has to stay at one: the next failure takes the place of the earlier
  // message and is not added to it.
  for (const _attempt of [1, 2]) {
    await root.callToServerByNumber('10001');
    expect(failures()).toHaveLength(1);
  }
  await server.command('lift');
  await root.callToServerByNumber('10001');
  await when(root.hasAnyCallActive);
  // With the failure lifted, the call that succeeds has to clear the message as well.
  expect(failures()).toEqual([]);
});

test('a link waits for the registration', async () => {
  const { root, shell } = await startTestPage({ signedInAs: 'ben' });
  const request = nextRequest(root);
  shell.raise('onOpenUrl', '3001');
  expect(await request).toBe('3001');
  // The link was raised without waiting for the account, so the connection has to be there by the
  // time the request comes.
  expect(root.userConnectionStateStore.state.hasFurtherConnected()).toBe(true);
});

test('a link asks for a name first, and is dropped when that is cancelled', async () => {
  const { root, shell } = await startTestPage();
  const request = nextRequest(root);
  // Both links share one `request`. If the first were not dropped when the setup is cancelled, its
  // number would arrive before 3002.
  for (const [link, answer] of [
    ['3001@meet.example', 'setInitialSetupMode'],
    ['3002@meet.example', 'setWorkspaceMode'],
  ] as const) {
    shell.raise('onOpenUrl', link);
    await when(() => root.appSettingsState.isDeepLinkMode);
    await root.appSettingsCommands[answer]();
  }
  expect(await request).toBe('3002@meet.example');
});

/** Follows the links in a page that is signed in, and gives those that ask for a call. */
function followLinks({ root, shell }: TestPage, ...links: string[]): string[] {
  const calling: string[] = [];
  const { onWaitRequest } = root.signalizatorCallToServerByNumberWithConditionalConfirm;
  // The listener is on while the links are raised and no longer. A link that asks for its call
  // later is therefore missing from the list.
  const stopListening = onWaitRequest(({ data }) => calling.push(data.numberToCall));
  for (const link of links) shell.raise('onOpenUrl', link);
  stopListening();
  return calling;
}

test.each(['the own server', 'another server'])(
  'at %s, a link calls nobody out of the conference that it names, but from elsewhere and from the waiting room',
  async (place) => {
    const started = await startCallPage();
    const { root, server } = started;
    const other = await startOwnServer();
    // `host` is where the calls go and `elsewhere` is the other server, so the same steps cover
    // both arrangements.
    const [{ host, url }, elsewhere] = place === 'the own server' ? [server, other] : [other, server];

    // Not awaited, because the link has to come while the call is still being placed.
    void root.callToServerByNumber(`40001@${host}`);
    await when(root.hasCallInProgress);
    expect(followLinks(started, `40001@${host}`)).toEqual([]);
    await root.hangUpAllCalls();

    await root.callToServerByNumber(`20001@${host}`);
    await when(root.hasAnyPurgatoryRoom);
    // The same conference, but from its waiting room, where a link that brings the PIN can still
    // be of use.
    expect(followLinks(started, `20001@${host}#4711`)).toHaveLength(1);
    await root.hangUpAllCalls();

    await root.callToServerByNumber(`10001@${host}`);
    await when(root.hasAnyCallActive);
    // One differs from the present conference in the number, the other in the server alone. The
    // web address raised before them names the present conference and must be missing from the
    // result.
    const others = [`10002@${host}`, `10001@${elsewhere.host}`];
    expect(followLinks(started, `${url}/client?conference=10001&pin=4711`, ...others)).toEqual(others);
    // A number without a host belongs to the account's own server, so it names the present
    // conference just when the call is there.
    expect(followLinks(started, '10001')).toHaveLength(place === 'the own server' ? 0 : 1);
  },
);

test('a link to the conference of a broken call that is being placed again calls at once', async () => {
  const started = await startCallPage();
  const { root, server } = started;
  await placeCall(root, '3001');
  await server.command('cut/1002', { media: true });
  await when(root.userConnectionStateStore.state.hasRedial);
  // While the broken call is being redialled its conference does not count as present, so the link
  // is not held back.
  expect(followLinks(started, '3001')).toEqual(['3001']);
  await when(root.hasAnyCallActive);
});

test('a link waits for the account also when the connection goes while the user is asked about the present call', async () => {
  const { root, server, shell, show } = await startCallPage();
  const { state } = root.userConnectionStateStore;
  show();
  await placeCall(root, '3001');
  shell.raise('onOpenUrl', `10001@${server.host}`);
  const yes = page.getByRole('dialog').getByRole('button', { name: 'Yes' });
  await expect.element(yes).toBeVisible();
  // The long cut keeps the connection away while the question is answered, and the one of 0
  // seconds further down lets it return.
  await server.command('cut/1002', { seconds: 600 });
  await when(() => state.getConnectionSnapshot().state !== 'connection:established');
  await yes.click();
  // The old call has to be gone first, or the wait for an active call below could be met by it.
  await when(() => !root.hasCallInProgress());
  await server.command('cut/1002', { seconds: 0 });
  await when(root.hasAnyCallActive);
  expect(state.getRoom()).toBe('10001');
});

test('a link to the person whom one is talking to calls nobody', async () => {
  const started = await startCallPage();
  const { root, server } = started;
  const { state } = root.userConnectionStateStore;
  const anna = await (await actAs(server, 'anna')).register();
  // Not awaited yet, since the page has still to answer. It is joined with the answer below.
  const calling = anna.call('1002', createCamera('red', 440));
  await when(state.hasIncomingAvailable);
  await Promise.all([calling, root.answerIncomingCall()]);
  await when(state.hasPeerToPeerCall);
  // 1001 is Anna, with whom the call is. The link to 3001 shows that the listener does hear
  // requests.
  expect(followLinks(started, '1001', '3001')).toEqual(['3001']);
});
