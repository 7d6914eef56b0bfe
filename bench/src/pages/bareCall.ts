// The least that a call needs: one peer connection, and somebody who carries the descriptions.
import { hasAllCandidates, openMedia, showStream } from './callMedia';

let media: MediaStream | undefined;
let connection: RTCPeerConnection | undefined;
let startedAt = 0;
let seen: Promise<void> | undefined;

/**
 * Starts the clock before the camera opens, so the time that `accept` gives includes that. The
 * answer to the returned description goes to `accept`.
 */
async function offer(): Promise<{ sdp: string; gathering: number }> {
  startedAt = performance.now();
  media = await openMedia();
  const opened = new RTCPeerConnection();
  connection = opened;
  for (const track of media.getTracks()) opened.addTrack(track, media);
  // Listens before any answer can be set, as `track` events come with the remote description.
  // Audio tracks are passed over.
  seen = new Promise((resolve) => {
    opened.addEventListener('track', ({ track, streams: [stream] }) => {
      if (track.kind === 'video') void showStream(stream).then(resolve);
    });
  });
  const gatheringFrom = performance.now();
  await opened.setLocalDescription();
  // The description is handed over just once, so it must already hold all candidates; that is why
  // it is read afterwards.
  await hasAllCandidates(opened);
  return { sdp: opened.localDescription!.sdp, gathering: performance.now() - gatheringFrom };
}

/** Gives the time from the start to the first picture. */
async function accept(sdp: string): Promise<number> {
  await connection!.setRemoteDescription({ type: 'answer', sdp });
  await seen;
  return performance.now() - startedAt;
}

/**
 * Also works before any offer, when there is nothing to close or stop.
 */
function leave(): void {
  connection?.close();
  void showStream(undefined);
  for (const track of media?.getTracks() ?? []) track.stop();
  media = undefined;
}

const bare = { offer, accept, leave };
Object.assign(globalThis, { bare });
export type BareCall = typeof bare;
