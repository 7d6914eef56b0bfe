/*
 * Gives tests a camera whose picture is known exactly. The same figure is drawn alone for the
 * silhouette and before stripes for the track, so both agree pixel by pixel, and `takePicture`
 * reads a track back at the same size.
 */
import { readFrames } from '../insertableStreams';
import { drawPerson } from './person';

export const WIDTH = 320;
export const HEIGHT = 180;

export type Picture = { readonly data: Uint8ClampedArray };

function createCanvas() {
  const canvas = document.createElement('canvas');
  canvas.width = WIDTH;
  canvas.height = HEIGHT;
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('This browser draws nothing');
  return { canvas, context, read: (): Picture => context.getImageData(0, 0, WIDTH, HEIGHT) };
}

/** For each pixel, whether the person that the camera sees is there. */
export function createSilhouette(): boolean[] {
  const { context, read } = createCanvas();
  drawPerson(context, WIDTH, HEIGHT);
  const { data } = read();
  // Nothing but the person is drawn, so the alpha tells them apart; soft edges count from half.
  return Array.from({ length: WIDTH * HEIGHT }, (_, pixel) => (data[pixel * 4 + 3] ?? 0) > 127);
}

/** A camera that sees somebody before a striped wall. */
export function createCamera() {
  const { canvas, context, read } = createCanvas();
  const paint = () => {
    for (let x = 0; x < WIDTH; x += 8) {
      // Stripes of 8 pixels: x = 0 and 16 are light, 8 and 24 dark.
      context.fillStyle = x % 16 ? '#5b6f86' : '#d8d4c8';
      context.fillRect(x, 0, 8, HEIGHT);
    }
    drawPerson(context, WIDTH, HEIGHT);
  };
  paint();
  const picture = read();
  // A captured canvas gives new frames only when it is drawn on, so the same picture is painted
  // again and again.
  const timer = setInterval(paint, 1000 / 30);
  const [track] = canvas.captureStream().getVideoTracks();
  if (!track) throw new Error('The canvas gave no track');
  return {
    track,
    picture,
    stop() {
      clearInterval(timer);
      track.stop();
    },
  };
}

/** A picture of a track, after as many others. */
export async function takePicture(track: MediaStreamTrack, others = 0): Promise<Picture> {
  const reader = readFrames(track);
  const { context, read } = createCanvas();
  // With `others` at 2 three frames are read, and the last one stays on the canvas.
  for (let left = others; left >= 0; left -= 1) {
    // oxlint-disable-next-line no-await-in-loop -- one after another is the purpose
    const { value: frame } = await reader.read();
    if (!frame) throw new Error('The track has ended');
    context.drawImage(frame, 0, 0);
    // Frames hold scarce memory, and a source can stall while they stay open.
    frame.close();
  }
  await reader.cancel();
  return read();
}
