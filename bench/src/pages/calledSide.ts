// Who is called, with a camera that is already on, like a server that has its picture ready.
import * as telvon from '@pelora/telvon';

import { hasAllCandidates, openMedia, showStream } from './callMedia';

let media: MediaStream;
let connection: RTCPeerConnection | undefined;

/** From now on every call to the account `user` is taken. */
async function open(host: string, user: string): Promise<void> {
  media = await openMedia();
  // A camera that nobody looks at is put to sleep.
  await showStream(media);
  const ua = new telvon.UA({
    uri: `sip:${user}@127.0.0.1`,
    sockets: new telvon.WebSocketInterface(`wss://${host}/webrtc/wss/`),
    register: true,
    password: 'practice',
  });
  ua.on('newRTCSession', ({ originator, session }) => {
    if (originator === 'remote') session.answer({ mediaStream: media });
  });
  const registered = new Promise((resolve) => ua.once('registered', resolve));
  ua.start();
  await registered;
}

/** Takes a call that comes without SIP. */
async function answer(sdp: string): Promise<string> {
  connection = new RTCPeerConnection();
  for (const track of media.getTracks()) connection.addTrack(track, media);
  await connection.setRemoteDescription({ type: 'offer', sdp });
  await connection.setLocalDescription();
  await hasAllCandidates(connection);
  return connection.localDescription!.sdp;
}

const called = { open, answer, close: () => connection?.close() };
Object.assign(globalThis, { called });
export type CalledSide = typeof called;
