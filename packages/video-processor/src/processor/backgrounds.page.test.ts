/*
 * Runs whole processors on a test camera and judges pictures taken from the processed track. The
 * silhouette tells which pixels belong to the person and which to the wall; `isLike` and
 * `hasColor` make checks for one pixel, and `share` gives the part of the pixels that pass. Each
 * test sets the shared `processor`, which is stopped after it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { resolveVideoProcessorAssets } from '../assets';
import { createVideoProcessor } from '../createVideoProcessor';
import { InsertableStreamsPipeline } from '../pipelines/insertableStreamsPipeline';
import { TimerCanvasPipeline } from '../pipelines/timerCanvasPipeline';
import { createCamera, createSilhouette, takePicture, WIDTH, type Picture } from '../testing/camera';
import type { VideoProcessor } from '../videoProcessor';
import { WorkerSegmentationProcessor } from './workerSegmentationProcessor';

const silhouette = createSilhouette();
let camera: ReturnType<typeof createCamera>;
let processor: VideoProcessor;
beforeEach(() => {
  camera = createCamera();
});
afterEach(async () => {
  await processor.stop();
  camera.stop();
});

/** Share of the person's pixels, or of all others, for which this holds. */
function share(part: 'person' | 'wall', holds: (place: number) => boolean) {
  // A pixel has four bytes, so pixel 10 begins at place 40. Pixels of the other part give an empty
  // list and drop out.
  const places = silhouette.flatMap((isPerson, pixel) => (isPerson === (part === 'person') ? [pixel * 4] : []));
  return places.filter(holds).length / places.length;
}

/**
 * Each of the three colours may be off by up to 24; the alpha byte is not compared.
 */
const isLike = (one: Picture, other: Picture) => (place: number) =>
  [0, 1, 2].every((channel) => Math.abs((one.data[place + channel] ?? 0) - (other.data[place + channel] ?? 0)) < 25);

/**
 * `strongest` is the index of a channel, 0 for red, 1 for green and 2 for blue. It must be above
 * 180 and the other two below 80.
 */
const hasColor =
  ({ data }: Picture, strongest: number) =>
  (place: number) =>
    [0, 1, 2].every((channel) => (channel === strongest ? data[place + channel]! > 180 : data[place + channel]! < 80));

/** How strong the wall's stripes are: the mean step from a pixel to the one a stripe further on. */
function measureStripes({ data }: Picture) {
  const steps = Array.from({ length: 64 }, (_, x) => {
    // Row 20, red channel only. 32 bytes further on is the pixel 8 to the right.
    const place = (20 * WIDTH + x) * 4;
    return Math.abs((data[place] ?? 0) - (data[place + 32] ?? 0));
  });
  return steps.reduce((sum, step) => sum + step, 0) / steps.length;
}

/**
 * The picture is encoded because a bare # in its colour would end the data and begin a fragment.
 */
const greenImage = {
  dataURL: `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40"><path fill="#0f0" d="M0 0h40v40H0z"/></svg>')}`,
  width: 40,
  height: 40,
};

/** A short video of one colour. */
async function recordVideo(color: string): Promise<string> {
  const canvas = document.createElement('canvas');
  const context = canvas.getContext('2d')!;
  // Painted over and over, since a captured canvas gives new frames only when it is drawn on.
  const painting = setInterval(() => {
    context.fillStyle = color;
    context.fillRect(0, 0, canvas.width, canvas.height);
  }, 30);
  const recorder = new MediaRecorder(canvas.captureStream(), { mimeType: 'video/webm' });
  const parts: Blob[] = [];
  const recorded = new Promise((resolve) => {
    recorder.addEventListener('stop', resolve);
  });
  recorder.addEventListener('dataavailable', ({ data }) => {
    if (data.size > 0) parts.push(data);
    // Three parts with data are enough. The recorder hands out what is left before its `stop`
    // event, so no part is missing once `recorded` resolves.
    if (parts.length === 3 && recorder.state === 'recording') recorder.stop();
  });
  recorder.start(100);
  await recorded;
  clearInterval(painting);
  return URL.createObjectURL(new Blob(parts, { type: 'video/webm' }));
}

const start = (backgroundSource: Parameters<typeof processor.setBackgroundSource>[0]) =>
  processor.start({ videoTrack: camera.track, backgroundSource, onChangeFps() {} });

test.each([
  ['frame by frame', InsertableStreamsPipeline],
  ['through a canvas', TimerCanvasPipeline],
])('%s, the wall is blurred or replaced and the person stays', async (_name, Tools) => {
  processor = new WorkerSegmentationProcessor(await resolveVideoProcessorAssets(), Tools);
  const track = await start({ type: 'blur' });
  const blurred = await takePicture(track);
  expect(measureStripes(blurred)).toBeLessThan(measureStripes(camera.picture) / 10);
  expect(share('person', isLike(blurred, camera.picture))).toBeGreaterThan(0.95);

  await processor.setBackgroundSource({ type: 'image', source: greenImage });
  const replaced = await takePicture(track, 2);
  expect(share('wall', hasColor(replaced, 1))).toBeGreaterThan(0.97);
  expect(share('person', isLike(replaced, camera.picture))).toBeGreaterThan(0.95);
});

test('a video plays behind the person, and gives way to another', async () => {
  processor = await createVideoProcessor();
  const createSource = async (color: string) => {
    // One address for all sizes, so the camera's width makes no difference here.
    const url = await recordVideo(color);
    return { type: 'video' as const, source: { CIF: url, '360p': url, '720p': url, '1080p': url } };
  };
  const track = await start(await createSource('#f00'));
  expect(share('wall', hasColor(await takePicture(track, 2), 0))).toBeGreaterThan(0.97);
  const [overtaken, last] = [await createSource('#0f0'), await createSource('#00f')];
  // Both changes begin in the same turn. The overtaken one has to resolve too, not reject, and the
  // wall must end up blue.
  await Promise.all([processor.setBackgroundSource(overtaken), processor.setBackgroundSource(last)]);
  expect(share('wall', hasColor(await takePicture(track, 2), 2))).toBeGreaterThan(0.97);
});
