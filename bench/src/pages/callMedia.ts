// What both ways to call have in common.
const FULL_SIZE = { width: 1280, height: 720, frameRate: 30 };

export const openMedia = (video = FULL_SIZE) => navigator.mediaDevices.getUserMedia({ audio: true, video });

const screen = document.createElement('video');
// Browsers let a video start by itself without a click only if it is muted.
Object.assign(screen, { autoplay: true, muted: true, playsInline: true });
document.body.append(screen);

/** Resolves with the first picture. */
export async function showStream(stream: MediaStream | undefined): Promise<void> {
  // A stream already on screen counts as shown, without waiting for another frame.
  if (stream && screen.srcObject === stream) return;
  screen.srcObject = stream ?? null;
  if (stream) await new Promise((resolve) => screen.requestVideoFrameCallback(resolve));
}

export async function hasAllCandidates(connection: RTCPeerConnection): Promise<void> {
  // After completion no further event comes, so waiting for one would never end.
  if (connection.iceGatheringState === 'complete') return;
  await new Promise<void>((resolve) => {
    connection.addEventListener('icegatheringstatechange', () => {
      if (connection.iceGatheringState === 'complete') resolve();
    });
  });
}
