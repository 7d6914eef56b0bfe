// A call as the client places it.
import * as telvon from '@pelora/telvon';
import { SipConnector, SipConnectorFacade } from '@pelora/voxlane';

import { openMedia, showStream } from './callMedia';

const connector = new SipConnector({ Telvon: telvon });
const facade = new SipConnectorFacade(connector);
/**
 * Kept outside `call` so that `hangUp` can stop the camera and microphone.
 */
let media: MediaStream | undefined;

async function connect(host: string): Promise<void> {
  const getParameters = { sipServerIp: '127.0.0.1', sipServerUrl: host };
  const { isSuccess } = await facade.startAutoConnect({ getParameters });
  if (!isSuccess) throw new Error('No connection to the practice server');
}

/** Gives the time from the start to the first picture, and how much of it went by with looking for candidates. */
async function call(
  conference: string,
  video?: Parameters<typeof openMedia>[0],
): Promise<{ total: number; gathering: number }> {
  const startedAt = performance.now();
  media = await openMedia(video);
  let gathering = 0;
  // Subtracting one clock reading and adding the next leaves the difference: connecting at 1000
  // and sending at 1250 gives 250.
  connector.once('call:connecting', () => (gathering -= performance.now()));
  connector.once('call:sending', () => (gathering += performance.now()));
  // Set up before the call is placed, so no early track is missed. The listener removes itself at
  // the first ready stream, and the promise resolves once that stream shows a picture.
  const seen = new Promise<void>((resolve) => {
    const onReadyRemoteStreams = () => {
      stopListening();
      void showStream(facade.getRemoteStreams().mainStream).then(resolve);
    };
    const stopListening = connector.on(
      'call:peerconnection:ontrack',
      facade.resolveHandleReadyRemoteStreams({ onReadyRemoteStreams }),
    );
  });
  await facade.callToServer({ conference, mediaStream: media });
  // `callToServer` may return before a picture is there, so the total is taken only after this.
  await seen;
  return { total: performance.now() - startedAt, gathering };
}

async function hangUp(): Promise<void> {
  // The wait begins before hanging up, or an event fired during `hangUp` would be missed and this
  // would never return.
  const ended = connector.wait('call:ended');
  await facade.hangUp();
  await ended;
  void showStream(undefined);
  for (const track of media?.getTracks() ?? []) track.stop();
  media = undefined;
}

const client = { connect, call, hangUp };
Object.assign(globalThis, { client });
export type ClientCall = typeof client;
