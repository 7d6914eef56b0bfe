/*
 * Puts a real call manager on top of a fake user agent, with the server's offer and signaling
 * mocked, so that a test moves a call along by hand. The call manager and the contented stream
 * manager listen to the same set of API events. Whatever the call manager emits lands in `told` by
 * name, in order. `ring` stops before the answer, while `connect` goes on through confirmation and
 * then enters a room.
 */
import { vi } from 'vitest';

import { API_EVENT_NAMES, type ApiEvents } from '../bus/apiEvents';
import { CALL_EVENT_NAMES } from '../bus/callEvents';
import { EventSet } from '../bus/eventSet';
import { CallManager } from '../calls/callManager';
import { CallSessionState } from '../calls/callSessionState';
import { ContentedStreamManager } from '../calls/contentedStreamManager';
import type { SendRecvOffer } from '../calls/recvSession';
import { FakeUserAgent } from './fakeUserAgent';

/** A call manager with everything around it, and a record of what it tells. */
export function createCall({ sendOffer = vi.fn<SendRecvOffer>() }: { sendOffer?: SendRecvOffer } = {}) {
  const apiEvents = new EventSet<ApiEvents>(API_EVENT_NAMES);
  const contentedStreamManager = new ContentedStreamManager();
  const sessionState = new CallSessionState();
  const waitForSignaling = vi.fn(async () => true);
  // Kept in an object and read through a closure, so a test that changes `server.address` later
  // changes what `getSipServerUrl` returns from then on.
  const server = { address: 'server.test' as string | undefined };
  const callManager = new CallManager(
    { contentedStreamManager },
    { sendOffer, waitForSignaling, getSipServerUrl: () => server.address },
    { callSessionState: sessionState },
  );
  callManager.subscribeToApiEvents(apiEvents);
  contentedStreamManager.subscribeToApiEvents(apiEvents);

  const told: string[] = [];
  for (const name of CALL_EVENT_NAMES) callManager.on(name, () => told.push(name));
  const userAgent = new FakeUserAgent();
  const getUri = (number: string) => `sip:${number}@server.test`;
  const start = (number = '700') => callManager.startCall(userAgent.asUserAgent(), getUri, { number });
  const enterRoom = (room = '7', bearerToken = `token of ${room}`) =>
    apiEvents.trigger('enter-room', { room, participantName: 'ann', bearerToken });
  /** Places a call and gives its other end, before anybody has answered. */
  const ring = async (number?: string) => {
    // The fake user agent announces the peer connection inside `call` itself, so a wait begun
    // after `start` could miss the event.
    const placed = callManager.wait('peerconnection');
    const started = start(number);
    await placed;
    // `started` travels inside an object: returned bare, it would be awaited along with `ring`,
    // before anybody could answer.
    return { started, call: userAgent.calls.at(-1)! };
  };
  /** A call in a conference, for which the client holds a token. */
  const connect = async () => {
    const { started, call } = await ring();
    call.confirm();
    await started;
    enterRoom();
    return call;
  };
  return {
    apiEvents,
    callManager,
    userAgent,
    connect,
    enterRoom,
    ring,
    server,
    sessionState,
    start,
    told,
    waitForSignaling,
  };
}
