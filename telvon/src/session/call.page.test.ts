/*
 * Places calls between two user agents in a browser, through a SIP server whose host comes from
 * the test setup. Each test starts both agents, connects them, uses the call by INFO and
 * renegotiation, and hangs up. The first test also checks real picture and sound; the others check
 * that a call survives a troubled network.
 */
import { expect, inject, test } from 'vitest';

import { WebSocketInterface } from '../transport/webSocketInterface';
import { UA } from '../ua';
import type { RTCSession } from './rtcSession';
import { connectCall, nextEvent } from './testing/callers';

const host = inject('practiceServer');

/** A user agent that is ready for calls: an account is registered, a guest only connected. */
async function start(user: string): Promise<UA> {
  // A name of digits only is a guest: "700001" gets neither password nor registration, while
  // "carol" registers.
  const isGuest = /^\d+$/.test(user);
  const ua = new UA({
    uri: `sip:${user}@127.0.0.1`,
    sockets: new WebSocketInterface(`wss://${host}/webrtc/wss/`),
    ...(!isGuest && { register: true, password: 'practice' }),
  });
  // The listener is attached before start(), so the event cannot slip by.
  const ready = new Promise((resolve) => ua.once(isGuest ? 'connected' : 'registered', resolve));
  ua.start();
  await ready;
  return ua;
}

/** Waits for a moving picture and for sound from the other side. */
async function receive({ connection }: RTCSession) {
  const stream = new MediaStream(connection!.getReceivers().map(({ track }) => track));
  const video = document.createElement('video');
  video.srcObject = stream;
  // Browsers let a muted video play without a user gesture; the sound is measured separately
  // below.
  video.muted = true;
  document.body.append(video);
  const waitForFrame = () => new Promise((resolve) => video.requestVideoFrameCallback(resolve));
  await video.play();
  await waitForFrame();
  // A second frame shows that the picture moves on and is not a single still.
  await waitForFrame();

  const context = new AudioContext();
  const analyser = context.createAnalyser();
  context.createMediaStreamSource(stream).connect(analyser);
  const samples = new Float32Array(analyser.fftSize);
  // Silence gives samples near 0, so anything beyond 0.01 counts as sound. The loop has no limit
  // of its own: without sound it runs until the test times out. Video frames are its clock, so it
  // also waits when the picture stops.
  while (!samples.some((sample) => Math.abs(sample) > 0.01)) {
    await waitForFrame();
    analyser.getFloatTimeDomainData(samples);
  }
  await context.close();
  video.remove();
}

test('two user agents see and hear each other through the server', async () => {
  const [ann, bob] = await Promise.all([start('ann'), start('bob')]);
  const mediaStream = await navigator.mediaDevices.getUserMedia({ audio: true, video: true });
  const media = { connect: { mediaStream }, answer: { mediaStream } };
  const { near, far } = await connectCall({ ann, bob }, media);
  await Promise.all([near, far].map(receive));

  // Listening starts before the INFO is sent; otherwise the event could pass unheard.
  const info = nextEvent(near, 'newInfo');
  await far.sendInfo('text/plain', 'hello');
  expect((await info).info.body).toBe('hello');
  await expect(near.renegotiate()).resolves.toBe(true);
  await expect(far.renegotiate()).resolves.toBe(true);

  const end = nextEvent(far, 'ended');
  near.terminate();
  expect((await end).cause).toBe('Terminated');
  ann.stop();
  bob.stop();
});

// The rows hand over nothing but two user names, so the trouble in each title depends on the name
// alone, such as the part after the dot.
test.each([
  ['a guest', '700001', 'carol'],
  ['every message comes twice', 'dan.double-all', 'eve.double-all'],
  ['the answer is lost', 'fay.lose-INVITE-200', 'gus'],
  ['the acknowledgement is lost', 'hal', 'ivy.lose-ACK'],
  ['the ringing is heard after the answer', 'jim.delay-INVITE-180', 'kay'],
])('a call holds when: %s', async (_what, caller, callee) => {
  const [ann, bob] = await Promise.all([start(caller), start(callee)]);
  const { near, far } = await connectCall({ ann, bob });
  // Requests go both ways at once, and each promise resolves only if the other side answers, so
  // both ends must agree on the dialog.
  await Promise.all([near.sendInfo('text/plain'), far.sendInfo('text/plain')]);
  await expect(near.renegotiate()).resolves.toBe(true);
  const end = nextEvent(near, 'ended');
  far.terminate();
  expect((await end).originator).toBe('remote');
  ann.stop();
  bob.stop();
});

test('a call outlives the connection that it was placed over', async () => {
  const [ann, bob] = await Promise.all([start('700002'), start('lea')]);
  const { near, far } = await connectCall({ ann, bob });
  // The first "connected" was used up in start(), so this one waits for the new connection.
  const back = new Promise((resolve) => ann.once('connected', resolve));
  ann.transport.disconnect();
  ann.transport.connect();
  await back;
  await expect(near.renegotiate()).resolves.toBe(true);
  await expect(far.renegotiate()).resolves.toBe(true);
  near.terminate();
  ann.stop();
  bob.stop();
});
