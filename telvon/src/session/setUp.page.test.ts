/*
 * Sets up calls between two user agents, with the browser's own peer connections and media, and
 * checks what was negotiated. Most tests let connectCall place and answer a call, then look at
 * both ends, near being the caller's and far the callee's. Others hold, change or write the SIP
 * messages on the wire themselves, to bring about what two well-behaved ends wouldn't do.
 * Listeners are set before the step that triggers their event, since an event that has passed
 * isn't repeated.
 */
import { expect, test } from 'vitest';

import type { SdpEvent } from '../callSession';
import type { ConnectOptions } from './callOptions';
import { connectCall, createCallers, nextCall, nextEvent } from './testing/callers';

const openMedia = () => navigator.mediaDevices.getUserMedia({ audio: true, video: true });

/**
 * Uses currentDirection, which is what both sides have agreed on, not what one of them wished for.
 */
const describeTransceivers = (connection: RTCPeerConnection | null) =>
  connection!.getTransceivers().map(({ receiver, currentDirection }) => `${receiver.track.kind} ${currentDirection}`);

test('both sides send and take sound and picture, and tell how far they are', async () => {
  const callers = createCallers();
  const mediaStream = await openMedia();
  const log: string[] = [];
  const eventHandlers: ConnectOptions['eventHandlers'] = {};
  for (const name of ['peerconnection', 'connecting', 'sending', 'progress', 'accepted', 'confirmed'] as const) {
    eventHandlers[name] = () => log.push(name);
  }
  eventHandlers.sdp = ({ originator, type }) => log.push(`${originator} ${type}`);
  const { near, far } = await connectCall(callers, {
    connect: { mediaStream, eventHandlers },
    answer: { mediaStream },
  });

  expect(log).toEqual([
    'peerconnection',
    'connecting',
    'local offer',
    'sending',
    'progress',
    'remote answer',
    'accepted',
    'confirmed',
  ]);
  for (const { connection } of [near, far]) {
    expect(describeTransceivers(connection)).toEqual(['audio sendrecv', 'video sendrecv']);
  }
  expect(near.start_time).toBeInstanceOf(Date);
  expect(far.remote_identity?.uri.user).toBe('ann');

  // The stream was handed in by the caller, so the end of the call must leave its tracks running.
  near.terminate();
  expect(mediaStream.getTracks().map(({ readyState }) => readyState)).toEqual(['live', 'live']);
});

// The order of the transceivers matters here: the video that is only received comes before the
// sound, and the answering side has the same order with the video direction mirrored.
test('who only wants to see asks for that first, and sends its sound', async () => {
  const callers = createCallers();
  const { near, far } = await connectCall(callers, {
    connect: { directionVideo: 'recvonly' },
    answer: { mediaStream: await openMedia() },
  });
  expect(describeTransceivers(near.connection)).toEqual(['video recvonly', 'audio sendrecv']);
  expect(describeTransceivers(far.connection)).toEqual(['video sendonly', 'audio sendrecv']);
});

test('every sent track gets the encodings and the callback of the caller', async () => {
  const callers = createCallers();
  const mediaStream = await openMedia();
  const sendEncodings = [
    { rid: 'low', scaleResolutionDownBy: 4, maxBitrate: 100_000 },
    { rid: 'high', scaleResolutionDownBy: 1, maxBitrate: 900_000 },
  ];
  const readEncodings = ({ sender }: RTCRtpTransceiver) =>
    sender.getParameters().encodings.map(({ rid, maxBitrate }) => [rid, maxBitrate]);
  const offered: unknown[] = [];
  const answered: RTCRtpTransceiver[] = [];
  const options = { mediaStream, sendEncodings, degradationPreference: 'maintain-resolution' } as const;
  await connectCall(callers, {
    connect: {
      ...options,
      // The encodings are read within the callback, so they must already be set when it runs.
      onAddedTransceiver: (transceiver, { kind }) => offered.push([kind, ...readEncodings(transceiver)]),
    },
    answer: { ...options, onAddedTransceiver: (transceiver) => answered.push(transceiver) },
  });
  expect(offered).toEqual([
    // Sound has no layers, and an answer to a browser has no room for them.
    ['audio', [undefined, 900_000]],
    ['video', ['low', 100_000], ['high', 900_000]],
  ]);
  // In an answer the video gets a single encoding too, with no rid and the bitrate of the "high"
  // layer.
  expect(answered.map(readEncodings)).toEqual([[[undefined, 900_000]], [[undefined, 900_000]]]);
});

test('a listener may rewrite every description', async () => {
  const callers = createCallers();
  // The listener changes the event itself, and the session goes on with the text it finds there
  // afterwards.
  const note = (event: SdpEvent) => void (event.sdp += `a=x-${event.originator}-${event.type}:1\r\n`);
  const arrived = nextCall(callers.bob);
  const near = callers.ann.call('sip:bob@server.test', { eventHandlers: { sdp: note } });
  const far = await arrived;
  // Has to listen before answer() is called, or the event with the received offer could be missed.
  const offer = nextEvent(far, 'sdp');
  far.answer();
  await nextEvent(near, 'confirmed');
  expect((await offer).sdp).toContain('a=x-local-offer:1');
  expect(near.connection!.remoteDescription!.type).toBe('answer');
});

test('what the other side lets be heard before it answers is played', async () => {
  const { ann, bob, wire } = createCallers();
  const incoming = nextCall(bob);
  const near = ann.call('sip:bob@server.test');
  // Holds back the real 200, so that its description can reach Ann first as a provisional answer.
  wire.hold(/^SIP\/2.0 200/);
  const answered = wire.next(/^SIP\/2.0 200/);
  (await incoming).answer();
  // The 183 keeps the headers and the body of the 200, so it belongs to the same dialog and
  // carries a usable description. Ann's connection takes it as a pranswer: media plays, but the
  // call isn't established until the 200 is released.
  const announcement = (await answered).replace('200 OK', '183 Session Progress');
  const playing = new Promise((resolve) => near.connection!.addEventListener('track', resolve, { once: true }));
  wire.ends[0].ondata(announcement);
  await playing;
  expect([near.isEstablished(), near.connection!.signalingState]).toEqual([false, 'have-remote-pranswer']);
  const confirmed = nextEvent(near, 'confirmed');
  wire.release();
  await confirmed;
  expect(near.connection!.signalingState).toBe('stable');
});

// Bob answers without any options. Sound was offered both ways, so he sends some too; the picture
// was offered sendonly, so he just receives it.
test('an answer opens what the other side both sends and takes', async () => {
  const callers = createCallers();
  const { far } = await connectCall(callers, {
    connect: { mediaStream: await openMedia(), directionVideo: 'sendonly' },
  });
  expect(describeTransceivers(far.connection)).toEqual(['audio sendrecv', 'video recvonly']);
});

test.each([
  [undefined, 'Not enough arguments'],
  ['sip:', 'Invalid target: sip:'],
])('a call to %j fails at once', (target, message) => {
  const { ann } = createCallers();
  expect(() => ann.call(target as string)).toThrow(new TypeError(message));
});

// connectCall returns once both sides are confirmed, so the incoming call no longer rings and
// can't be answered again.
test('an answer is only for a call that rings here', async () => {
  const { near, far } = await connectCall(createCallers());
  expect(() => near.answer()).toThrow('"answer" not supported for outgoing RTCSession');
  expect(() => far.answer()).toThrow('Invalid status: 9');
});

test('a call answered in two places stays with the first, and the other one is told', async () => {
  const callers = createCallers();
  // Turns each 200 to an INVITE into three: the answer, its repetition, and one with another To
  // tag, as if a second phone had picked up as well.
  callers.wire.change((message) => {
    if (!/^SIP\/2.0 200[^]*CSeq: \d+ INVITE/.test(message)) return [message];
    return [message, message, message.replace(/^(To: .*tag=)\w+/m, '$1elsewhere')];
  });
  const { near, far } = await connectCall(callers);
  // Bob doesn't know the dialog tagged "elsewhere" and refuses its BYE with 481. Once that is
  // seen, Ann has sent everything that the next lines count: one ACK for each of the three
  // answers, and a BYE for the foreign one alone.
  await callers.wire.seen(/^SIP\/2.0 481/);
  const requests = callers.wire.sent.filter((message) => /^(ACK|BYE)/.test(message));
  expect(requests.map((message) => `${message.slice(0, 3)} ${message.includes('tag=elsewhere')}`)).toEqual([
    'ACK false',
    'ACK false',
    'ACK true',
    'BYE true',
  ]);
  expect([near.isEstablished(), far.isEstablished()]).toEqual([true, true]);
});

// The roles of the descriptions are swapped: the INVITE has no body, the 200 brings Bob's offer,
// and the answer can only travel in the ACK. A bare peer connection and handwritten messages play
// the phone that calls this way.
test.each([
  ['given', openMedia],
  ['its own', () => undefined],
])('who is called without an offer makes one with %s media, and the ACK brings the answer', async (_whose, open) => {
  const { bob, wire } = createCallers();
  const [, end] = wire.ends;
  const peer = new RTCPeerConnection();
  const send = (method: string, to: string, body = '') => {
    const lines = [
      `${method} sip:bob@server.test SIP/2.0`,
      `Via: SIP/2.0/WSS phone.invalid;branch=z9hG4bK${method}`,
      'From: <sip:phone@server.test>;tag=phone',
      to,
      'Call-ID: offerless',
      `CSeq: 1 ${method}`,
      'Contact: <sip:phone@phone.invalid>',
      ...(body ? ['Content-Type: application/sdp'] : []),
      `Content-Length: ${body.length}`,
    ];
    end.ondata(`${lines.join('\r\n')}\r\n\r\n${body}`);
  };

  const incoming = nextCall(bob);
  send('INVITE', 'To: <sip:bob@server.test>');
  const far = await incoming;
  far.answer({ mediaStream: await open() });
  const accepted = await wire.next(/^SIP\/2.0 200/);
  await peer.setRemoteDescription({ type: 'offer', sdp: accepted.split('\r\n\r\n')[1]! });
  await peer.setLocalDescription(await peer.createAnswer());
  const confirmed = nextEvent(far, 'confirmed');
  // Takes the To line from the 200, because it has the tag that Bob added; without it the ACK
  // wouldn't match his dialog.
  send('ACK', /^To: .*$/m.exec(accepted)![0].trim(), peer.localDescription!.sdp);
  await confirmed;
  // The peer has no tracks of its own and so only receives, which leaves Bob's side sendonly,
  // whether his media was given or opened by the call.
  expect(describeTransceivers(far.connection)).toEqual(['audio sendonly', 'video sendonly']);
  // This connection belongs to no session, so the test has to close it itself.
  peer.close();
  far.terminate();
});
