/** What Chromium has beyond the standard: pictures as such, without elements that would have to be painted. */
type VideoStreams = {
  MediaStreamTrackProcessor: new (options: { track: MediaStreamTrack }) => { readable: ReadableStream<VideoFrame> };
  MediaStreamTrackGenerator: new (options: { kind: 'video' }) => MediaStreamTrack & {
    writable: WritableStream<VideoFrame>;
  };
};
const { MediaStreamTrackProcessor, MediaStreamTrackGenerator } = globalThis as unknown as VideoStreams;

/** Brightness, blue and red difference of what a camera shows: its pictures have one colour all over. */
const COLOURS = { red: [81, 90, 240], green: [145, 54, 34], blue: [41, 240, 110] } as const;
export type Colour = keyof typeof COLOURS;

const ends: (() => void)[] = [];

/** Turns every camera and microphone off. */
export function stopCameras(): void {
  for (const end of ends.splice(0)) end();
}

/** A camera of one colour, with a microphone that hears one steady tone. */
export function createCamera(colour: Colour, frequency: number): MediaStream {
  const [width, height] = [640, 360];
  const points = width * height;
  const data = new Uint8Array(points * 1.5).fill(COLOURS[colour][0]);
  data.fill(COLOURS[colour][1], points).fill(COLOURS[colour][2], points * 1.25);
  const video = new MediaStreamTrackGenerator({ kind: 'video' });
  const writer = video.writable.getWriter();
  const timer = setInterval(() => {
    const timestamp = performance.now() * 1000;
    const picture = new VideoFrame(data, { format: 'I420', codedWidth: width, codedHeight: height, timestamp });
    writer.write(picture).catch(() => clearInterval(timer));
  }, 40);

  const context = new AudioContext();
  const microphone = context.createMediaStreamDestination();
  const tone = new OscillatorNode(context, { frequency });
  tone.connect(microphone);
  tone.start();

  const tracks = [video, ...microphone.stream.getTracks()];
  ends.push(() => {
    clearInterval(timer);
    for (const track of tracks) track.stop();
    void context.close();
  });
  return new MediaStream(tracks);
}

type Size = { width: number; height: number };

/** Waits for a picture that is right, and gives its size. */
async function watch(stream: MediaStream, isRight: (points: Uint8ClampedArray) => boolean): Promise<Size> {
  const pen = new OffscreenCanvas(16, 9).getContext('2d', { willReadFrequently: true })!;
  const reader = new MediaStreamTrackProcessor({ track: stream.getVideoTracks()[0]! }).readable.getReader();
  for (;;) {
    const { value: picture } = await reader.read();
    if (!picture) throw new Error('The track has ended');
    const { displayWidth: width, displayHeight: height } = picture;
    pen.drawImage(picture, 0, 0, 16, 9);
    picture.close();
    if (!isRight(pen.getImageData(0, 0, 16, 9).data)) continue;
    await reader.cancel();
    return { width, height };
  }
}

/** Waits until the middle of the picture has the colour. */
export function see(stream: MediaStream, colour: Colour): Promise<Size> {
  const channel = Object.keys(COLOURS).indexOf(colour);
  const middle = (4 * 16 + 8) * 4;
  return watch(stream, (points) =>
    [0, 1, 2].every((each) => (each === channel ? points[middle + each]! > 180 : points[middle + each]! < 100)),
  );
}

/** Waits until the picture has moved. */
export function seeMotion(stream: MediaStream): Promise<Size> {
  let first: Uint8ClampedArray | undefined;
  return watch(stream, (points) => {
    first ??= points;
    return points.some((value, at) => Math.abs(value - first![at]!) > 40);
  });
}

/** Waits until the loudest tone lies between the two frequencies. */
export async function hear(stream: MediaStream, from: number, to: number): Promise<void> {
  // Chromium hands on the sound of a remote track only while an element plays it.
  const player = new Audio();
  player.srcObject = stream;
  player.muted = true;
  const context = new AudioContext();
  const analyser = new AnalyserNode(context, { fftSize: 4096 });
  context.createMediaStreamSource(stream).connect(analyser);
  const levels = new Float32Array(analyser.frequencyBinCount);
  for (;;) {
    await new Promise((resolve) => setTimeout(resolve, 20));
    analyser.getFloatFrequencyData(levels);
    const loudest = levels.indexOf(Math.max(...levels));
    const frequency = (loudest * context.sampleRate) / analyser.fftSize;
    if (levels[loudest]! > -60 && frequency >= from && frequency <= to) break;
  }
  player.srcObject = null;
  await context.close();
}
