/*
 * Turns a request for a camera or a screen into one video track, by keeping the held track,
 * changing its size or capturing a new one. The request is compared with what the held track was
 * asked for, which is remembered per track. If nothing differs, the held track comes straight
 * back. Otherwise a cancelable step ends the captures still running, resizes or captures, and
 * records what the resulting track was asked for, so that the next comparison is right.
 */
import { getFirstVideoTrack, MediaStreamConstraintsUpdater, stopTrack } from '@pelora/mediastream';
import { getBrowserInfo } from '@pelora/utils';

import { CameraCapture } from './cameraCapture';
import { FAKE_SCREEN_SHARE_VIDEO_DEVICE_ID } from './fakeDevices';
import { requesterLogger } from './logger';
import { createTrackStep, takeLiveTrack } from './trackStep';

const log = requesterLogger.extend('resolveRequestVideoTrack');

export type VideoResolution = {
  id: string;
  width: number;
  height: number;
  aspectRatio: number;
  token: { id: string };
};

export type VideoTrackRequest = {
  /** The video track held now. */
  track?: MediaStreamTrack;
  /** A camera, or `FAKE_SCREEN_SHARE_VIDEO_DEVICE_ID`. */
  videoDeviceId: string;
  resolutionVideo: VideoResolution;
  /** An empty one leaves the choice of the screen to the browser's own picker. */
  screenShareSourceId?: string;
};

export type VideoTrackResult = {
  resultVideoTrack: MediaStreamTrack;
  /** It is another track than the one held before. */
  isChangedVideoTrack: boolean;
  /** Something was captured, or the held track was changed. */
  isChangedAny: boolean;
};

/** Captures screens and windows. */
export type ScreenCapture = {
  requestShare(request: { resolution: VideoResolution; sourceId: string }): Promise<MediaStream>;
  updateConstraintsVideoTrack(track: MediaStreamTrack, resolution: VideoResolution): Promise<MediaStreamTrack>;
  cancelRequest(): void;
};

/**
 * Opens a camera or a screen, changes the size of the held track, or keeps it as it is. One request at a time, the
 * newest wins.
 */
export function resolveRequestVideoTrack(screenCapture: ScreenCapture) {
  const camera = new CameraCapture();
  const updater = new MediaStreamConstraintsUpdater();
  /**
   * What the tracks obtained here were asked for. A cancelled request leaves no trace in it, except that the size is
   * unknown once a change of it has begun.
   */
  const obtained = new WeakMap<
    MediaStreamTrack,
    Omit<VideoTrackRequest, 'track' | 'resolutionVideo'> & { resolutionId?: string }
  >();

  function cancelCaptures() {
    camera.cancelRequest();
    updater.cancelRequest();
    screenCapture.cancelRequest();
  }

  // A held track that is not in `obtained` counts as changed in device and size, because each
  // request value is compared with undefined. Such a track is captured anew, not resized. A source
  // id that is missing on both sides counts as equal.
  function findChanges(request: VideoTrackRequest) {
    const known = request.track && obtained.get(request.track);
    return {
      videoDeviceIdChanged: request.videoDeviceId !== known?.videoDeviceId,
      resolutionVideoChanged: request.resolutionVideo.id !== known?.resolutionId,
      screenShareSourceIdChanged: request.screenShareSourceId !== known?.screenShareSourceId,
    };
  }

  // Only a change of size alone is made on the held track. From camera "a" at "360p" to "a" at
  // "720p" the track is updated, while a move to camera "b" needs a new capture. On mobile Safari
  // a new size also means stopping and capturing again.
  function canUpdate(request: VideoTrackRequest) {
    const { videoDeviceIdChanged, resolutionVideoChanged, screenShareSourceIdChanged } = findChanges(request);
    const isSameSource = !videoDeviceIdChanged && !screenShareSourceIdChanged;
    return isSameSource && resolutionVideoChanged && !getBrowserInfo().isMobileSafari;
  }

  async function update(track: MediaStreamTrack, { videoDeviceId, resolutionVideo }: VideoTrackRequest) {
    if (videoDeviceId === FAKE_SCREEN_SHARE_VIDEO_DEVICE_ID)
      return screenCapture.updateConstraintsVideoTrack(track, resolutionVideo);
    const { width, height } = resolutionVideo;
    return updater.updateConstraintsVideoTrack(track, { videoDeviceId, width, height });
  }

  async function capture(request: VideoTrackRequest, checkCancellation: () => void) {
    const { videoDeviceId, resolutionVideo: resolution, screenShareSourceId } = request;
    if (videoDeviceId !== FAKE_SCREEN_SHARE_VIDEO_DEVICE_ID)
      return camera.requestVideoTrack({ videoDeviceId, resolution }, checkCancellation);
    // An empty id passes, since it leaves the choice to the browser's picker. Only a missing one
    // is refused.
    if (screenShareSourceId === undefined) throw new Error('wrong params request');
    const stream = await screenCapture.requestShare({ resolution, sourceId: screenShareSourceId });
    const track = getFirstVideoTrack(stream);
    if (!track) throw new Error('The captured screen has no picture');
    return track;
  }

  const obtainStep = createTrackStep<VideoTrackRequest>(
    'cancelableProcessRequestVideoTrack',
    async (request, checkCancellation) => {
      // `source` keeps the device id and the screen id, the two values that decide whether a later
      // request means the same source.
      const { track: held, resolutionVideo, ...source } = request;
      cancelCaptures();
      let track: MediaStreamTrack;
      if (held && canUpdate(request)) {
        // Stored without a size id before the change starts. If the update fails or is cancelled,
        // the next request finds the size changed, even when it asks for the old one, and sets it
        // again.
        obtained.set(held, source);
        track = await update(held, request);
        checkCancellation();
      } else {
        // The held track is stopped before the next device is opened. If the capture then fails,
        // the caller is left with an ended track, which `takeLiveTrack` treats as none at the next
        // request.
        if (held) await stopTrack(held);
        // A request cancelled while the old track was stopping must not open a device.
        checkCancellation();
        track = await capture(request, checkCancellation);
      }
      obtained.set(track, { ...source, resolutionId: resolutionVideo.id });
      return track;
    },
  );

  return {
    async nativeRequestVideoTrack(parameters: VideoTrackRequest): Promise<VideoTrackResult> {
      // An ended track is dropped before the comparison. Otherwise a request with the same
      // parameters would get the dead track back.
      const request = { ...parameters, track: takeLiveTrack(parameters.track) };
      const changes = findChanges(request);
      // An empty device id is not processed. With a device id, a request without a live track is
      // processed, and one with a live track only if at least one of the three values differs.
      const canProcess = request.videoDeviceId !== '' && (!request.track || Object.values(changes).includes(true));
      log('run canProcessRequestVideoTrack,', canProcess);

      if (!canProcess) {
        if (request.track) return { resultVideoTrack: request.track, isChangedVideoTrack: false, isChangedAny: false };
        const state = JSON.stringify({ ...request, ...changes });
        throw new Error(`videoTrack request not possible: canProcessRequestVideoTrack ${canProcess}, ${state}`);
      }
      const resultVideoTrack = await obtainStep.request(request);
      // Compared with the caller's track, not with the live one in `request`, so replacing an
      // ended track counts as a change. A resize that gives back the same track yields false here,
      // though `isChangedAny` is true.
      const isChangedVideoTrack = resultVideoTrack !== parameters.track;
      log('isChangedVideoTrack', isChangedVideoTrack);
      return { resultVideoTrack, isChangedVideoTrack, isChangedAny: true };
    },

    cancelNativeRequestVideoTrack(): void {
      obtainStep.cancelRequest();
      cancelCaptures();
    },
  };
}
