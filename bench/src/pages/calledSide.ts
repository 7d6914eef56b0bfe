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
    if (originator !== 'remote') return;
    // A client shows a call between two as connected only once the other side has named their room.
    session.on('confirmed', () => {
      const room = `p2p${session.remote_identity?.uri.user}to${user}`;
      const extraHeaders = [
        `x-webrtc-enter-room: ${room}`,
        `x-webrtc-participant-name: ${user}`,
        'x-webrtc-is-direct-p2p: true',
      ];
      session.sendInfo('application/pelora.webrtc.roomname', undefined, { extraHeaders }).catch(() => {});
    });
    session.answer({ mediaStream: media });
    connection = session.connection ?? undefined;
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

/** What arrives from the caller right now. */
async function readPicture(): Promise<{ height: number; rate: number }> {
  const reports = [...((await connection?.getStats()) ?? new Map()).values()] as RTCInboundRtpStreamStats[];
  const video = reports.find(({ type, kind }) => type === 'inbound-rtp' && kind === 'video');
  return { height: video?.frameHeight ?? 0, rate: video?.framesPerSecond ?? 0 };
}

const called = { open, answer, readPicture, close: () => connection?.close() };
Object.assign(globalThis, { called });
export type CalledSide = typeof called;
