/*
 * Tries the hand button in a real browser page against a practice server, which can be told to
 * fail requests, cut the connection or send notifications. Each test places a call and shows the
 * button; then the user clicks while others answer through the server's API. What counts is the
 * button on the page, the messages shown and how often the floor was given. The later tests bring
 * the answers, the connection and the button out of step.
 */
import { deferred } from '@pelora/utils';
import { when } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import type { ServiceChannelEntry } from '../reactions';
import { actAs, placeCall, shownMessages, startCallPage } from '../testing';
import { AskedRoom } from './AskedRoom';
import { RequestWord, type RequestWordPorts } from './RequestWord';

/**
 * Raising and lowering share this path and differ in the method, POST or DELETE.
 */
const PATH = '/api/v2/conferences/:conference/participations';

/**
 * Without `exact`, the name would match as a part of the other title too, regardless of case, and
 * the raised button would be taken for the lowered one.
 */
const raise = page.getByRole('button', { name: 'Word request', exact: true });
const lower = page.getByRole('button', { name: 'Cancel a word request' });

/**
 * Places a call in the given room and shows the button there. `changePorts` may replace some of
 * the ports before the button gets them.
 */
async function startIn(conference: string, changePorts?: (ports: RequestWordPorts) => Partial<RequestWordPorts>) {
  const { root, server, show } = await startCallPage();
  await placeCall(root, conference);
  const onAcceptRequestedWord = vi.fn(async () => {});
  const ports: RequestWordPorts = {
    ...root.roomChannelPorts.user,
    askedRoom: new AskedRoom(),
    connectionStateStore: root.userConnectionStateStore,
    serverApi: root.userServerApi,
    notificator: root.notificator,
    actionsOrchestrator: root.actionsOrchestrator,
    hasEnabledReactions: () => true,
    hasMutedRealMic: () => true,
    onAcceptRequestedWord,
  };
  // The callback runs on the complete ports before anything is overwritten, so a replacement can
  // keep and call the original it stands in front of.
  Object.assign(ports, changePorts?.(ports));
  // Another key makes React drop the old button and mount a new one, which has to ask the server
  // for the status. The ports, and with them the `AskedRoom`, stay the same.
  const showHand = (key = 'first') => show(<RequestWord key={key} ports={ports} />);
  showHand();
  const command = (name: string, body: object) =>
    fetch(`${server.url}/practice/${name}`, { method: 'POST', body: JSON.stringify(body) });
  return { root, server, showHand, command, onAcceptRequestedWord };
}

test('each failure has its own message and leaves the hand as it was; a new button finds the hand up', async () => {
  const { root, command, showHand } = await startIn('10001');
  // Makes the server fail one kind of request, clicks, and lifts the failure again. Comparing the
  // whole list of word messages also shows that the message of the attempt before is gone.
  const failOnce = async (button: typeof raise, status: number, message: string) => {
    await expect.element(button).toBeEnabled();
    await command('fail', { path: PATH, method: button === raise ? 'POST' : 'DELETE', status });
    await button.click();
    await expect.poll(() => shownMessages(root).filter((id) => /word/i.test(id))).toEqual([message]);
    await command('lift', {});
  };
  await failOnce(raise, 500, 'failedToRequestWord');
  await failOnce(raise, 401, 'wordRequestErrorUnauthorized');
  // This one succeeds, so that there is a raised hand whose lowering can fail.
  await raise.click();
  await failOnce(lower, 500, 'cancelWordRequestError');
  await failOnce(lower, 401, 'cancelWordRequestErrorUnauthorized');

  const old = lower.element();
  showHand('second');
  // Waits for the first button to leave the page; otherwise the next click could still hit it and
  // prove nothing about the new one.
  await expect.poll(() => old.isConnected).toBe(false);
  await lower.click();
  await expect.element(raise).toBeEnabled();
});

test('in a webcast, which has no status, the hand goes up and the floor is given', async () => {
  const { root, server, onAcceptRequestedWord } = await startIn('3003');
  await expect.element(raise).toBeEnabled();
  // Raises the hand by the shortcut here, where other tests click.
  await userEvent.keyboard('{Alt>}r{/Alt}');
  await expect.element(lower).toBeEnabled();

  const clara = await actAs(server, 'clara');
  // The user of this page is 1002, so this accepts the request just made.
  await clara.ask('POST', 'v2/webcast/3003/participation/1002/accept');
  await expect.element(raise).toBeEnabled();
  expect(shownMessages(root)).toContain('requestWordAcceptedUnmuteMic');
  expect(onAcceptRequestedWord.mock.calls).toEqual([['3003']]);
});

async function startInWebcast() {
  const started = await startIn('3003');
  const { server } = started;
  // Sends the notification straight to the user, whether or not the server holds a request. That
  // lets a test give the floor to someone who hasn't asked.
  const accept = async () => {
    await server.command('notify/1002', { cmd: 'ParticipationRequestAccepted', body: { conference: '3003' } });
    // Answered only after that has been read.
    await server.command('info/1002', { kind: 'none', headers: {} });
  };
  // Returns once the failure is shown, so what follows happens after the client has given the
  // request up.
  const failToRaise = async (status: number) => {
    await server.command('fail', { path: '/api/v2/webcast/:conference/participation', method: 'POST', status });
    await raise.click();
    await expect.poll(() => shownMessages(started.root)).toContain('failedToRequestWord');
  };
  await expect.element(raise).toBeEnabled();
  return { ...started, accept, failToRaise };
}

test('a viewer who was told that raising the hand has failed does not go on air later', async () => {
  const { accept, failToRaise, onAcceptRequestedWord } = await startInWebcast();
  // As far as the client knows, the server may have the request all the same.
  await failToRaise(408);
  await accept();
  // `accept` returns after the notification has been read, so this check doesn't pass merely by
  // being too early.
  expect(onAcceptRequestedWord).not.toHaveBeenCalled();
});

test('only who has asked is given the floor, once, and also when the button has come anew meanwhile', async () => {
  const { root, showHand, accept, failToRaise, onAcceptRequestedWord } = await startInWebcast();
  // Comes before any request and must have no effect; the missing message is checked below, after
  // the hand has gone up.
  await accept();
  await raise.click();
  await expect.element(lower).toBeEnabled();
  expect(shownMessages(root)).not.toContain('requestWordAcceptedUnmuteMic');

  const old = lower.element();
  // The new button knows nothing of the first click. That the floor is still given rests on the
  // `AskedRoom` in the shared ports.
  showHand('second');
  await expect.poll(() => old.isConnected).toBe(false);
  // A webcast doesn't say that the first request still stands. A second one that fails takes nothing from it.
  await failToRaise(500);
  await accept();
  // The first acceptance uses up the request, so this one must change nothing: one call is
  // expected in the end.
  await accept();
  expect(shownMessages(root)).toContain('requestWordAcceptedUnmuteMic');
  expect(onAcceptRequestedWord.mock.calls).toEqual([['3003']]);
});

/**
 * Starts in a conference with the hand up and adds the means to cut the connection and to answer
 * as a moderator.
 */
async function startWithRaisedHand() {
  const started = await startIn('3001');
  await raise.click();
  await expect.element(lower).toBeEnabled();
  const { root, server } = started;
  const { getConnectionSnapshot } = root.userConnectionStateStore.state;
  const isEstablished = () => getConnectionSnapshot().state === 'connection:established';
  const anna = await actAs(server, 'anna');
  const leave = async () => {
    // Long enough to last until `comeBack` sets it to 0, so the connection can't return by itself
    // in the middle of a test.
    await server.command('cut/1002', { seconds: 600 });
    // Goes on after the client has noticed the loss; an answer given sooner might still arrive
    // over the old connection.
    await when(() => !isEstablished());
  };
  const comeBack = async () => {
    await server.command('cut/1002', { seconds: 0 });
    await when(isEstablished);
  };
  return {
    ...started,
    leave,
    comeBack,
    // PUT gives the floor, DELETE refuses it.
    answer: (method: string) => anna.ask(method, 'v2/conferences/3001/participations/1002'),
  };
}

test.each([
  ['given', 'PUT', ['requestWordAcceptedUnmuteMic']],
  ['refused', 'DELETE', []],
])('the floor that is %s while the connection is away is learned of once it is back', async (_, method, messages) => {
  const { root, leave, comeBack, answer } = await startWithRaisedHand();
  await leave();
  // The notification is lost with the connection away, so the client can learn of this only by
  // asking when it is back.
  await answer(method);
  await comeBack();
  await expect.element(raise).toBeEnabled();
  // Being given the floor is announced even this late, while a refusal just lowers the hand
  // without such a message.
  expect(shownMessages(root).filter((id) => id.startsWith('requestWord'))).toEqual(messages);
});

/** Keeps back the answers of the server to such requests about the hand. */
function holdAnswers(method: string) {
  // Taken before the spy replaces it, and bound because the browser's `fetch` must be called on
  // the window.
  const send = window.fetch.bind(window);
  // `arrival` tells the test that an answer is being held; `release` lets it go on to the page.
  const [arrival, release] = [deferred(), deferred()];
  const fetch = vi.spyOn(window, 'fetch').mockImplementation(async (url, options) => {
    // The request really goes out and only its answer waits, so the server has already acted on it
    // while the page knows nothing yet.
    const answer = await send(url, options);
    if (options?.method !== method || !(url as string).endsWith('/participations')) return answer;
    arrival.resolve();
    await release.promise;
    return answer;
  });
  onTestFinished(() => fetch.mockRestore());
  // `lose` rejects instead, so to the page a request that the server has carried out looks like a
  // failed one. Either way the promise stays settled, and later answers are not held up.
  return { arrival: arrival.promise, release: release.resolve, lose: release.reject };
}

test('a hand that is raised anew stays up when the client learns late that the first request was refused', async () => {
  const { server, leave, comeBack, answer } = await startWithRaisedHand();
  await leave();
  await answer('DELETE');
  const { arrival, release } = holdAnswers('GET');
  await comeBack();
  // From here on the held answer is fixed: it tells of the refused request and knows nothing of
  // the one raised below.
  await arrival;
  await lower.click();
  await raise.click();
  await expect.element(lower).toBeEnabled();
  release();
  // A round trip to the server gives the page time to deal with the released answer. Without it
  // the last check could pass before a wrong change shows.
  await server.command('info/1002', { kind: 'none', headers: {} });
  await expect.element(lower).toBeEnabled();
});

test('the hand stays down when a moderator refuses while the client still learns how the request stands', async () => {
  const { server, leave, comeBack, answer } = await startWithRaisedHand();
  await leave();
  // The answer kept back was made while the request still stood, so it is out of date once the
  // moderator refuses.
  const { arrival, release } = holdAnswers('GET');
  await comeBack();
  await arrival;
  await answer('DELETE');
  // The refusal arrives over the connection and lowers the hand while the older answer is still
  // held.
  await expect.element(raise).toBeEnabled();
  release();
  await server.command('info/1002', { kind: 'none', headers: {} });
  await expect.element(raise).toBeEnabled();
});

test('the floor that was given earlier is not given again for a request that has failed', async () => {
  const { root, server, leave, comeBack, answer, onAcceptRequestedWord } = await startWithRaisedHand();
  // The floor is given here once, properly; this is the single call expected at the end.
  await answer('PUT');
  await expect.element(raise).toBeEnabled();
  // The second request fails, so nothing the client learns afterwards may count as an answer to
  // it.
  await server.command('fail', { path: PATH, method: 'POST', status: 408 });
  await raise.click();
  await expect.poll(() => shownMessages(root)).toContain('failedToRequestWord');

  await leave();
  const { arrival, release } = holdAnswers('GET');
  await comeBack();
  await arrival;
  release();
  await server.command('info/1002', { kind: 'none', headers: {} });
  expect(onAcceptRequestedWord).toHaveBeenCalledTimes(1);
});

test('a request whose answer was lost is found standing once the connection is back', async () => {
  const { root, leave, comeBack } = await startWithRaisedHand();
  // Lowered first, so that raising it again sends a POST whose answer can be lost.
  await lower.click();
  const { arrival, lose } = holdAnswers('POST');
  await raise.click();
  await arrival;
  // `fetch` itself rejects with a `TypeError` when the network fails, so the page handles this
  // like a real loss.
  lose(new TypeError('Failed to fetch'));
  await expect.poll(() => shownMessages(root)).toContain('failedToRequestWord');
  // The page believes the hand is down, though the server has the request; asking again after the
  // return settles it.
  await expect.element(raise).toBeEnabled();
  await leave();
  await comeBack();
  await expect.element(lower).toBeEnabled();
});

test('a spectator is given the floor without being told to turn on a microphone', async () => {
  const { root, server } = await startIn('3001');
  const anna = await actAs(server, 'anna');
  await anna.ask('PATCH', 'v2/spectators/3001', { channels: ['1002'], makeSpectators: true });
  // The change reaches the client over the connection, so the test waits until the call can no
  // longer send media before it asks for the floor.
  await when(() => !root.userConnectionStateStore.state.getCallSessionSnapshot().isAvailableSendingMedia);
  await raise.click();
  await expect.element(lower).toBeEnabled();
  await anna.ask('PUT', 'v2/conferences/3001/participations/1002');
  await expect.element(raise).toBeEnabled();
  // The port still says that the microphone is muted, yet the plain message is expected, without
  // the advice to unmute.
  expect(shownMessages(root).filter((id) => id.startsWith('requestWord'))).toEqual(['requestWordAccepted']);
});

test('the button stays where it is while a new token connects the room anew', async () => {
  let suffix = '';
  let tellChange = () => {};
  const channels: ServiceChannelEntry[] = [];
  await startIn('10001', ({ getActiveAccessToken, getServiceChannel }) => ({
    // Reads `suffix` at each call, so setting it later changes the token without touching the
    // ports again.
    getActiveAccessToken: (origin) => getActiveAccessToken(origin)?.concat(suffix),
    onChangeActiveTokens: (listener) => {
      // Keeps the listener, so that the test decides when the change of the token is announced.
      tellChange = listener;
      return () => {};
    },
    getServiceChannel: (auth) => {
      const found = getServiceChannel(auth);
      // Noted in the order of asking: a second entry means that the room is being connected anew.
      channels.push(found.serviceChannel);
      return found;
    },
  }));
  await expect.element(raise).toBeEnabled();
  const before = raise.element();

  suffix = 'new';
  tellChange();
  await expect.poll(() => channels.length).toBe(2);
  // Either outcome will do. What matters is that the new channel has settled before the button is
  // looked at.
  await when(() => channels[1]!.isAvailable || channels[1]!.isNotAvailable);
  // Checks the very element from before; a locator would also find a button that had been removed
  // and drawn again.
  expect(before.isConnected).toBe(true);
});
