/*
 * Pins down the connector's helpers, mostly by calling them with plain values and comparing the
 * results. Tables hold the cases where one rule wins over another. Helpers that keep state or
 * reach outside are driven by a real event set, a captured listener or a stubbed `fetch`, so no
 * server is needed.
 */
import { createCancelError } from '@pelora/async';
import { IncomingRequest, UA, WebSocketInterface } from '@pelora/telvon';
import { afterEach, expect, test, vi } from 'vitest';

import { CONNECTOR_EVENT_NAMES, type ConnectorEvents } from '../bus/connectorEvents';
import { EventSet } from '../bus/eventSet';
import * as tools from './connectorTools';
import { isSilentCallEnd } from './silentCallEnd';

// The offer test replaces `fetch`, and without this the stub would outlive it.
afterEach(() => void vi.unstubAllGlobals());

// Case doesn't matter, but the whole name does: "p2pto" has nothing around its "to", and
// "xp2p1to2" doesn't start with "p2p", so both are conferences.
test.each([
  ['purgatory', 'waiting'],
  ['Purgatory', 'conference'],
  ['p2p100to200', 'peer to peer'],
  ['P2P12TO34', 'peer to peer'],
  ['p2pto', 'conference'],
  ['xp2p1to2', 'conference'],
  ['', 'conference'],
])('the room "%s" is %s', (room, kind) => {
  const found = tools.hasPurgatory(room) ? 'waiting' : tools.hasPeerToPeer(room) ? 'peer to peer' : 'conference';
  expect(found).toBe(kind);
});

test("a room's name without end, a stranger's say, is read at once", () => {
  // A pattern that backtracks over every "to" could take very long on these 200,000 letters. The
  // last character is a line separator, which `.` doesn't match without the `s` flag.
  expect(tools.hasPeerToPeer(`p2p${'to'.repeat(1e5)}\u2028`)).toBe(true);
});

test('the user agent tells its browser only to servers with unified-plan SDP', () => {
  const facts = { appName: 'My|App!', appVersion: '2.3', browserName: 'Chrome', browserVersion: '120' };
  // Both "|" and "!" turn into underscores, while the dot of the version stays. Without a browser
  // name and version, their part goes together with its comma, as the last case shows.
  expect(tools.getUserAgent({ ...facts, isUnifiedSdpSemantic: true })).toBe('ChromeNew - Chrome 120, My_App_ 2.3');
  expect(tools.getUserAgent({ ...facts, isUnifiedSdpSemantic: false })).toBe('Chrome');
  expect(tools.getUserAgent({ appName: 'App', appVersion: '1', isUnifiedSdpSemantic: true })).toBe('ChromeNew - App 1');
});

const callee = { to: { uri: { user: '123', host: 'server.test' } } };
const closedSocket = { isConnected: () => false, isConnecting: () => false };
const openSocket = { isConnected: () => true, isConnecting: () => false };

// The rows fix the precedence: the cause "Forbidden" beats a closed socket, and a closed socket
// beats a link. For a missing callee the link is the callee's address, not the `url`. An empty
// `url` counts as no link.
test.each<[tools.error.ConnectionFailure | undefined, tools.error.EErrorTypes, string?]>([
  [{ cause: 'Forbidden', socket: closedSocket }, 'WRONG_USER_OR_PASSWORD'],
  [{ cause: 'Bad Media Description', message: callee }, 'BAD_MEDIA_ERROR', '123@server.test'],
  [{ cause: 'Not Found', message: callee, url: 'https://link' }, 'NOT_FOUND_ERROR', '123@server.test'],
  [{ socket: closedSocket, url: 'https://link' }, 'WS_CONNECTION_FAILED', 'https://link'],
  [{ socket: openSocket, url: 'https://link' }, 'CONNECT_SERVER_FAILED_BY_LINK', 'https://link'],
  [{ cause: 'Busy', url: '' }, 'CONNECT_SERVER_FAILED', ''],
  [undefined, 'CONNECT_SERVER_FAILED'],
])('the failure %o is a %s', (failure, type, link) => {
  expect(tools.error.getTypeFromError(failure)).toBe(type);
  // Compared with undefined rather than by truth, so that the row expecting an empty link is
  // checked too.
  if (failure && link !== undefined) expect(tools.error.getLinkError(failure)).toBe(link);
});

test('a failure shows what it has', () => {
  const { getValuesFromError } = tools.error;
  expect(getValuesFromError()).toEqual({ code: '', cause: '', message: 'Unknown error' });
  expect(getValuesFromError({ code: 1006, cause: 'Busy', message: { a: 1 }, url: 'https://link' })).toEqual({
    code: '1006',
    cause: 'Busy',
    message: '{"a":1}',
    link: 'https://link',
  });
  const endless: { self?: object } = {};
  // An object that contains itself makes `JSON.stringify` throw, which has to end in an empty
  // message and not in a second failure.
  endless.self = endless;
  expect(getValuesFromError({ message: endless }).message).toBe('');
});

test('the request that ended a call is shown without the account behind it', () => {
  // The user agent is never started. It is there to give the request an account with a password,
  // reachable through its `ua` key.
  const sockets = new WebSocketInterface('wss://server.test');
  const request = new IncomingRequest(new UA({ uri: 'sip:ann@server.test', password: 'secret', sockets }));
  request.method = 'BYE';
  const { message } = tools.error.getValuesFromError({ cause: 'Terminated', message: request });
  // An empty message would pass the next check as well, so this one proves that the request was
  // really written out.
  expect(message).toContain('"method":"BYE"');
  expect(message).not.toContain('secret');
});

// A cause counts only as a field: `{ cause: 'Rejected' }` is silent, but an error or a string that
// merely says "Rejected" is not. A cancel error is silent too.
test.each([
  [{ originator: 'remote', cause: 'Canceled' }, false],
  [{ originator: 'local', cause: 'Terminated' }, true],
  [{ cause: 'Rejected' }, true],
  [{ originator: 'remote', cause: 'Busy' }, false],
  [createCancelError(), true],
  [new Error('Rejected'), false],
  ['Rejected', false],
])('the end %o is silent: %s', (end, isSilent) => {
  expect(isSilentCallEnd(end)).toBe(isSilent);
});

test('a key that may not be sent is left out, and the others go on', async () => {
  const sent: string[] = [];
  const sendKey = async (key: string) => void sent.push(key);
  // The one-time answers are used up first: yes for "1", no for "2", then the default yes for "#".
  // The refused key shows up among the errors, yet the whole still counts as successful.
  const canRunTask = vi
    .fn(() => true)
    .mockReturnValueOnce(true)
    .mockReturnValueOnce(false);
  const result = await tools.sendDtmfAccumulated({ accumulatedKeys: ['1', '2', '#'], sendKey, canRunTask });
  expect(sent).toEqual(['1', '#']);
  expect(result).toMatchObject({ isSuccessful: true, errors: [{ message: 'Promise was not running' }] });
});

test('the version test asks whether the given version is the greater one', () => {
  const yandex = (version: string) =>
    tools.createUaParser(
      `Mozilla/5.0 (Windows NT 10.0) AppleWebKit/537.36 Chrome/134.0 YaBrowser/${version} Safari/537`,
    );
  const version = { major: 25, minor: 8, patch: 0 };
  const isOutdone = (own: string) => yandex(own).hasGreaterThanBrowserVersion(version);
  // Asked about 25.8.0: it is greater than 25.2.1, equal to 25.8.0 and less than 26.1.0. For
  // "24.1" the answer is false although 25.8.0 is greater, because the browser's patch is unknown.
  // The "less or equal" test below does without the patch.
  expect(['25.2.1', '25.8.0', '26.1.0', '24.1'].map(isOutdone)).toEqual([true, false, false, false]);
  expect(yandex('24.1')).toMatchObject({ isYandexBrowser: true, isWindows: true, isMobileDevice: false });
  expect(yandex('24.1').hasLessOrEqualBrowserVersion(version)).toBe(true);
});

test('a wish of the server for camera or microphone finds its handler, forced or not', () => {
  const bus = new EventSet<ConnectorEvents>(CONNECTOR_EVENT_NAMES);
  const called: string[] = [];
  const handlers = new Proxy({} as Parameters<ReturnType<typeof tools.createSyncMediaState>['start']>[0], {
    // Any name yields a handler that records it, so a wrongly named call would show up in `called`
    // instead of throwing.
    get: (_, name) => () => called.push(String(name)),
  });
  const sync = tools.createSyncMediaState({ sipConnector: bus });
  sync.start(handlers);
  bus.trigger('api:admin:start-main-cam', { isSyncForced: false });
  bus.trigger('api:admin:stop-main-cam', { isSyncForced: true });
  bus.trigger('api:admin:start-mic', { isSyncForced: true });
  sync.stop();
  // Comes after `stop`, so it must leave no trace in `called`.
  bus.trigger('api:admin:stop-mic', { isSyncForced: true });
  expect(called).toEqual(['onStartMainCamNotForced', 'onStopMainCamForced', 'onStartMicForced']);
});

test('a deferred command runs once, in the first state after it that allows it', () => {
  let tell: ((state: string) => void) | undefined;
  const onExecute = vi.fn();
  const runner = new tools.DeferredCommandRunner<string, string>({
    subscribe: (listener) => {
      tell = listener;
      // Unsubscribing clears `tell`, which lets the test see whether the runner still listens.
      return () => (tell = undefined);
    },
    isReady: (state) => state === 'ready',
    isCancelled: (state) => state === 'over',
    onExecute,
  });
  runner.set('first');
  // Replaces the waiting "first". "busy" then runs nothing, the first "ready" runs "second", and
  // the next "ready" finds no command left.
  runner.set('second');
  tell?.('busy');
  tell?.('ready');
  tell?.('ready');
  expect(onExecute.mock.calls).toEqual([['second']]);

  runner.set('third');
  // A cancelling state drops "third" unrun and ends the subscription, so the count of executions
  // stays at one.
  tell?.('over');
  expect(tell).toBeUndefined();
  expect(onExecute).toHaveBeenCalledTimes(1);
});

test('an offer is posted for one conference, quality and sound', async () => {
  const answer = { type: 'answer', sdp: 'v=0', extra: 1 };
  const post = vi.fn<typeof fetch>(async () => Response.json(answer));
  vi.stubGlobal('fetch', post);
  const offer = { type: 'offer', sdp: 'v=0' } as const;
  // The values contain separators on purpose: "7/8" must become "7%2F8" and "1&2" become "1%262",
  // or they would alter the path and the query. The slash after the server must not be doubled.
  const parameters = { serverUrl: 'server.test/', conferenceNumber: '7/8', quality: 'high', audio: '1&2', token: 'T' };
  const answered = await tools.sendOffer({ ...parameters, offer });
  // Comparing the texts also checks the order of the fields and that `extra` survives.
  expect(JSON.stringify(answered)).toBe(JSON.stringify(answer));
  const [url, request] = post.mock.calls[0]!;
  expect(url).toBe('https://server.test/api/v2/rtp2webrtc/offer/7%2F8?quality=high&audio=1%262');
  expect(request).toMatchObject({
    method: 'POST',
    headers: { Authorization: 'Bearer T' },
    body: JSON.stringify(offer),
  });

  post.mockResolvedValue(new Response(null, { status: 403 }));
  await expect(tools.sendOffer({ ...parameters, offer })).rejects.toThrow('sendOffer failed with status 403');

  // A server that never answers.
  const patience = new AbortController();
  // Hands `sendOffer` a signal that the test controls, so the time limit can run out without
  // waiting for it.
  vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(patience.signal);
  post.mockImplementation(
    (_, init) =>
      new Promise((__, reject) => init!.signal!.addEventListener('abort', () => reject(init!.signal!.reason))),
  );
  const unanswered = tools.sendOffer({ ...parameters, offer });
  // The mock hears this abort only if `sendOffer` has reached `fetch` without awaiting anything
  // first; a listener added to an aborted signal would never run.
  patience.abort(new Error('timed out'));
  await expect(unanswered).rejects.toThrow('timed out');
});
