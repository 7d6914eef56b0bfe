import { type RTCSession, UA, WebSocketInterface } from '@pelora/telvon';
import { inject, onTestFinished } from 'vitest';

import { ApiManager } from '../api/apiManager';
import { CONNECTION_EVENT_NAMES, type ConnectionEvents } from '../bus/connectionEvents';
import { EventSet } from '../bus/eventSet';
import { CallManager } from '../calls/callManager';
import { CallSessionState } from '../calls/callSessionState';
import { ContentedStreamManager } from '../calls/contentedStreamManager';

/** A user agent that is connected to the practice server. Names are accounts, numbers are guests. */
async function connect(user: string): Promise<UA> {
  const isGuest = /^\d+$/.test(user);
  const ua = new UA({
    uri: `sip:${user}@127.0.0.1`,
    sockets: new WebSocketInterface(`wss://${inject('practiceServer')}/webrtc/wss/`),
    ...(!isGuest && { register: true, password: 'practice' }),
  });
  const ready = new Promise((resolve) => ua.once(isGuest ? 'connected' : 'registered', resolve));
  onTestFinished(() => ua.stop());
  ua.start();
  await ready;
  return ua;
}

export async function openMedia(
  constraints: MediaStreamConstraints = { audio: true, video: true },
): Promise<MediaStream> {
  const media = await navigator.mediaDevices.getUserMedia(constraints);
  onTestFinished(() => media.getTracks().forEach((track) => track.stop()));
  return media;
}

/**
 * A call manager with a real user agent, and a conference that takes its calls, played by a second one. `calls` are the
 * conference's ends of them.
 */
export async function openConference({ media }: { media?: MediaStream } = {}) {
  // The tests of all files share the server at the same time.
  const [number] = crypto.getRandomValues(new Uint32Array(1));
  const name = `conference${number}`;
  const [ua, server] = await Promise.all([connect(`7${number}00000`), connect(name)]);
  const calls: RTCSession[] = [];
  server.on('newRTCSession', ({ originator, session }) => {
    if (originator !== 'remote') return;
    calls.push(session);
    session.answer({ mediaStream: media });
  });

  const apiManager = new ApiManager();
  const callManager = new CallManager(
    { contentedStreamManager: new ContentedStreamManager() },
    {
      sendOffer: () => Promise.reject(new Error('No spectators here')),
      waitForSignaling: async () => true,
      getSipServerUrl: () => undefined,
    },
    { callSessionState: new CallSessionState() },
  );
  callManager.subscribeToApiEvents(apiManager);
  apiManager.subscribe({ connectionManager: new EventSet<ConnectionEvents>(CONNECTION_EVENT_NAMES), callManager });
  const start = (mediaStream?: MediaStream) =>
    callManager.startCall(ua, () => `sip:${name}@127.0.0.1`, { number: '7', mediaStream });
  const sendInfo = (type: string, ...extraHeaders: string[]) =>
    calls.at(-1)!.sendInfo(`application/pelora.webrtc.${type}`, undefined, { extraHeaders });
  return { apiManager, callManager, calls, sendInfo, start };
}

/** What each section of the call carries, in its order. */
export function describeSections(connection: RTCPeerConnection | null | undefined): string[] {
  return connection!
    .getTransceivers()
    .map(({ receiver, currentDirection }) => `${receiver.track.kind} ${currentDirection}`);
}
