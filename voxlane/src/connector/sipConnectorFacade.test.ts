/*
 * Runs the facade against fake connector parts under fake timers. It checks the order in which a
 * call's handlers hear of it, what connecting and disconnecting settle with, and how stream
 * reports are held back. `createFacade` gathers the handlers' news as lines of text in `heard`, so
 * a test drives the call from the far side and then compares the whole list, order included.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { createConnector } from '../testing/createConnector';
import { SipConnectorFacade } from './sipConnectorFacade';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Even 0 ms lets pending promise callbacks run, so the call tests await it before they touch
 * `userAgent.calls[0]`.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
const guest = { sipServerIp: '10.0.0.1', sipServerUrl: 'server.test' };

function createFacade() {
  const fakes = createConnector();
  const facade = new SipConnectorFacade(fakes.connector);
  const heard: string[] = [];
  // `JSON.stringify(undefined)` gives undefined, not text, so a handler called without news leaves
  // just its name, as in "finish".
  const hear = (name: string) => (news?: unknown) => void heard.push(`${name} ${JSON.stringify(news) ?? ''}`.trim());
  const handlers = {
    onBeforeProgressCall: hear('before'),
    onSuccessProgressCall: hear('success'),
    onEnterPurgatory: hear('waiting room'),
    onEnterConference: hear('conference'),
    onFailProgressCall: hear('fail'),
    onFinishProgressCall: hear('finish'),
    onEndedCall: hear('end'),
  };
  const enter = (room: string) =>
    fakes.receiveInfo('roomname', { 'x-webrtc-enter-room': room, 'x-webrtc-participant-name': 'ann' });
  return { ...fakes, enter, facade, handlers, heard };
}

test('a caller follows the call through its rooms to its end', async () => {
  const { enter, facade, handlers, heard, userAgent } = createFacade();
  const started = facade.callToServer({ conference: '700', ...handlers });
  await pass();
  enter('purgatory');
  userAgent.calls[0]!.confirm();
  await started;
  enter('700');
  userAgent.calls[0]!.endRemotely();
  // The call is over by now, so this room must add nothing to the list.
  enter('701');
  expect(heard).toEqual([
    'before "700"',
    'waiting room',
    'success {"isPurgatory":true}',
    'finish',
    'conference {"isSuccessProgressCall":true}',
    'end',
  ]);
});

test('a call that fails has no end to tell', async () => {
  const { enter, facade, handlers, heard, userAgent } = createFacade();
  // Turning the rejection into a value at once keeps it from counting as unhandled while the
  // timers advance.
  const started = facade.callToServer({ conference: '700', ...handlers }).catch((error: unknown) => error);
  await pass();
  enter('700');
  userAgent.calls[0]!.fail('Busy');
  expect(await started).toMatchObject({ cause: 'Busy' });
  enter('700');
  expect(heard).toEqual(['before "700"', 'conference {"isSuccessProgressCall":false}', 'fail', 'finish']);
});

test('a connect that is given up is no failure, but one that a newer one overtakes is', async () => {
  const { facade, server } = createFacade();
  const refused = facade.connectToServer(guest, { hasReadyForConnection: () => false });
  await pass(100);
  expect(await refused).toEqual({ isSuccessful: false });

  server.welcome = 'ignore';
  const overtaken = facade.connectToServer(guest).catch((error: Error) => error.message);
  server.welcome = 'accept';
  // Started while the first connect is still unanswered, which makes that one reject rather than
  // resolve as unsuccessful.
  const newer = facade.connectToServer(guest);
  await pass(60_000);
  expect([await overtaken, await newer]).toMatchObject(['Promise is not actual', { isSuccessful: true }]);
  expect(await facade.disconnectFromServer()).toEqual({ isSuccessful: true });
});

test('streams are reported once they have settled', async () => {
  const { facade } = createFacade();
  const onReadyRemoteStreams = vi.fn();
  const report = facade.resolveHandleReadyRemoteStreamsDebounced({ onReadyRemoteStreams });
  report();
  await pass(199);
  // This restarts the wait at 199 ms, so the report is due at 199 + 200 = 399 ms: none at 398, one
  // a millisecond later.
  report();
  await pass(199);
  expect(onReadyRemoteStreams).not.toHaveBeenCalled();
  await pass(1);
  expect(onReadyRemoteStreams).toHaveBeenCalledExactlyOnceWith({});
});
