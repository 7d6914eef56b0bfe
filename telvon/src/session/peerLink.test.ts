/*
 * Checks how PeerLink makes descriptions, queues its steps and notices lost media, without a
 * browser or real time. A fake connection replaces the global one and Vitest's fake timers replace
 * the clock. Each test gets a link with spies for its owner from `setUp`, starts a description
 * without waiting for it, lets the fake play the network and then looks at what has come of it.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';

import type { SdpEvent } from '../callSession';
import { PeerLink, type PeerLinkOwner } from './peerLink';

/** As much of the browser's peer connection as a description needs. A test plays the network. */
class FakeConnection extends EventTarget {
  /**
   * PeerLink constructs the connection itself, so this is how a test gets hold of it.
   */
  static latest: FakeConnection;
  iceGatheringState: RTCIceGatheringState = 'new';
  iceConnectionState: RTCIceConnectionState = 'connected';
  connectionState: RTCPeerConnectionState = 'connected';
  signalingState: RTCSignalingState = 'stable';
  currentRemoteDescription: RTCSessionDescriptionInit | null = null;
  pendingRemoteDescription: RTCSessionDescriptionInit | null = null;
  localDescription: RTCSessionDescriptionInit | null = null;
  /**
   * Fields and not methods, so a test can swap them on one instance.
   */
  createOffer = () => Promise.resolve({ type: 'offer', sdp: 'bare' });
  createAnswer = () => Promise.resolve({ type: 'answer', sdp: 'bare' });

  constructor() {
    super();
    FakeConnection.latest = this;
  }

  /**
   * Does not start gathering; candidates and state changes come only from the test.
   */
  async setLocalDescription(description: RTCSessionDescriptionInit) {
    this.localDescription = description;
  }

  /**
   * The description grows before the event fires, as in a browser: `bare` becomes `bare a` after
   * candidate `a`. Null stands for the end of gathering and leaves the text alone.
   */
  gather(candidate: string | null) {
    if (candidate)
      this.localDescription = { ...this.localDescription!, sdp: `${this.localDescription?.sdp} ${candidate}` };
    this.dispatchEvent(Object.assign(new Event('icecandidate'), { candidate: candidate && { candidate } }));
  }

  /**
   * All states are set before the first event, so a handler sees the final picture. The event name
   * is derived: `iceGatheringState` fires `icegatheringstatechange`.
   */
  change(states: Partial<FakeConnection>) {
    Object.assign(this, states);
    for (const name of Object.keys(states)) this.dispatchEvent(new Event(`${name.toLowerCase()}change`));
  }

  close() {}
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('RTCPeerConnection', FakeConnection);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Given handlers replace the spies of the same name. The returned `describe` hides Vitest's own
 * inside a test that unpacks it.
 */
function setUp(handlers: Partial<PeerLinkOwner> = {}) {
  const owner = {
    announceConnection: vi.fn(),
    announceCandidate: vi.fn(),
    announceDescription: vi.fn<(event: SdpEvent) => void>(),
    announceFailure: vi.fn(),
    handleDescribed: vi.fn(),
    handleMediaLost: vi.fn(),
    ...handlers,
  };
  const link = new PeerLink(owner);
  link.createRTCConnection();
  const connection = FakeConnection.latest;
  /** Starts a description, and tells what has come of it so far. */
  const describe = (type: 'offer' | 'answer', constraints?: RTCOfferOptions) => {
    // Filled in later by the callbacks, so a test can look while the description is still pending.
    // The rejection is caught here and never counts as unhandled.
    const outcome: { sdp?: string; error?: unknown } = {};
    link.createLocalDescription(type, constraints).then(
      (sdp) => (outcome.sdp = sdp),
      (error: unknown) => (outcome.error = error),
    );
    return outcome;
  };
  return { owner, link, connection, describe };
}

/**
 * Lets pending promise steps and timers due now run, without moving the clock.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);

describe('the first description', () => {
  test('is complete two seconds after the last candidate, however long the first one takes', async () => {
    const { connection, describe, link } = setUp();
    const outcome = describe('offer');
    // Ten seconds without a candidate must not complete it: the two seconds count only from a
    // candidate on.
    await vi.advanceTimersByTimeAsync(10_000);
    for (const candidate of ['a', 'b', 'c']) {
      connection.gather(candidate);
      // One millisecond short each time. Three such waits make 5997 ms, so the description can
      // still be open only if each candidate starts the wait anew.
      await vi.advanceTimersByTimeAsync(1999);
    }
    expect([outcome.sdp, link.isReady]).toEqual([undefined, false]);
    // Now exactly 2000 ms have passed since `c`.
    await vi.advanceTimersByTimeAsync(1);
    expect([outcome.sdp, link.isReady]).toEqual(['bare a b c', true]);
  });

  test.each([
    ['the last candidate is announced', (connection: FakeConnection) => connection.gather(null)],
    ['gathering is complete', (connection: FakeConnection) => connection.change({ iceGatheringState: 'complete' })],
  ])('is complete at once when %s', async (_reason, end) => {
    const { connection, describe } = setUp();
    const outcome = describe('offer');
    await settle();
    connection.gather('a');
    end(connection);
    // The clock stands still, so a description that waited for the two seconds would still be
    // undefined here.
    await settle();
    expect(outcome.sdp).toBe('bare a');
  });

  test('is complete when a listener has seen enough, and is what the listeners make of it', async () => {
    const { connection, describe } = setUp({
      // Calling `ready` ends the wait at the first candidate. The listener below then changes the
      // event's text, and that text is what the caller gets.
      announceCandidate: (_candidate, ready) => ready(),
      announceDescription: (event) => void (event.sdp += ' changed'),
    });
    const outcome = describe('offer');
    await settle();
    connection.gather('a');
    await settle();
    expect(outcome.sdp).toBe('bare a changed');
  });
});

describe('a later description', () => {
  const known = 'v=0\r\nm=audio 9 X 0\r\na=ice-ufrag:old\r\na=ice-pwd:secret\r\n';

  // Leaves a link whose first description is done, with gathering still `complete` and a known
  // remote description in force.
  async function setUpLater() {
    const setting = setUp();
    setting.describe('offer');
    await settle();
    setting.connection.change({ iceGatheringState: 'complete' });
    await settle();
    setting.connection.currentRemoteDescription = { type: 'answer', sdp: known };
    return setting;
  }

  test.each([
    ['an offer', 'offer', undefined, known],
    ['an answer to an offer over the same way', 'answer', undefined, known],
  ] as const)('has its candidates already: %s', async (_name, type, constraints, sdp) => {
    const { connection, describe } = await setUpLater();
    // Has the same ICE credentials as the description in force, so no restart is seen.
    connection.pendingRemoteDescription = { type: 'offer', sdp };
    const outcome = describe(type, constraints);
    await settle();
    // No candidate was played and no time passed, so it did not wait.
    expect(outcome.sdp).toBe('bare');
  });

  // Either an own option or a changed `ice-ufrag` from the other side asks for new candidates;
  // here `old` turns into `new`.
  test.each([
    ['an own restart', 'offer', { iceRestart: true }, known],
    ['a restart of the other side', 'answer', undefined, known.replace('old', 'new')],
  ] as const)('waits for new ones after %s', async (_name, type, constraints, sdp) => {
    const { connection, describe } = await setUpLater();
    connection.pendingRemoteDescription = { type: 'offer', sdp };
    const outcome = describe(type, constraints);
    await settle();
    // Gathering still reads `complete` from the first description. That old state must not pass
    // for the end of the new gathering.
    expect(outcome.sdp).toBeUndefined();
    connection.change({ iceGatheringState: 'gathering' });
    connection.gather('new');
    connection.change({ iceGatheringState: 'complete' });
    await settle();
    expect(outcome.sdp).toBe('bare new');
  });
});

test('a refusal of the browser is announced and leaves the way free for the next description', async () => {
  const { connection, describe, link, owner } = setUp();
  const refusal = new Error('no');
  connection.createAnswer = () => Promise.reject(refusal);
  const outcome = describe('answer');
  await settle();
  expect(outcome.error).toBe(refusal);
  expect(owner.announceFailure).toHaveBeenCalledExactlyOnceWith('peerconnection:createanswerfailed', refusal);
  expect(link.isReady).toBe(true);
  // The owner is told that the step is over after a failure too.
  expect(owner.handleDescribed).toHaveBeenCalledOnce();
});

test.each([
  ['the browser', (connection: FakeConnection) => (connection.createOffer = () => new Promise(() => {}))],
  ['candidates', () => {}],
])('the end of the call ends the wait for %s and refuses further steps', async (_what, prepare) => {
  const { connection, describe, link, owner } = setUp();
  prepare(connection);
  const outcome = describe('offer');
  await settle();
  link.close();
  await expect(link.enqueue(() => Promise.resolve())).rejects.toThrow('Session terminated');
  expect(outcome.error).toMatchObject({ message: 'Session terminated' });
  // Ending the call is not a WebRTC failure, so the owner hears of none, and no timer may be left
  // running.
  expect(owner.announceFailure).not.toHaveBeenCalled();
  expect(vi.getTimerCount()).toBe(0);
});

// Two signs of the same loss count once, as in the first row. `disconnected` alone counts as none,
// since the connection can recover from it.
test.each([
  [[{ iceConnectionState: 'failed' }, { connectionState: 'failed' }], 1],
  [[{ iceConnectionState: 'disconnected' }, { connectionState: 'failed' }], 1],
  [[{ signalingState: 'closed' }], 1],
  [[{ iceConnectionState: 'disconnected' }, { connectionState: 'disconnected' }, { connectionState: 'connected' }], 0],
] as const)('states %j mean %i lost connection', (changes, losses) => {
  const { connection, owner } = setUp();
  for (const change of changes) connection.change(change);
  expect(owner.handleMediaLost).toHaveBeenCalledTimes(losses);
});

test('steps run one after the other, also after a failed one', async () => {
  const { link } = setUp();
  const log: string[] = [];
  const run = (name: string, fails = false) =>
    link.enqueue(async () => {
      log.push(`${name} begins`);
      // Each step spends 10 ms of fake time, so steps that overlapped would mix their lines in the
      // log.
      await vi.advanceTimersByTimeAsync(10);
      log.push(`${name} ends`);
      if (fails) throw new Error(name);
    });
  // `allSettled` is needed because the first step fails on purpose and the second must still be
  // awaited.
  const results = await Promise.allSettled([run('a', true), run('b')]);
  expect(results.map(({ status }) => status)).toEqual(['rejected', 'fulfilled']);
  expect(log).toEqual(['a begins', 'a ends', 'b begins', 'b ends']);
});
