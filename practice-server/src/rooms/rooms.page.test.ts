/*
 * Drives the practice server from a browser: visitors place calls with cameras of one colour and
 * microphones of one tone, and the tests judge by colour and frequency whose media arrives where.
 * Commands go two ways, as messages within a call and as HTTP requests of a moderator or of the
 * tests themselves. Listeners are set up before the request that causes their event, since a late
 * one would miss it. A room exists from its first caller to its last, so the tests use different
 * room numbers and hang up at the end.
 */
import type { RTCSession } from '@pelora/telvon';
import { afterEach, expect, inject, test } from 'vitest';

import { createCamera, hear, see, seeMotion, stopCameras } from './testing/media';
import { Visitor } from './testing/visitor';

// Timers and audio contexts of the cameras run until they are stopped, so they would otherwise go
// on into the next test.
afterEach(stopCameras);

const url = `https://${inject('practiceServer')}`;

/**
 * An error status does not throw here, because fetch resolves for it as well; a test that cares
 * has to look at the status itself.
 */
function post(path: string, body: object = {}, token = '', method = 'POST') {
  const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` };
  return fetch(`${url}${path}`, { method, headers, body: JSON.stringify(body) });
}

/**
 * The token belongs to the account that signs in, so the name decides what the later requests may
 * do.
 */
async function signIn(username: string): Promise<string> {
  const answer = await post('/api/v1/auth/jwt', { username, password: 'practice' });
  return ((await answer.json()) as { token: string }).token;
}

/** A guest in a room. */
async function enter(number: string, room: string, camera = createCamera('red', 1500)): Promise<Visitor> {
  const visitor = await Visitor.start({ number });
  await visitor.call(room, camera);
  return visitor;
}

/** What the API tells of somebody's devices and presentation. */
async function readState(room: string, number: string): Promise<Record<string, unknown>> {
  const headers = { Authorization: `Bearer ${await signIn('anna')}` };
  const answer = await fetch(`${url}/api/v1/participant/${room}/${number}`, { headers });
  return ((await answer.json()) as { data: { participant: { params: Record<string, unknown> } } }).data.participant
    .params;
}

/** Somebody with an account, who can be called. */
async function register(username: string): Promise<{ number: string; called: Visitor }> {
  const headers = { Authorization: `Bearer ${await signIn(username)}` };
  const self = await fetch(`${url}/api/v2/auth/self`, { headers });
  const { identity, registrationPassword } = (await self.json()) as { identity: string; registrationPassword: string };
  return { number: identity, called: await Visitor.start({ number: identity, secret: registrationPassword }) };
}

/**
 * Needs the carriage return that ends a header line in SIP, and the dot stops before it, so
 * "x-webrtc-mic: ADMINSTOPMIC" gives "ADMINSTOPMIC" without a stray character. Upper and lower
 * case are the same, and a missing header gives undefined.
 */
const readHeader = (message: string, name: string) => new RegExp(`^${name}: (.*)\r$`, 'im').exec(message)?.[1];

test('who comes alone sees a moving picture, hears the tune of the room, and leaves nothing behind', async () => {
  const ann = await Visitor.start({ number: '710001', name: 'Ann_Lee' });
  // The two headers declare the microphone off and the camera on at the start, which is what the
  // API has to repeat below as remoteMic false and remoteCam true.
  await ann.call('10001', createCamera('red', 1500), ['X-Pelora-Mic-State: 0', 'X-Pelora-MainCam-State: 1']);
  const welcome = await ann.hear(/webrtc\.roomname/);
  expect(readHeader(welcome, 'x-webrtc-enter-room')).toBe('10001');
  expect(readHeader(welcome, 'x-webrtc-participant-name')).toBe('710001');
  expect(await readState('10001', '710001')).toMatchObject({ remoteMic: false, mic: true, remoteCam: true });
  const room = await ann.receive('room');
  expect(await seeMotion(room)).toEqual({ width: 640, height: 360 });
  await hear(room, 250, 900);

  await ann.leave();
  // With the only caller gone, the search for calls in the room is empty, and the command is
  // refused with 404. That shows that the server has dropped the call.
  expect((await post('/practice/end/10001')).status).toBe(404);
});

test('two see and hear each other, and present in turns', async () => {
  const ann = await enter('710002', '10002');
  const ben = await enter('710003', '10002', createCamera('green', 2500));
  const [toAnn, toBen] = await Promise.all([ann.receive('room'), ben.receive('room')]);
  // Each must get the other's media and not their own: Ann sends red and 1500 Hz, so 1400 to 1600
  // Hz has to arrive at Ben, while his green and 2500 Hz arrive at her.
  await Promise.all([see(toAnn, 'green'), see(toBen, 'red'), hear(toAnn, 2400, 2600), hear(toBen, 1400, 1600)]);

  // The frequency does not matter here, because presenting takes just the picture track of the
  // camera.
  await ann.present(createCamera('blue', 0));
  expect(readHeader(await ben.hear(/YOUCANRECEIVECONTENT/), 'x-webrtc-share-codec')).toBe('VP8');
  const content = await ben.receive('content');
  expect(content.getVideoTracks()[0]!.id).toContain('dual');
  await see(content, 'blue');
  expect((await readState('10002', '710002')).txH239Resolution).toMatch(/^\d+x\d+$/);

  // Ben starts while Ann still presents. She is told to stop and then offered his presentation, so
  // the role changes hands without her ending it first.
  await ben.present(createCamera('red', 0));
  await ann.hear(/YOUMUSTSTOPSENDCONTENT/);
  await ben.hear(/CONTENTEND/);
  await ann.hear(/YOUCANRECEIVECONTENT/);
  await see(await ann.receive('content'), 'red');
  await ben.ask('sharedesktop', 'x-webrtc-share-state: STOPPRESENTATION');
  await ann.hear(/CONTENTEND/);
  // A dash stands for no presentation, where a size such as 640x360 was reported while one was
  // running.
  for (const number of ['710002', '710003']) expect((await readState('10002', number)).txH239Resolution).toBe('-');
  await Promise.all([ann.leave(), ben.leave()]);
});

test('who waits gets a presentation only once they are let in', async () => {
  const [ann, ben, waiting] = [
    await enter('720901', '20901'),
    await enter('720902', '20901'),
    await enter('720903', '20901'),
  ];
  // Numbers that begin with 2 put callers into the waiting room until they dial the PIN 4711. The
  // third visitor doesn't dial yet.
  await Promise.all([ann.dial('4711#'), ben.dial('4711#')]);
  await Promise.all([ann.hear(/enter-room: 20901/i), ben.hear(/enter-room: 20901/i)]);
  await ann.present(createCamera('blue', 0));
  await see(await ben.receive('content'), 'blue');
  // Asked only after Ben has seen the presentation. Any earlier, the missing message could simply
  // mean that nobody had been told yet.
  expect(waiting.hasHeard(/YOUCANRECEIVECONTENT/)).toBe(false);

  await waiting.dial('4711#');
  await waiting.hear(/YOUCANRECEIVECONTENT/);
  await see(await waiting.receive('content'), 'blue');
  await Promise.all([ann.leave(), ben.leave(), waiting.leave()]);
});

test('a camera that is turned on late has its place in the room, and a presentation before it stays one', async () => {
  // The camera is made first but kept back: Ann enters with its sound alone, so that her first
  // picture track will be the presentation.
  const [ben, camera] = [await enter('710010', '10010'), createCamera('green', 2500)];
  const ann = await enter('710011', '10010', new MediaStream(camera.getAudioTracks()));
  await ann.present(createCamera('blue', 0));
  await ben.hear(/YOUCANRECEIVECONTENT/);
  // This adds a second picture to a connection that already carries the presentation, and the
  // server must not take one for the other. Green has to show in the room and blue stay in the
  // content.
  await ann.turnOn(camera);
  const [room, content] = await Promise.all([ben.receive('room'), ben.receive('content')]);
  await Promise.all([see(room, 'green'), see(content, 'blue')]);
  await Promise.all([ann.leave(), ben.leave()]);
});

test('a call that only presents is the second stream of the others', async () => {
  const ann = await enter('710008', '10008');
  const screen = await Visitor.start({ number: '710009' });
  // The header marks the whole call as a presentation, so its ordinary camera track reaches Ann as
  // content and not as a person in the room.
  await screen.call('10008', createCamera('blue', 0), ['X-Pelora-Presentation-Call: yes']);
  await ann.hear(/YOUCANRECEIVECONTENT/);
  await see(await ann.receive('content'), 'blue');
  await Promise.all([ann.leave(), screen.leave()]);
});

test('a spectator receives the room and the presentation over a second connection', async () => {
  const [ann, ben] = [await enter('710004', '10004'), await enter('710005', '10004', createCamera('green', 2500))];
  // The token comes from Ben's own call. The offer is accepted only from somebody who has a call
  // in that conference, and it finds him by this token.
  const token = readHeader(await ben.hear(/webrtc\.roomname/), 'x-bearer-token')!;
  await post('/api/v2/spectators/10004', { channels: ['710005'], makeSpectators: true }, await signIn('anna'), 'PATCH');
  const audio = readHeader(await ben.hear(/SPECTATOR/), 'x-webrtc-audioid');

  const connection = new RTCPeerConnection();
  const streams = new Map<string, MediaStream>();
  connection.addEventListener('track', ({ streams: [stream] }) => stream && streams.set(stream.id, stream));
  // An answer can't add media sections that the offer lacks, so the offer has to bring enough of
  // them. Four are for pictures, although just two streams are expected.
  for (const kind of ['audio', 'video', 'video', 'video', 'video'])
    connection.addTransceiver(kind, { direction: 'recvonly' });
  // Can be called again on the same connection: the second time it is a renegotiation with another
  // quality, not a new connection. A refusal would surface in setRemoteDescription, which doesn't
  // take an error body for an answer.
  const watch = async (quality: string) => {
    await connection.setLocalDescription();
    const query = `quality=${quality}&audio=${audio}`;
    const answer = await post(`/api/v2/rtp2webrtc/offer/10004?${query}`, connection.localDescription!, token);
    await connection.setRemoteDescription((await answer.json()) as RTCSessionDescriptionInit);
  };
  await watch('medium');
  expect([...streams.keys()]).toEqual(['default', 'content_vp8']);
  const room = streams.get('default')!;
  const [{ width }] = await Promise.all([see(room, 'red'), hear(room, 1400, 1600)]);
  expect(width).toBe(320);
  await ann.present(createCamera('blue', 0));
  await see(streams.get('content_vp8')!, 'blue');
  await watch('high');
  connection.close();
  await Promise.all([ann.leave(), ben.leave()]);
});

test('a moderator calls somebody in, mutes and disconnects them', async () => {
  const [ann, anna, { number, called }] = [
    await enter('710006', '10006'),
    await signIn('anna'),
    await register('clara'),
  ];
  // Not awaited yet, because the call is placed only by the next request. The listener for it is
  // in place nonetheless, since pickUp sets it before its first pause.
  const isTaken = called.pickUp(createCamera('green', 2500), ['X-Pelora-Mic-State: 0', 'X-Pelora-MainCam-State: 1']);
  await post('/api/v1/fast_call', { conference: '10006', number }, anna);
  await isTaken;
  const [toClara, toAnn] = await Promise.all([called.receive('room'), ann.receive('room')]);
  await Promise.all([see(toClara, 'red'), see(toAnn, 'green')]);
  expect(await readState('10006', number)).toMatchObject({ remoteMic: false, remoteCam: true });

  const order = { conference: '10006', participants: [number] };
  // This notice comes outside the call, so it arrives as an event of the user agent and isn't
  // among the messages that hear searches.
  const noticed = new Promise<string>((resolve) => {
    called.ua.once('sipEvent', ({ request }) => resolve(request.getHeader('x-pelora-notify') ?? ''));
  });
  await post('/api/v1/disable_mic', order, anna);
  expect(readHeader(await called.hear(/webrtc\.mic/), 'x-webrtc-mic')).toBe('ADMINSTOPMIC');
  // The room was opened with the accounts as its moderators. The new list names 1001 alone, which
  // takes the role from Clara and causes the notice.
  await post('/api/v1/conference/10006', { moderators: ['1001'] }, anna, 'PATCH');
  expect(JSON.parse(await noticed)).toEqual({ cmd: 'removedFromListModerators', conference: '10006' });
  const ended = new Promise<string>((resolve) => {
    called.session.once('ended', ({ message }) => resolve(String(message)));
  });
  await post('/api/v1/disconnect', order, anna);
  expect(readHeader(await ended, 'X-PELORA-DISCONNECT-CAUSE')).toBe('1003');
  // The session has ended already, so leave would wait for an end that doesn't come again;
  // stopping the user agent is enough.
  called.ua.stop();
  await ann.leave();
});

test('a client that rings hears why nobody waits for it any longer', async () => {
  const [ann, anna, { number, called }] = [await enter('710007', '10007'), await signIn('anna'), await register('ben')];
  const ringing = new Promise<RTCSession>((resolve) =>
    called.ua.once('newRTCSession', ({ session }) => resolve(session)),
  );
  // Left open on purpose: the reply tells how the ringing ended, so it is awaited only after the
  // call has been ended below.
  const answered = post('/api/v1/fast_call', { conference: '10007', number }, anna);
  const session = await ringing;
  // A call that was never answered fails instead of ending, hence another event than in the test
  // before.
  const failed = new Promise<string>((resolve) => session.once('failed', ({ message }) => resolve(String(message))));
  await post(`/practice/end/${number}`, { cause: 1001 });
  expect(readHeader(await failed, 'X-PELORA-DISCONNECT-CAUSE')).toBe('1001');
  expect(await (await answered).json()).toMatchObject({ data: { call: { response: 'noanswer' } } });
  called.ua.stop();
  await ann.leave();
});
