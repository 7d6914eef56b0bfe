/*
 * Sends camera frames to a worker and hands its answers to the pipeline.
 * `initializeSelfieSegmentation` starts the worker and waits for `ready`; `subscribeFrames` then
 * listens for answers, and `requestSegmentation` posts the frames. A valid answer is joined with a
 * background and drawn. Each worker has an `AbortController`, and aborting it takes away listeners
 * and watch and tells drawings under way that they are out of date. Failures before `ready` reject
 * the start, later ones go to `stopItself`.
 */
import { createCancelError } from '@pelora/async';
import { deferred } from '@pelora/utils';

import type { VideoProcessorAssets } from '../assets';
import { isVideoProcessorDebugEnabled, videoProcessorLogger } from '../logger';
import type { Pipeline, PipelineClass, SegmentationRequest, SegmentedFrame } from '../records';
import type { SegmentationCommand, SegmentationReply, SegmentationResult } from '../segmentation/messages';
import { ImageDataPool } from './imageDataPool';
import { VideoProcessorBase } from './videoProcessorBase';

/**
 * Holds for the worker's `ready`, and once more for its first frame.
 */
const INIT_TIMEOUT_MS = 60_000;
/**
 * In force once the worker has answered a frame.
 */
const LONGEST_ANSWER_S = 5;

/** Has the person found by a worker, which gets one frame after another. */
export class WorkerSegmentationProcessor extends VideoProcessorBase {
  private worker: Worker | undefined;
  /** Takes the worker's handlers away. */
  private handlers = new AbortController();
  private readonly bufferToImageData = new ImageDataPool();
  /** Pictures of a background video that are being drawn. */
  private readonly backgroundFrames = new Set<VideoFrame>();
  /** How long the worker has had its frame. Counted, so that the hours of a computer's sleep are one second. */
  private secondsOfFrame: number | undefined;

  constructor(
    private readonly assets: VideoProcessorAssets,
    Tools: PipelineClass,
  ) {
    super(assets.workerTimersPath, Tools);
  }

  override async stop(): Promise<void> {
    // Done before any wait, so no further answer is handled while the pipeline is being stopped.
    this.cleanupWorker();
    await super.stop();
  }

  protected async initializeSelfieSegmentation(): Promise<void> {
    this.supportsResizedOnlyFrames = false;
    const worker = new Worker(this.assets.workerPath, { type: 'module' });
    // Kept in a local too: after a wait the fields may belong to a later start.
    const handlers = new AbortController();
    this.worker = worker;
    this.handlers = handlers;

    // Settles once, so the first of answer, error, stop and timeout decides.
    const { promise, resolve, reject } = deferred<boolean>();
    const starting = new AbortController();
    // These listeners go when the worker is given up or when the start is over; `subscribeFrames`
    // then adds its own.
    const options = { signal: AbortSignal.any([handlers.signal, starting.signal]) };
    worker.addEventListener(
      'message',
      ({ data }: MessageEvent<SegmentationReply>) => {
        if (data.type === 'ready') resolve(data.supportsResizedOnlyFrames);
        else if (data.type === 'error') reject(toWorkerError(data.error));
        else if (data.type !== 'frame') videoProcessorLogger('worker unhandled event type', data);
      },
      options,
    );
    worker.addEventListener('error', (event) => reject(takeEventError(event)), options);
    // A terminated worker sends nothing, so without this the start's steps would wait on until the
    // timeout.
    handlers.signal.addEventListener('abort', () => reject(createCancelError('VideoProcessor')));
    const timer = setTimeout(() => reject(new Error('Worker initialization timeout')), INIT_TIMEOUT_MS);
    this.post({
      type: 'create',
      debug: isVideoProcessorDebugEnabled(),
      modelPath: this.assets.modelPath,
      wasmPath: this.assets.wasmPath,
      settings: { modelKey: '192x256', processSizeKey: '192x256' },
    });
    try {
      this.supportsResizedOnlyFrames = await promise;
    } catch (error) {
      // By now a later start may have put its own worker here, which must go on.
      if (this.worker === worker) this.cleanupWorker();
      throw error;
    } finally {
      clearTimeout(timer);
      starting.abort();
    }
  }

  protected requestSegmentation(request: SegmentationRequest): void {
    const { resizedBuffer, imageBuffer, previousSegmentationBuffer } = request;
    // Missing and empty buffers are left out: one that was already transferred has length 0, and
    // transferring it again would throw.
    const transfer = [resizedBuffer, imageBuffer, previousSegmentationBuffer].filter((buffer) => buffer?.byteLength);
    this.secondsOfFrame = 0;
    this.post({ type: 'frame', ...request }, transfer as ArrayBuffer[]);
  }

  protected subscribeFrames(draw: Pipeline['draw'], onChangeFps: (fps: number) => void): void {
    const { worker, handlers } = this;
    if (!worker) return;
    const { signal } = handlers;
    // The first frame belongs to the start, and may have to wait for the model.
    let longestAnswer = INIT_TIMEOUT_MS / 1000;
    // Undefined means that the worker owes no answer, so the watch counts nothing before the first
    // request.
    this.secondsOfFrame = undefined;
    const watch = setInterval(() => {
      // With a limit of 5 the fifth tick after a request ends the run. The first tick may follow
      // the request at once, so the real wait is between 4 and 5 seconds.
      if (this.secondsOfFrame === undefined || ++this.secondsOfFrame < longestAnswer) return;
      clearInterval(watch);
      void this.stopItself(new Error('The segmentation worker has fallen silent'));
    }, 1000);
    signal.addEventListener('abort', () => clearInterval(watch));
    const handleFrame = async (data: SegmentationResult) => {
      try {
        await this.drawFrame(data, draw, signal);
        if (!signal.aborted) this.fpsMeter.end(onChangeFps);
      } catch (error) {
        // A drawing may fail because a stop took its pictures away. Passing that on would stop
        // whatever run is current by then.
        if (signal.aborted) return;
        videoProcessorLogger('error', error);
        await this.stopItself(error);
      }
    };

    worker.addEventListener(
      'message',
      ({ data }: MessageEvent<SegmentationReply>) => {
        if (data.type === 'frame') {
          // Even an invalid frame counts as an answer here; from now on the limit is 5 seconds
          // instead of 60.
          this.secondsOfFrame = undefined;
          longestAnswer = LONGEST_ANSWER_S;
        }
        if (data.type === 'frame' && this.isValidResult(data)) void handleFrame(data);
        else if (data.type === 'frame') {
          videoProcessorLogger('worker frame: invalid data', data);
          void this.stopItself(new Error('The segmentation worker gave an invalid frame'));
        } else if (data.type === 'error') {
          videoProcessorLogger('error', data);
          void this.stopItself(toWorkerError(data.error));
        } else if (data.type !== 'ready') videoProcessorLogger('unhandled event type', data);
      },
      { signal },
    );
    worker.addEventListener(
      'error',
      (event) => {
        const error = takeEventError(event);
        videoProcessorLogger('error', error);
        void this.stopItself(error);
      },
      { signal },
    );
  }

  private async drawFrame(data: SegmentationResult, draw: Pipeline['draw'], signal: AbortSignal) {
    const background = await this.getBackgroundFrame();
    // Only a `VideoFrame` has `close`. An `ImageData` is shown again behind later frames and needs
    // no closing.
    const videoFrame = background && 'close' in background ? background : undefined;
    // The stop came while the background was awaited. `cleanupWorker` couldn't know of this frame,
    // so it is closed here.
    if (signal.aborted) {
      videoFrame?.close();
      return;
    }
    if (videoFrame) this.backgroundFrames.add(videoFrame);
    try {
      await draw(this.toSegmentedFrame(data, background));
    } finally {
      // `delete` gives false when `cleanupWorker` has already closed the frame and emptied the
      // set, so only one of the two closes it.
      if (videoFrame && this.backgroundFrames.delete(videoFrame)) videoFrame.close();
    }
  }

  /** The pictures are copied, so that the buffers can go to the worker again at once. */
  private toSegmentedFrame(data: SegmentationResult, background: SegmentedFrame['background']): SegmentedFrame {
    const { timestamp, duration, frameId, segmentationBuffer, segmentationWidth, segmentationHeight } = data;
    const { resizedBuffer, resizedWidth, resizedHeight, imageBuffer, imageWidth, imageHeight } = data;
    const pool = this.bufferToImageData;
    // The images come from the pool and are overwritten by later frames, so the pipeline must not
    // keep them. `buffersToReturn` holds the worker's own buffers, not the copies.
    return {
      timestamp,
      duration,
      frameId,
      segmentationMask: pool.toImageData(segmentationBuffer, segmentationWidth, segmentationHeight),
      resizedImage: pool.toImageData(resizedBuffer, resizedWidth, resizedHeight),
      image:
        imageBuffer && imageWidth && imageHeight ? pool.toImageData(imageBuffer, imageWidth, imageHeight) : undefined,
      background,
      blurStrength: this.blurStrength,
      buffersToReturn: {
        segmentationBuffer,
        resizedBuffer,
        resizedWidth,
        resizedHeight,
        imageBuffer,
        imageWidth,
        imageHeight,
      },
    };
  }

  private isValidResult(data: SegmentationResult): boolean {
    const { timestamp, duration, frameId, imageBuffer, imageWidth, imageHeight } = data;
    const required = [
      data.resizedBuffer,
      data.segmentationBuffer,
      data.segmentationWidth,
      data.segmentationHeight,
      data.resizedWidth,
      data.resizedHeight,
    ];
    // Only undefined counts as missing here; a timestamp of 0 passes.
    if (timestamp === undefined || duration === undefined || required.includes(undefined as never)) return false;
    if (imageBuffer && imageWidth && imageHeight) return true;
    // Without a whole full-size picture there must be no trace of one: `in` finds a key even if
    // its value is undefined, so `{ imageWidth: undefined }` makes the frame invalid. A frame with
    // none of the three keys needs a worker that announced such frames, and a whole number from 1
    // as its `frameId`.
    const hasPartOfImage = 'imageBuffer' in data || 'imageWidth' in data || 'imageHeight' in data;
    return !hasPartOfImage && this.supportsResizedOnlyFrames && Number.isSafeInteger(frameId) && Number(frameId) >= 1;
  }

  private cleanupWorker() {
    // Rejects a start that still waits for `ready`. The whole method can run again, or without a
    // worker, and then does nothing more.
    this.handlers.abort();
    this.worker?.terminate();
    this.worker = undefined;
    this.bufferToImageData.clear();
    for (const frame of this.backgroundFrames) frame.close();
    this.backgroundFrames.clear();
  }

  private post(command: SegmentationCommand, transfer: Transferable[] = []) {
    // Once the worker is given up, commands are dropped without an error.
    this.worker?.postMessage(command, transfer);
  }
}

function toWorkerError(reason: unknown): Error {
  if (reason instanceof Error) return reason;
  if (typeof reason === 'string' && reason) return new Error(reason);
  // `{ code: 1 }` becomes the text {"code":1}, while null and an object without keys get the fixed
  // message.
  const hasContent = typeof reason === 'object' && reason !== null && Object.keys(reason).length > 0;
  return new Error(hasContent ? JSON.stringify(reason) : 'Unknown worker error');
}

/** Keeps the event from being reported as one that nobody has dealt with. */
function takeEventError(event: ErrorEvent): Error {
  event.preventDefault();
  const { error, message } = event;
  // `String(null)` would give the word "null"; with `??` a missing error gives way to the event's
  // message.
  return error instanceof Error ? error : new Error(String(error ?? '') || message || 'Worker error');
}
