/*
 * Runs renegotiations, ICE restarts, holds and session refreshes over calls between two callers,
 * with real peer connections and a wire whose messages can be read, held back or changed. A test
 * connects a fresh call, sets up a clash, loss or refusal where it needs one, and checks the
 * promises, the SIP messages and the state of both sides. Fake timers stand still until a test
 * advances them, and listeners must be in place before the step that sets off their event.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { RTCSession } from './rtcSession';
import { connectCall, createCallers, nextEvent, nextTurn } from './testing/callers';

// Waits are run through by hand; the browser's own work takes its real time.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] }));
afterEach(() => void vi.useRealTimers());

async function setUp() {
  const callers = createCallers();
  const call = await connectCall(callers, { connect: { directionVideo: 'recvonly' } });
  // The messages that set up the call are forgotten, so a test's expectations cover only what it
  // causes itself.
  callers.wire.sent.length = 0;
  return { ...callers, ...call };
}

const addVideo = async ({ connection }: RTCSession) => {
  const stream = await navigator.mediaDevices.getUserMedia({ video: true });
  connection!.addTransceiver(stream.getVideoTracks()[0]!, { streams: [stream] });
};
/**
 * A transceiver has no `mid` until a description containing it is applied, so a video that was
 * added but not yet negotiated doesn't count.
 */
const countVideos = ({ connection }: RTCSession) =>
  connection!.getTransceivers().filter(({ receiver, mid }) => mid && receiver.track.kind === 'video').length;

test.each([
  [{}, ['INVITE', '100', '200', 'ACK']],
  [{ useUpdate: true }, ['UPDATE', '200']],
])('a renegotiation with %j brings a new track to the other side', async (options, messages) => {
  const { near, far, wire } = await setUp();
  const events: string[] = [];
  near.on('sdp', ({ originator, type }) => events.push(`${originator} ${type}`));
  const track = new Promise((resolve) => far.connection!.addEventListener('track', resolve, { once: true }));
  await addVideo(near);
  await expect(near.renegotiate(options)).resolves.toBe(true);
  await track;
  expect(wire.list()).toEqual(messages);
  // One offer gives two events: `createLocalDescription` announces it as the browser made it, and
  // `createQueuedLocalOffer` announces it again as it goes out.
  expect(events).toEqual(['local offer', 'local offer', 'remote answer']);
});

test('a restart looks for a new way on both sides', async () => {
  const { near, far } = await setUp();
  const readUfrags = () =>
    [near, far].map((session) => /ice-ufrag:(.*)/.exec(session.connection!.localDescription!.sdp)![1]);
  const before = readUfrags();
  await expect(near.restartIce()).resolves.toBe(true);
  const after = readUfrags();
  expect(after.filter((ufrag) => before.includes(ufrag))).toEqual([]);
  // The gathering state of the answering side may still say "complete" from before the restart.
  // Unless the answer waits for new candidates, it would go out without any.
  expect(far.connection!.localDescription!.sdp).toContain('a=candidate');
});

// The first call marks its offer as pending before it returns, so the second and third find no
// room and queue up. Each is started only when the one before has been released.
test('renegotiations go out one at a time, the oldest first', async () => {
  const { near, wire } = await setUp();
  const order: string[] = [];
  const run = (name: string) => near.renegotiate({}, () => order.push(name));
  await expect(Promise.all([run('first'), run('second'), run('third')])).resolves.toEqual([true, true, true]);
  expect(order).toEqual(['first', 'second', 'third']);
  expect(wire.list(/^[A-Z]+ /)).toEqual(['INVITE', 'ACK', 'INVITE', 'ACK', 'INVITE', 'ACK']);
});

test('a renegotiation that finds no room is not sent', async () => {
  const { near, wire } = await setUp();
  wire.hold(/^SIP/);
  // While the responses are held, this offer stays pending and blocks the others: a timeout of 0
  // gives up at once, `hold` never waits, and the last one gives up after the default 5000 ms.
  const first = near.renegotiate();
  await expect(near.renegotiate({ timeout: 0 })).resolves.toBe(false);
  expect(near.hold()).toBe(false);
  const late = near.renegotiate();
  await wire.next(/^SIP\/2.0 200/);
  vi.advanceTimersByTime(5000);
  await expect(late).resolves.toBe(false);
  wire.release();
  await expect(first).resolves.toBe(true);
});

test('an own offer waits until that of the other side is answered and acknowledged', async () => {
  const { near, far, wire } = await setUp();
  const asked = nextEvent(near, 'reinvite');
  const theirs = far.renegotiate();
  await asked;
  const ours = near.renegotiate();
  await expect(Promise.all([theirs, ours])).resolves.toEqual([true, true]);
  // The pattern includes 491 so that a clash would show up in the list: the second offer has to
  // wait, not be refused and repeated.
  expect(wire.list(/^(INVITE|ACK|SIP\/2.0 491)/)).toEqual(['INVITE', 'ACK', 'INVITE', 'ACK']);
});

test('an offer that met one of the other side lets it pass and is made anew', async () => {
  const { near, far, wire } = await setUp();
  await Promise.all([near, far].map(addVideo));
  // `[^]` also matches line breaks, which lets the pattern reach the From header. Only the offers
  // of one side are held, so the other side's offer arrives while the held one is still pending.
  wire.hold(/^INVITE[^]*From: <sip:bob/);
  const theirs = far.renegotiate();
  await wire.next(/^INVITE/);
  const ours = near.renegotiate();
  await wire.next(/^SIP\/2.0 491/);
  await nextTurn();
  wire.release();
  await expect(theirs).resolves.toBe(true);
  vi.advanceTimersByTime(1000);
  await expect(ours).resolves.toBe(true);
  // The call starts with one video, and each side adds one: 1 + 1 + 1 = 3 on both ends, so neither
  // offer was lost in the clash.
  expect([near, far].map(countVideos)).toEqual([3, 3]);
});

test('two sides that offer at once, again and again, find their turns', async () => {
  const { near, far, wire } = await setUp();
  const renegotiations = [near, far].map((session) => session.renegotiate());
  // The first round makes the original offers cross, the second their repeats after the pause of
  // 1000 ms that both sides share. Two refusals in each of two rounds give the four 491 responses.
  for (const pause of [0, 1000]) {
    wire.hold(/^INVITE/);
    const sent = wire.sent.length;
    vi.advanceTimersByTime(pause);
    while (wire.sent.slice(sent).filter((message) => message.startsWith('INVITE')).length < 2)
      await wire.next(/^INVITE/);
    wire.release();
    await nextTurn();
  }
  expect(wire.list(/^SIP\/2.0 491/)).toHaveLength(4);
  // After the second clash the pauses differ: the side that took the call waits less than 2000 ms,
  // the one that placed it 2100 to 4000 ms. With a random value of 0.5 that is 1000 against 3050
  // ms, so the far side finishes first.
  vi.advanceTimersByTime(2000);
  await expect(renegotiations[1]).resolves.toBe(true);
  vi.advanceTimersByTime(2000);
  await expect(renegotiations[0]).resolves.toBe(true);
});

test('an offer that the other side asked for and that is lost with the connection blocks no other', async () => {
  const { bob, near, far } = await setUp();
  far.once('sdp', () => bob.transport.disconnect());
  const offered = nextEvent(far, 'sdp');
  // An INVITE without a body asks the far side to put its offer in the response. The connection
  // drops as soon as that offer is announced, so no answer to it can come; the pending mark must
  // still be taken away.
  near.sendRequest('INVITE');
  await offered;
  await nextTurn();
  expect(far.isReadyToReOffer()).toBe(true);
});

test('an offer that was lost with the connection goes out again as it was, unless the call has ended', async () => {
  const { ann, near, wire } = await setUp();
  const loseOffer = async () => {
    wire.change((message) => (message.startsWith('INVITE') ? [] : [message]));
    const renegotiated = near.renegotiate();
    const offer = await wire.next(/^INVITE/);
    wire.change((message) => [message]);
    ann.transport.disconnect();
    wire.sent.length = 0;
    // The promise is wrapped in an object because an async function that returned it directly
    // would wait for it to settle, and it can't settle before the transport is back.
    return { offer, renegotiated };
  };
  const { offer, renegotiated } = await loseOffer();
  ann.transport.connect();
  await expect(renegotiated).resolves.toBe(true);
  expect(wire.sent[0]).toBe(offer);

  ann.transport.disconnect();
  const offline = near.renegotiate();
  // Both announcements of the offer are awaited, so it is complete and on its way out before the
  // transport returns.
  await nextEvent(near, 'sdp');
  await nextEvent(near, 'sdp');
  await nextTurn();
  ann.transport.connect();
  await expect(offline).resolves.toBe(true);

  const last = await loseOffer();
  near.terminate();
  ann.transport.connect();
  // Ending the call aborts the request that is still awaited, and `renegotiate` then rejects
  // without a reason. The reconnect must not bring the old offer back.
  await expect(last.renegotiated).rejects.toBeUndefined();
  expect(wire.sent).toEqual([]);
});

test('a refused offer ends the call', async () => {
  const { near, far, wire } = await setUp();
  far.on('reinvite', ({ reject }) => reject({ status_code: 488 }));
  const end = nextEvent(near, 'ended');
  const onFail = vi.fn();
  await expect(near.renegotiate({}, undefined, onFail)).rejects.toBeUndefined();
  // The failure handler and the end of the exchange both report a failure; `renegotiate` lets only
  // the first through.
  expect(onFail).toHaveBeenCalledOnce();
  expect((await end).originator).toBe('local');
  expect(await wire.seen(/^BYE/)).toContain('text="Media Renegotiation Failed"');
});

// A 5xx response makes `renegotiate` resolve to false instead of ending the call. The refused
// offer was made by one side and received by the other, so both orders of the next offers are
// tried.
test.each(['near', 'far'] as const)(
  'a server that is too busy for an offer leaves the call alone, and the next offers of both sides go through, %s first',
  async (first) => {
    const { near, far } = await setUp();
    const sides = first === 'near' ? [near, far] : [far, near];
    for (const change of ['renegotiate', 'restartIce'] as const) {
      await addVideo(near);
      far.once('reinvite', ({ reject }) => reject({ status_code: 503 }));
      await expect(near[change]()).resolves.toBe(false);
      await addVideo(far);
      for (const side of sides) await expect(side.renegotiate()).resolves.toBe(true);
    }
    // Each of the two rounds adds a video on both sides to the one from the start: 1 + 2 × 2 = 5.
    expect([near, far].map(countVideos)).toEqual([5, 5]);
    expect(near.connection!.connectionState).toBe('connected');
  },
);

test.each([{}, { useUpdate: true }])(
  'a held call is silent on both sides until it is taken up again: %j',
  async (options) => {
    const { near, far } = await setUp();
    const tracks = [near, far].map(({ connection }) => connection!.getSenders().find(({ track }) => track)!.track!);
    const change = async (name: 'hold' | 'unhold') => {
      const heard = nextEvent(far, name);
      // The returned true only says that the hold was begun; the callback runs when the other
      // side's answer is in force.
      await new Promise<void>((resolve) => expect(near[name](options, resolve)).toBe(true));
      expect((await heard).originator).toBe('remote');
    };
    await change('hold');
    expect(near.hold()).toBe(false);
    expect(tracks.map(({ enabled }) => enabled)).toEqual([false, false]);
    await change('unhold');
    expect(tracks.map(({ enabled }) => enabled)).toEqual([true, true]);
  },
);

test('the end of the call ends every renegotiation', async () => {
  const { near, far, wire } = await setUp();
  wire.hold(/^INVITE/);
  const sent = near.renegotiate();
  const waiting = near.renegotiate();
  await wire.next(/^INVITE/);
  far.terminate();
  // An offer already sent is cut off and rejects, while one still waiting for its turn was never
  // begun and resolves to false.
  await expect(sent).rejects.toBeUndefined();
  await expect(waiting).resolves.toBe(false);
});

test.each(['UPDATE', 'INVITE'] as const)(
  'with session timers a call is refreshed by %s, and ends in silence',
  async (method) => {
    const callers = createCallers({ session_timers: true, session_timers_refresh_method: method });
    const { near } = await connectCall(callers);
    const refreshed = callers.wire.next(new RegExp(`^SIP/2.0 200[^]*CSeq: \\d+ ${method}`));
    vi.advanceTimersByTime(45_000);
    await refreshed;
    await nextTurn();
    // This pattern matches every message, so the next refresh gets no response and its timeout
    // ends the call.
    callers.wire.hold(/^/);
    const end = nextEvent(near, 'ended');
    vi.advanceTimersByTime(60_000);
    expect(await end).toMatchObject({ originator: 'system', cause: 'Request Timeout' });
  },
);
