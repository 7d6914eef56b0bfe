/*
 * Records the chosen microphone for one caller at a time and keeps the result as an object URL to
 * be played back. `start` makes a run, waits for the microphone preview, records a clone of the
 * processed track and collects its chunks until the recorder has stopped. `session` holds the
 * current run. Callbacks from the recorder, the timers and the reactions carry their own run and
 * are ignored once it has been replaced. The status lives in the `audioInputTest` model, whose
 * events must follow the order of preparing, recording and finishing; `play` only changes that
 * model and makes no sound itself.
 */
import { AnimationFrameRunner, type AudioProcessor } from '@pelora/audio-utils';
import { StoreService, watchReaction } from '@pelora/framework';
import { TimeoutRequester } from '@pelora/timeout-requester';
import { clampResolve } from '@pelora/utils';

import type { MediaOwner } from '../contracts';
import type { MediaContext } from '../store/context';
import { createMediaLogger, errorNameOf } from '../store/logger';
import { AUDIO_TEST_RECORDING_LIMIT_MS, type RecordingError } from './audioInputTestMachine';
import type { AudioLevelRecorder, createAudioRecorder } from './AudioLevelRecorder';
import { clampToUnit } from './waveform';

const AUDIO_TEST_LEVEL_FPS = 10;

const log = createMediaLogger('AudioInputTestService');

/**
 * Here `owner` is the `previewOwner` symbol of the run, not the caller who started the test.
 */
export type TestPlayback = { url: string; owner: MediaOwner };

type TestRun = {
  owner: MediaOwner;
  getIsAvailable(): boolean;
  /**
   * The microphone chosen at the start. A different choice later cancels the run, and `undefined`
   * makes it fail at once.
   */
  inputId: string | undefined;
  /** Holds the microphone, and later owns the playback. */
  previewOwner: symbol;
  /**
   * In order of arrival. `releaseCapture` empties the list, so the blob has to be built before
   * that.
   */
  chunks: Blob[];
  clone?: MediaStreamTrack;
  recorder?: AudioLevelRecorder;
  playback?: TestPlayback;
  stopWatchingCaller?: () => void;
  stopWatchingPreview?: () => void;
  stopWatchingClone?: () => void;
};

/** Records what a call would send of the microphone, and keeps it for one caller to listen to. */
export class AudioInputTestService extends StoreService<MediaContext> {
  /**
   * Stays set after a failure or a finished recording, until `cancel` or the next `start`, so that
   * the caller's disappearance can still reset the model.
   */
  private session: TestRun | undefined;
  private readonly levelLoop = new AnimationFrameRunner();
  private readonly limitTimeout = new TimeoutRequester();

  constructor(
    context: MediaContext,
    private readonly audioProcessor: AudioProcessor,
    private readonly createRecorder: typeof createAudioRecorder,
  ) {
    super(context);
  }

  /** The test is cancelled as soon as `getIsAvailable` says no, or another microphone is chosen. */
  start(caller: { owner: MediaOwner; getIsAvailable(): boolean }): void {
    if (this.isServiceDestroyed) return;
    // Comes before the availability check, so even a refused start discards the recording before
    // it. Its reset also brings the model back to `idle`, the only state that accepts `prepare`.
    this.cancel();
    if (!caller.getIsAvailable()) return;
    const run: TestRun = {
      owner: caller.owner,
      getIsAvailable: () => caller.getIsAvailable(),
      inputId: this.inputId,
      previewOwner: Symbol('microphone test'),
      chunks: [],
    };
    // Set before anything is watched or opened, because the callbacks compare their run with this
    // field.
    this.session = run;
    this.model.prepare();
    run.stopWatchingCaller = watchReaction(
      () => run.getIsAvailable() && this.inputId === run.inputId,
      (isWanted) => {
        if (!isWanted && this.session === run) this.cancel();
      },
    );
    this.openMicrophone(run);
  }

  /** Ends whatever goes on: the preparation, the recording or the playback. */
  stop(owner: MediaOwner): void {
    const run = this.runOf(owner);
    if (!run) return;
    const { model } = this;
    if (model.isPreparing) this.cancel();
    else if (model.isPlaying) model.settlePlayback('stopped');
    else if (model.isRecording && !model.isStopping) {
      // The order matters: the timers end first so that no more levels arrive, and the model hears
      // of the stop before the recorder does, so that `finishRecording` finds `isStopping` set and
      // adds no second closing level.
      this.stopTimers();
      model.stopRecording(run.recorder?.getLevel());
      run.recorder?.stop();
    }
  }

  play({ owner, volume }: { owner: MediaOwner; volume: number }): void {
    if (this.runOf(owner)?.playback && this.model.hasPlaybackAvailable()) this.model.play(clampToUnit(volume));
  }

  getPlayback(): TestPlayback | undefined {
    return this.session?.playback;
  }

  setVolume({ owner, volume }: { owner: MediaOwner; volume: number }): void {
    if (this.runOf(owner)) this.model.setPlaybackVolume(clampToUnit(volume));
  }

  seek({ owner, positionMs }: { owner: MediaOwner; positionMs: number }): void {
    // NaN and infinite positions are dropped here and never reach the model.
    if (!this.runOf(owner) || !Number.isFinite(positionMs) || !this.model.hasSeekAvailable()) return;
    // With a duration of 4200 ms, a wish for 1000000 becomes 4200 and one for -5000 becomes 0.
    this.model.seek(clampResolve(0, this.model.getState().durationMs)(positionMs));
  }

  /** Discards the recording; with an owner, only that owner's. */
  cancel(owner?: MediaOwner): void {
    const run = this.session;
    if (!run || (owner !== undefined && owner !== run.owner)) return;
    // Cleared before the cleanup, so that a callback fired during it no longer counts as current
    // and can't cancel a second time.
    this.session = undefined;
    run.stopWatchingCaller?.();
    this.discard(run);
    this.model.reset();
  }

  protected override onDispose(): void {
    this.cancel();
  }

  private get model() {
    return this.instance.systemDevices.audioInputTest;
  }

  private get inputId(): string | undefined {
    return this.instance.systemDevices.userDevices.audioInputDevice.deviceId;
  }

  private runOf(owner: MediaOwner): TestRun | undefined {
    const run = this.session;
    // The owner is compared first, so a stranger's call never reaches the availability check,
    // which may cancel the run.
    return run && run.owner === owner && this.isCurrent(run) ? run : undefined;
  }

  /** Cancels a run whose caller has gone. */
  private isCurrent(run: TestRun): boolean {
    if (this.session === run && !run.getIsAvailable()) this.cancel();
    return this.session === run;
  }

  private openMicrophone(run: TestRun): void {
    const { userMedia } = this.instance;
    if (run.inputId === undefined) {
      this.fail(run, 'device-unavailable');
      return;
    }
    this.services.userAudioTrackService.acquirePreview(run.previewOwner);
    // A preview that has already failed is either asked for again or ends the test at once.
    if (userMedia.audioInputPreviewState.isFailed) {
      if (!userMedia.canRetryAudioInputPreview()) {
        this.fail(run, 'device-unavailable');
        return;
      }
      userMedia.requestAudioInputPreviewRetry();
    }

    // A failure from before this run doesn't count: the microphone is being asked for again.
    let wasLoading = false;
    run.stopWatchingPreview = watchReaction(
      () => ({
        ...userMedia.audioInputPreviewState,
        isChosen: userMedia.hasCurrentAudioInputPreviewTrack(run.inputId),
      }),
      ({ isLoading, isAvailable, isFailed, track, isChosen }) => {
        // Stays true once loading was seen. A first state of failed without loading is passed
        // over, while loading followed by failed ends the run.
        wasLoading ||= isLoading;
        if (isAvailable && track && isChosen) this.beginRecording(run);
        else if (isFailed && wasLoading) this.fail(run, 'device-unavailable');
      },
      { compare: 'shallow', fireImmediately: true },
    );
  }

  private beginRecording(run: TestRun): void {
    // The reaction may fire more than once, so a run that already has a recorder is left alone.
    if (!this.isCurrent(run) || run.recorder) return;
    run.stopWatchingPreview?.();
    try {
      const clone = this.audioProcessor.getResult().clone();
      run.clone = clone;
      // A clone takes over the `enabled` flag of its source, and a disabled track would be
      // recorded as silence.
      clone.enabled = true;
      const recorder = this.createRecorder(clone, {
        onData: (chunk) => {
          if (this.isCurrent(run) && chunk.size > 0) run.chunks.push(chunk);
        },
        onStop: () => this.finishRecording(run),
        onError: () => this.fail(run, 'recording-failed'),
      });
      if (!recorder) {
        this.fail(run, 'unsupported');
        return;
      }
      // Stored before `start`, so that `fail` can dispose of the recorder if starting throws.
      run.recorder = recorder;
      const handleEnded = () => this.fail(run, 'device-unavailable');
      clone.addEventListener('ended', handleEnded);
      run.stopWatchingClone = () => clone.removeEventListener('ended', handleEnded);

      // The level loop and the time limit below have an effect only once the model is in
      // `recording`.
      this.model.beginRecording();
      recorder.start();
      this.levelLoop.run(() => {
        if (!this.isCurrent(run)) return;
        this.model.updateRecordingTime();
        this.model.recordLevel(recorder.getLevel());
      }, AUDIO_TEST_LEVEL_FPS);
      // The limit takes the same way as a stop by the user, so the last data are still waited for.
      this.limitTimeout.request(() => this.stop(run.owner), AUDIO_TEST_RECORDING_LIMIT_MS);
    } catch (error) {
      log('failed to start recording', { errorName: errorNameOf(error) });
      this.fail(run, 'recording-failed');
    }
  }

  private finishRecording(run: TestRun): void {
    if (!this.isCurrent(run)) return;
    // Both the chunks and the recorder's type are gone after `releaseCapture`, as is the analyser
    // that `getLevel` reads.
    const blob = new Blob(run.chunks, { type: run.recorder?.mimeType });
    // After a requested stop the closing level has already been passed on. It is read here only
    // when the recorder ended by itself.
    const level = this.model.isStopping ? undefined : run.recorder?.getLevel();
    this.releaseCapture(run);
    if (blob.size === 0) {
      this.fail(run, 'empty-recording');
      return;
    }
    try {
      run.playback = { url: URL.createObjectURL(blob), owner: run.previewOwner };
    } catch {
      this.fail(run, 'recording-failed');
      return;
    }
    this.model.finishRecording(level);
  }

  private fail(run: TestRun, error: RecordingError): void {
    if (!this.isCurrent(run)) return;
    this.discard(run);
    this.model.failRecording(error);
  }

  private discard(run: TestRun): void {
    this.releaseCapture(run);
    // The browser keeps the blob alive for as long as its URL isn't revoked.
    if (run.playback) URL.revokeObjectURL(run.playback.url);
    run.playback = undefined;
  }

  /**
   * May run twice for one run, after the recording and again on `cancel`, so the fields are
   * cleared and the calls are optional.
   */
  private releaseCapture(run: TestRun): void {
    this.stopTimers();
    run.stopWatchingPreview?.();
    run.stopWatchingClone?.();
    // An error while disposing must not keep the clone from being stopped and the preview from
    // being released, or the microphone would stay in use.
    try {
      run.recorder?.dispose();
    } catch (error) {
      log('failed to dispose the recorder', { errorName: errorNameOf(error) });
    }
    run.clone?.stop();
    run.recorder = undefined;
    run.clone = undefined;
    run.chunks = [];
    this.instance.userMedia.releaseAudioInputPreview(run.previewOwner);
  }

  private stopTimers(): void {
    this.levelLoop.cancelRequest();
    this.limitTimeout.cancelRequest();
  }
}
