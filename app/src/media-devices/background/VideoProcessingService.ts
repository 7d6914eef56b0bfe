import { runInAction } from 'mobx';

import { isNotActualError, stackPromises } from '@pelora/async';
import { StoreService, watchReaction } from '@pelora/framework';
import type { BackgroundSource } from '@pelora/video-processor';

import type { MediaContext } from '../store/context';
import { createMediaLogger } from '../store/logger';
import { LowFrameRateWarning } from './LowFrameRateWarning';
import { VideoProcessorService } from './VideoProcessorService';

const log = createMediaLogger('VideoProcessingService');

const LONG_RUN_MS = 30_000;

const loadVideoProcessor = async () => (await import('@pelora/video-processor')).createVideoProcessor();

/**
 * Runs the background's effect on the camera's track. One that the user has just chosen is switched off when it fails.
 * One that was chosen earlier stays, and with it the avatar: nobody has asked for the room to be seen.
 */
export class VideoProcessingService extends StoreService<MediaContext> {
  private readonly processor = new VideoProcessorService(this.dependencies.createVideoProcessor ?? loadVideoProcessor);
  private readonly chain = stackPromises();
  /** Every start and every stop outdates the one before it. */
  private readonly relevance = this.createOperationRelevance();
  private readonly warning = new LowFrameRateWarning({
    notifications: this.dependencies.coreApi.videoProcessingNotifications,
    getMode: () => (this.instance.userMedia.settingsVideoProcessing.mode === 'blur' ? 'blur' : 'replace'),
    onDeactivate: () => this.switchOff(),
  });
  private stopFollowingSource: (() => void) | undefined;
  private isChoosing = false;

  /** Before the change: what starts or changes with it is the user's choice. */
  noteChoice(): void {
    this.isChoosing = true;
    queueMicrotask(() => {
      this.isChoosing = false;
    });
  }

  hasActiveProcessing(): boolean {
    return this.getBackgroundSource() !== undefined;
  }

  async start(): Promise<void> {
    if (this.isServiceDestroyed) return;
    const { isChoosing } = this;
    const { userMedia } = this.instance;
    const videoTrack = userMedia.videoTrack.track;
    const backgroundSource = this.getBackgroundSource();
    if (!videoTrack || !backgroundSource) return;
    log('start', { backgroundType: backgroundSource.type });
    const isCurrent = this.beginOperation();
    const startedAt = Date.now();
    const options = {
      videoTrack,
      backgroundSource,
      onChangeFps: (fps: number) => isCurrent() && this.warning.handleFps(fps),
      onStopped: (error: unknown) => isCurrent() && this.handleOwnStop(error, Date.now() - startedAt),
    };

    try {
      const processed = await this.chain.run(() => this.processor.start(options));
      if (!isCurrent()) return;
      this.endOperation(processed);
      // The user may have chosen something else during the start.
      if (isCurrent()) this.followSource((source) => void this.updateBackgroundSource(source, isCurrent), true);
    } catch (error) {
      log('start: error', error);
      if (!isCurrent()) return;
      if (isChoosing) this.switchOff();
      else this.waitForNextChoice();
    }
  }

  /** The processed track stays until the processor has let go of the camera: a change of camera waits for that. */
  async stop(): Promise<void> {
    if (this.isServiceDestroyed) return;
    log('stop');
    const isCurrent = this.beginOperation();
    await this.stopProcessor();
    if (isCurrent()) this.endOperation(undefined);
    else if (!this.isServiceDestroyed && this.instance.userMedia.isProcessingVideoTrack)
      this.instance.userMedia.setVideoTrackProcessed(undefined);
  }

  protected override onDispose(): void {
    this.stopFollowingSource?.();
    void this.stopProcessor();
  }

  private getBackgroundSource(): BackgroundSource | undefined {
    const { userMedia, systemDevices } = this.instance;
    const hasCamera = userMedia.videoTrack.isAvailable && !systemDevices.userDevices.isScreenShareVideoSource;
    return hasCamera ? userMedia.settingsVideoProcessing.backgroundSource : undefined;
  }

  /** Returns the question whether this is still the latest. */
  private beginOperation(): () => boolean {
    const operationId = this.relevance.startOperation();
    this.stopFollowingSource?.();
    this.instance.userMedia.setProcessingVideoTrack(true);
    return () => this.relevance.hasCurrent(operationId);
  }

  private endOperation(processed: MediaStreamTrack | undefined): void {
    const { userMedia } = this.instance;
    runInAction(() => {
      userMedia.setVideoTrackProcessed(processed);
      userMedia.setProcessingVideoTrack(false);
    });
  }

  /** Waits for no start or change that is under way: a model or a video may take long to load. */
  private async stopProcessor(): Promise<void> {
    this.warning.reset();
    this.chain.stop();
    try {
      await this.chain.run(() => this.processor.stop());
    } catch (error) {
      if (!isNotActualError(error)) log('stop: error', error);
    }
  }

  private followSource(onChange: (source: BackgroundSource) => void, fireImmediately: boolean): void {
    this.stopFollowingSource?.();
    this.stopFollowingSource = watchReaction(
      () => this.getBackgroundSource(),
      (source) => source && onChange(source),
      { compare: 'structural', fireImmediately },
    );
  }

  private async updateBackgroundSource(source: BackgroundSource, isCurrent: () => boolean): Promise<void> {
    const { isChoosing } = this;
    log('updateBackgroundSource', { backgroundType: source.type });
    try {
      await this.chain.run(async ({ isActual }) => isActual && this.processor.setBackgroundSource(source));
    } catch (error) {
      if (isNotActualError(error)) return;
      log('updateBackgroundSource: error', error);
      if (isChoosing && isCurrent()) this.switchOff();
    }
  }

  private handleOwnStop(error: unknown, lasted: number): void {
    log('processor stopped', error);
    this.warning.reset();
    this.waitForNextChoice();
    // What ends a long run is seldom there to stay: a graphics card begins anew after sleep, say.
    if (lasted > LONG_RUN_MS) this.restart();
  }

  /** The mode stays, so the avatar is sent and not the room. */
  private waitForNextChoice(): void {
    this.endOperation(undefined);
    this.followSource(() => this.restart(), false);
  }

  private restart(): void {
    void this.stopProcessor();
    void this.start();
  }

  private switchOff(): void {
    if (!this.isServiceDestroyed) this.instance.userMedia.settingsVideoProcessing.setMode('none');
  }
}
