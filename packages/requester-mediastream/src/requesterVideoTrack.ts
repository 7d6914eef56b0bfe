/*
 * The code turns starts, stops and changes of MobX state into requests for a track. The first
 * start requests at once and then subscribes reactions, which send later requests through a
 * debounce. Both ways meet in requestVideoTrackConnected, which reads the owner's current wishes
 * and goes through the memoizer to requestVideoTrack. The track itself is never stored here: it is
 * read from the owner by a hook and handed back by another. Cancelling is shared by all of them
 * through a counter that requestVideoTrack compares around its waits.
 */
import { compareStructural, observable, reaction, runInAction, when } from 'mobx';

import { createCancelError, isCancelError } from '@pelora/async';
import { stopTrack } from '@pelora/mediastream';
import { TimeoutRequester } from '@pelora/timeout-requester';
import { resolveAwaitedPromiseWithTimeout } from '@pelora/utils';

import { isNotReadableVideoSource, isPermissionDeniedBySystemError, isPermissionDeniedError } from './captureErrors';
import { requesterLogger } from './logger';
import { RequestTrackMemoized } from './requestTrackMemoized';
import { RequestVideoTrackState } from './requestVideoTrackState';
import {
  resolveRequestVideoTrack,
  type ScreenCapture,
  type VideoTrackRequest,
  type VideoTrackResult,
} from './resolveRequestVideoTrack';

/**
 * Each new reason to request begins this wait anew, so changes at 0, 199 and 398 ms lead to one
 * request at 598 ms.
 */
const REQUEST_DELAY = 200;
/**
 * Devices that come back within this time keep the held track.
 */
const RESET_DELAY = 2000;
const PROCESSED_TRACK_TIMEOUT = 2000;

const log = requesterLogger.extend('RequesterVideoTrack');

/**
 * The track is left out because requestVideoTrackConnected adds the one held at the moment of the
 * request.
 */
export type VideoRequestData = Omit<VideoTrackRequest, 'track'>;

export type VideoFailure = {
  error: unknown;
  isNotReadableErrorVideoSource: boolean;
  isPermissionDeniedError: boolean;
  isPermissionDeniedBySystemError: boolean;
};

type StartOptions = {
  /** The video is wanted even while the user has muted it. */
  isIgnoreMutedVideo?: boolean;
};

/** What the requester asks and tells its owner, who holds the track. The questions must read observable state. */
export type RequesterVideoTrackHooks = {
  screenShareApiFacade: ScreenCapture;
  /** Nothing when no video is wanted. */
  getDataForRequest(options: Required<StartOptions>): VideoRequestData | undefined;
  getVideoTrack(): MediaStreamTrack | undefined;
  hasAvailableDevices(): boolean;
  hasRequestedDevices(): boolean;
  /** The held track should be dropped, since the devices went away. */
  hasAvailableToReset(): boolean;
  /** There are devices, but no track is held or being requested. */
  hasNotAvailableVideoTrack(): boolean;
  /** No track with a processed background stands on the held one. */
  hasStoppedProcessVideoTrack(): boolean;
  onBeforeRequest(): void;
  onSuccess(result: Pick<VideoTrackResult, 'isChangedVideoTrack' | 'resultVideoTrack'>): void;
  /** Not called for a cancelled request. */
  onFailed(failure: VideoFailure): void;
  /** No video can or should be held now. */
  onNotAvailable(): void;
};

export type VideoStart = {
  id: number;
  /** Fulfils when the video has been started, whether or not a track came of it. */
  promise: Promise<void>;
  stop(): Promise<void>;
};

/**
 * A snapshot of what may call for a new request. A resolution counts by its id alone, so other
 * sizes under the same id are no change.
 */
type Conditions = {
  data: { videoDeviceId: string; resolutionId: string; screenShareSourceId?: string } | undefined;
  /**
   * Asked apart from `data`: while a start ignores muting, `data` is the same before and after
   * unmuting, and only this flag shows the difference.
   */
  isRequiredForUnmutedVideo: boolean;
  ownerIds: number[];
};

/**
 * Gets one video track for everybody who wants it, and gets it anew when device, resolution or source change. The first
 * start opens the camera, the stop of the last one lets it go.
 */
export class RequesterVideoTrack {
  /**
   * Observable, so that the reaction on the conditions notices a new start and its option without
   * being told.
   */
  private readonly starts = observable.map<number, Required<StartOptions>>();
  /**
   * Stops under way, by start id; a second call for the same id waits for the same promise.
   */
  private readonly stops = new Map<number, Promise<void>>();
  private readonly state = new RequestVideoTrackState();
  private readonly native: ReturnType<typeof resolveRequestVideoTrack>;
  private readonly memoized = new RequestTrackMemoized<VideoTrackRequest>((request) => this.requestVideoTrack(request));
  private readonly processedTrackEnd: ReturnType<typeof resolveAwaitedPromiseWithTimeout<void>>;
  private readonly debouncedRequest = new TimeoutRequester();
  private readonly delayedReset = new TimeoutRequester();
  private disposers: (() => void)[] = [];
  /**
   * Raised before each use, so no two starts of one instance share an id.
   */
  private lastId = Date.now();
  /** A request was given up since a processed track still stood on the held one. */
  private isRequestOverdue = false;
  /** Counts the cancellations: one that comes just as a step has ended finds nothing to cancel, but holds all the same. */
  private cancellations = 0;

  constructor(private readonly hooks: RequesterVideoTrackHooks) {
    this.native = resolveRequestVideoTrack(hooks.screenShareApiFacade);
    this.processedTrackEnd = resolveAwaitedPromiseWithTimeout(
      () => when(() => hooks.hasStoppedProcessVideoTrack(), { timeout: PROCESSED_TRACK_TIMEOUT }),
      PROCESSED_TRACK_TIMEOUT,
    );
  }

  start({ isIgnoreMutedVideo = false }: StartOptions = {}): VideoStart {
    this.lastId += 1;
    const id = this.lastId;
    // The start is registered before anything is awaited. A stop called right after it finds the
    // id, and reactions already running see the new owner.
    runInAction(() => this.starts.set(id, { isIgnoreMutedVideo }));
    const start = async () => {
      const { isSuccess, countListeners } = await this.state.toStart();
      log('start', { id, isSuccess, countListeners });
      // Without success no request is made here. If the reactions are already subscribed, they
      // notice the new id in `ownerIds`.
      if (isSuccess) await this.performStart();
    };
    return { id, promise: start(), stop: () => this.stop({ id }) };
  }

  /** Stopping one start twice counts once. */
  async stop({ id }: { id: number }): Promise<void> {
    if (!this.starts.has(id)) return;
    // stopOnce waits before it deletes its entry, so the entry is set below before it can be
    // removed, and a simultaneous second call finds it.
    const stopping = this.stops.get(id) ?? this.stopOnce(id);
    this.stops.set(id, stopping);
    await stopping;
  }

  private async stopOnce(id: number): Promise<void> {
    const { isSuccess, countListeners } = await this.state.toStop();
    log('stop', { id, isSuccess, countListeners });
    try {
      if (isSuccess) this.performStop();
    } finally {
      // The id goes only after performStop. For the last start the reactions are disposed by then;
      // for any other the removal wakes them, for example to close a muted camera when its preview
      // ends. It happens even if performStop throws.
      runInAction(() => this.starts.delete(id));
      this.stops.delete(id);
    }
  }

  private async performStart(): Promise<void> {
    try {
      await when(() => !this.hooks.hasRequestedDevices());
      // Taken before the request, so that a change made while the camera is opening still differs
      // from this snapshot when subscribe makes its first comparison.
      const conditions = this.getRequestConditions();
      // A failure must not end the start: the reactions have to be subscribed all the same, as
      // they bring the next attempt.
      await this.requestVideoTrackConnected().catch((error: unknown) => log('performStart: error', error));
      this.subscribe(conditions);
    } finally {
      this.state.finishStart();
    }
  }

  private performStop(): void {
    try {
      this.debouncedRequest.cancelRequest();
      // The reactions have to go before reset(). It makes the owner drop the track, and a live
      // reaction would take that for a missing track and plan a new request.
      for (const dispose of this.disposers.splice(0)) dispose();
      this.cancelNativeRequest();
      this.delayedReset.cancelRequest();
      this.reset();
    } finally {
      this.state.finishStop();
    }
  }

  private subscribe(startConditions: Conditions): void {
    // Renewed on every run, even when no request follows. If owners go from [1, 2] to [1] and then
    // to [1, 2], the 2 counts as new again.
    let previous = startConditions;
    this.disposers = [
      reaction(
        () => this.getRequestConditions(),
        (next) => {
          const hasChanged = hasRequestConditionsChanged(previous, next);
          previous = next;
          if (hasChanged) this.maybeRequest();
        },
        { fireImmediately: true, equals: compareStructural },
      ),
      reaction(
        () => this.hooks.hasNotAvailableVideoTrack(),
        (isMissing) => {
          // The immediate run retries after a failed first request. If the retry fails too and the
          // answer stays true, the reaction does not run again, so a broken camera is not asked in
          // a loop.
          if (isMissing) this.maybeRequest();
        },
        { fireImmediately: true },
      ),
      reaction(
        () => this.hooks.hasStoppedProcessVideoTrack(),
        (hasStopped) => {
          // The flag is not observable and is only read when the hook's answer changes or at the
          // first run. The latter covers a processed track that ended just before the
          // subscription.
          if (hasStopped && this.isRequestOverdue) this.maybeRequest();
        },
        { fireImmediately: true },
      ),
      reaction(
        () => this.hooks.hasAvailableToReset(),
        (hasToReset) => {
          // Either change of the answer ends a running wait. The held track gets its delay,
          // whereas a request under way is cancelled at once.
          this.delayedReset.cancelRequest();
          if (!hasToReset) return;
          this.delayedReset.request(() => this.reset(), RESET_DELAY);
          this.cancelNativeRequest();
        },
        { fireImmediately: true },
      ),
    ];
  }

  private getRequestConditions(): Conditions {
    const data = this.getDataForRequest();
    return {
      data: data && {
        videoDeviceId: data.videoDeviceId,
        resolutionId: data.resolutionVideo.id,
        screenShareSourceId: data.screenShareSourceId,
      },
      isRequiredForUnmutedVideo: this.hooks.getDataForRequest({ isIgnoreMutedVideo: false }) !== undefined,
      ownerIds: [...this.starts.keys()],
    };
  }

  private getDataForRequest(): VideoRequestData | undefined {
    // One start that ignores muting is enough to keep the video for all.
    const isIgnoreMutedVideo = [...this.starts.values()].some((start) => start.isIgnoreMutedVideo);
    return this.hooks.getDataForRequest({ isIgnoreMutedVideo });
  }

  private maybeRequest(): void {
    // Cancelled before the devices are checked, so that no request planned earlier fires after
    // they have gone.
    this.debouncedRequest.cancelRequest();
    if (!this.hooks.hasAvailableDevices()) {
      this.memoized.clear();
      this.cancelNativeRequest();
      return;
    }
    this.debouncedRequest.request(() => {
      this.requestVideoTrackConnected().catch((error: unknown) =>
        log('requestVideoTrackConnectedDebounced: error', error),
      );
    }, REQUEST_DELAY);
  }

  private async requestVideoTrackConnected(): Promise<void> {
    // Read when the request runs, not when it was planned, so the newest wishes of a burst are the
    // ones used.
    const data = this.getDataForRequest();
    if (!data || !this.hooks.hasAvailableDevices()) {
      this.hooks.onNotAvailable();
      this.cancelNativeRequest();
      return;
    }
    // A copy, so that later changes to the owner's object do not reach into this request.
    const resolutionVideo = { ...data.resolutionVideo };
    await this.memoized.request({ ...data, resolutionVideo, track: this.hooks.getVideoTrack() });
  }

  private async requestVideoTrack(request: VideoTrackRequest): Promise<MediaStreamTrack> {
    // Each later comparison with this copy tells whether a cancellation has come since the request
    // began.
    const { cancellations } = this;
    this.hooks.onBeforeRequest();
    this.isRequestOverdue = false;
    await this.processedTrackEnd.request().catch((error: unknown) => {
      // Only a wait that ran out makes the request overdue; a cancelled one is no longer wanted.
      // Neither passes through fail(), so the owner hears of no failure.
      this.isRequestOverdue = !isCancelError(error);
      throw error;
    });
    if (cancellations !== this.cancellations) throw createCancelError('RequesterVideoTrack');
    const { isChangedVideoTrack, resultVideoTrack } = await this.native
      .nativeRequestVideoTrack(request)
      .catch((error: unknown) => this.fail(error));
    if (cancellations !== this.cancellations) {
      // A new track is not yet known to the owner and would stay on if it were not stopped here.
      // An unchanged one is still the owner's and is left alone.
      if (isChangedVideoTrack) await stopTrack(resultVideoTrack);
      throw createCancelError('RequesterVideoTrack');
    }
    // Told for an unchanged track as well, for example after a mere change of size.
    this.hooks.onSuccess({ isChangedVideoTrack, resultVideoTrack });
    return resultVideoTrack;
  }

  private fail(error: unknown): never {
    if (isCancelError(error)) throw error;
    this.hooks.onFailed({
      error,
      isNotReadableErrorVideoSource: isNotReadableVideoSource(error),
      isPermissionDeniedError: isPermissionDeniedError(error),
      isPermissionDeniedBySystemError: isPermissionDeniedBySystemError(error),
    });
    // The hook gets the value as it was thrown, while callers can count on an Error, with any
    // other value as its cause.
    throw error instanceof Error ? error : new Error('The video request failed', { cause: error });
  }

  private cancelNativeRequest(): void {
    this.cancellations += 1;
    this.processedTrackEnd.cancelRequest();
    this.native.cancelNativeRequestVideoTrack();
  }

  private reset(): void {
    // The owner drops the track first; then the memoizer is cleared, so the next request does not
    // build on the dropped one.
    this.hooks.onNotAvailable();
    this.memoized.clear();
  }
}

/**
 * The comparison is one-sided on purpose of its last two clauses: a new owner or a newly required
 * unmuted video counts, an owner who left or a requirement that fell away does not. From owners
 * [5, 6] to [6] nothing is requested, from [6] to [6, 7] it is. Muting still counts when it takes
 * `data` away.
 */
function hasRequestConditionsChanged(previous: Conditions, next: Conditions): boolean {
  return (
    !compareStructural(previous.data, next.data) ||
    next.ownerIds.some((id) => !previous.ownerIds.includes(id)) ||
    (next.isRequiredForUnmutedVideo && !previous.isRequiredForUnmutedVideo)
  );
}
