/*
 * Runs the processor against workers written as text, so that each test decides what the worker
 * answers, and whether it answers at all. `createProcessor` puts the test's text into a message
 * handler, makes a worker script of it and sets the shared `processor`; `start` then runs that on
 * the shared camera. The tests go through failed starts, failures and silence in mid-call,
 * overtaken starts and bad backgrounds.
 */
import { isCancelError } from '@pelora/async';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { InsertableStreamsPipeline } from '../pipelines/insertableStreamsPipeline';
import { createCamera } from '../testing/camera';
import { WorkerSegmentationProcessor } from './workerSegmentationProcessor';

let camera: ReturnType<typeof createCamera>;
let processor: WorkerSegmentationProcessor;
beforeEach(() => {
  camera = createCamera();
});
afterEach(async () => {
  // Real timers come back first, so that the stop runs on the real clock even when a test broke
  // off early.
  vi.useRealTimers();
  await processor.stop();
  camera.stop();
});

/** A worker that does this with each message. */
function createProcessor(handle: string) {
  // This text runs in the worker, where `data` is the command it was sent. `answer` returns the
  // request's own fields with a mask of zeros; `changes` are spread last and so replace any of
  // them.
  const script = `
    const ready = { type: 'ready', supportsResizedOnlyFrames: true };
    const answer = ({ previousSegmentationBuffer, ...request }, changes) => postMessage({
      ...request,
      segmentationBuffer: new ArrayBuffer(256 * 192 * 4),
      segmentationWidth: 256,
      segmentationHeight: 192,
      ...changes,
    });
    onmessage = ({ data }) => { ${handle} };`;
  const workerPath = URL.createObjectURL(new Blob([script], { type: 'text/javascript' }));
  const paths = { workerPath, workerTimersPath: '', modelPath: '', wasmPath: '' };
  processor = new WorkerSegmentationProcessor(paths, InsertableStreamsPipeline);
  return processor;
}

const start = (options: Partial<Parameters<typeof processor.start>[0]> = {}) =>
  processor.start({ videoTrack: camera.track, onChangeFps() {}, ...options });

// The first four rows go through the cases of `toWorkerError`. The last one throws inside the
// worker, which arrives as an `error` event and not as a message.
test.each([
  [`postMessage({ type: 'error', error: new Error('no model') })`, 'no model'],
  [`postMessage({ type: 'error', error: 'no runtime' })`, 'no runtime'],
  [`postMessage({ type: 'error', error: { code: 1 } })`, '{"code":1}'],
  [`postMessage({ type: 'error' })`, 'Unknown worker error'],
  [`throw new Error('broken')`, 'broken'],
])('a worker that answers the start with %s fails it: %s', async (handle, message) => {
  createProcessor(handle);
  await expect(start()).rejects.toThrow(message);
});

test('a worker that never answers fails the start after a minute', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  createProcessor('');
  // `start` sets its timeout before it first waits, so the clock can be moved right after the
  // call. The expectation is already attached by then, and the rejection finds a handler.
  const failure = expect(start()).rejects.toThrow('Worker initialization timeout');
  vi.advanceTimersByTime(60_000);
  await failure;
});

test.each([
  ['an error', `postMessage({ type: 'error', error: 'out of memory' })`],
  ['an exception', `throw new Error('broken')`],
  ['a frame with half a picture', `answer(data, { imageBuffer: new ArrayBuffer(4) })`],
  ['a frame without its number', `answer(data, { frameId: 0 })`],
  ['the wrong frame', `answer(data, { frameId: data.frameId + 1 })`],
  ['a mask that is too short', `answer(data, { segmentationBuffer: new ArrayBuffer(8) })`],
])('a worker that comes up with %s in mid-call ends the processed track and says so', async (_name, handle) => {
  // Frames numbered below 3 are answered as they should be, so the fault comes only after good
  // ones.
  createProcessor(`
    if (data.type === 'create') postMessage(ready);
    else if (data.frameId < 3) answer(data);
    else { ${handle} }`);
  let track: MediaStreamTrack | undefined;
  // Resolves with what `onStopped` is given. A start that fails rejects instead, so it cannot pass
  // for a failure in mid-call.
  const error = await new Promise((resolve, reject) => {
    start({ onStopped: resolve }).then((processed) => {
      track = processed;
    }, reject);
  });
  expect(error).toBeInstanceOf(Error);
  // The camera's own track belongs to the caller and has to outlive the processor's failure.
  expect([track?.readyState, camera.track.readyState]).toEqual(['ended', 'live']);
});

test.each([
  ['its first frame', 60, 1],
  ['a later one', 5, 4],
])('a worker that says nothing to %s has %i seconds for it', async (_name, seconds, silentFrom) => {
  // By this channel the worker tells that it has the frame it will leave unanswered. The clock may
  // move only then, since the seconds are counted from the request.
  const isSilent = new Promise((resolve) => {
    const channel = new BroadcastChannel('silent worker');
    channel.addEventListener('message', () => resolve(channel.close()));
  });
  // Only intervals are faked: the watch over the worker runs on one, while the timeout of the
  // start stays real.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  createProcessor(`
    if (data.type === 'create') postMessage(ready);
    else if (data.frameId < ${silentFrom}) answer(data);
    else new BroadcastChannel('silent worker').postMessage('')`);
  const onStopped = vi.fn();
  // Silence at the first frame fails the start itself, before `onStopped` is in force; later
  // silence is told through `onStopped`. One spy takes both, and must be called just once.
  const started = start({ onStopped }).catch(onStopped);
  await isSilent;
  // After 59 of 60 seconds, or 4 of 5, nothing may have happened yet; the next tick ends the run.
  vi.advanceTimersByTime(1000 * (seconds - 1));
  expect(camera.track.readyState).toBe('live');
  expect(onStopped).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1000);
  await started;
  await expect.poll(() => onStopped.mock.calls).toEqual([[new Error('The segmentation worker has fallen silent')]]);
});

test('the processed track is handed out with its first picture, so that nobody is sent nothing', async () => {
  // Spied on the prototype, because the processor makes its pipeline itself.
  const draw = vi.spyOn(InsertableStreamsPipeline.prototype, 'draw');
  createProcessor(`if (data.type === 'create') postMessage(ready); else answer(data);`);
  await start();
  expect(draw).toHaveBeenCalled();
  draw.mockRestore();
});

test('messages out of turn change nothing', async () => {
  // Before `ready`, a frame and an unknown type must not settle the start; during the call, a
  // second `ready` and an unknown type must not stop it.
  createProcessor(`
    if (data.type === 'create') {
      postMessage({ type: 'frame' });
      postMessage({ type: 'later version' });
      postMessage(ready);
    } else {
      postMessage(ready);
      postMessage({ type: 'later version' });
      answer(data);
    }`);
  // A rate is reported only after a frame was drawn, a second or more from the beginning, so its
  // coming shows that frames still flow.
  const fps = await new Promise<number>((resolve, reject) => {
    start({ onChangeFps: resolve, onStopped: reject }).catch(reject);
  });
  expect(fps).toBeGreaterThan(0);
});

test('a stop during the start cancels it; the last of several starts takes the place of the others', async () => {
  createProcessor(`if (data.type === 'create') postMessage(ready); else answer(data);`);
  // The handler is attached at once, since the rejection may come while the test waits for `stop`.
  const cancelled = start().catch((error: unknown) => error);
  await processor.stop();
  expect(isCancelError(await cancelled)).toBe(true);

  const onStopped = vi.fn();
  const first = await start({ onStopped });
  // Not awaited, so the next start begins in the same turn and overtakes this one.
  const overtaken = start({ onStopped }).catch((error: unknown) => error);
  const second = await start({ onStopped });
  expect(isCancelError(await overtaken)).toBe(true);
  expect([first.readyState, second.readyState]).toEqual(['ended', 'live']);
  await processor.stop();
  expect(second.readyState).toBe('ended');
  // Stops and new starts that the caller asked for are no failures, so `onStopped` stays silent.
  expect(onStopped).not.toHaveBeenCalled();
});

// A strength of 1 is allowed, so the first row fails by its track alone. NaN is neither below 0
// nor above 1: a check for values outside the range would let it through.
test.each([
  ['a camera that has ended', true, 1, 'Video track is ended'],
  ['a blur that is too strong', false, 1.01, 'Blur strength must be a finite number between 0 and 1'],
  ['a blur of no number', false, NaN, 'Blur strength must be a finite number between 0 and 1'],
])('%s fails the start', async (_name, isEnded, strength, message) => {
  createProcessor(`if (data.type === 'create') postMessage(ready); else answer(data);`);
  if (isEnded) camera.track.stop();
  await expect(start({ backgroundSource: { type: 'blur', strength } })).rejects.toThrow(message);
});

test('a picture that cannot be decoded fails the change and stops the processor', async () => {
  createProcessor(`if (data.type === 'create') postMessage(ready); else answer(data);`);
  const onStopped = vi.fn();
  const track = await start({ onStopped });
  const source = { dataURL: 'data:image/png;base64,AAAA', width: 10, height: 10 };
  // The caller gets the rejection and `onStopped` is called as well, because the processor stops
  // itself before it throws the error on.
  await expect(processor.setBackgroundSource({ type: 'image', source })).rejects.toThrow('decode');
  expect([track.readyState, onStopped.mock.calls.length]).toEqual(['ended', 1]);
});
