/*
 * Ends calls at every stage, from before the INVITE leaves to long after the answer, and checks
 * what both sides report and which messages passed between them. Two callers share a wire that can
 * hold back messages matching a pattern and release them later, which fixes the order of events
 * that would otherwise race. The ends are watched before the action that causes them, because the
 * events are not repeated.
 */
import { afterEach, expect, test, vi } from 'vitest';

import type { RTCSession } from './rtcSession';
import { connectCall, createCallers, nextCall, nextEvent, nextTurn } from './testing/callers';

// Runs after a failed test too, so a mocked camera or a halted clock does not leak into the next
// one.
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/** How a call ended, as "ended by local: Terminated". */
function watchEnd(session: RTCSession): Promise<string> {
  // Whichever event comes first settles the promise. In these tests "failed" marks a side for
  // which the call was never established, "ended" one for which it was.
  return new Promise((resolve) => {
    for (const name of ['ended', 'failed'] as const) {
      session.once(name, ({ originator, cause }) => resolve(`${name} by ${originator}: ${cause}`));
    }
  });
}

async function ring(callers = createCallers()) {
  // The wait for the incoming call is set up before the call is placed, so that it cannot be
  // missed.
  const incoming = nextCall(callers.bob);
  const near = callers.ann.call('sip:bob@server.test');
  const far = await incoming;
  return { ...callers, near, far };
}

/**
 * The m flag lets ^ and $ match at each line, so the name must open a line. A header that is
 * absent gives undefined.
 */
const headerOf = (message: string, name: string) => new RegExp(`^${name}: (.*)$`, 'm').exec(message)?.[1]?.trim();

test('a call given up before it leaves is never heard of, and closes the camera', async () => {
  const { ann, wire } = createCallers();
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  const near = ann.call('sip:bob@server.test');
  const end = watchEnd(near);
  // Still in the same turn as call(), so camera and microphone have not been granted yet. The
  // stream arrives when the call is already over, and its two tracks have to be stopped then.
  near.terminate();
  expect(await end).toBe('failed by local: Canceled');
  const stream = await open.mock.results[0]!.value;
  await nextTurn();
  expect(stream.getTracks().map(({ readyState }: MediaStreamTrack) => readyState)).toEqual(['ended', 'ended']);
  expect(wire.list()).toEqual([]);
});

test('without leave to use camera and microphone there is no call, on either side', async () => {
  const callers = createCallers();
  const { far, near } = await ring(callers);
  // Replaced only after the call rings: the caller has its media by now, and the refusal strikes
  // the side that answers.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new DOMException('no', 'NotAllowedError'));
  const ends = [watchEnd(near), watchEnd(far)];
  far.answer();
  expect(await Promise.all(ends)).toEqual([
    'failed by remote: Unavailable',
    'failed by local: User Denied Media Access',
  ]);
  // The refusal is still in force, so this time the caller itself gets no media.
  const denied = callers.ann.call('sip:bob@server.test');
  expect(await watchEnd(denied)).toBe('failed by local: User Denied Media Access');
});

test('a call given up before the other side has said anything is taken back as soon as it does', async () => {
  const { ann, bob, wire } = createCallers();
  // Holds back every answer. A CANCEL may not be sent before a provisional answer has come, so the
  // caller has to wait with it.
  wire.hold(/^SIP/);
  const incoming = nextCall(bob);
  const near = ann.call('sip:bob@server.test');
  const ends = [watchEnd(near), incoming.then(watchEnd)];
  await incoming;
  near.terminate({ status_code: 603 });
  expect(wire.list(/^CANCEL/)).toEqual([]);
  const cancel = wire.next(/^CANCEL/);
  wire.release();
  // The code given to terminate() travels in the Reason header only; both sides still report
  // "Canceled".
  expect(headerOf(await cancel, 'Reason')).toBe('SIP ;cause=603 ;text="Decline"');
  expect(await Promise.all(ends)).toEqual(['failed by local: Canceled', 'failed by remote: Canceled']);
});

test('a call given up while its answer is on its way is ended on arrival', async () => {
  const { far, near, wire } = await ring();
  // Only the 200 is held, so the callee has answered while the caller still believes that it
  // rings.
  wire.hold(/^SIP\/2.0 200/);
  const answered = wire.next(/^SIP\/2.0 200/);
  const ends = [watchEnd(near), watchEnd(far)];
  far.answer();
  await answered;
  near.terminate();
  wire.release();
  expect(await Promise.all(ends)).toEqual(['failed by local: Canceled', 'ended by remote: Terminated']);
  // The pattern picks requests, since in an answer "SIP" is followed by a slash and not by a
  // space. The CANCEL came too late, so the late 200 must be acknowledged and the call then closed
  // with a BYE.
  expect(wire.list(/^[A-Z]+ /)).toEqual(['INVITE', 'CANCEL', 'ACK', 'BYE']);
});

test('a caller whose connection was lost gives up in time, and the other side stops ringing', async () => {
  // Just these two functions are replaced; promises go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { far, near, wire } = await ring();
  await nextTurn();
  const ends = [watchEnd(near), watchEnd(far)];
  // Only the caller's end is told of the loss. The wire itself stays open, so the callee can still
  // learn that the call was given up.
  wire.ends[0].ondisconnect(true, 1006);
  vi.advanceTimersByTime(32_000);
  expect(await Promise.all(ends)).toEqual(['failed by system: Request Timeout', 'failed by remote: Canceled']);
});

test.each([
  [{}, '480', 'Unavailable'],
  [{ status_code: 486 }, '486', 'Busy'],
  [{ status_code: 603 }, '603', 'Rejected'],
])('a call declined with %j is answered %s', async (options, code, cause) => {
  const { far, near, wire } = await ring();
  // The invalid code is refused without touching the call, which goes on ringing and can be
  // declined properly below.
  expect(() => far.terminate({ status_code: 199 })).toThrow('Invalid status_code: 199');
  const ends = [watchEnd(near), watchEnd(far)];
  far.terminate(options);
  expect(await Promise.all(ends)).toEqual([`failed by remote: ${cause}`, 'failed by local: Rejected']);
  expect(wire.list()).toEqual(['INVITE', '100', '180', code, 'ACK']);
});

test('a call declined while it is being answered', async () => {
  const { far, near, wire } = await ring();
  const end = watchEnd(near);
  far.answer();
  // Follows answer() in the same turn, before any 200 could be sent; the 480 must remain the only
  // final answer.
  far.terminate();
  expect(await end).toBe('failed by remote: Unavailable');
  expect(wire.list(/^SIP/)).toEqual(['100', '180', '480']);
});

test('a call declined as soon as its connection is announced stays declined, and opens no camera', async () => {
  const { far, near } = await ring();
  // The spy starts after the caller has opened its own camera, so it counts only what the callee
  // does.
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  const end = watchEnd(near);
  // The call is declined from within answer() itself, which must notice this when the listener
  // returns.
  far.on('peerconnection', () => far.terminate());
  far.answer();
  expect(await end).toBe('failed by remote: Unavailable');
  expect([far.isEnded(), open.mock.calls]).toEqual([true, []]);
});

test('an answered call ended before its ACK says goodbye after it, once', async () => {
  const { far, near, wire } = await ring();
  wire.hold(/^ACK/);
  // next() tells that the ACK has reached the wire, where it is held. The callee has sent its 200
  // but has no ACK yet.
  const acknowledged = wire.next(/^ACK/);
  far.answer();
  await acknowledged;
  const ends = [watchEnd(near), watchEnd(far)];
  const told = far.terminateAsync({ cause: 'Canceled' });
  // The call is over for the callee at once, though its BYE waits for the ACK. The caller learns
  // of it only after the release.
  expect(await ends[1]).toBe('ended by local: Canceled');
  expect(wire.list(/^BYE/)).toEqual([]);
  wire.release();
  await told;
  expect(await ends[0]).toBe('ended by remote: Terminated');
  expect(wire.list(/^BYE/)).toEqual(['BYE']);
});

test('an established call ends on both sides, and the answer to the BYE is reported', async () => {
  const callers = createCallers();
  const { near, far } = await connectCall(callers);
  const end = watchEnd(far);
  const connection = near.connection!;
  const answered = new Promise((resolve) => {
    // The promise itself is not needed here; the handler for the BYE settles `answered` with the
    // response.
    void near.terminateAsync({ status_code: 408, byeEventHandlers: { onSuccessResponse: resolve } });
  });
  // Checked without waiting: the state changes and the connection closes before any answer to the
  // BYE.
  expect(near.isEnded()).toBe(true);
  expect(connection.connectionState).toBe('closed');
  expect(await end).toBe('ended by remote: Terminated');
  await answered;
  const [bye = ''] = callers.wire.sent.filter((message) => message.startsWith('BYE'));
  expect(headerOf(bye, 'Reason')).toBe('SIP ;cause=408; text="Request Timeout"');
  // A second attempt throws in the plain form and rejects in the asynchronous one, for the same
  // reason.
  expect(() => near.terminate()).toThrow('Invalid status: 8');
  await expect(near.terminateAsync()).rejects.toThrow('Invalid status: 8');
});

test('a call whose media are lost ends as one that nobody hung up', async () => {
  const callers = createCallers();
  const { near, far } = await connectCall(callers);
  const ends = [watchEnd(near), watchEnd(far)];
  // A property on the object hides the getter of its prototype, and the event is then dispatched
  // by hand, since a real loss of media cannot be had on demand.
  Object.defineProperty(near.connection, 'connectionState', { value: 'failed' });
  near.connection?.dispatchEvent(new Event('connectionstatechange'));
  expect(await Promise.all(ends)).toEqual(['ended by local: RTP Timeout', 'ended by remote: Terminated']);
});

test('a stopped user agent ends its calls on both sides, but not as hung up', async () => {
  const callers = createCallers();
  const { near, far } = await connectCall(callers);
  // Despite its name, this holds the end of the call on the other side.
  const ringing = nextEvent(far, 'ended');
  const end = watchEnd(near);
  callers.ann.stop();
  expect(await end).toBe('ended by system: Connection Error');
  expect((await ringing).originator).toBe('remote');
});
