import { deferred } from '@pelora/utils';

import type { Pipeline, PipelineOptions, SegmentedFrame } from '../records';
import { WorkerTimers } from '../timers/timersClient';
import { loadVideoFromTrack, releaseVideoElement } from '../videoElement';
import { CanvasElementTarget, type RequestableTrack } from './canvasTarget';

const FRAME_DURATION_MS = 1000 / 30;
const TIMER_ID = 'deferred-next-frame';

/**
 * For browsers that can't read a track frame by frame: the camera plays in a hidden video, and the track is captured
 * from a canvas. A worker keeps time, since the page's own timers slow down once it is hidden.
 */
export class TimerCanvasPipeline implements Pipeline {
  private readonly timers: WorkerTimers;
  private videoSource: HTMLVideoElement | undefined;
  private drawer: CanvasElementTarget | undefined;
  private videoTrackOutput: RequestableTrack | undefined;
  private lastSegmentationBuffer: ArrayBuffer | undefined;
  private previousRequestTimestamp: number | undefined;
  private previousVideoFrameCount: number | undefined;
  private readonly firstFrame = deferred();
  private isStopped = false;

  constructor(private readonly options: PipelineOptions) {
    this.timers = new WorkerTimers(options.workerTimersPath);
  }

  async init(): Promise<void> {
    const { targetVideoTrack } = this.options;
    const videoSource = await loadVideoFromTrack(targetVideoTrack);
    if (this.isStopped) {
      releaseVideoElement(videoSource);
      return;
    }
    const { width = 0, height = 0 } = targetVideoTrack.getSettings();
    this.videoSource = videoSource;
    this.drawer = new CanvasElementTarget({ width, height });
    this.videoTrackOutput = this.drawer.getVideoTrack();
  }

  async start(): Promise<MediaStreamTrack> {
    await this.timers.initWorker();
    await this.requestSegmentation();
    await this.firstFrame.promise;
    if (!this.videoTrackOutput) throw new Error('not initialized');
    return this.videoTrackOutput;
  }

  async draw({ image, buffersToReturn, ...segmented }: SegmentedFrame): Promise<void> {
    const { drawer, videoTrackOutput } = this;
    if (!drawer || !videoTrackOutput) throw new Error('not initialized');
    if (!image) throw new Error('Full image is required for timers');
    drawer.drawFrame({ ...segmented, image });
    if (buffersToReturn) {
      this.lastSegmentationBuffer = buffersToReturn.segmentationBuffer;
      drawer.returnBuffersToResizer(buffersToReturn);
    }
    videoTrackOutput.requestFrame();
    this.firstFrame.resolve();

    const { previousRequestTimestamp } = this;
    const elapsed =
      previousRequestTimestamp === undefined ? FRAME_DURATION_MS : performance.now() - previousRequestTimestamp;
    const delay = Math.ceil(FRAME_DURATION_MS - elapsed);
    if (delay > 0) await this.wait(delay);
    await this.requestSegmentation();
  }

  async stop(): Promise<void> {
    this.isStopped = true;
    this.timers.destroy();
    releaseVideoElement(this.videoSource);
    this.videoTrackOutput?.stop();
    this.drawer?.close();
    this.videoSource = undefined;
    this.drawer = undefined;
  }

  private async requestSegmentation(): Promise<void> {
    const { drawer, videoSource } = this;
    if (!drawer || !videoSource) throw new Error('not initialized');
    // A browser that can't count the frames says 0, and then each request takes whatever is shown.
    const countFrames = () => videoSource.getVideoPlaybackQuality?.().totalVideoFrames ?? 0;
    let frameCount = countFrames();
    while (frameCount > 0 && frameCount === this.previousVideoFrameCount) {
      await this.wait(Math.ceil(FRAME_DURATION_MS));
      frameCount = countFrames();
    }

    this.previousRequestTimestamp = performance.now();
    const resized = drawer.getResizedFrame({
      videoFrame: videoSource,
      // In milliseconds, unlike those of a video frame: nothing but this pipeline reads them.
      timestamp: this.previousRequestTimestamp,
      duration: 1000 / 60,
      processSizeKey: '192x256',
    });
    this.previousVideoFrameCount = frameCount;
    const previousSegmentationBuffer = this.lastSegmentationBuffer;
    this.lastSegmentationBuffer = undefined;
    this.options.requestSegmentation({ ...resized, previousSegmentationBuffer });
  }

  /** Never ends once the pipeline is stopped, so nothing that waits goes on. */
  private wait(ms: number): Promise<void> {
    return new Promise((resolve) => {
      this.timers.postTimeout(TIMER_ID, resolve, ms);
    });
  }
}
