import { createCancelError } from '@pelora/async';
import { deferred } from '@pelora/utils';

import { cloneTrackAt30Fps } from '../cloneTrackAt30Fps';
import { videoProcessorLogger } from '../logger';
import type { Pipeline, PipelineClass, SegmentationRequest } from '../records';
import type { VideoProcessor, VideoProcessorStartOptions } from '../videoProcessor';
import { BackgroundVideoFrameReader } from './backgroundVideoFrameReader';
import { getBackgroundVideoSource, type BackgroundImage, type BackgroundSource } from './backgroundSource';
import { FpsMeter } from './fpsMeter';
import { scaleBackgroundImage } from './scaleBackgroundImage';

type Run = {
  /** Ends a start that is under way: what it waits for may never come. */
  interrupt(reason: unknown): void;
  /** Set once the start has succeeded. */
  onStopped?: VideoProcessorStartOptions['onStopped'];
};

/** The life of a processor and its backgrounds. How the person is found is left to the subclass. */
export abstract class VideoProcessorBase implements VideoProcessor {
  protected readonly fpsMeter = new FpsMeter();
  protected supportsResizedOnlyFrames = false;
  protected blurStrength: number | undefined;
  /** From the beginning of a start to the stop. A step that finds another one here was overtaken. */
  private currentRun: Run | undefined;
  private targetVideoTrack: MediaStreamTrack | undefined;
  private stopTools: (() => Promise<void>) | undefined;
  private type: BackgroundSource['type'] = 'image';
  /** Counts the changes of the background: what was loading for an earlier one is no longer wanted. */
  private backgroundChange = 0;
  private backgroundImageData: ImageData | undefined;
  private videoFrameReader: BackgroundVideoFrameReader | undefined;
  /** Shown while no background video plays. */
  private readonly defaultVideoFrame = new ImageData(192, 256);

  constructor(
    private readonly workerTimersPath: string,
    private readonly Tools: PipelineClass,
  ) {}

  protected abstract initializeSelfieSegmentation(): Promise<void>;
  /** Answered by a call of the `draw` that `subscribeFrames` was given. */
  protected abstract requestSegmentation(request: SegmentationRequest): void;
  protected abstract subscribeFrames(draw: Pipeline['draw'], onChangeFps: (fps: number) => void): void;

  async start(options: VideoProcessorStartOptions): Promise<MediaStreamTrack> {
    // Waited for later, so that of several starts at once the last one wins.
    const stopped = this.currentRun && this.stop();
    const { promise: interruption, reject: interrupt } = deferred<never>();
    const run: Run = { interrupt };
    this.currentRun = run;
    try {
      const processed = await Promise.race([this.runSteps(options, run, stopped), interruption]);
      run.onStopped = options.onStopped;
      return processed;
    } catch (error) {
      videoProcessorLogger('error', error);
      if (this.currentRun === run) await this.stop();
      throw error;
    }
  }

  async stop(): Promise<void> {
    const { currentRun, stopTools, targetVideoTrack } = this;
    this.currentRun = undefined;
    this.stopTools = undefined;
    this.targetVideoTrack = undefined;
    currentRun?.interrupt(createCancelError('VideoProcessor'));
    try {
      await Promise.all([this.stopBackgroundVideo(), stopTools?.()]);
    } finally {
      targetVideoTrack?.stop();
    }
  }

  async setBackgroundSource(source: BackgroundSource): Promise<void> {
    if (source.type === 'blur') {
      const { strength } = source;
      if (strength !== undefined && !(strength >= 0 && strength <= 1))
        throw new RangeError('Blur strength must be a finite number between 0 and 1');
      this.blurStrength = strength;
    }
    this.type = source.type;
    const change = ++this.backgroundChange;
    const isLatest = () => change === this.backgroundChange;
    if (source.type === 'video') {
      const url = getBackgroundVideoSource(source.source, this.targetVideoTrack?.getSettings().width);
      await this.setBackgroundVideo(url, isLatest);
      return;
    }
    await this.stopBackgroundVideo();
    if (source.type === 'image') await this.setBackgroundImage(source.source, isLatest);
  }

  protected async getBackgroundFrame(): Promise<ImageData | VideoFrame | undefined> {
    if (this.type === 'image') return this.backgroundImageData;
    // Without a background the room would be seen, though blurred.
    if (this.type === 'video') return (await this.videoFrameReader?.readFrame()) ?? this.defaultVideoFrame;
    return undefined;
  }

  /** For failures that no caller waits for: without this the call would go on with a picture that stands still. */
  protected async stopItself(error: unknown): Promise<void> {
    const { currentRun } = this;
    currentRun?.interrupt(error);
    try {
      await this.stop();
    } catch (reason) {
      videoProcessorLogger('error', reason);
    }
    currentRun?.onStopped?.(error);
  }

  private async runSteps(
    { videoTrack, backgroundSource, onChangeFps }: VideoProcessorStartOptions,
    run: Run,
    stopped: Promise<void> | undefined,
  ) {
    if (stopped) {
      await stopped;
      this.checkRun(run);
    }
    await this.initializeSelfieSegmentation();
    this.checkRun(run);
    const targetVideoTrack = await cloneTrackAt30Fps(videoTrack);
    if (this.currentRun !== run) targetVideoTrack.stop();
    this.checkRun(run);
    this.targetVideoTrack = targetVideoTrack;
    if (backgroundSource) await this.setBackgroundSource(backgroundSource);
    this.checkRun(run);
    if (targetVideoTrack.readyState === 'ended') throw new Error('Video track is ended');

    const tools = new this.Tools({
      targetVideoTrack,
      requestSegmentation: (request) => this.requestSegmentation(request),
      workerTimersPath: this.workerTimersPath,
      supportsResizedOnlyFrames: this.supportsResizedOnlyFrames,
    });
    this.stopTools = () => tools.stop();
    await tools.init();
    this.checkRun(run);
    this.fpsMeter.begin();
    this.subscribeFrames((frame) => tools.draw(frame), onChangeFps);
    return tools.start();
  }

  private checkRun(run: Run) {
    if (this.currentRun !== run) throw createCancelError('VideoProcessor');
  }

  private async setBackgroundImage(image: BackgroundImage, isLatest: () => boolean) {
    try {
      const imageData = await scaleBackgroundImage(image, this.targetVideoTrack?.getSettings());
      if (isLatest()) this.backgroundImageData = imageData;
    } catch (error) {
      videoProcessorLogger('setBackgroundSource error', error);
      if (!isLatest()) return;
      await this.stopItself(error);
      throw error;
    }
  }

  private async setBackgroundVideo(source: string, isLatest: () => boolean) {
    const { currentRun, videoFrameReader } = this;
    if (videoFrameReader?.isInitialized(source)) return;
    const reader = videoFrameReader ?? new BackgroundVideoFrameReader(source);
    try {
      await (videoFrameReader ? reader.update(source) : reader.init());
    } catch (error) {
      // A change that comes in between breaks off the loading.
      if (isLatest()) throw error;
      return;
    }
    if (videoFrameReader) return;
    if (isLatest() && currentRun === this.currentRun) this.videoFrameReader = reader;
    else await reader.reset();
  }

  private async stopBackgroundVideo() {
    const { videoFrameReader } = this;
    this.videoFrameReader = undefined;
    await videoFrameReader?.reset();
  }
}
